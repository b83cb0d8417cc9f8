#include "host/tjx/TJxRefold.h"

#include <algorithm>
#include <set>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/TJxFlatBends.h"
#include "host/tjx/TJxMarks.h"
#include "host/tjx/TJxQueries.h"
#include "host/tjx/TJxUnfold.h"
#include "host/tjx/occ/FlatBend.h"
#include "host/tjx/occ/Guard.h"
#include "host/tjx/occ/SheetMap.h"
#include "host/tjx/occ/SheetSkins.h"

namespace tjx::occ {
namespace {

double ThicknessOf(std::vector<TJxFACE> const& strips, StripFrame const& frame)
{
  double thickness = 0;
  for (TJxFACE const& face : strips)
    thickness = std::max(thickness, (frame.origin - plane_point(face)).dotProduct(frame.normal));
  Require(thickness > get_resabs(), code::kNotASheet);
  return thickness;
}

Wrap WrapOf(BendValues const& values, StripFrame const& frame, double thickness)
{
  double const depth = (values.inside ? values.kFactor : 1 - values.kFactor) * thickness;
  return {Wrap::Fold,
          KyGe::ToOcc(frame.origin - frame.normal * depth).XYZ(),
          KyGe::ToOcc(frame.across).XYZ(),
          KyGe::ToOcc(values.inside ? -frame.normal : frame.normal).XYZ(),
          values.innerRadius + values.kFactor * thickness,
          values.angle};
}

std::vector<Junction> JunctionsOf(TJxBODY const& body, std::vector<TJxFACE> const& strips, double thickness)
{
  std::vector<SheetSkins::Face> faces;
  for (TJxFACE const& strip : strips) {
    faces.push_back({ShapeOf(strip), BroadSurface::Of(ShapeOf(strip)).value()});
    for (TJxEDGE const& extent : ExtentEdgesOf(strip))
      faces.back().junctionEdges.push_back(ShapeOf(extent));
  }
  return JunctionsUnder(*BodyOf(body)->topology, faces, thickness);
}

// An extent that two bends share stays one for the bend that is still flat.
void RemoveFlatMarks(std::vector<TJxFACE> const& strips)
{
  for (TJxFACE const& face : strips) {
    lose_entity(get_attrib(face, get_ATTRIB_TJX_UnfoldedBend_TYPE()));
    remove_refoldinfo_attrib(face);
    remove_no_combine_attrib(face);
    for (TJxEDGE const& extent : ExtentEdgesOf(face))
      if (!is_unfolded_bend_face_entity(get_adjacent_face(extent, face))) {
        remove_unfoldedbendextentedge_attrib(extent);
        remove_no_merge_attribute(extent);
        remove_generic_info_attrib(extent, TJxUnfold::s_TJX_JunctionOrderAttribName);
      }
  }
}

void RefoldBend(TJxBODY const& body, RefoldInfo const& bend, TJxTagManager* tags)
{
  std::optional<BendValues> const values = BendValues::Of(bend.face);
  Require(values && get_body(bend.face) == body && is_PlanarFace(bend.face) &&
              is_unfolded_BendExtent_Edge(bend.edge) && find_coedge(bend.edge, bend.face),
          code::kNoFlatBend);
  StripFrame const frame(bend.face, bend.edge);
  std::vector<TJxFACE> const strips = FacesInLineWith(bend.face, frame);
  double const thickness = ThicknessOf(strips, frame);

  SheetParting const parting(ShapeOf(body), JunctionsOf(body, strips, thickness));
  Require(parting.BrokenFaces().empty());
  std::set<int> stripZones;
  for (TJxFACE const& face : strips)
    stripZones.insert(parting.SiteOfOriginal(ShapeOf(face)).zone);
  auto const wrapOf = [&, wrap = WrapOf(*values, frame, thickness)](int zone, gp_XYZ const&) {
    return stripZones.contains(zone) ? std::optional(wrap) : std::nullopt;
  };
  SheetLayout const layout = LayOut(parting, parting.SiteOfOriginal(ShapeOf(bend.edge)), wrapOf);
  Require(layout.ring.empty(), code::kClosedRing);

  RemoveFlatMarks(strips);
  Change change = MapSheet(body, parting, layout);
  // The wall of a hole that the unfolding had to part lies on one surface again.
  MergeWhereSound(body, change);
  SettleSheet(body, parting, layout, change, tags);
}

}  // namespace
}  // namespace tjx::occ

TJxRefold::TJxRefold(OzeRef<TJxPartition> const&, TJxBODY& body, std::vector<RefoldInfo> const& bends,
                     TJxTagManager* tags)
    : m_body(body), m_bends(bends), m_tags(tags)
{
}

BLxResult TJxRefold::compute()
{
  return tjx::occ::Operate({m_body}, [&] {
    tjx::occ::RequireAlive(m_body);
    for (RefoldInfo const& bend : m_bends)
      tjx::occ::RefoldBend(m_body, bend, m_tags);
  });
}
