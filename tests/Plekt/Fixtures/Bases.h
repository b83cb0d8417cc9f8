// What a part can begin with in place of a plate: sheet that is drawn whole, or closed and then ripped open.
#pragma once

#include <iosfwd>
#include <vector>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "commands/SheetMetalPart.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint2d.h"

namespace recipes {

// The section of a channel, drawn out square to its plane.
struct SectionStep {
  KyGePlane plane;
  std::vector<KyGePoint2d> path;
  double distance = 0;
};

// A section that is turned about the plane's y axis.
struct TurnedStep {
  KyGePlane plane;
  std::vector<KyGePoint2d> path;
  double angle = 0;
};

// A duct, drawn closed and then opened. Sharp corners are ripped, or bent.
struct DuctStep {
  enum Opening { kWallOut, kSlit, kSlantedSlit, kCorner };

  KyGePlane plane;
  std::vector<KyGePoint2d> outline;  // counter-clockwise; a rectangle when it is round
  double length = 0, thickness = 0, outerRadius = 0, gap = 0;
  Opening opening = kSlit;  // in the first wall; the last one in the first corner of a sharp duct
};

// An open box. Its floor stays joined to the four walls by bends, and its upright edges are ripped.
struct BoxStep {
  enum Drawn {
    kSharp,         // and then bent round the floor
    kBentFloor,     // with bends round the floor, which the rips part as well
    kRoundWithout,  // with round upright edges, which are taken out
    kRoundSlit,     // or slit in the middle, and parted from the floor
  };

  KyGePlane plane;
  double length = 0, width = 0, height = 0, thickness = 0, gap = 0;
  Drawn drawn = kSharp;
  double outerRadius = 0;  // of what is drawn round
  PKxCornerTypeEnum::Value type = PKxCornerTypeEnum::kGap;
  bool reversed = false;
};

OzeRef<GYxNode> Add(SectionStep const& step, commands::SheetMetalPart& part);
OzeRef<GYxNode> Add(TurnedStep const& step, commands::SheetMetalPart& part);
OzeRef<GYxNode> Add(DuctStep const& step, commands::SheetMetalPart& part);
OzeRef<GYxNode> Add(BoxStep const& step, commands::SheetMetalPart& part);

std::ostream& operator<<(std::ostream& out, KyGePoint2d const& point);
void Print(std::ostream& out, SectionStep const& step);
void Print(std::ostream& out, TurnedStep const& step);
void Print(std::ostream& out, DuctStep const& step);
void Print(std::ostream& out, BoxStep const& step);

}  // namespace recipes
