// The first step: each skin of the folded body becomes a flat body with the same faces.

#include <algorithm>

#include "unfolder/FaceMap.h"
#include "unfolder/Skins.h"
#include "unfolder/Steps.h"

namespace unfolder {
namespace {

// The centre of the circle on which all points lie, and whether they run counter-clockwise. A symmetric
// curve has four points on a circle without being one.
std::optional<std::pair<FlatPoint, bool>> CircleThrough(std::vector<FlatPoint> const& trace)
{
  constexpr std::size_t kTellingPoints = 5;
  if (trace.size() < kTellingPoints)
    return {};
  // The ends of a closed trace coincide, so the two further points stand at a third and two thirds
  // of the way; an open trace gives its middle and its end. Of nine points that makes indices 0, 3
  // and 6, or 0, 4 and 8.
  bool const isClosed = std::abs(trace.back() - trace.front()) < kResolution;
  FlatPoint const second = trace[trace.size() / (isClosed ? 3 : 2)] - trace.front();
  FlatPoint const third = (isClosed ? trace[trace.size() * 2 / 3] : trace.back()) - trace.front();
  // Twice the signed area of the triangle of the three points; positive means counter-clockwise.
  // For 0, 1+i and 2 it is -2, so the curve runs clockwise, and the formula below puts the centre
  // at 1.
  double const cross = (std::conj(second) * third).imag();
  FlatPoint const centre =
      trace.front() + (third * std::norm(second) - second * std::norm(third)) / FlatPoint(0, 2 * cross);
  bool const fits = std::ranges::all_of(trace, [&](FlatPoint point) {
    return std::abs(std::abs(point - centre) - std::abs(trace.front() - centre)) < kResolution;
  });
  return fits ? std::optional(std::pair(centre, cross > 0)) : std::nullopt;
}

// Lays one skin out as a flat body at a fixed height. Faces share edges and vertices through the
// maps from folded to flat ids, so a face that comes round to one already laid has to meet it. The
// index of `sources` runs with that of `flat.edges`, so an edge added here needs an entry there.
class FlatSkin {
public:
  FlatSkin(Body const& folded, double level, double tolerance)
      : m_folded(folded), m_level(level), m_tolerance(tolerance)
  {
  }

  // `first` is the map of the skin's first face, in its place.
  void Lay(Skins const& skins, Skin const& skin, FaceMap const& first, double thickness, KFactors& kFactors)
  {
    // The first step finds its face already in the map, so neither its `from` nor its `over` is
    // read.
    std::unordered_map<Id, FaceMap> maps{{skin.steps[0].face, first}};
    for (Skin::Step const& step : skin.steps) {
      // try_emplace builds a FaceMap when the face is new. The level doubles as the side: 0 for
      // the front, below 0 for the back.
      auto const [map, isNew] = maps.try_emplace(step.face, m_folded, step.face, m_level < 0, thickness,
                                                 kFactors, skins.WholeBendsBeside(step.face, skin));
      // The neighbour must have been laid by an earlier step; `at` throws otherwise.
      if (isNew)
        map->second.LayBeside(maps.at(step.from), step.over);
      AddFace(m_folded.faces[step.face], map->second);
    }
  }

  Body flat;
  std::vector<Id> sources;  // by flat edge the folded one

private:
  void AddFace(Face const& folded, FaceMap const& map)
  {
    Face face{.kind = Face::kPlane, .handleNote = folded.handleNote};
    for (Loop const& loop : folded.loops) {
      face.loops.emplace_back();
      for (Id const edge : loop)
        face.loops.back().push_back(AddEdge(edge, folded, map));
    }
    // The middle line joins `flat.edges` after the face's own edges and belongs to no loop. Its
    // ends are points of their own, since no folded vertex stands behind them.
    if (auto const middle = folded.IsBend() ? map.MiddleLine() : std::nullopt) {
      face.middleLines = {flat.edges.size()};
      flat.edges.push_back({Edge::kLine, AddPoint(middle->first), AddPoint(middle->second)});
      if (!folded.handleNote.empty())
        flat.edges.back().notes = {folded.handleNote};
      // A filler that keeps the indices in step; a middle line has no folded edge.
      sources.push_back(0);
    }
    flat.faces.push_back(std::move(face));
  }

  Id AddEdge(Id id, Face const& face, FaceMap const& map)
  {
    Edge const& folded = m_folded.edges[id];
    std::vector<FlatPoint> const trace = map.Trace(id);
    Edge edge{Edge::kLine, AddVertex(folded.start, trace.front()), AddVertex(folded.end, trace.back())};
    // The id noted is the place the edge will take on push_back. Nothing between here and there
    // may add an edge; arcs and curves add points alone.
    auto const [known, isNew] = m_edges.emplace(id, flat.edges.size());
    // The second face at an edge must put both ends on the vertices that the first one made. If it
    // doesn't, the faces run round in a ring that doesn't close in the plane.
    if (!isNew) {
      if (flat.edges[known->second].start != edge.start || flat.edges[known->second].end != edge.end)
        throw Failure{kRing};
      return known->second;
    }

    if (folded.kind == Edge::kUnknown)
      throw Failure{kNotDevelopable};
    // An arc on a cylinder runs round the axis and rolls out straight, so it keeps the kLine set
    // above. On a plane or a cone it stays an arc.
    if (folded.kind == Edge::kArc && face.kind != Face::kCylinder)
      MakeArc(edge, map.ArcOf(id), trace.front());
    else if (folded.kind == Edge::kSampled)
      FitCurve(edge, trace);
    edge.notes = folded.notes;
    flat.edges.push_back(std::move(edge));
    sources.push_back(id);
    return known->second;
  }

  void MakeArc(Edge& edge, std::pair<FlatPoint, bool> const& circle, FlatPoint start)
  {
    edge.kind = Edge::kArc;
    edge.centre = AddPoint(circle.first);
    edge.radius = std::abs(start - circle.first);
    edge.normal = {0, 0, circle.second ? 1.0 : -1.0};
  }

  void FitCurve(Edge& edge, std::vector<FlatPoint> const& trace)
  {
    std::vector<KyGePoint3d> points;
    for (FlatPoint const point : trace)
      points.push_back(InSpace(point));
    // A straight trace leaves the edge the kLine it came as. A circle is tried next, and samples
    // are the last resort.
    if (IsStraight(points))
      return;
    if (auto const circle = CircleThrough(trace))
      return MakeArc(edge, *circle, trace.front());
    edge.kind = Edge::kSampled;
    // The ends are vertices of the edge already, so a trace of nine points leaves seven samples.
    for (std::size_t i = 1; i + 1 < points.size(); ++i)
      edge.samples.push_back(flat.AddPoint(points[i]));
  }

  // Faces that only touch in a vertex may part there.
  Id AddVertex(Id folded, FlatPoint place)
  {
    // One folded vertex may have several flat images. One that lies within the tolerance is
    // shared, and a place farther off becomes a new image.
    for (auto [image, end] = m_vertices.equal_range(folded); image != end; ++image)
      if (flat.points[image->second].distanceTo(InSpace(place)) < m_tolerance)
        return image->second;
    return m_vertices.emplace(folded, AddPoint(place))->second;
  }

  Id AddPoint(FlatPoint point) { return flat.AddPoint(InSpace(point)); }
  KyGePoint3d InSpace(FlatPoint point) const { return {point.real(), point.imag(), m_level}; }

  Body const& m_folded;
  double m_level, m_tolerance;
  std::unordered_multimap<Id, Id> m_vertices;  // folded to flat
  std::unordered_map<Id, Id> m_edges;
};

Development DevelopFaceSet(Body const& folded, Skins const& skins, UnfoldBlock const& block)
{
  // Written so that NaN is refused as well.
  if (!(block.thickness > 0))
    throw Failure{kNoStart};
  Skin const skin = skins.From(0);
  bool const hasBend = std::ranges::any_of(
      skin.steps, [&](Skin::Step const& step) { return folded.faces[step.face].IsBend(); });
  // Once there is a bend, a face that the walk from face 0 didn't reach is a failure. A set
  // without bends may have such faces; they are left out of the flat body.
  if (hasBend && skin.steps.size() < folded.faces.size())
    throw Failure{kNotDevelopable};

  KFactors kFactors(*block.setup, block.thickness);
  FlatSkin front(folded, 0, block.tolerance);
  front.Lay(skins, skin, FaceMap(folded, 0, false, block.thickness, kFactors), block.thickness, kFactors);
  bool const isPlanar =
      std::ranges::all_of(folded.faces, [](Face const& face) { return face.kind == Face::kPlane; });
  if (!hasBend && !isPlanar)
    throw Failure{kNotDevelopable};
  return {{std::move(front.flat)}, kFactors.ErrorLines(), hasBend ? kDone : kNoBend};
}

Development DevelopSolid(Body const& folded, Skins const& skins, UnfoldBlock const& block)
{
  if (!skins.IsClosed())
    throw Failure{kBadFile};
  auto const [backPlane, thickness] = skins.FindBack(block.thickness);
  Skin const frontSkin = skins.From(0), backSkin = skins.From(backPlane);
  // The walk over the front must not arrive at the back plane, or there would be no two skins to
  // lay.
  if (frontSkin.has[backPlane])
    throw Failure{kNotDevelopable};

  // From here on the thickness is the one FindBack answered, not the block's. Both skins share one
  // KFactors, so their error lines come together in one set.
  KFactors kFactors(*block.setup, thickness);
  FaceMap const firstOfFront(folded, 0, false, thickness, kFactors);
  FaceMap firstOfBack(folded, backPlane, true, thickness, kFactors);
  // Must come before the back is laid: its other faces follow from where this first one lies.
  firstOfBack.LayBehind(firstOfFront);
  FlatSkin front(folded, 0, block.tolerance), back(folded, -thickness, block.tolerance);
  front.Lay(skins, frontSkin, firstOfFront, thickness, kFactors);
  back.Lay(skins, backSkin, firstOfBack, thickness, kFactors);

  Outline const rim = OutlineOf(front.flat), backRim = OutlineOf(back.flat);
  for (std::size_t i = 0; i < rim.loops[0].size(); ++i) {
    // The outline is made of flat edges; `sources` leads back to the folded ones, by which the
    // skins are asked.
    Id const edge = front.sources[rim.loops[0][i]];
    if (skins.GoesOnBeyond(edge, frontSkin, backSkin, thickness))
      throw Failure{kNotDevelopable};
    skins.RequireFree(edge, frontSkin, backSkin, rim.sheetIsLeft[i]);
  }
  // From behind, left is right.
  for (std::size_t i = 0; i < backRim.loops[0].size(); ++i)
    skins.RequireFree(back.sources[backRim.loops[0][i]], backSkin, frontSkin, !backRim.sheetIsLeft[i]);
  return {{std::move(front.flat), std::move(back.flat)}, kFactors.ErrorLines()};
}

}  // namespace

Development Develop(Body const& folded, UnfoldBlock const& block)
{
  if (folded.faces.empty())
    throw Failure{kBadFile};
  // The walk starts at face 0. Its map has no neighbour to be put beside, and the other faces are
  // laid out from it.
  if (folded.faces[0].kind != Face::kPlane)
    throw Failure{kNoStart};
  Skins const skins(folded);
  return block.mode == UnfoldBlock::kFaceSet ? DevelopFaceSet(folded, skins, block)
                                             : DevelopSolid(folded, skins, block);
}

}  // namespace unfolder
