/*
 * Rounds or bevels corners of a plate by redrawing only the faces about them. For each corner, Add
 * builds the face of the blend and notes what becomes of the old parts: new ends for the borders
 * and bend lines, new sides for the two side faces, pieces of the profile for the skins. Result
 * then redraws the noted edges first and the faces after them, because the faces take up the
 * redrawn edges, and makes a solid of all. Nothing is redrawn before the last corner is in, since
 * one border may be cut at both ends by different corners.
 */
#include "host/tjx/occ/local/CornerBlend.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <array>
#include <map>
#include <ranges>
#include <set>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/local/Excerpt.h"
#include "host/tjx/occ/queries/Root.h"

namespace tjx::occ {
namespace {

using KyGe::OccCurve;

// Collects the changes of all corners in maps keyed by indices of the old body, which is held by
// reference and must outlive the drawing. Add comes once for each corner, then Result.
class CornerDrawing {
public:
  explicit CornerDrawing(Topology const& body) : m_body(body) {}

  /// Answers the face of the blend.
  TopoDS_Face Add(CornerBlend const& corner);
  Change Result(Shapes const& blends) const;

private:
  using Where = std::pair<int, int>;

  Shapes DrawProfile(int vertex, TopoDS_Shape const& profile, std::array<int, 2> const& borders);
  double WhereLineMeets(OccCurve const& profile, int vertex, int edge) const;
  bool LiesBetween(int edge, std::array<int, 2> const& faces) const;
  gp_Vec WayFrom(int vertex, int edge) const;
  void CutBorders(int coedge, TopoDS_Edge const& newSide);
  TopoDS_Shape Redrawn(int edge) const;
  TopoDS_Shape Redrawn(int face, ShapeMap<TopoDS_Shape> const& borders) const;

  Topology const& m_body;
  std::set<int> m_faces;
  // Slot 0 is the start of the old edge, slot 1 its end.
  std::map<int, std::array<TopoDS_Vertex, 2>> m_ends;  // of the borders and bend lines; null where one stays
  std::map<Where, TopoDS_Shape> m_sides;               // by face and old edge
  std::map<Where, TopoDS_Shape> m_profiles;            // by skin and old vertex
};

// The partner coedge runs the other way, so what comes after it lies at the start of `along`, and
// what comes before it at the end.
TopoDS_Face CornerDrawing::Add(CornerBlend const& corner)
{
  Topology::Coedge const& along = m_body.coedges[corner.coedge];
  std::vector<int> const& both = m_body.edges[along.edge].coedges;
  int const partner = both[both[0] == corner.coedge ? 1 : 0];
  gp_Vec const way(BRep_Tool::Pnt(m_body.vertices[along.start].shape),
                   BRep_Tool::Pnt(m_body.vertices[along.end].shape));
  OccCurve const& profile = corner.profile;
  // The edge is straight and square to the skins, so the profile at its far end is the same curve,
  // moved by the length of the edge.
  OccCurve const beyond{Handle(Geom_Curve)::DownCast(profile.curve->Translated(way)), profile.first,
                        profile.last};

  WireMaker maker;
  TopoDS_Edge const atStart = maker.Add(profile), atEnd = maker.Add(beyond);
  TopoDS_Edge const own = maker.Add(Segment(StartOf(profile), StartOf(beyond)));
  TopoDS_Edge const other = maker.Add(Segment(EndOf(profile), EndOf(beyond)));
  TopoDS_Face const band = MakeBand({.first = atStart, .second = atEnd, .start = own, .end = other});
  Topology::Coedge const& against = m_body.coedges[partner];
  // The profile runs from the coedge's side to the other. The skin at the start runs round the
  // corner the opposite way, hence the reversal; the skin at the end runs with it.
  Shapes edges = DrawProfile(along.start, atStart.Reversed(), {along.previous, against.next});
  Shapes const opposite = DrawProfile(along.end, atEnd, {along.next, against.previous});
  CutBorders(corner.coedge, own);
  // `other` was drawn from start to end as `own` was, but it replaces the partner, which runs from
  // end to start.
  CutBorders(partner, TopoDS::Edge(other.Reversed()));

  // The band is filled again because a bend line may have split its profiles. With P0 to P1 at the
  // start and Q0 to Q1 at the end, the border runs P0, P1, Q1, Q0 and back to P0, so the pieces at
  // the end come last to first, each reversed.
  edges.push_back(other);
  for (TopoDS_Shape const& piece : opposite | std::views::reverse)
    edges.push_back(piece.Reversed());
  edges.push_back(own.Reversed());
  return TopoDS::Face(Refilled(band, {Refilled(TopoDS_Iterator(band).Value(), edges)}));
}

// The borders are those at which it starts and ends. A bend line that comes to the corner goes on to the
// profile, or ends there, and each skin gets the piece on its own side. Answers the pieces from start to end.
Shapes CornerDrawing::DrawProfile(int vertex, TopoDS_Shape const& profile, std::array<int, 2> const& borders)
{
  std::array const skins{m_body.FaceBeyond(borders[0]), m_body.FaceBeyond(borders[1])};
  TopoDS_Edge const whole = TopoDS::Edge(profile.Oriented(TopAbs_FORWARD));
  // The piece is kept as it runs in the skin, so that Redrawn can put it into the wire without
  // turning it.
  auto const give = [&](int skin, TopoDS_Edge const& piece) {
    m_profiles[{skin, vertex}] = piece.Oriented(profile.Orientation());
  };
  if (skins[0] == skins[1]) {
    give(skins[0], whole);
    return {whole};
  }

  // Different skins at the two borders are taken to meet in an edge that comes to this vertex. The
  // search is not checked for failure, so such an edge must exist.
  int const bendLine = *std::ranges::find_if(m_body.vertices[vertex].edges,
                                             [&](int edge) { return LiesBetween(edge, skins); });
  // A reference into the map: the vertex written below is at once the new end of the bend line.
  TopoDS_Vertex& endOfLine = m_ends[bendLine][m_body.edges[bendLine].end == vertex];
  OccCurve const curve = RunningCurve(whole);
  double const middle = WhereLineMeets(curve, vertex, bendLine);
  gp_Pnt const place = curve.curve->Value(middle);
  std::array const ends{TopExp::FirstVertex(whole), TopExp::LastVertex(whole)};
  // A line that meets the profile at one of its ends would leave a piece without length. If it
  // ends at ends[0], the first skin needs no piece at all and the second gets the whole profile;
  // at ends[1] it is the other way round.
  for (std::size_t i : {0, 1})
    if (place.Distance(BRep_Tool::Pnt(ends[i])) < get_resfit()) {
      endOfLine = ends[i];
      give(skins[1 - i], whole);
      return {whole};
    }

  BRep_Builder().MakeVertex(endOfLine, place, get_resabs());
  std::array<TopoDS_Edge, 2> pieces;
  BOPTools_AlgoTools::MakeSplitEdge(whole, ends[0], curve.first, endOfLine, middle, pieces[0]);
  BOPTools_AlgoTools::MakeSplitEdge(whole, endOfLine, middle, ends[1], curve.last, pieces[1]);
  for (std::size_t i : {0, 1})
    give(skins[i], pieces[i]);
  return {pieces[0], pieces[1]};
}

// That of the edge, which ends at the vertex.
double CornerDrawing::WhereLineMeets(OccCurve const& profile, int vertex, int edge) const
{
  gp_Pnt const corner = BRep_Tool::Pnt(m_body.vertices[vertex].shape);
  gp_Vec const line = WayFrom(vertex, edge).Normalized(), chord(StartOf(profile), EndOf(profile)),
               across = chord - line * chord.Dot(line);
  return RootBetween(
      [&](double at) {
        return across.Dot({corner, profile.curve->Value(at)});
      },
      profile.first, profile.last);
}

bool CornerDrawing::LiesBetween(int edge, std::array<int, 2> const& faces) const
{
  return std::ranges::all_of(faces, [&](int face) {
    return std::ranges::any_of(m_body.edges[edge].coedges,
                               [&](int coedge) { return m_body.coedges[coedge].face == face; });
  });
}

gp_Vec CornerDrawing::WayFrom(int vertex, int edge) const
{
  Topology::Edge const& its = m_body.edges[edge];
  return {BRep_Tool::Pnt(m_body.vertices[vertex].shape),
          BRep_Tool::Pnt(m_body.vertices[its.start == vertex ? its.end : its.start].shape)};
}

// `newSide` must run as the old coedge did: its first vertex becomes the end of the border before
// it, its last that of the border after it.
void CornerDrawing::CutBorders(int coedge, TopoDS_Edge const& newSide)
{
  Topology::Coedge const& old = m_body.coedges[coedge];
  m_sides[{old.face, old.edge}] = newSide;
  auto const cut = [&](int border, int vertex, TopoDS_Vertex const& end) {
    int const edge = m_body.coedges[border].edge;
    m_ends[edge][m_body.edges[edge].end == vertex] = end;
    // The side and the skin beyond the border both contain the shortened edge, so both are
    // redrawn.
    m_faces.insert({old.face, m_body.FaceBeyond(border)});
  };
  cut(old.previous, old.start, TopExp::FirstVertex(newSide, true));
  cut(old.next, old.end, TopExp::LastVertex(newSide, true));
}

// Edges are redrawn from their full curve, and an end without a new vertex keeps its old vertex
// and parameter.
TopoDS_Shape CornerDrawing::Redrawn(int edge) const
{
  TopoDS_Edge const& whole = m_body.edges[edge].shape;
  std::array<TopoDS_Vertex, 2> ends = m_ends.at(edge);
  std::array<double, 2> range;
  BRep_Tool::Range(whole, range[0], range[1]);
  // The curve is searched without limits, since a bend line may have to grow beyond its old range
  // to reach the profile of an inner corner.
  OccCurve const line{RunningCurve(whole).curve, -kEndless, kEndless};
  for (std::size_t i : {0, 1})
    if (ends[i].IsNull())
      ends[i] = i == 0 ? TopExp::FirstVertex(whole) : TopExp::LastVertex(whole);
    else
      range[i] = NearestParameter(line, BRep_Tool::Pnt(ends[i]));
  TopoDS_Edge piece;
  BOPTools_AlgoTools::MakeSplitEdge(whole, ends[0], range[0], ends[1], range[1], piece);
  return piece;
}

// Goes round each old wire and puts the new edges in the places of the old ones, so their order
// stays. A wire in which nothing changes, such as a hole, is taken over as it is.
TopoDS_Shape CornerDrawing::Redrawn(int face, ShapeMap<TopoDS_Shape> const& borders) const
{
  TopoDS_Face const& old = m_body.faces[face].shape;
  Shapes wires;
  for (TopoDS_Iterator wire(old); wire.More(); wire.Next()) {
    Shapes edges;
    bool changes = false;
    for (TopoDS_Iterator it(wire.Value()); it.More(); it.Next()) {
      TopoDS_Edge const edge = TopoDS::Edge(it.Value());
      if (auto const side = m_sides.find({face, m_body.IndexOf(edge)}); side != m_sides.end())
        edges.push_back(side->second);
      else if (TopoDS_Shape const* const border = borders.Seek(edge))
        edges.push_back(border->Oriented(edge.Orientation()));
      else {
        edges.push_back(edge);
        // An edge that stays has no profile after it, because the edges that end at a blended
        // corner have all been cut.
        continue;
      }
      changes = true;
      // Looked up by the old edge's last vertex, in running order: the profile fills the gap
      // between this edge and the next. Side faces find none, as profiles are noted under the
      // skins.
      if (auto const profile = m_profiles.find({face, m_body.IndexOf(TopExp::LastVertex(edge, true))});
          profile != m_profiles.end())
        edges.push_back(profile->second);
    }
    wires.push_back(changes ? Refilled(wire.Value(), edges) : wire.Value());
  }
  return Refilled(old, wires);
}

Change CornerDrawing::Result(Shapes const& blends) const
{
  ShapeMap<TopoDS_Shape> successors;
  for (auto const& [edge, ends] : m_ends)
    successors.Bind(m_body.edges[edge].shape, Redrawn(edge));
  // A copy with edges only, which stays as it is while the faces are added to `successors`.
  ShapeMap<TopoDS_Shape> const borders = successors;
  for (int const face : m_faces)
    successors.Bind(m_body.faces[face].shape, Redrawn(face, borders));

  Shapes faces;
  for (Topology::Face const& face : m_body.faces) {
    TopoDS_Shape const* const redrawn = successors.Seek(face.shape);
    faces.push_back(redrawn ? *redrawn : face.shape);
  }
  faces.insert(faces.end(), blends.begin(), blends.end());
  Change change{MakeSolid(faces)};
  change.history.Then(std::move(successors));
  return change;
}

}  // namespace

// The blends already in `faces` are built into the solid along with the new ones, so the list
// should come in empty.
Change DrawCorners(Topology const& body, std::vector<CornerBlend> const& corners, Shapes& faces)
{
  CornerDrawing drawing(body);
  for (CornerBlend const& corner : corners)
    faces.push_back(drawing.Add(corner));
  return drawing.Result(faces);
}

}  // namespace tjx::occ
