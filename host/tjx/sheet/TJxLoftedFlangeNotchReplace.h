// The layout of a notch of a lofted flange, as it lies in the blank. A derived class draws it.
//
//              apex
//               .                   The outline arrives at the start and leaves at the end, with the material
//             .' `.                 to its left.
//     ------+'     `+------
//         start    end
#pragma once

#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/sheet/TJxFlatReplacements.h"

class TJxLoftedFlangeNotchReplace : public TJxFlatReplacement {
public:
  virtual ~TJxLoftedFlangeNotchReplace() = default;

  /// Takes the edge and all of its notch off the list of edges to replace. One of them then waits in
  /// `TJxUnfold::GetLoftedFlangeNotchEdges`.
  static void Initialize(TJxUnfold& unfolder, TJxEDGE const& edge);

protected:
  enum EKind : std::int32_t { Finished, OneLeg, TwoLegs, RoundedApex };

  explicit TJxLoftedFlangeNotchReplace(TJxUnfold& unfolder) : TJxFlatReplacement(unfolder, nullptr) {}

  /// Takes the edge off its list and finds the layout; the body stays as it is. The notches of
  /// `TJxLoftedFlange` are cut square through flat facets, so they are `Finished` as they lie.
  virtual BLxResult compute(TJxEDGE const& edge);
  /// For the derived class to change the body: all or nothing.
  BLxResult Redraw(std::function<BLxResult()> const& draw);
  /// The ends of these centre lines that lie on the notch, for as long as it is not redrawn.
  std::vector<TJxVERTEX> EndsOnNotch(TJxBODY const& centreLines) const;
  /// Moves each along its line to the nearest point of the outline. The extents are edges of the blank, and
  /// have followed by themselves.
  void AdjustExtentsAndCenterlines(std::vector<TJxVERTEX> const& ends) const;

  EKind m_kind = Finished;
  TJxBODY m_blank;
  TJxVERTEX m_start, m_end;  ///< on the front skin
  KyGePoint3d m_apex;
  double m_filletRadius = 0;
  KyGePlane m_front;  ///< with its normal out of the sheet
};

namespace tjx {

TJxAttribType get_ATTRIB_TJX_UF_LoftedFlangeNotch_TYPE();

}  // namespace tjx
