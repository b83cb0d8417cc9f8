#include "tests/wd/NamedSolids.h"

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
  TJxBODY wire = solids::Polygon(corners);
  TagEdges(wire, feature, 1);
  return wire;
}

TJxBODY Swept(TJxBODY const& wire, KyGeVector3d const& way, std::uint32_t feature, std::uint32_t loopId)
{
  WDxTagMgrSweep names(WDxScope::kSweep, Feature(feature), loopId);
  names.AnnotationsOn();
  return solids::Swept(wire, way);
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
  TJxBODY const wire = solids::Circle(foot, KyGeVector3d::kZAxis, radius);
  TagEdges(wire, feature, number);
  return Swept(wire, {0, 0, height}, feature, number);
}
