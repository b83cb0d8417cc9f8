#include "Plekt/Main/Rip/PKxCornerRip.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Util/Rip/PKxCornerRipUtil.h"
#include "Plekt/Util/Sheet/PKxSheetPieces.h"
#include "Plekt/diagnoses/PKxRipCodes.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Main/corner";

// With the rest of the edge, if the kernel has parted that where nothing else meets it, as an ellipse where
// it closes.
std::vector<TJxEDGE> WholeEdge(std::vector<TJxEDGE> pieces)
{
  for (std::size_t next = 0; next < pieces.size(); ++next)
    for (TJxVERTEX const& end : tjx::get_all_vertices(pieces[next])) {
      std::vector<TJxEDGE> there = tjx::get_edges_from_vertex(end);
      std::erase_if(there, [&](TJxEDGE const& edge) { return edge == pieces[next]; });
      if (there.size() == 1 && std::ranges::find(pieces, there.front()) == pieces.end())
        pieces.push_back(there.front());
    }
  return pieces;
}

class CornerRipCompute {
public:
  CornerRipCompute(PKxCornerRip const& rip, GYxComputeContext& context,
                   OzeRef<GYxToolBodyCacheAttribute> const& cache)
      : m_rip(rip), m_context(context), m_feature(PKxPrimitive::ComputingFeature(context)), m_cache(cache)
  {
    std::ranges::transform(rip.picks, std::back_inserter(m_picks), WholeEdge);
  }

  BLxResult Run()
  {
    if (m_rip.gap < 0)
      return Tell(BLxError(PKxCode::kCornerRipGapNegative, kSource), {});
    for (auto const& [body, edges] : EdgesByBody())
      if (BLxResult ripped = RipBody(body, edges); !ripped.IsOk())
        return ripped;

    BLxResult result;
    for (auto const& [place, edge] : m_leftClosed) {
      m_feature->SetSick();
      result.KeepFirst(Tell(BLxWarning(PKxCode::kEdgeLeftClosed, kSource, {place}), {edge}));
    }
    return result;
  }

private:
  std::vector<std::pair<TJxBODY, std::vector<TJxEDGE>>> EdgesByBody() const
  {
    std::vector<std::pair<TJxBODY, std::vector<TJxEDGE>>> groups;
    for (std::vector<TJxEDGE> const& pick : m_picks) {
      for (TJxEDGE const& edge : pick) {
        auto const group =
            std::ranges::find_if(groups, [&](auto const& one) { return one.first == tjx::get_body(edge); });
        if (group == groups.end())
          groups.push_back({tjx::get_body(edge), {edge}});
        else if (std::ranges::find(group->second, edge) == group->second.end())
          group->second.push_back(edge);
      }
    }
    return groups;
  }

  BLxResult RipBody(TJxBODY const& body, std::vector<TJxEDGE> const& edges)
  {
    PKxCornerRipUtil util(
        edges, m_context.GetAttribute<GYxComputeContextFeatureTagAttribute>()->GetFeatureIdentifier(),
        m_rip.ruleData);
    util.SetThicknessValue(m_rip.thickness);
    util.SetDistance1Value(m_rip.gap);
    util.SetReverse(m_rip.reverse);
    util.SetCornerType(m_rip.type);

    BLxResult const built = util.ComputeRipBodies();
    if (TJxEDGE const failed = util.GetFailedEdge())
      return Tell(WhyNotRipped(failed), {failed});
    for (TJxEDGE const& edge : util.GetEdgesLeftClosed())
      m_leftClosed.emplace_back(PlaceOf(edge), edge);
    PKxSheetPieces const pieces(body);
    if (!built.IsOk() || !Cut(util.GetToolBody(), util.GetKeepBody(), body).IsOk())
      return Tell(BLxError(PKxCode::kCornersNotRipped, kSource), edges);
    // Where slots meet that were cut one after the other, they leave the end of a wall between them.
    pieces.DropCrumbs(std::pow(m_rip.thickness + m_rip.gap, 2) * m_rip.thickness);
    return tjx::get_lump(body) ? BLxResult() : Tell(BLxError(kNoMaterialLeft, kSource), {});
  }

  // Of the keep body only that matters which lies in the part, but the rest does no harm.
  BLxResult Cut(TJxBODY const& tool, TJxBODY const& keep, TJxBODY const& body) const
  {
    BLxResult const spared = tool && keep ? tjx::subtract(keep, tool) : BLxResult();
    return spared.IsOk() && tjx::get_lump(tool) ? PKxPrimitive::UseTool(kCut, tool, body, m_cache) : spared;
  }

  BLxResult WhyNotRipped(TJxEDGE const& edge) const
  {
    if (tjx::is_blend_smooth(edge))
      return BLxError(PKxCode::kRipEdgeSmooth, kSource, {PlaceOf(edge)});
    if (TJxEDGE partner; !PKxCornerRipUtils::GetPartnerCornerEdge(edge, m_rip.thickness, partner).IsOk())
      return BLxError(PKxCode::kNotSheetEdge, kSource);
    return BLxError(PKxCode::kEdgeNotRipped, kSource, {PlaceOf(edge)});
  }

  std::wstring PlaceOf(TJxEDGE const& edge) const
  {
    auto const holds = [&](std::vector<TJxEDGE> const& pick) {
      return std::ranges::find(pick, edge) != pick.end();
    };
    return std::to_wstring(std::ranges::find_if(m_picks, holds) - m_picks.begin() + 1);
  }

  BLxResult Tell(BLxResult const& result, std::vector<TJxEDGE> const& edges) const
  {
    PKxDiagnose::Report<PKxDiagInvalidEdges>(&m_context, m_feature, m_feature, result, edges);
    return result;
  }

  PKxCornerRip const& m_rip;
  std::vector<std::vector<TJxEDGE>> m_picks;  // its picks, each with all pieces of its edges
  GYxComputeContext& m_context;
  OzeRef<GYxFeature> m_feature;
  OzeRef<GYxToolBodyCacheAttribute> m_cache;
  std::vector<std::pair<std::wstring, TJxEDGE>> m_leftClosed;  // with their places among the picks
};

}  // namespace

BLxResult PKxCornerRip::Compute(GYxComputeContext& context,
                                OzeRef<GYxToolBodyCacheAttribute> const& cache) const
{
  return CornerRipCompute(*this, context, cache).Run();
}
