// What the host's patterns and the flat pattern ask about punches.

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/PunchTool/GYxPunchToolAligner.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "Plekt/PunchTool/PKxPunchAttributes.h"
#include "Plekt/PunchTool/PKxPunchCompute.h"
#include "host/blx/BLxGUID.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/interfaces/IFxPunchToolUtil.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"

namespace {

bool IsMadeBy(GYxFeature const& feature, WDxFeatureTag const& owner)
{
  return std::ranges::count(owner, feature.GetNodeId(), &WDxFeatureId::NodeId) > 0;
}

// The planar faces round each punch that the pattern has made, by the punch's path.
std::map<WDxFeatureTag, std::set<TJxFACE>> FacesAroundOccurrences(GYxPattern const& pattern,
                                                                  GYxFeature const& punch)
{
  std::map<WDxFeatureTag, std::set<TJxFACE>> around;
  for (TJxFACE const& face : tjx::get_all_faces(pattern.GetParticipatingSolid()->GetModelerBody())) {
    WDxFeatureTag path = WDxNameUtil::GetOwnerFeature(face);
    if (!IsMadeBy(punch, path) || path.front().NodeId() != pattern.GetNodeId())
      continue;
    path.erase(std::ranges::find(path, punch.GetNodeId(), &WDxFeatureId::NodeId) + 1, path.end());
    std::set<TJxFACE>& bases = around[path];
    for (TJxFACE const& base : tjx::get_all_adjacent_faces(face))
      if (tjx::is_PlanarFace(base) && !IsMadeBy(punch, WDxNameUtil::GetOwnerFeature(base)))
        bases.insert(base);
  }
  return around;
}

// A punch across bends was placed on the flat sheet. Only a face in the plane of its sketch lay there as it
// lies now; the sketch's own serves even when the punch doesn't touch it.
void KeepFacesInPlane(std::set<TJxFACE>& faces, KyGeMatrix3d const& placement,
                      GYxPunchToolTransformMap const& map)
{
  std::vector<TJxFACE> sketchedOn;
  if (auto const face = OzeCast<GYxFace>(map.GetPlanarSketch()->GetPlacementNode()))
    face->GetFace(sketchedOn);
  faces.insert(sketchedOn.begin(), sketchedOn.end());
  KyGeVector3d const normal = placement * KyGeVector3d::kZAxis;
  std::erase_if(faces, [&](TJxFACE const& face) {
    return !tjx::plane_normal(face).isCodirectionalTo(normal) ||
           std::abs((tjx::plane_point(face) - placement * KyGePoint3d::kOrigin).dotProduct(normal)) >
               tjx::get_resabs();
  });
}

class PKGYxIFxPunchToolUtil final : public OzeStatic<IFxPunchToolUtil> {
public:
  PKGYxIFxPunchToolUtil() : OzeStatic(BLxGuidForIFxPunchToolUtil()) {}

  bool IsPunchToolFeature(OzeRef<GYxFeature> feature) override
  {
    return feature && feature->GetTemplate() && feature->FindAttribute<GYxPunchToolFeatureInfoAttribute>();
  }

  BLxGUID const& GetPunchToolTemplateGuid() override
  {
    return KindOf(PKxFeatureKind::kPunchTool).templateGuid;
  }

  bool PreMultiplyPunchPlacement(OzeRef<GYxNode> node, KyGeMatrix3d const& motion) override
  {
    auto const map = OzeCast<GYxPunchToolTransformMap>(node);
    if (map && map->GetPlanarSketch())
      map->GetPlanarSketch()->GetTransform()->PreMultiplyBy(motion);
    return map.HasTarget();
  }

  bool TransformPunchPlacement(OzeRef<GYxNode> node, KyGeMatrix3d const& motion) override
  {
    auto const map = OzeCast<GYxPunchToolTransformMap>(node);
    if (PreMultiplyPunchPlacement(node, motion) && map->GetPlanarSketch()) {
      map->GetPlanarSketch()->GetNormal()->TransformBy(motion);
      map->ComputeMap(map->GetAngleValue());
    }
    return map.HasTarget();
  }

  bool IsPunchToolAligner(OzeRef<GYxNode> node) override
  {
    return OzeCast<GYxPunchToolAligner>(node).HasTarget();
  }

  void TrackPatternedPunchPositions(OzeRef<GYxPattern> pattern, OzeRef<GYxFeature> feature,
                                    WDxFeatureTag const& occurrence) override
  {
    auto const punch = OzeCast<PKGYxPunchToolFeature>(feature);
    OzeRef<GYxPunchToolTransformMap> const map = punch ? punch->GetTransformMap() : nullptr;
    if (!pattern || !pattern->GetParticipatingSolid() || !map || !map->GetPlanarSketch() ||
        !map->GetOriginalTransform())
      return;
    std::set<std::string> const tracked =
        tjx::get_robust_punch_ids(pattern->GetParticipatingSolid()->GetModelerBody());
    auto around = FacesAroundOccurrences(*pattern, *punch);
    for (GYxSketchOccGeom const& centre : map->GetCenterpoints())
      if (WDxFeatureTag path = occurrence; !path.empty()) {  // its walls may be its neighbours'
        path.emplace_back(punch->GetNodeId(), centre.GetProfileTag().first);
        around[path];
      }
    for (auto& [path, faces] : around) {
      if (tracked.contains(TJxBrepPunch::GenerateRobustPunchId(path)))
        continue;
      auto const centre = std::ranges::find(map->GetCenterpoints(), path.back().ArrayElemId(),
                                            [](auto const& point) { return point.GetProfileTag().first; });
      KyGeMatrix3d const placement = GYxPattern::GetPathTransform(path, pattern->GetFragment()) *
                                     map->GetTransform(*centre)->GetTransform();
      if (punch->IsAcrossBends())
        KeepFacesInPlane(faces, placement, *map);
      TrackPunch(faces, placement, path);
    }
  }

  OzeRef<GYxWire3d> GetAlternateRepresentationWire(OzeRef<GYxFeature> punch) override
  {
    auto const tool = punch ? OzeCast<GYxComplexTemplate>(punch->GetTemplate()) : nullptr;
    for (std::size_t position = 0; tool && position < tool->GetArgs().size(); ++position)
      if (tool->GetArgs()[position]->FindAttribute<GYxTemplateAltRepWireAttr>())
        return punch->GetState<GYxWire3d>(position);
    return {};
  }
} punchToolUtil;

}  // namespace
