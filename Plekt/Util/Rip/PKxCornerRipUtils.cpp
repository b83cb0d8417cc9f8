#include "Plekt/Util/Rip/PKxCornerRipUtils.h"

#include <algorithm>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

PKxRipSidePlanes PKxRipSidePlanes::At(TJxFACE const& face, TJxEDGE const& edge, KyGePoint3d const& point,
                                      double thickness)
{
  KyGeVector3d const normal = tjx::face_normal(face, point);
  return {KyGePlane(point, normal), KyGePlane(point - normal * thickness, -normal),
          tjx::coedge_position_direction(tjx::find_coedge(edge, face), point).crossProduct(normal).normal()};
}

namespace {

// Two bends that are not equally steep in the middle of their mitre have twins that meet elsewhere.
TJxEDGE FindEdgeOfTwins(TJxEDGE const& edge, std::vector<TJxFACE> const& faces, double thickness)
{
  TJxFACE const first = tjx::find_partner_face(faces[0], edge, thickness),
                second = tjx::find_partner_face(faces[1], edge, thickness);
  std::vector<TJxEDGE> const shared =
      first && second ? PKxCornerUtil::GetEdgesSharedWithFace(first, second) : std::vector<TJxEDGE>();
  auto const nearest = std::ranges::min_element(shared, {}, [&](TJxEDGE const& other) {
    return tjx::edge_mid_position(other).distanceTo(tjx::edge_mid_position(edge));
  });
  return nearest == shared.end() ? TJxEDGE() : *nearest;
}

}  // namespace

namespace PKxCornerRipUtils {

// The twins of both faces touch the planes that lie one thickness under the edge's middle. A cylinder does so
// along one line only, which then says where on the planes' common line the twins meet.
BLxResult GetPartnerCornerEdge(TJxEDGE const& edge, double thickness, TJxEDGE& partner)
{
  partner = {};
  std::vector<TJxFACE> faces = tjx::get_ordered_faces_on_edge(edge);
  if (faces.size() != 2)
    return PKxCode::kNotFound;
  if (tjx::is_PlanarFace(faces[0]))
    std::swap(faces[0], faces[1]);
  if (!tjx::is_PlanarFace(faces[1]) && !tjx::is_CylindricalFace(faces[1]))
    return PKxCode::kNotFound;

  KyGePoint3d const middle = tjx::edge_mid_position(edge);
  PKxRipSidePlanes const own = PKxRipSidePlanes::At(faces[0], edge, middle, thickness);
  KyGePoint3d meeting, onAxis;
  KyGeVector3d along = own.cross;
  if (!tjx::is_PlanarFace(faces[0]) &&
      !(tjx::is_CylindricalFace(faces[0]) && tjx::get_face_axis(faces[0], onAxis, along)))
    return PKxCode::kNotFound;
  if (!PKxRipSidePlanes::At(faces[1], edge, middle, thickness)
           .second.intersectWith(KyGeLine3d(own.second.pointOnPlane(), along), meeting, kResolution))
    return PKxCode::kNotFound;

  partner = tjx::find_edge_at_point(tjx::get_body(edge), meeting, 10 * tjx::get_resabs());
  if (!partner && !tjx::is_PlanarFace(faces[0]))
    partner = FindEdgeOfTwins(edge, faces, thickness);
  return partner ? BLxResult() : PKxCode::kNotFound;
}

BLxResult OrderSidePlanes(PKxRipSidePlanes& a, PKxRipSidePlanes& b, double& angle)
{
  if (a.first.isParallelTo(b.first, kResolution))
    return PKxCode::kNotFound;
  angle = a.cross.angleTo(b.cross);
  if (b.cross.dotProduct(a.first.normal()) > 0)
    std::swap(a.first, a.second);
  if (a.cross.dotProduct(b.first.normal()) > 0)
    std::swap(b.first, b.second);
  return {};
}

KyGePlane Moved(KyGePlane const& plane, double alongNormal)
{
  return {plane.pointOnPlane() + plane.normal() * alongNormal, plane.normal()};
}

BLxResult KeepBehind(KyGePlane const& plane, TJxBODY const& body)
{
  TJxFACE face;
  TJxBODY sheet;
  BLxResult const made = tjx::make_unbounded_planar_face(plane, true, face, sheet);
  return made.IsOk() ? tjx::subtract(sheet, body) : made;
}

}  // namespace PKxCornerRipUtils
