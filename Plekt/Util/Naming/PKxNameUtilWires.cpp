#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/gy/sketches/GYxCurve2Traversal.h"
#include "host/gy/sketches/GYxEdgeCurveAttribute.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDiSketchTagTable.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// From this birthday on, a curve without length takes no pair of offset points.
constexpr std::int32_t kSkipsClosedCurves = 0;
// From this birthday on, wires are tagged by the sketch's tags, not by node ids, and tags that are there
// stay.
constexpr std::int32_t kKeepsSketchTags = 3;

// The end edges of a contour flange's section are 1 and 2; the offsets of its curves come after them.
constexpr std::uint32_t kEndEdges = 2;

std::optional<WDxGenTag> TagOf(TJxENTITY const& entity)
{
  WDxNameTagAttribCurrency const attribute = WDxNameUtil::FindNameTagAttrib(entity);
  return attribute ? std::optional(WDxNameUtil::GetGenTag(attribute)) : std::nullopt;
}

// Finds the vertices and edges of a wire by their points, and tags them for one feature.
class TaggedWire {
public:
  TaggedWire(TJxBODY wire, WDxFeatureIdentifier feature)
      : m_wire(std::move(wire)), m_feature(std::move(feature))
  {
  }

  TJxVERTEX VertexAt(KyGePoint3d const& point) const
  {
    return tjx::find_vertex_at_point(m_wire, point, tjx::get_resabs());
  }
  TJxEDGE EdgeBetween(KyGePoint3d const& a, KyGePoint3d const& b) const
  {
    return tjx::find_common_edge(VertexAt(a), VertexAt(b));
  }

  void TagAnew(TJxENTITY const& entity, WDxGenTag const& tag) const
  {
    WDxNameUtil::MakeGenTagAttrib(entity, m_feature, tag);
  }
  void TagUnlessTagged(TJxENTITY const& entity, WDxGenTag const& tag) const
  {
    if (!TagOf(entity))
      TagAnew(entity, tag);
  }
  void Retag(TJxENTITY const& entity, WDxGenTag const& tag) const
  {
    TagUnlessTagged(entity, tag);
    WDxNameUtil::SetGenTag(WDxNameUtil::FindNameTagAttrib(entity), tag);
  }

private:
  TJxBODY m_wire;
  WDxFeatureIdentifier m_feature;
};

using Tagging = void (TaggedWire::*)(TJxENTITY const&, WDxGenTag const&) const;

// The tags of an entity of the profile on the two sides of the section.
struct TwinTags {
  WDxGenTag front, back;

  static TwinTags OfVertex(WDxGenTag const& source)
  {
    TwinTags twins;
    twins.front.SetSMFFrontVertex(source.first, source.second);
    twins.back.SetSMFBackVertex(source.first, source.second);
    return twins;
  }
  static TwinTags OfEdge(WDxGenTag const& source)
  {
    TwinTags twins;
    twins.front.SetSMFFrontEdge(source.first, source.second);
    twins.back.SetSMFBackEdge(source.first, source.second);
    if (source.IsSMFBend())
      twins.Mark(&WDxGenTag::SetSMFBend);
    return twins;
  }
  void Mark(void (WDxGenTag::*mark)())
  {
    (front.*mark)();
    (back.*mark)();
  }
};

WDxGenTag EndEdgeTag(bool isNear)
{
  WDxGenTag tag;
  if (isNear)
    tag.SetSMFNearEdge(0, 0);
  else
    tag.SetSMFFarEdge(0, 0);
  return tag;
}

WDxGenTag ProfileEdgeTag(std::uint32_t number, std::uint32_t path)
{
  WDxGenTag tag;
  tag.SetProfileEdgeTag(number);
  tag.SetPathNumber(path);
  return tag;
}

std::vector<KyGePoint3d> CornersOf(std::vector<TJxCOEDGE> const& chain)
{
  std::vector<KyGePoint3d> corners;
  for (TJxCOEDGE const& coedge : chain)
    corners.push_back(tjx::coedge_start_position(coedge));
  if (!chain.empty())
    corners.push_back(tjx::coedge_end_position(chain.back()));
  return corners;
}

// A sketch curve as it lies in a wire.
struct CurveInWire {
  CurveInWire(GYxCurve2Traversal const& curve, TaggedWire const& wire)
      : start(wire.VertexAt(GYxIPoint2(curve.GetStartPoint()).GetPosition3d())),
        end(wire.VertexAt(GYxIPoint2(curve.GetEndPoint()).GetPosition3d())),
        edge(tjx::find_common_edge(start, end))
  {
  }
  bool IsSkipped(std::int32_t version) const
  {
    return !edge || (version >= kSkipsClosedCurves && start == end);
  }

  TJxVERTEX start, end;
  TJxEDGE edge;
};

struct SketchTags {
  WDxGenTag curve, start, end;
};

SketchTags TagsByNodeIds(GYxCurve2Traversal const& traversal)
{
  if (traversal.GetCurve().IsNull() || traversal.GetStartPoint().IsNull() || traversal.GetEndPoint().IsNull())
    return {traversal.GetCurveTag(), traversal.GetStartPointTag(), traversal.GetEndPointTag()};
  auto const byId = [](GYxSketchOccGeom const& geometry) {
    return WDxGenTag{geometry.GetGeometry()->GetNodeId()};
  };
  return {byId(traversal.GetCurve()), byId(traversal.GetStartPoint()), byId(traversal.GetEndPoint())};
}

}  // namespace

void PKxNameUtil::TagProfileWireEdges(WDxFeatureIdentifier const& feature, KyGePoint3d const& start,
                                      std::vector<KyGePoint3d> const& offsetPoints,
                                      TJxBODY const& profileWire, TJxBODY const& sectionWire,
                                      OzeRef<WDiSketchTagTable> const& tagTable, bool swapFrontBack,
                                      bool nearAtStart, bool updateExisting)
{
  TaggedWire const profile(profileWire, feature);
  TaggedWire const section(sectionWire, feature);
  std::vector<KyGePoint3d> const points =
      CornersOf(tjx::get_ordered_coedges_from_wire(tjx::get_wire(profileWire), profile.VertexAt(start)));
  if (points.empty() || points.size() != offsetPoints.size())
    return;

  auto const tagTwins = [&](TJxENTITY const& onProfile, TJxENTITY const& onOffset, TwinTags const& tags) {
    Tagging const tag = updateExisting ? &TaggedWire::Retag : &TaggedWire::TagAnew;
    (section.*tag)(onProfile, swapFrontBack ? tags.back : tags.front);
    (section.*tag)(onOffset, swapFrontBack ? tags.front : tags.back);
  };
  std::size_t const last = points.size() - 1;
  std::size_t const nearEnd = nearAtStart ? 0 : last;

  for (std::size_t i = 0; i <= last; ++i) {
    std::optional<WDxGenTag> const source = TagOf(profile.VertexAt(points[i]));
    if (!source)
      continue;
    TwinTags tags = TwinTags::OfVertex(*source);
    if (i == 0 || i == last)
      tags.Mark(i == nearEnd ? &WDxGenTag::SetSMFNear : &WDxGenTag::SetSMFFar);
    tagTwins(section.VertexAt(points[i]), section.VertexAt(offsetPoints[i]), tags);
  }

  for (std::size_t i = 0; i < last; ++i)
    if (std::optional<WDxGenTag> const source = TagOf(profile.EdgeBetween(points[i], points[i + 1])))
      tagTwins(section.EdgeBetween(points[i], points[i + 1]),
               section.EdgeBetween(offsetPoints[i], offsetPoints[i + 1]), TwinTags::OfEdge(*source));

  Tagging const tagEnd = updateExisting ? &TaggedWire::TagUnlessTagged : &TaggedWire::TagAnew;
  for (std::size_t const end : {std::size_t(0), last})
    (section.*tagEnd)(section.EdgeBetween(points[end], offsetPoints[end]),
                      WDiSketchTagTable::Translate(tagTable, EndEdgeTag(end == nearEnd)));
}

void PKxNameUtil::TagContourFlangeProfileWire(WDxFeatureIdentifier const& feature, KyGePoint3d const& start,
                                              std::vector<OzeRef<GYxCurve2Traversal>> const& curves,
                                              std::vector<KyGePoint3d> const& offsetPoints,
                                              TJxBODY const& sectionWire,
                                              OzeRef<WDiSketchTagTable> const& tagTable, std::int32_t version)
{
  if (curves.empty() || offsetPoints.empty())
    return;

  TaggedWire const section(sectionWire, feature);
  std::uint32_t path = 0;
  auto const tagCorner = [&](WDxGenTag const& sketchTag, TJxVERTEX const& vertex, KyGePoint3d const& offset) {
    if (sketchTag == WDxGenTag() || TagOf(vertex))
      return;
    WDxGenTag tag = WDiSketchTagTable::Translate(tagTable, sketchTag);
    section.TagAnew(vertex, tag);
    tag.SetPathNumber(path);
    section.TagAnew(section.VertexAt(offset), tag);
  };

  std::size_t nextOffset = 0;
  for (std::size_t i = 0; i < curves.size(); ++i) {
    CurveInWire const found(*curves[i], section);
    if (found.IsSkipped(version))
      continue;
    std::size_t const k = version >= kSkipsClosedCurves ? nextOffset++ : i;
    if (k + 1 >= offsetPoints.size())
      break;
    TJxEDGE const offsetEdge = section.EdgeBetween(offsetPoints[k], offsetPoints[k + 1]);
    if (!offsetEdge || curves[i]->GetCurveTag() == WDxGenTag())
      continue;

    WDxGenTag const tag = WDiSketchTagTable::Translate(tagTable, curves[i]->GetCurveTag());
    path = tag.second + 1;
    section.TagAnew(found.edge, tag);
    section.TagAnew(offsetEdge, ProfileEdgeTag(tag.first + kEndEdges, path));
    tagCorner(curves[i]->GetStartPointTag(), found.start, offsetPoints[k]);
    tagCorner(curves[i]->GetEndPointTag(), found.end, offsetPoints[k + 1]);
    GYxEdgeCurveAttribute::PassOn(curves[i]->GetCurve().GetGeometry(), found.edge);
  }

  TJxEDGE const startEdge = section.EdgeBetween(start, offsetPoints.front());
  KyGePoint3d const end = GYxIPoint2(curves.back()->GetEndPoint()).GetPosition3d();
  section.TagAnew(startEdge, ProfileEdgeTag(1, path));
  section.TagAnew(section.EdgeBetween(end, offsetPoints.back()), ProfileEdgeTag(startEdge ? 2 : 1, path));
}

void PKxNameUtil::TagProfileWireFromSketch(WDxFeatureIdentifier const& feature,
                                           std::vector<OzeRef<GYxCurve2Traversal>> const& curves,
                                           TJxBODY const& wire, OzeRef<WDiSketchTagTable> const& tagTable,
                                           std::int32_t version)
{
  TaggedWire const tagged(wire, feature);
  bool const isCurrent = version >= kKeepsSketchTags;
  Tagging const tag = isCurrent ? &TaggedWire::TagUnlessTagged : &TaggedWire::TagAnew;

  for (OzeRef<GYxCurve2Traversal> const& curve : curves) {
    CurveInWire const found(*curve, tagged);
    if (found.IsSkipped(version))
      continue;
    SketchTags const tags =
        isCurrent ? SketchTags{curve->GetCurveTag(), curve->GetStartPointTag(), curve->GetEndPointTag()}
                  : TagsByNodeIds(*curve);
    (tagged.*tag)(found.edge, WDiSketchTagTable::Translate(tagTable, tags.curve));
    (tagged.*tag)(found.start, WDiSketchTagTable::Translate(tagTable, tags.start));
    (tagged.*tag)(found.end, WDiSketchTagTable::Translate(tagTable, tags.end));
    GYxEdgeCurveAttribute::PassOn(curve->GetCurve().GetGeometry(), found.edge);
  }
}
