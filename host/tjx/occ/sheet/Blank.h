// The flat sheet, seen from the front, for those who redraw its outline. All failures end the enclosing
// guard.
#pragma once

#include <vector>

#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/queries/TJxMeasure.h"

class TJxTagManager;
class TJxUnfold;

namespace tjx::occ {

/// An edge that was folded and unfolded with different K-factors, or fitted twice, is this close to its
/// shape.
inline constexpr double kSameShape = 10 * get_resabs();

/// By its points, whatever kind of curve it has.
bool IsStraight(TJxEDGE const& edge);

class Blank {
public:
  Blank(TJxUnfold const& unfolder, TJxEDGE const& frontEdge, TJxTagManager* tags);

  KyGeVector3d const& Normal() const { return m_normal; }
  /// From the front to the back.
  KyGeVector3d Through() const;
  TJxCOEDGE CoedgeOf(TJxEDGE const& edge) const;
  bool IsOnOutline(TJxCOEDGE const& coedge) const;
  /// Along the outline, which has the material to its left, and across the lines between front faces.
  TJxCOEDGE Next(TJxCOEDGE const& coedge) const;
  TJxCOEDGE Previous(TJxCOEDGE const& coedge) const;
  bool HasMaterialAt(KyGePoint3d const& point) const;

  /// These use up a closed wire on the front skin. They fail where other sheet lies within it than these
  /// front faces, and what hangs on them there.
  void Cut(TJxBODY const& outline, std::vector<TJxFACE> const& own) const;
  void Fill(TJxBODY const& outline, std::vector<TJxFACE> const& own) const;
  /// Closes a gap, in which nothing may lie. The patch stays a face of its own, so that the lines round it
  /// still show.
  void Patch(TJxBODY const& outline) const;

private:
  TJxCOEDGE Step(TJxCOEDGE const& coedge, TJxCOEDGE (*inLoop)(TJxCOEDGE const&)) const;
  void RequireNoOtherSheet(TJxBODY const& outline, std::vector<TJxFACE> own) const;
  TJxBODY Swept(TJxBODY const& outline) const;

  TJxUnfold const& m_unfolder;
  TJxBODY m_body;
  TJxTagManager* m_tags;
  KyGeVector3d m_normal;
};

}  // namespace tjx::occ
