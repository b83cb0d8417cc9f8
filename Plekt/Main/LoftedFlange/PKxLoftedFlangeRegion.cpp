/*
 * Holds the user's overrides as nested sets of states and ties each region to the sketch geometry
 * on its two sections. Add sorts an incoming state into the member whose class it fits, Clear
 * empties those members and PassValue hands them to another state of the same class.
 * GetSketchOccSpan turns a kernel span into curves and points, which a region's collector stores
 * as tags together with their sketch. GetSpans later looks those tags up again, so that a fresh
 * span can be compared with the stored one.
 */
#include "Plekt/Main/LoftedFlange/PKxLoftedFlangeRegion.h"

#include <algorithm>

#include "host/oze/OzeClass.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"

OZE_CLASS(PKxLoftedFlangeBend, GYxStateSet, 0, 0xF18, "{1C73EC8E-91BB-4DB2-9ED8-32CC32D9B7F3}")
OZE_CLASS(PKxLoftedFlangeBendSet, GYxStateSet, 0, 0xF98, "{5F42F740-56FB-4F94-9DF7-DD2C805F08A5}")
OZE_CLASS(PKxLoftedFlangeRegion, GYxStateSet, 0, 0xF18, "{2A85F4CC-A89A-4040-9BEB-A5B309FA0CFB}")
OZE_CLASS(PKxLoftedFlangeRegionSet, GYxStateSet, 0, 0xF98, "{DC8AF818-5104-4612-86C0-9AE4BAE39D66}")
OZE_CLASS(PKxLoftedFlangeRegionCollector, GYxStateCollector, 0, 0xF18,
          "{38E4B1E6-D0EB-4842-A411-476F6CD0E457}")

namespace {

// Leaves the member as it is when the class does not fit, so Add can offer one state to several
// members in turn without clearing the others.
template <class Member>
void TakeIfOfItsClass(OzeRef<GYxState> const& state, OzeRef<Member>& member)
{
  if (auto const fitting = OzeCast<Member>(state))
    member = fitting;
}

// A closed curve has no ends to tell it by.
bool RunsAlong(GYxCurve2Traversal const& traversal, TJxCOEDGE const& coedge)
{
  GYxIPoint2 const start = traversal.GetStartPoint(), end = traversal.GetEndPoint();
  // With either end missing the traversal fits whatever coedge is asked about. Otherwise both ends
  // must agree in the same direction, so a curve that runs the opposite way is no match.
  return start.IsNull() || end.IsNull() ||
         (start.GetPosition3d().isEqualTo(tjx::coedge_start_position(coedge)) &&
          end.GetPosition3d().isEqualTo(tjx::coedge_end_position(coedge)));
}

bool IsPointAt(TJxLoftedFlangeProgenitor const& stretch, double share)
{
  // Both ends of the stretch must lie at the same share of the curve. A stretch from 1 to 1 is a
  // point at share 1, while one from 0 to 1 is a point at neither end.
  return std::abs(stretch.start - share) < tjx::get_resabs() &&
         std::abs(stretch.end - share) < tjx::get_resabs();
}

}  // namespace

// ---- Bends

void PKxLoftedFlangeBend::Fields(OzeFields& f)
{
  f(m_index, m_radius, m_unfoldState);
}

void PKxLoftedFlangeBend::Add(OzeRef<GYxState> state)
{
  TakeIfOfItsClass(state, m_radius);
  TakeIfOfItsClass(state, m_unfoldState);
}

void PKxLoftedFlangeBend::Clear()
{
  GYxStateSet::Clear();
  m_radius = nullptr;
  m_unfoldState = nullptr;
}

void PKxLoftedFlangeBend::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const bend = OzeCast<PKxLoftedFlangeBend>(target)) {
    // The target receives the references themselves, empty ones included, so an override that is
    // missing here also disappears there.
    bend->m_radius = m_radius;
    bend->m_unfoldState = m_unfoldState;
  }
}

void PKxLoftedFlangeBendSet::Fields(OzeFields& f)
{
  f(m_bends);
}

void PKxLoftedFlangeBendSet::Add(OzeRef<GYxState> state)
{
  // Bends keep the order in which they arrive, and one that is added twice is listed twice.
  if (auto const bend = OzeCast<PKxLoftedFlangeBend>(state))
    m_bends.push_back(bend);
}

void PKxLoftedFlangeBendSet::Clear()
{
  GYxStateSet::Clear();
  m_bends.clear();
}

void PKxLoftedFlangeBendSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<PKxLoftedFlangeBendSet>(target))
    set->m_bends = m_bends;
}

// ---- Regions

void PKxLoftedFlangeRegion::Fields(OzeFields& f)
{
  f(m_pressBrakeType, m_facetSize, m_bends);
}

void PKxLoftedFlangeRegion::GetSpans(PKxSketchSpan& first, PKxSketchSpan& second) const
{
  // Without a collector of this class both spans stay as the caller passed them.
  if (auto const collector = OzeCast<PKxLoftedFlangeRegionCollector>(GetCollector()))
    collector->GetSpans(first, second);
}

void PKxLoftedFlangeRegion::GetSketchOccSpan(TJxLoftedFlangeSpan const& span, PKxTraversals const& traversals,
                                             PKxSketchSpan& out)
{
  // The order of the coedges decides the order of the output, and SpanMatchesRecord relies on it
  // because it compares element by element. A coedge without a fitting traversal adds nothing.
  for (std::size_t i = 0; i < span.GetCoedges().size(); ++i) {
    auto const found = std::ranges::find_if(traversals, [&](OzeRef<GYxCurve2Traversal> const& traversal) {
      return traversal && RunsAlong(*traversal, span.GetCoedges()[i]);
    });
    if (found == traversals.end())
      continue;
    GYxCurve2Traversal const& traversal = **found;
    out.push_back(traversal.GetCurve());
    if (traversal.GetStartPoint().IsNull() || traversal.GetEndPoint().IsNull())
      continue;
    // The progenitor infos run parallel to the coedges. For a stretch from 1 to 1 the output is
    // the curve and then its end point, for 0 to 0 the curve and then its start point, and for 0
    // to 1 the curve alone.
    if (IsPointAt(span.GetProgenitorInfos().at(i), 1))
      out.push_back(traversal.GetEndPoint());
    else if (IsPointAt(span.GetProgenitorInfos().at(i), 0))
      out.push_back(traversal.GetStartPoint());
  }
}

void PKxLoftedFlangeRegion::Add(OzeRef<GYxState> state)
{
  TakeIfOfItsClass(state, m_pressBrakeType);
  TakeIfOfItsClass(state, m_facetSize);
  TakeIfOfItsClass(state, m_bends);
}

void PKxLoftedFlangeRegion::Clear()
{
  GYxStateSet::Clear();
  m_pressBrakeType = nullptr;
  m_facetSize = nullptr;
  m_bends = nullptr;
}

void PKxLoftedFlangeRegion::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const region = OzeCast<PKxLoftedFlangeRegion>(target)) {
    region->m_pressBrakeType = m_pressBrakeType;
    region->m_facetSize = m_facetSize;
    region->m_bends = m_bends;
  }
}

void PKxLoftedFlangeRegionSet::Fields(OzeFields& f)
{
  f(m_regions);
}

void PKxLoftedFlangeRegionSet::Add(OzeRef<GYxState> state)
{
  if (auto const region = OzeCast<PKxLoftedFlangeRegion>(state))
    m_regions.push_back(region);
}

void PKxLoftedFlangeRegionSet::Clear()
{
  GYxStateSet::Clear();
  m_regions.clear();
}

void PKxLoftedFlangeRegionSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<PKxLoftedFlangeRegionSet>(target))
    set->m_regions = m_regions;
}

// ---- The collector of a region

PKxLoftedFlangeRegionCollector::PKxLoftedFlangeRegionCollector(OzeRef<GYxFragment> const& fragment,
                                                               OzeRef<GYxStateSet> const& region,
                                                               PKxSketchSpan const& first,
                                                               PKxSketchSpan const& second)
    : GYxStateCollector(region, fragment)
{
  m_first.Record(first);
  m_second.Record(second);
}

void PKxLoftedFlangeRegionCollector::Fields(OzeFields& f)
{
  f(m_first.tags, m_second.tags, m_first.sketch, m_second.sketch);
}

void PKxLoftedFlangeRegionCollector::RecordedSpan::Record(PKxSketchSpan const& span)
{
  for (GYxSketchOccGeom const& geometry : span) {
    // One sketch is kept for the whole span and each geometry overwrites it, so the geometry of a
    // span has to come from a single sketch.
    sketch = geometry.GetPlanarSketch();
    WDxGenTag& tag = tags.emplace_back();
    if (!sketch)
      continue;
    // The geometry is tagged before its tag is read, since the tag is all that the record keeps of
    // it.
    sketch->TagInBlock(geometry);
    sketch->GetGenTagOfSketchOccGeom(geometry, tag);
  }
}

void PKxLoftedFlangeRegionCollector::RecordedSpan::Resolve(PKxSketchSpan& span) const
{
  if (!sketch)
    return;
  // Geometry that the sketch no longer finds is left out. The result can therefore be shorter than
  // the record, and it then no longer equals a span that is drawn in full.
  for (WDxGenTag const& tag : tags)
    if (GYxSketchOccGeom const geometry = sketch->GetSketchOccGeom(tag); !geometry.IsNull())
      span.push_back(geometry);
}

void PKxLoftedFlangeRegionCollector::GetSpans(PKxSketchSpan& first, PKxSketchSpan& second) const
{
  m_first.Resolve(first);
  m_second.Resolve(second);
}

void PKxLoftedFlangeRegionCollector::GetDependencies(GYxDependencies* dependencies) const
{
  GYxStateCollector::GetDependencies(dependencies);
  PKxSketchSpan both;
  // One vector can serve as both spans because GetSpans only appends to them.
  GetSpans(both, both);
  // Geometry without an occurrence path is itself the dependency. Otherwise the first element of
  // the path takes its place.
  for (GYxSketchOccGeom const& geometry : both)
    if (GYxInstancePath const& path = geometry.GetSketchOccPath(); path.empty())
      dependencies->insert(geometry.GetGeometry());
    else
      dependencies->insert(path.front());
}
