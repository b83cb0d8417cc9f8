#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxGenTag.h"

class KyGeCurve3d;
struct PKxFlangeSettings;

// What an edge of a relief's outline is to the relief. The faces swept from it are named by this.
enum class PKxReliefRole : std::int32_t {
  kNone = 0,
  kNearSide = 1,
  kFarSide = 2,
  kInnerEnd = 3,
  kAcrossBendEnd = 5,
  kAcrossBendStart = 6,
};

// A stretch of the outline of a blank or a tool, with the name and the marks that its kernel edge will get.
// Outlines are plain values while they are reshaped, so a step that fails halfway is undone by assignment.
struct PKxOutlineEdge {
  struct CornerMark {
    std::int32_t reliefType = 0;
    double size = 0.0;
    std::int32_t version = 0;
  };
  struct TransitionMark {
    std::int32_t type = 0;
    double radius = 0.0;
  };

  KyGePoint3d start;
  KyGePoint3d end;
  std::optional<WDxGenTag> tag;
  std::shared_ptr<KyGeCurve3d const> curve;  // null: straight

  std::optional<CornerMark> corner;          // the flat pattern redraws the corner relief here
  std::optional<TransitionMark> transition;  // and here the bend's transition
  bool noBendRelief = false;                 // and closes the relief here
  PKxReliefRole role = PKxReliefRole::kNone;

  bool IsStraight() const { return !curve; }
  PKxOutlineEdge Reversed() const;

  static PKxOutlineEdge Arc(KyGePoint3d const& start, KyGePoint3d const& through, KyGePoint3d const& end);
};

using PKxOutline = std::vector<PKxOutlineEdge>;

// The closed polygon through the corners.
PKxOutline MakePolygon(std::vector<KyGePoint3d> const& corners);

// Turns a closed outline into a wire whose edges carry the outline's marks, and its tags in the name of the
// flange's feature. Straight stretches without length are left out.
BLxResult BuildOutlineWire(PKxOutline const& outline, PKxFlangeSettings const& settings, TJxBODY& wire);

// The notch of a bend relief, with square corners or a round end.
//
//        square        half round      quarter round
//       .------.         .--.            .-----.        ^
//       |      |        /    \          /      |        | into
//       o      |       o      o        o       |        |
//       |      |       |      |        |       |        +--> along
struct PKxReliefNotch {
  enum Shape { kSquare, kHalfRound, kQuarterRound };

  Shape shape = kSquare;
  KyGePoint3d shoulder;  // where the near side ends: at the corner, or where the arc begins
  KyGeVector3d into;
  KyGeVector3d along;
  double radius = 0.0;  // of a quarter round
  double width = 0.0;
  double length = 0.0;  // of the far side

  KyGePoint3d FarShoulder() const;
  PKxOutline Outline() const;
};
