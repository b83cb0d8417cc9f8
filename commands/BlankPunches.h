// What a blank tells of its punches. All numbers are in the document's unit.
#pragma once

#include <string>
#include <vector>

#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxPart;

namespace commands {

struct BlankPunch {
  using Polyline = std::vector<KyGePoint3d>;

  std::wstring id;     // of its tool
  KyGePoint3d centre;  // on the skin that was punched
  double angle = 0;    // in degrees from -180 to 180, from the blank's x axis to the tool's
  // Seen from above it is the mirror image of the tool's plan: it is mirrored, or punched from below.
  bool mirrored = false;
  // What the blank shows of it, one line for each edge; arcs are sampled.
  std::vector<Polyline> outline, mark;
};

// Those to be made in the blank of this flat-pattern part, in the order of the history: none over whose whole
// outline a later tool has gone.
std::vector<BlankPunch> ReadPunches(OzeRef<GYxPart> const& flatPart, double centimetresPerUnit);

// The sheet of a blank, whatever formed punches stand out of it. In centimetres.
struct BlankSheet {
  explicit BlankSheet(TJxBODY const& blank);

  double top = 0, bottom = 0;  // the heights of its skins
  double area = 0;             // as seen from above, so that a boss is no hole, but one through it is
};

// Of the punches that stand out of the sheet: they are formed later, not cut with the blank.
std::vector<TJxFACE> FormedFaces(TJxBODY const& blank);

}  // namespace commands
