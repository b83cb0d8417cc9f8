// One skin of a cylindrical bend, as it is entered over a straight edge. The flat is the plane that touches
// the skin there: x runs across the bend, y along it.
//
//                     .--  exit
//                    /
//       axis +      | turn
//            :     /
//     -------o---''  - - - - - - - - -> x      the strip: 0 <= x <= flat length
//          entry
#pragma once

#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class PKxUserSettingsAttribute;
struct PKxSheetPatch;

struct PKxBendCrossing {
  // None unless the face is a cylinder with room for an inner radius and the edge is straight, and a twin
  // lies behind it at that thickness, or what a groove has left of one. The face may be the floor of a
  // pocket, so deep under the skin.
  static std::optional<PKxBendCrossing> Of(TJxFACE const& face, TJxEDGE const& entry, double thickness,
                                           double depth = 0);

  // Where grooves part the bend, the face and its twin are but a piece of it. Takes in how far the others
  // reach along it.
  void ReachOver(PKxSheetPatch const& patch);

  // From the entry, 0 to almost 2 pi.
  double TurnTo(KyGePoint3d const& point) const;
  // Lays the flat against the skin after this turn, for which it gives up that length.
  KyGeMatrix3d CarryOver(double turn, double flatLength) const;
  // Where a point of the flat comes to lie on the skin, or `depth` under it.
  KyGePoint3d Wrapped(KyGePoint3d const& point, double depth = 0) const;

  KyGeMatrix3d Frame() const;
  KyGeLine3d Axis() const { return {axisPoint, turnAxis}; }
  // The rectangle of the flat that both skins take.
  BBox Strip() const { return InFlat(reach); }
  // Within that box of the flat both skins are the whole strip: there is no hole, pocket or slanted end.
  bool IsPlainWithin(BBox const& box) const;

  TJxFACE face;
  TJxEDGE entry;
  KyGePoint3d origin, axisPoint;                 // the middle of the entry, and its foot
  KyGeVector3d across, along, normal, turnAxis;  // of unit length; the normal points out of the sheet
  bool isInner = false;
  double innerRadius = 0, angle = 0;
  double neutralRadius = 0;  // flat length over angle: for the caller to set

  // Turn as x, and y: of both skins, and around those of their edges that don't run along its sides.
  BBox reach;
  std::vector<BBox> flaws;

private:
  void Survey(std::vector<TJxFACE> const& skins, std::vector<TJxFACE> const& floors);
  void SetSidesAside();
  std::vector<TJxFACE> LayersWithin(double thickness) const;
  BBox BoxOf(TJxEDGE const& edge) const;
  BBox InFlat(BBox const& turned) const;

  std::vector<BBox> m_sides;  // around the edges that run along its sides
  std::size_t m_pieces = 1;
};

// By the unfold style of that bend face, else by the part's. When the style has no value the result carries a
// record that names it, which is not posted yet.
BLxResult GetFlatLengthOfBend(OzeRef<PKxUserSettingsAttribute> const& settings, TJxFACE const& bend,
                              double innerRadius, double angle, double thickness, double& flatLength);
// Leaves that record, if the result has one, with the part's unfold style.
void PostAtUnfoldStyle(OzeRef<PKxUserSettingsAttribute> const& settings, BLxResult const& result);
