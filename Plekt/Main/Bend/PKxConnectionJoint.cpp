// The step of a connection that tells what kind of joint it is.

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Main/PKxConnectionState";

// The profile sketch's plane wins when the wire has one. Otherwise the plane comes from the wire's
// flange profile, and a missing profile or sketch plane is an error that leaves the plane as it
// was.
BLxResult GetProfilePlane(OzeRef<GYxWire> const& wire, KyGePlane& plane)
{
  if (OzeRef<GYxPlanarSketch> const sketch = PKxUtil::FindWireProfileSketch(wire)) {
    plane = KyGePlane(sketch->GetTransform()->GetTransform() * KyGePoint3d::kOrigin,
                      sketch->GetNormal()->GetVector());
    return {};
  }
  OzeRef<PKxFlangeProfile> const profile = PKxUtil::GetWireFlangeProfile(wire);
  if (!profile || !profile->GetSketchPlane())
    return BLxError(PKxCode::kNoProfileOrExtent, kSource);
  plane = profile->GetSketchPlane()->GetPlane();
  return {};
}

// The two end legs of a contour flange's path. Only a straight one joins the sheet, at an edge across the
// sketch.
struct ContourEnds {
  // The outer coedges of the path's chain. They are the same coedge when the path has a single
  // leg.
  TJxCOEDGE first, last;
  KyGeVector3d sketchNormal;

  KyGePoint3d Start() const { return tjx::coedge_start_position(first); }
  KyGePoint3d End() const { return tjx::coedge_end_position(last); }
  // The edge must be straight and run along the sketch normal, in either sense. With a normal of
  // (0,0,1), an edge along (0,0,-1) counts and one along (1,0,0) does not.
  bool RunsAcross(TJxEDGE const& edge) const
  {
    return tjx::is_LinearEdge(edge) && tjx::edge_mid_direction(edge).isParallelTo(sketchNormal, kResolution);
  }

  // The nearer one.
  TJxEDGE LegAt(TJxEDGE const& edge) const
  {
    KyGePoint3d const corner = tjx::edge_start_position(edge);
    // Measured from the edge's start position only. With the path's start 1 away and its end 5
    // away the first leg is taken; equal distances give the last.
    TJxEDGE const leg = tjx::get_edge(End().distanceTo(corner) > Start().distanceTo(corner) ? first : last);
    return RunsAcross(edge) && tjx::is_LinearEdge(leg) ? leg : TJxEDGE();
  }

  // Appends each edge of the sheet that an end lies on.
  TJxEDGE FindLegOn(TJxBODY const& sheet, PKxConnectionState::EdgeSets& edges) const
  {
    TJxEDGE found;
    // An edge is appended once for each end that matches, so two matches leave two entries and the
    // caller then drops them. The leg returned belongs to the last match.
    for (TJxEDGE const& edge : tjx::get_all_edges(sheet))
      for (auto const& [leg, point] :
           {std::pair(tjx::get_edge(first), Start()), {tjx::get_edge(last), End()}})
        if (RunsAcross(edge) && tjx::is_LinearEdge(leg) &&
            KyGeLineSeg3d(tjx::edge_start_position(edge), tjx::edge_end_position(edge)).isOn(point)) {
          edges.push_back({edge});
          found = leg;
        }
    return found;
  }
};

// Compares the leg with the normal of the sheet's broad face at the middle of the edge. For a
// normal of (0,0,1), a leg along (1,0,0) merely continues the sheet and gives kNoBend, while
// (0,0,1) or a slanted (1,0,1) gives kSingleBend.
PKxBendType::PKxBendTypeValue TypeOfJoint(TJxEDGE const& leg, TJxEDGE const& edge, double thickness)
{
  TJxFACE broad, side;
  (void)PKxQueryUtil::GetSheetMetalFaces(edge, thickness, broad, side, true);
  KyGeVector3d const normal = tjx::face_normal(broad, tjx::edge_mid_position(edge));
  return broad && !tjx::edge_mid_direction(leg).isPerpendicularTo(normal, kResolution)
             ? PKxBendType::kSingleBend
             : PKxBendType::kNoBend;
}

}  // namespace

// Does nothing while the private flag is set, so type and edges stay as they were. CreatePlate
// clears the flag, which lets this step run again for a new plate.
BLxResult PKxBendConnectionState::ComputeType(OzeRef<GYxWire> const& wire, TJxBODY const& first,
                                              TJxBODY const& second, KyGeVector3d const& direction,
                                              EdgeSets& edges)
{
  if (GetPrivateFlag())
    return {};
  KyGePlane plane;
  // Without a wire the plane stays default-constructed and the type is still computed.
  if (BLxResult found = wire ? GetProfilePlane(wire, plane) : BLxResult(); !found.IsOk())
    return found;

  // Noted before GetConnectionType runs, because that call can fill the list. Directions are taken
  // only from an edge it found, not from edges the caller supplied.
  bool const edgesGiven = !edges.empty();
  PKxBendType::PKxBendTypeValue type{};
  BLxResult result = PKxUtil::GetConnectionType(first, second, direction, plane, m_thickness->GetValue(),
                                                type, edges, m_behaviour.testsEdges);
  if (!edgesGiven && !edges.empty())
    TakeDirectionsFrom(edges.front().front());
  if (result.IsOk()) {
    // These two joggle kinds override the computed type, which makes IsDoubleBend true for them.
    // On a failed result the stored type is left alone.
    bool const forced =
        GetJoggleType() == PKxBendType::kDoubleBendKind3 || GetJoggleType() == PKxBendType::kDoubleBendKind4;
    SetType(forced ? PKxBendType::kParallelCodirectional : type);
  }
  return result;
}

// Refreshes both direction nodes from the faces that meet at the edge. A direction that can't be
// found is overwritten with a default vector, so no value from an earlier edge survives.
void PKxBendConnectionState::TakeDirectionsFrom(TJxEDGE const& edge)
{
  PKxSheetMetalFace broad, side;
  (void)PKxUtil::GetSheetMetalFaces(edge, m_thickness->GetValue(), true, broad, side);
  // The edge is looked up in the side face only after its bounds have been built from the loop; if
  // that fails there is no coedge.
  TJxCOEDGE const inSide =
      side.BuildEdgeBoundsFromLoop() ? tjx::find_coedge(edge, side.GetFace()) : TJxCOEDGE();
  if (m_referenceDirection)
    m_referenceDirection->SetVector(inSide ? tjx::coedge_start_direction(inSide) : KyGeVector3d());
  if (m_topNormal) {
    bool const flat = broad.IsValidFace() && tjx::is_PlanarFace(broad.GetFace());
    m_topNormal->SetVector(flat ? tjx::plane_normal(broad.GetFace()) : KyGeVector3d());
  }
}

// Works from the path's end legs instead of comparing the two bodies. One given straight edge is
// checked against the nearer leg; with none given, the first body is searched for an edge that an
// end lies on.
BLxResult PKxCFlangeConnectionState::ComputeType(OzeRef<GYxWire> const& wire, TJxBODY const& first,
                                                 TJxBODY const&, KyGeVector3d const&, EdgeSets& edges)
{
  if (GetPrivateFlag())
    return {};
  std::vector<TJxEDGE> const given = StraightEdgesOf(edges);
  // A contour flange joins at one edge at most, so several straight ones count as no joint and not
  // as an error.
  if (given.size() > 1) {
    edges.clear();
    SetType(PKxBendType::kNoBend);
    return {};
  }
  if (!wire)
    return {};
  auto const profile = wire->GetFragment()->ImmediatePredecessor<PKxContourFlangeProfile>(wire);
  OzeRef<GYxPath> const path = profile ? profile->GetPath() : nullptr;
  if (!path)
    return BLxError(PKxCode::kNoProfileOrExtent, kSource);
  std::vector<TJxCOEDGE> const chain =
      tjx::get_all_coedges(path->GetWire() ? path->GetWire()->GetModelerBody() : TJxBODY());
  // The front and back coedges are read next, so the chain must hold at least one.
  if (chain.empty())
    return PKxCode::kNotFound;

  ContourEnds const ends{chain.front(), chain.back(), path->GetPlanarSketch()->GetNormal()->GetVector()};
  // Each plane passes through an outer end of the path, with the path's direction there as its
  // normal.
  m_startPlane = KyGePlane(ends.Start(), tjx::coedge_start_direction(ends.first));
  m_endPlane = KyGePlane(ends.End(), tjx::coedge_end_direction(ends.last));
  TJxEDGE const leg = given.empty() ? ends.FindLegOn(first, edges) : ends.LegAt(given.front());
  // Only a single edge with a straight leg makes a joint. If both ends of the path touch the sheet
  // at two edges, the list is emptied and the type becomes kNoBend.
  if (!leg || edges.size() != 1)
    edges.clear();
  SetType(edges.empty() ? PKxBendType::kNoBend
                        : TypeOfJoint(leg, edges.front().front(), m_thickness->GetValue()));
  if (given.empty() && !edges.empty())
    TakeDirectionsFrom(edges.front().front());
  return {};
}
