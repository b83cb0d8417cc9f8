#include "Plekt/Util/Flange/PKxFlangeEnd.h"

#include "host/tjx/queries/TJxEdgeQueries.h"

KyGeLine3d PKxFlangeEnd::TangentOf(TJxCOEDGE const& neighbour) const
{
  return isStart ? KyGeLine3d(tjx::coedge_end_position(neighbour), tjx::coedge_end_direction(neighbour))
                 : KyGeLine3d(tjx::coedge_start_position(neighbour), tjx::coedge_start_direction(neighbour));
}

bool PKxFlangeEnd::LiesBeyond(KyGePoint3d const& point, KyGePoint3d const& mark) const
{
  return (point - mark).dotProduct(outward) > tjx::get_resabs();
}

bool PKxFlangeEnd::OverhangsReliefPoint() const
{
  return firstStraightWorkEdge.value_or(0) > 0 && LiesBeyond(workEdges.front().start, reliefPoint);
}

WDxGenTag PKxFlangeEnd::TagLike(WDxGenTag const& source) const
{
  WDxGenTag tag;
  if (isStart)
    tag.SetSMFStartEdge(source.first, source.second);
  else
    tag.SetSMFEndEdge(source.first, source.second);
  return tag;
}

void PKxFlangeEnd::ReplaceWorkEdges(std::size_t count, PKxOutline const& replacement)
{
  workEdges.erase(workEdges.begin(), workEdges.begin() + static_cast<std::ptrdiff_t>(count));
  workEdges.insert(workEdges.begin(), replacement.begin(), replacement.end());
  if (firstStraightWorkEdge)
    firstStraightWorkEdge = *firstStraightWorkEdge + replacement.size() - count;
}

std::optional<KyGePoint3d> FindCrossing(KyGeLine3d const& first, KyGeLine3d const& second)
{
  KyGePoint3d crossing, there;
  if (first.intersectWith(second, crossing))
    return crossing;
  if (first.isParallelTo(second))
    return std::nullopt;
  first.getClosestPoints(second, crossing, there);
  return crossing + (there - crossing) / 2;
}
