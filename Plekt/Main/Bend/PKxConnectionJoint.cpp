// The middle steps of a connection: what kind of joint it is, and what must be trimmed and built for it.

#include <algorithm>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Main/PKxConnectionState";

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

std::ptrdiff_t CountStraight(PKxConnectionState::EdgeSets const& edges)
{
  std::ptrdiff_t count = 0;
  for (std::vector<TJxEDGE> const& set : edges)
    count += std::ranges::count_if(set, [](TJxEDGE const& edge) { return tjx::is_LinearEdge(edge); });
  return count;
}

}  // namespace

// ---- The kind of joint

BLxResult PKxBendConnectionState::ComputeType(OzeRef<GYxWire> const& wire, TJxBODY const& first,
                                              TJxBODY const& second, KyGeVector3d const& direction,
                                              EdgeSets& edges)
{
  if (GetPrivateFlag())
    return {};
  KyGePlane plane;
  if (BLxResult found = wire ? GetProfilePlane(wire, plane) : BLxResult(); !found.IsOk())
    return found;

  bool const edgesGiven = !edges.empty();
  PKxBendType::PKxBendTypeValue type{};
  BLxResult result = PKxUtil::GetConnectionType(first, second, direction, plane, m_thickness->GetValue(),
                                                type, edges, m_behaviour.testsEdges);
  if (!edgesGiven && !edges.empty())
    TakeDirectionsFrom(edges.front().front());
  if (result.IsOk()) {
    bool const forced =
        GetJoggleType() == PKxBendType::kDoubleBendKind3 || GetJoggleType() == PKxBendType::kDoubleBendKind4;
    SetType(forced ? PKxBendType::kParallelCodirectional : type);
  }
  return result;
}

void PKxBendConnectionState::TakeDirectionsFrom(TJxEDGE const& edge)
{
  PKxSheetMetalFace broad, side;
  (void)PKxUtil::GetSheetMetalFaces(edge, m_thickness->GetValue(), true, broad, side);
  TJxCOEDGE const inSide =
      side.BuildEdgeBoundsFromLoop() ? tjx::find_coedge(edge, side.GetFace()) : TJxCOEDGE();
  if (m_referenceDirection)
    m_referenceDirection->SetVector(inSide ? tjx::coedge_start_direction(inSide) : KyGeVector3d());
  if (m_topNormal) {
    bool const flat = broad.IsValidFace() && tjx::is_PlanarFace(broad.GetFace());
    m_topNormal->SetVector(flat ? tjx::plane_normal(broad.GetFace()) : KyGeVector3d());
  }
}

BLxResult PKxCFlangeConnectionState::ComputeType(OzeRef<GYxWire> const& wire, TJxBODY const&, TJxBODY const&,
                                                 KyGeVector3d const&, EdgeSets& edges)
{
  if (GetPrivateFlag())
    return {};
  if (CountStraight(edges) <= 1)
    return wire ? BLxError(PKxCode::kNoProfileOrExtent, kSource) : BLxResult();
  edges.clear();
  SetType(PKxBendType::kNoBend);
  return {};
}

// ---- Trimming to the bend, and the bend

BLxResult PKxBendConnectionState::TrimExtend(WDxFeatureIdentifier const&, OzeSegment*, TJxBODY& first,
                                             TJxBODY& second, EdgeSets const& edges, std::vector<TJxEDGE>&,
                                             int&, TagData const*, bool,
                                             OzeRef<GYxToolBodyCacheAttribute> const& cache, bool)
{
  bool const flat = m_type->GetValue() == PKxConnectionType::kNoBend;
  SetPrivateFlag(flat || edges.empty());
  if (flat)
    return PKxPrimitive::JoinPlate(second, first, cache);
  return edges.empty() ? BLxResult() : BLxError(PKxCode::kSeparatePlatesNotJoined, kSource);
}

BLxResult PKxHemConnectionState::TrimExtend(WDxFeatureIdentifier const&, OzeSegment*, TJxBODY&, TJxBODY&,
                                            EdgeSets const& edges, std::vector<TJxEDGE>&, int&,
                                            TagData const*, bool, OzeRef<GYxToolBodyCacheAttribute> const&,
                                            bool)
{
  m_reliefs.clear();
  ClearPreviewData();
  SetPrivateFlag(false);
  return BLxError(
      CountStraight(edges) == 0 ? PKxCode::kHemWithoutStraightEdge : PKxCode::kSeparatePlatesNotJoined,
      kSource);
}

BLxResult PKxBendConnectionState::ComputeConnectionBody(TJxBODY const&, EdgeSets const&, TJxBODY& connection,
                                                        OzeSegment*, WDxFeatureIdentifier&, TagData const*)
{
  connection = m_connectionBody = {};
  m_reliefs.clear();
  return BLxError(PKxCode::kSeparatePlatesNotJoined, kSource);
}
