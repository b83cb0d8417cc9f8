// The layout of a corner where three bends meet, as it lies in the blank. The middle bend joins two plates;
// each plate has an outer bend and a flange, and the two flanges are mitred against each other.
//
//        plate   | middle |   plate
//     -----------+--------+-----------
//       outer   /    P     \   outer          The legs are the flanges' end edges, prolonged to where they
//     ---------F1  .'  '.  F2---------        cross, in the corner point P. A circle that touches both must
//       flange   .'      '.   flange          do so before they reach the flange points F1 and F2.
//
// A derived class draws the relief.
#pragma once

#include <array>

#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/sheet/TJxFlatReplacements.h"

class TJxOmbrelCornerReliefReplace : public TJxFlatReplacement {
public:
  enum EOmbrelCornerReliefType : std::int32_t { Plain, Legs, LargestCircle, Circle };

  /// Takes the edge and the ends of all three bends off the list of edges to replace. One edge of the corner
  /// then waits in `TJxUnfold::getOmbrelEdges`.
  static void Initialize(TJxUnfold& unfolder, TJxEDGE const& edge);

protected:
  /// The end of one bend on the front skin, as the outline runs.
  using Side = std::vector<TJxEDGE>;
  enum { kMiddle, kBefore, kAfter };

  TJxOmbrelCornerReliefReplace(EOmbrelCornerReliefType kind, TJxUnfold& unfolder)
      : TJxFlatReplacement(unfolder, nullptr), m_kind(kind)
  {
  }

  /// Takes the edge off its list and, unless the kind is `Plain`, finds all below; the body stays as it is.
  /// Fails when a flange's end is not straight, or the legs don't run together.
  BLxResult compute(TJxEDGE const& edge);
  /// For the derived class to change the body: all or nothing.
  BLxResult Redraw(std::function<BLxResult()> const& draw);

  EOmbrelCornerReliefType m_kind;
  std::array<Side, 3> m_sides;
  std::array<TJxEDGE, 2> m_legs;  ///< the outline comes along the first and leaves along the second
  KyGePlane m_front;              ///< with its normal out of the sheet
  KyGePoint3d m_corner;
  double m_opening = 0;  ///< the angle between the legs
  double m_largestRadius = 0;
};

namespace tjx {

TJxAttribType get_ATTRIB_TJX_UF_OmbrelReplace_TYPE();

}  // namespace tjx
