#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxProfileCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxCurve2Traversal.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureMarks.h"
#include "host/wd/WDxTagMgrSingleEdgeFlangeExtrude.h"
#include "host/wd/WDxTagMgrSweep.h"

namespace {

constexpr char const* kFile = "Util/PKxUtil";

BLxResult CopyProfile(OzeRef<GYxWire> const& profile, OzeSegment* segment,
                      WDxFeatureIdentifier const& feature, TJxBODY& copy, KyGePoint3d& onProfile)
{
  copy = profile ? profile->CopyWireBody(feature, tjx::PartitionOfOzeSegmented(segment)) : TJxBODY();
  if (!copy)
    return BLxError(PKxCode::kProfileMissing, kFile);
  if (tjx::is_wire_self_intersecting(copy) || !tjx::find_point_on_profile(copy, onProfile))
    return BLxError(PKxCode::kProfileCrossesItself, kFile);
  return {};
}

// A profile without a plane stays where it is; the sweep then refuses it, or makes a wall of it.
BLxResult MoveIntoPlaneThrough(KyGePoint3d const& point, TJxBODY const& wire, KyGePoint3d const& onWire)
{
  KyGeVector3d normal;
  if (!tjx::find_normal_to_profile(wire, normal))
    return {};
  KyGeVector3d const way = onWire.orthoProject(KyGePlane(point, normal)) - onWire;
  return way.length() <= tjx::get_resabs() ? BLxResult() : tjx::translate_body(wire, way);
}

WDxFeatureIdentifier BendOf(WDxFeatureIdentifier const& flange, OzeRef<GYxFragment> const& fragment)
{
  PKxFeatureTagEntry plate, bend, corner;
  if (!flange.IsNull())
    PKxNameUtil::GetFlangeSubFeatureNodeIds(flange.FeatureTag().front(), fragment, plate, bend, corner);
  return WDxFeatureTag{bend};
}

void NoteWay(TJxBODY const& plate, KyGePoint3d const& onProfile, KyGeVector3d const& way)
{
  std::vector<TJxFACE> skins = tjx::get_all_faces(plate);
  std::erase_if(skins, [&](TJxFACE const& face) { return !tjx::plane_normal(face).isParallelTo(way); });
  WDxFeatureMarks::SetFeatureOrientationCurve(skins, KyGeLineSeg3d(onProfile, onProfile + way));
}

// The path that a contour flange's profile makes the wire from.
OzeRef<GYxPath> FindContourFlangePath(OzeRef<GYxWire> const& wire)
{
  auto const profile = wire->GetFragment()->ImmediatePredecessor<PKxContourFlangeProfile>(wire);
  return profile ? profile->GetPath() : nullptr;
}

// The last sharp edge at the vertex that runs along the plate between two planes.
TJxEDGE CornerEdgeAt(TJxVERTEX const& vertex, KyGeVector3d const& span)
{
  TJxEDGE corner;
  for (TJxEDGE const& edge : tjx::get_edges_from_vertex(vertex)) {
    if (tjx::is_LinearEdge(edge) && !tjx::is_blend_smooth(edge) &&
        tjx::edge_start_direction(edge).isParallelTo(span))
      corner = edge;
  }
  TJxFACE first, second;
  tjx::get_manifold_adjacent_faces(corner, first, second);
  return tjx::is_PlanarFace(first) && tjx::is_PlanarFace(second) ? corner : TJxEDGE();
}

}  // namespace

BLxResult PKxUtil::ExtrudePlateFromWire(OzeSegment* segment, WDxFeatureIdentifier const& feature,
                                        OzeRef<GYxWire> const& profile, KyGePoint3d const& from,
                                        KyGePoint3d const& to, bool extrude,
                                        WDxBendConnectionStateData const& connection, double thickness,
                                        bool prepareFaces, bool withFaceTracking, TJxBODY& plate)
{
  TJxBODY body;
  KyGePoint3d onProfile;
  if (BLxResult copied = CopyProfile(profile, segment, feature, body, onProfile); !copied.IsOk())
    return copied;
  if (BLxResult moved = MoveIntoPlaneThrough(from, body, onProfile); !moved.IsOk())
    return moved;

  KyGeVector3d const way = to - from;
  BLxResult result;
  if (extrude) {
    WDxTagMgrSingleEdgeFlangeExtrude names(WDxScope::kFlangePlate, feature, connection,
                                           BendOf(feature, profile->GetFragment()));
    result = TJxExtrude(body, way, 0.0, &names).compute();
  } else {
    WDxTagMgrSweep names(WDxScope::kSweep, feature, profile->GetLoopId());
    names.AnnotationsOn();
    result = tjx::sweep_profile_vec(body, way);
  }
  if (!result.IsOk())
    return result;
  plate = body;
  if (!extrude)
    NoteWay(plate, onProfile, way);

  // The plate is good whether or not its faces can be parted.
  if (prepareFaces && !withFaceTracking)
    (void)SplitCapFacesAtBends(plate, thickness, &way, true);
  else if (prepareFaces)
    (void)(extrude ? SplitBendEndFaces(plate, thickness, true) : TrackFacesWithDetailEdges(plate, thickness));
  return result;
}

// All loops are swept as one face: cutting 400 holes one by one would take a thousand times as long.
BLxResult PKxUtil::SweepPlateFromWire(OzeSegment* segment, WDxFeatureIdentifier const& feature,
                                      OzeRef<GYxWireSet> const& wires, KyGeVector3d const& way,
                                      TJxBODY& plate)
{
  if (!wires || wires->GetWires().empty())
    return {};
  std::vector<TJxBODY> outlines, holes;
  KyGePoint3d onProfile;
  for (OzeRef<GYxWire> const& wire : wires->GetWires()) {
    TJxBODY copy;
    if (BLxResult copied = CopyProfile(wire, segment, feature, copy, onProfile); !copied.IsOk())
      return copied;
    (outlines.empty() || wire->AddsMaterial() ? outlines : holes).push_back(copy);
  }

  WDxTagMgrSweep names(WDxScope::kSweep, feature, wires->GetWires().front()->GetLoopId());
  TJxBODY body;
  BLxResult result =
      tjx::sweep_region_vec(outlines, holes, way, 0.0, body, tjx::PartitionOfOzeSegmented(segment), &names);
  if (result.IsOk()) {
    plate = body;
    NoteWay(plate, onProfile, way);
  }
  return result;
}

void PKxCFlangeConnectionState::CollectProfileCornerEdges(OzeRef<GYxWire> const& wire, TJxBODY const& plate)
{
  m_profileEdges.clear();
  m_cornerKeys.clear();
  m_concaveFlags.clear();
  OzeRef<GYxPath> const path = wire ? FindContourFlangePath(wire) : nullptr;
  KyGeVector3d normal;
  if (!path || path->GetLoops().empty() || !tjx::find_normal_to_profile(wire->GetModelerBody(), normal))
    return;

  KyGePlane const startCap(m_plateStart, normal);
  auto const& curves = path->GetLoops().front()->GetTraversals();
  for (std::size_t i = 1; i < curves.size(); ++i) {
    GYxIPoint2 const corner = curves[i]->GetStartPoint();
    TJxVERTEX const vertex =
        tjx::find_vertex_at_point(plate, corner.GetPosition3d().orthoProject(startCap), tjx::get_resabs());
    if (TJxEDGE const edge = CornerEdgeAt(vertex, m_plateSpan)) {
      m_profileEdges.push_back(edge);
      m_cornerKeys.push_back(PKxNameUtil::GetReferencedNodeId(corner.FindGeomOrInstGeom()));
      m_concaveFlags.push_back(tjx::is_edge_concave(edge) ? 1 : 0);
    }
  }
}
