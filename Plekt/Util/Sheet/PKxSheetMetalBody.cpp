/*
 * Builds a slab from a planar outline, half its thickness to either side. Both constructors end in
 * Validate, which drops empty bounds, settles the normal and sets the flag on which GetFaceCount,
 * and so the building of faces, depends. MakeSolidBody then takes the border of each face from
 * GetFaceWire, covers it and stitches it to the faces before.
 */
#include "Plekt/Util/Sheet/PKxSheetMetalBody.h"

#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxFaceEditing.h"

PKxSheetMetalBody::PKxSheetMetalBody(PKxContour outline, double thickness)
    : m_contour(std::move(outline)), m_thickness(thickness)
{
  Validate();
}

PKxSheetMetalBody::PKxSheetMetalBody(PKxContour path, double thickness, KyGeVector3d const& normal)
    : m_contour(std::move(path)), m_thickness(thickness), m_normal(normal), m_path(true)
{
  Validate();
}

void PKxSheetMetalBody::Validate()
{
  std::erase_if(m_contour, [](PKxEdgeBounds const& bound) {
    return bound.GetCurve() == nullptr || bound.GetCurve()->isDegenerate();
  });
  if (!(m_path ? IsChained(m_contour, kResolution) : IsClosed(m_contour, kResolution)))
    return;
  // A normal handed in wins, then the one of an arc; if all are zero, the body stays invalid.
  if (m_normal.isZeroLength())
    m_normal = NormalOfFirstArc(m_contour);
  if (m_normal.isZeroLength())
    m_normal = NormalAtFirstCorner(m_contour);
  m_valid = !m_normal.isZeroLength() && std::ranges::all_of(m_contour, [](PKxEdgeBounds const& bound) {
    return bound.GetCurve()->isPlanar();
  });
}

bool PKxSheetMetalBody::GetFaceWire(int face, std::vector<KyGePoint3d>& points,
                                    std::vector<std::unique_ptr<KyGeCurve3d>>& curves) const
{
  points.clear();
  curves.clear();
  auto const isPlain = [](PKxEdgeBounds const& bound) {
    return bound.IsLinearBounds() || bound.IsCircularBounds();
  };
  if (face < 0 || face >= GetFaceCount() || !std::ranges::all_of(m_contour, isPlain))
    return false;

  KyGeVector3d const up = m_normal.normal() * (m_thickness / 2);
  auto const add = [&](KyGeCurve3d const& curve, KyGeVector3d const& shift, bool backwards) {
    KyGeCurve3d& added = *curves.emplace_back(curve.copy());
    added.transformBy(KyGeMatrix3d::translation(shift));
    if (backwards)
      added.reverseParam();
    // Read after the reversal, so each point is the start of the curve at the same index.
    points.push_back(added.evalShare(0));
  };
  if (face == 0) {
    for (PKxEdgeBounds const& bound : m_contour)
      add(*bound.GetCurve(), up, false);
  } else if (face == GetFaceCount() - 1) {
    for (auto bound = m_contour.rbegin(); bound != m_contour.rend(); ++bound)
      add(*bound->GetCurve(), -up, true);
  } else {
    PKxEdgeBounds const& bound = m_contour[face - 1];
    // Back along the upper border, down, forth along the lower one and up. The first and last
    // faces run their borders the other way, so each shared edge is used once in each direction.
    add(*bound.GetCurve(), up, true);
    add(KyGeLineSeg3d(bound.GetStartPoint() + up, up * -2), {}, false);
    add(*bound.GetCurve(), -up, false);
    add(KyGeLineSeg3d(bound.GetEndPoint() - up, up * 2), {}, false);
  }
  return true;
}

BLxResult PKxSheetMetalBody::MakeSolidBody(OzeRef<TJxPartition> const& partition, TJxBODY& slab) const
{
  slab = {};
  TJxBODY sewn;
  // An invalid body has no faces; one pass is made all the same, so that GetFaceWire fails and a
  // status comes back instead of an empty success.
  for (int face = 0; face < std::max(GetFaceCount(), 1); ++face) {
    std::vector<KyGePoint3d> points;
    std::vector<std::unique_ptr<KyGeCurve3d>> owned;
    if (!GetFaceWire(face, points, owned))
      return PKxCode::kNotFound;
    std::vector<KyGeCurve3d const*> curves;
    std::ranges::transform(owned, std::back_inserter(curves), [](auto const& curve) { return curve.get(); });

    TJxBODY sheet;
    BLxResult result = tjx::build_wire(true, points, curves, sheet, partition);
    if (result.IsOk())
      result = tjx::cover_wires(sheet);
    if (result.IsOk() && sewn)
      result = tjx::stitch(sewn, sheet);
    if (!result.IsOk())
      return result;
    if (!sewn)
      sewn = sheet;
  }
  // Set last, so slab stays empty on failure.
  slab = sewn;
  return {};
}
