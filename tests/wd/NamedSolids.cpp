#include "tests/wd/NamedSolids.h"

#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/TJxBuilding.h"
#include "host/tjx/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrSweep.h"

namespace {

void TagEdges(TJxBODY const& wire, std::uint32_t feature, std::uint32_t firstNumber)
{
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(wire)) {
    WDxGenTag tag;
    tag.SetProfileEdgeTag(firstNumber++);
    WDxNameUtil::MakeGenTagAttrib(tjx::get_edge(coedge), Feature(feature), tag);
  }
}

}  // namespace

WDxFeatureIdentifier Feature(std::uint32_t nodeId)
{
  return WDxFeatureTag{WDxFeatureId(nodeId)};
}

TJxBODY TaggedPolygon(std::vector<KyGePoint3d> const& corners, std::uint32_t feature)
{
  TJxBODY wire;
  EXPECT_TRUE(tjx::build_wire(true, corners, {}, wire).IsOk());
  TagEdges(wire, feature, 1);
  return wire;
}

TJxBODY Swept(TJxBODY const& wire, KyGeVector3d const& way, std::uint32_t feature, std::uint32_t loopId)
{
  WDxTagMgrSweep names(0, WDxScope::kSweep, NamingVersion_LATEST(), Feature(feature), loopId);
  names.AnnotationsOn();
  EXPECT_TRUE(tjx::sweep_profile_vec(wire, way).IsOk());
  return wire;
}

TJxBODY NamedBox(KyGePoint3d const& min, KyGePoint3d const& max, std::uint32_t feature)
{
  TJxBODY const outline =
      TaggedPolygon({min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}}, feature);
  return Swept(outline, {0, 0, max.z - min.z}, feature);
}

TJxBODY NamedCylinder(KyGePoint3d const& foot, double radius, double height, std::uint32_t feature,
                      std::uint32_t number)
{
  KyGeCircArc3d const circle(foot, KyGeVector3d::kZAxis, radius);
  TJxBODY wire;
  EXPECT_TRUE(tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, wire).IsOk());
  TagEdges(wire, feature, number);
  return Swept(wire, {0, 0, height}, feature, number);
}

TJxFACE FaceAt(TJxBODY const& body, KyGePoint3d const& point)
{
  TJxFACE face = tjx::find_face_at_point(body, point, tjx::get_resabs());
  EXPECT_TRUE(face);
  return face;
}

TJxEDGE EdgeAt(TJxBODY const& body, KyGePoint3d const& point)
{
  TJxEDGE edge = tjx::find_edge_at_point(body, point, tjx::get_resabs());
  EXPECT_TRUE(edge);
  return edge;
}
