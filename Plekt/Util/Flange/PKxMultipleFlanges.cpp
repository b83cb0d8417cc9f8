#include "Plekt/Util/Flange/PKxMultipleFlanges.h"

#include "Plekt/Util/Flange/PKxFlangePairing.h"
#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Util/Flange/PKxExtentsUtil.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Pass = PKxFlangeEnd::PassMode;

// The flanges of one feature, for one compute.
class MultipleFlanges {
public:
  MultipleFlanges(PKxFlangeSettings const& settings, PKxFlangeLayout const& layout, PKxCornerTable& corners)
      : m_settings(settings), m_layout(layout), m_corners(corners)
  {
  }

  BLxResult Build(bool& joinedAcrossBend);
  std::vector<PKxMiteredFlangeBodies> const& Results() const { return m_results; }

private:
  BLxResult CentreProfile(KyGePoint3d const& profileStart);
  void ShowFirstBend() const;
  BLxResult BuildWithoutEdge(KyGeVector3d const& direction);
  BLxResult AddFlange(TJxEDGE const& edge, KyGeVector3d const& direction, FlangeExtentOverride const& extent);
  FlangeExtentOverride ExtentOf(TJxEDGE const& edge) const;
  void Pair(PKxMiteredFlange& a, PKxMiteredFlange& b, bool& joinedAcrossBend);
  BLxResult BuildInPasses(PKxMiteredFlange& flange);

  PKxFlangeSettings const& m_settings;
  PKxFlangeLayout const& m_layout;
  PKxCornerTable& m_corners;

  TJxBODY m_profile;
  KyGeVector3d m_along;
  std::vector<PKxMiteredFlange> m_flanges;
  std::vector<PKxMiteredFlangeBodies> m_results;
};

BLxResult MultipleFlanges::Build(bool& joinedAcrossBend)
{
  KyGePoint3d profileStart;
  KyGePoint3d profileEnd;
  if (!tjx::find_wire_start_end(m_layout.profile, profileStart, profileEnd))
    return {};
  if (BLxResult centred = CentreProfile(profileStart); !centred.IsOk())
    return centred;
  ShowFirstBend();

  // A profile that sets out over its face doesn't hang on the edge: it is a flange by itself.
  if (!m_layout.coedge)
    return BuildWithoutEdge(m_layout.direction);
  KyGeVector3d const inward = tjx::coedge_mid_normal(m_layout.coedge).crossProduct(m_along);
  if (inward.isCodirectionalTo(tjx::coedge_start_direction(tjx::get_all_coedges(m_profile).front())))
    return BuildWithoutEdge(-m_along);

  for (TJxEDGE const& edge : m_layout.edges) {
    if (!tjx::is_LinearEdge(edge))
      continue;
    if (BLxResult added = AddFlange(edge, m_layout.direction, ExtentOf(edge)); !added.IsOk())
      return added;
  }
  for (auto flange = m_flanges.begin(); flange != m_flanges.end(); ++flange) {
    for (auto later = flange + 1; later != m_flanges.end(); ++later) {
      Pair(*flange, *later, joinedAcrossBend);
      flange->NoteBendInLine(*later);
    }
    if (BLxResult built = BuildInPasses(*flange); !built.IsOk())
      return built;
  }
  return {};
}

// A copy of the profile, across the middle of the first edge.
BLxResult MultipleFlanges::CentreProfile(KyGePoint3d const& profileStart)
{
  m_along = m_layout.coedge ? tjx::coedge_mid_direction(m_layout.coedge) : m_layout.profileNormal;
  if (BLxResult copied = tjx::copy_body(m_layout.profile, m_profile, m_settings.partition);
      !copied.IsOk() || !m_layout.coedge)
    return copied;
  KyGeVector3d const way =
      m_along * (tjx::coedge_mid_position(m_layout.coedge) - profileStart).dotProduct(m_along);
  return way.isZeroLength() ? BLxResult() : tjx::translate_body(m_profile, way);
}

// The bend feature shows its radius at these points.
void MultipleFlanges::ShowFirstBend() const
{
  auto const& state = m_settings.bendConnectionState;
  if (!m_settings.computeContext || !state)
    return;
  state->ClearPreviewData();
  for (TJxEDGE const& edge : tjx::get_all_edges(tjx::get_wire(m_profile))) {
    if (auto const arc = tjx::make_cirarc(edge)) {
      state->AddSecondPreviewPoint(tjx::edge_mid_position(edge));
      state->AddFirstPreviewPoint(arc->center());
      state->AddPreviewDirection(m_along);
      return;
    }
  }
}

BLxResult MultipleFlanges::BuildWithoutEdge(KyGeVector3d const& direction)
{
  auto const own = m_layout.extentOverrides.find(tjx::get_edge(m_layout.coedge));
  FlangeExtentOverride extent = own != m_layout.extentOverrides.end() ? own->second : m_layout.extent;
  if ((extent.endPoint - extent.startPoint).dotProduct(direction) < 0)
    std::swap(extent.startPoint, extent.endPoint);

  if (BLxResult added = AddFlange({}, direction, extent); !added.IsOk())
    return added;
  if (BLxResult built = BuildInPasses(m_flanges.back()); !built.IsOk())
    return built;
  m_results.back().baseBody = tjx::get_body(m_layout.coedge);
  return {};
}

BLxResult MultipleFlanges::AddFlange(TJxEDGE const& edge, KyGeVector3d const& direction,
                                     FlangeExtentOverride const& extent)
{
  TJxBODY profile;
  if (BLxResult copied = tjx::copy_body(m_profile, profile, m_settings.partition); !copied.IsOk())
    return copied;
  KyGeMatrix3d const frame = edge ? PKxMiteredFlange::FrameAt(m_layout.coedge) : KyGeMatrix3d();
  return m_flanges.emplace_back(m_settings, profile, m_layout.profileNormal, frame, edge, direction, extent)
      .Complete();
}

FlangeExtentOverride MultipleFlanges::ExtentOf(TJxEDGE const& edge) const
{
  if (auto const own = m_layout.extentOverrides.find(edge); own != m_layout.extentOverrides.end())
    return own->second;
  if (m_layout.edges.size() == 1)
    return m_layout.extent;

  constexpr int kExtentVersion = 4;
  std::vector<KyGePoint3d> points;
  PKxExtentsUtil::GetExtents(edge, m_settings.thickness, m_settings.clearance, points, false, kExtentVersion);
  return {m_layout.extent.extentType, points.front(), points.back()};
}

void MultipleFlanges::Pair(PKxMiteredFlange& a, PKxMiteredFlange& b, bool& joinedAcrossBend)
{
  double const defaultGap = m_settings.defaultCorner.gap;
  PKxCornerReach reach{defaultGap,
                       m_settings.autoMiter ? PKxCornerTypeEnum::kAutoMiter : PKxCornerTypeEnum::kNoMiter};
  if (CornerInfo const* own = a.FindCornerInfo(m_corners, b.edge)) {
    reach = {own->gap, own->seamType};
    if (defaultGap - own->gap > tjx::get_resabs())
      reach.limit = defaultGap;
  }

  bool joined = false;
  if (a.extentType != PKxExtentTypes::kEdgeExtent || b.extentType != PKxExtentTypes::kEdgeExtent)
    joined = PairCornerFlangesWithExtents(a, b, reach, joinedAcrossBend);
  else if (a.start.loopCoedge == b.baseCoedge)
    joined = JoinFlanges(a, b, 0.0);
  else if (a.end.loopCoedge == b.baseCoedge)
    joined = JoinFlanges(b, a, 0.0);
  else
    joined = PairCornerFlanges(a, b, reach, joinedAcrossBend);
  if (!joined)
    m_corners.erase({a.edge, b.edge});
}

// First a corner piece for each end that runs into another flange, then the flange itself.
BLxResult MultipleFlanges::BuildInPasses(PKxMiteredFlange& flange)
{
  PKxMiteredFlangeBodies bodies;
  auto const pass = [&](PKxFlangeEnd const* piece) {
    for (PKxFlangeEnd* at : {&flange.start, &flange.end}) {
      at->neighbourCoedge = at == piece ? at->secondCandidate : at->candidate;
      at->passMode = at == piece ? Pass::kPiece : at->candidate ? Pass::kNeighbour : Pass::kFree;
    }
    flange.FillCornerSlots(m_corners);
    return flange.BuildBody(bodies);
  };

  for (PKxFlangeEnd const* at : {&flange.start, &flange.end}) {
    if (BLxResult piece = at->secondCandidate ? pass(at) : BLxResult(); !piece.IsOk())
      return piece;
  }
  if (BLxResult built = pass(nullptr); !built.IsOk())
    return built;
  m_results.push_back(bodies);
  return {};
}

}  // namespace

BLxResult BuildMultipleFlanges(PKxFlangeSettings const& settings, PKxFlangeLayout const& layout,
                               PKxCornerTable& corners, std::vector<PKxMiteredFlangeBodies>& results,
                               bool& joinedAcrossBend)
{
  MultipleFlanges flanges(settings, layout, corners);
  BLxResult const result = flanges.Build(joinedAcrossBend);
  if (result.IsOk())
    results.insert(results.end(), flanges.Results().begin(), flanges.Results().end());
  return result;
}
