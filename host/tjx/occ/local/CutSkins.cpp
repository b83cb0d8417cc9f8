/*
 * Cuts the skins of two bodies with each other and finds out which pieces lie inside the other
 * body. Faces that no other lump comes near stay whole; the rest are reduced to excerpts and cut
 * by the library, or joined by FindAbutment where the skins just meet in a face. Edges then tell
 * which pieces hang together, and a region without a border on the other lump is judged once for
 * all its pieces. The steps build on each other through shared indices of lumps and pieces, so the
 * constructor's order is fixed.
 */
#include "host/tjx/occ/local/CutSkins.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepBndLib.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <gp.hxx>
#include <utility>

#include "host/tjx/occ/local/Abutment.h"
#include "host/tjx/occ/local/Sieve.h"
#include "host/tjx/occ/queries/Survey.h"

namespace tjx::occ {
namespace {

// The faces on the other side of a loop.
std::vector<int> WallsOf(Topology const& topology, int loop)
{
  std::vector<int> walls;
  for (int const coedge : topology.loops[loop].coedges) {
    for (int const partner : topology.edges[topology.coedges[coedge].edge].coedges) {
      if (partner != coedge)
        walls.push_back(topology.coedges[partner].face);
    }
  }
  return walls;
}

CutSkins::Hinge const* HingeOf(int lump, std::vector<CutSkins::Hinge> const& hinges)
{
  auto const found = std::ranges::find(hinges, lump, &CutSkins::Hinge::lump);
  return found == hinges.end() ? nullptr : &*found;
}

}  // namespace

// All boxes must be there before faces are sorted, and all far pieces before the near faces are
// cut, because excerpts ask which walls are far. Twins and hinges need the finished list of
// pieces. Lumps whose boxes are apart are not compared, and their pieces stay outside.
CutSkins::CutSkins(Topology const& tool, Topology const& blank) : m_blank{blank, false}, m_tool{tool, true}
{
  AddLumps(m_blank);
  AddLumps(m_tool);
  for (int lump = 0; lump < LumpCount(); ++lump)
    SortFaces(lump);
  CutNearFaces();
  FindTwins();
  FindHinges();
  for (int own = 0; own < LumpCount(); ++own) {
    for (int other = 0; other < LumpCount(); ++other) {
      if (own != other && !m_lumps[own].box.IsOut(m_lumps[other].box))
        FindInside(own, other);
    }
  }
}

// ---- What goes to the library

// Solids of one shell each, and nothing beside them.
void CutSkins::AddLumps(Operand& operand)
{
  Topology const& topology = operand.topology;
  Require(topology.shape.NbChildren() == std::ssize(topology.lumps));
  // A face without a far piece is a near one; this list is later asked just that.
  operand.farPieces.resize(topology.faces.size(), kNone);
  for (Topology::Lump const& solid : topology.lumps) {
    Require(solid.IsSolid() && solid.shape.NbChildren() == 1);
    Lump& lump = m_lumps.emplace_back(Lump{&operand, &solid});
    for (int const face : solid.faces)
      lump.box.Add(Survey::Of(topology).FaceReach(face));
  }
}

// Into near and far ones.
void CutSkins::SortFaces(int index)
{
  Lump& lump = m_lumps[index];
  for (Lump const& other : m_lumps) {
    if (&other == &lump || other.box.IsOut(lump.box))
      continue;
    for (int const face : other.solid->faces) {
      if (Bnd_Box const& reach = Survey::Of(other.operand->topology).FaceReach(face); !reach.IsOut(lump.box))
        lump.intruders.push_back(reach);
    }
  }
  Topology const& topology = lump.operand->topology;
  for (int const face : lump.solid->faces) {
    if (MeetsAny(Survey::Of(topology).FaceReach(face), lump.intruders)) {
      lump.nearFaces.push_back(face);
    } else {
      // A far face becomes a piece at once, uncut, and its index is kept so that neighbours and
      // holes can find it.
      lump.operand->farPieces[face] = AddPiece(topology.faces[face].shape, index, face);
      m_pieces.back().isFar = true;
    }
  }
}

// A group is added with each piece, so a piece has the same index in both lists.
int CutSkins::AddPiece(TopoDS_Shape const& face, int lump, int origin)
{
  m_pieces.push_back({face, lump, m_lumps[lump].operand->isTool, origin});
  m_neighbourhoods.Add();
  return static_cast<int>(m_pieces.size()) - 1;
}

// One compound of excerpts for each lump that has near faces.
Shapes CutSkins::ExcerptNearFaces(std::vector<NearFace>& nearFaces) const
{
  Shapes arguments;
  for (int lump = 0; lump < LumpCount(); ++lump) {
    Operand const& operand = *m_lumps[lump].operand;
    // Such a wall takes the edges of the hole to the library, which may replace them.
    auto const hasNearWall = [&](int loop) {
      return std::ranges::any_of(WallsOf(operand.topology, loop),
                                 [&](int wall) { return operand.farPieces[wall] == kNone; });
    };
    Shapes faces;
    for (int const face : m_lumps[lump].nearFaces) {
      nearFaces.push_back({lump, face, {operand.topology, face, m_lumps[lump].intruders, hasNearWall}});
      faces.push_back(nearFaces.back().excerpt.Face());
    }
    if (!faces.empty())
      arguments.push_back(CompoundOf(faces));
  }
  return arguments;
}

void CutSkins::CutNearFaces()
{
  std::vector<NearFace> nearFaces;
  Shapes const skins = ExcerptNearFaces(nearFaces);
  std::optional<ShapeMap<TopoDS_Shape>> abutment;
  // The shortcut needs exactly one skin from each operand. As near faces are listed lump by lump
  // and the blank's lumps come first, the front skin is the blank's, as FindAbutment expects.
  if (skins.size() == 2 && m_lumps[nearFaces.front().lump].operand != m_lumps[nearFaces.back().lump].operand)
    abutment = FindAbutment(skins.front(), skins.back());
  // With an abutment there is nothing to cut, and the library gets no arguments.
  Fusion const fusion(abutment ? Shapes() : skins, NewSievingBuilder());
  m_doubt = fusion.GetDoubt();
  Require(!m_doubt.warned);

  ShapeMap<TopoDS_Shape> excerpts, withoutChords;
  for (NearFace const& near : nearFaces) {
    TopoDS_Shape const& whole = m_lumps[near.lump].operand->topology.faces[near.face].shape;
    int const firstPiece = static_cast<int>(m_pieces.size());
    excerpts.Bind(whole, near.excerpt.Face());
    TopoDS_Shape const* const abutting = abutment ? abutment->Seek(near.excerpt.Face()) : nullptr;
    // An abutting face has just one successor, the others are asked of the fusion. The chords that
    // closed an excerpt are taken off again, and the result is kept by the cut face for the
    // history below.
    for (TopoDS_Shape const& cut : abutting ? Shapes{*abutting} : fusion.PiecesOf(near.excerpt.Face()))
      AddPiece(*withoutChords.Bound(cut, near.excerpt.WithoutChords(cut)), near.lump, near.face);
    // A face the library did not touch is a single piece, so the original can stand for it, with
    // all that the excerpt left out.
    if (!abutting && !fusion.Touches(near.excerpt.Face()))
      m_pieces.back().whole = whole;
    // Has to follow directly on the pieces of this face, as it takes everything from `firstPiece`
    // to the end of the list for them.
    HandOutHoles(near, firstPiece);
  }
  // Each step starts from the results of the one before: face to excerpt, excerpt to cut pieces,
  // cut pieces to pieces without chords. In another order the links would not meet.
  m_history.Then(std::move(excerpts));
  if (abutment)
    m_history.Then(std::move(*abutment));
  else
    m_history.Then(fusion.GetHistory());
  m_history.Then(std::move(withoutChords));
}

// No cut comes near a far hole, so it lies wholly in one of the pieces that were added last.
void CutSkins::HandOutHoles(NearFace const& near, int firstPiece)
{
  if (near.excerpt.HolesLeftOut().empty())
    return;
  Boxes boxes(m_pieces.size() - firstPiece);
  for (std::size_t i = 0; i < boxes.size(); ++i)
    BRepBndLib::Add(m_pieces[firstPiece + i].face, boxes[i], false);

  Operand const& operand = *m_lumps[near.lump].operand;
  for (Excerpt::Hole const& hole : near.excerpt.HolesLeftOut()) {
    // One point will do, since the hole lies in one piece as a whole.
    gp_Pnt const point = BRep_Tool::Pnt(TopoDS::Vertex(TopExp_Explorer(hole.wire, TopAbs_VERTEX).Current()));
    std::vector<int> hosts;
    for (int i = 0; i < std::ssize(boxes); ++i) {
      if (!boxes[i].IsOut(point))
        hosts.push_back(firstPiece + i);
    }
    // Boxes are cheap but may overlap. With pieces from 0 to 13 and from 9 to 20, a hole at 15 is
    // settled by its box, while one at 11 needs the exact test.
    if (hosts.size() > 1) {
      std::erase_if(hosts, [&](int host) {
        return !m_context->IsValidPointForFace(point, TopoDS::Face(m_pieces[host].face), get_resfit());
      });
    }
    Require(hosts.size() == 1);
    m_pieces[hosts.front()].farHoles.push_back(hole.wire);
    // The hole's edges take no part in the hinges of the cut piece, so its walls are joined to the
    // piece here; otherwise their region would have no link to it.
    for (int const wall : WallsOf(operand.topology, hole.loop))
      m_neighbourhoods.Join(operand.farPieces[wall], hosts.front());
  }
}

// ---- How the pieces hang together

void CutSkins::FindTwins()
{
  ShapeMap<int> seen;
  for (int index = 0; index < std::ssize(m_pieces); ++index) {
    Piece& piece = m_pieces[index];
    if (piece.isFar)
      continue;
    if (int const* const earlier = seen.Seek(piece.face)) {
      Require(m_pieces[*earlier].twin == kNone && m_pieces[*earlier].isTool != piece.isTool);
      m_pieces[*earlier].twin = index;
      piece.twin = *earlier;
    } else {
      seen.Bind(piece.face, index);
    }
  }
}

// The cut pieces make the hinges first. LinkFarFaces adds far faces only to edges that already
// have one, so it must come after, and only then can both sides be required.
void CutSkins::FindHinges()
{
  for (int index = 0; index < std::ssize(m_pieces); ++index) {
    if (m_pieces[index].isFar)
      continue;
    for (TopExp_Explorer edge(m_pieces[index].face, TopAbs_EDGE); edge.More(); edge.Next()) {
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
        AddToHinge(edge.Current(), index);
    }
  }
  LinkFarFaces(m_blank);
  LinkFarFaces(m_tool);

  for (std::vector<Hinge> const& hinges : m_hinges) {
    // Where the library has replaced an edge of the rim, one side is missing.
    for (Hinge const& hinge : hinges)
      Require(hinge.pieces[0] != kNone && hinge.pieces[1] != kNone);
    // Only one lump has this edge, so no other skin passes here and both sides lie alike towards
    // every other lump. Edges of several lumps are left to FindInside, which decides for each
    // pair.
    if (hinges.size() == 1)
      m_neighbourhoods.Join(hinges.front().pieces[0], hinges.front().pieces[1]);
  }
}

// An edge within a piece is where a face was touched along a line.
void CutSkins::AddToHinge(TopoDS_Shape const& edge, int piece)
{
  Require(edge.Orientation() == TopAbs_FORWARD || edge.Orientation() == TopAbs_REVERSED);
  std::vector<Hinge>& hinges = m_hinges(m_hinges.Add(edge, {}));
  auto hinge = std::ranges::find(hinges, m_pieces[piece].lump, &Hinge::lump);
  if (hinge == hinges.end())
    hinge = hinges.insert(hinge, {m_pieces[piece].lump});
  Require(std::exchange(hinge->pieces[edge.Orientation() == TopAbs_REVERSED], piece) == kNone);
}

// With each other, and along the rim with the cut pieces.
void CutSkins::LinkFarFaces(Operand const& operand)
{
  for (Topology::Edge const& edge : operand.topology.edges) {
    int previous = kNone;
    for (int const index : edge.coedges) {
      Topology::Coedge const& coedge = operand.topology.coedges[index];
      int const piece = operand.farPieces[coedge.face];
      if (piece == kNone)
        continue;
      // For an edge between far pieces 0 and 1, the first round only sets `previous` to 0 and the
      // second joins them. If one of the faces is near, nothing is joined here, and the hinge
      // links the two.
      if (previous != kNone && m_pieces[previous].lump == m_pieces[piece].lump)
        m_neighbourhoods.Join(previous, piece);
      previous = piece;
      if (m_hinges.Contains(edge.shape)) {
        AddToHinge(coedge.shape, piece);
        m_rim.push_back({coedge.shape, piece});
      }
    }
  }
}

// The vertices of hinge edges at which a far face also ends. One that belongs to several such
// edges is listed once for each; vertices new from the cutting are in neither topology and drop
// out.
Shapes CutSkins::RimVertices() const
{
  auto const hasFarFace = [](Operand const& operand, TopoDS_Shape const& vertex) {
    Topology const& topology = operand.topology;
    auto const isFar = [&](int coedge) { return operand.farPieces[topology.coedges[coedge].face] != kNone; };
    int const index = topology.IndexOf(vertex);
    return index != kNone && std::ranges::any_of(topology.vertices[index].edges, [&](int edge) {
             return std::ranges::any_of(topology.edges[edge].coedges, isFar);
           });
  };
  Shapes vertices;
  for (int edge = 1; edge <= m_hinges.Extent(); ++edge) {
    for (TopoDS_Iterator vertex(m_hinges.FindKey(edge)); vertex.More(); vertex.Next()) {
      if (hasFarFace(m_blank, vertex.Value()) || hasFarFace(m_tool, vertex.Value()))
        vertices.push_back(vertex.Value());
    }
  }
  return vertices;
}

// ---- Which lie inside

// The edges on the other lump part the own skin into regions, each wholly inside it, outside it or on it.
void CutSkins::FindInside(int own, int other)
{
  auto const liesOnOther = [&](int piece) {
    return m_pieces[piece].twin != kNone && m_pieces[m_pieces[piece].twin].lump == other;
  };

  // A copy, because the regions hold for this pair only: an edge shared with a third lump is a
  // border there but none here.
  Groups regions = m_neighbourhoods;
  std::vector<int> borders;
  for (int edge = 1; edge <= m_hinges.Extent(); ++edge) {
    Hinge const* const hinge = HingeOf(own, m_hinges(edge));
    if (hinge && HingeOf(other, m_hinges(edge)))
      borders.push_back(edge);
    else if (hinge)
      regions.Join(hinge->pieces[0], hinge->pieces[1]);
  }

  std::vector<std::optional<bool>> inside(m_pieces.size());  // by region
  // Without a common edge the whole lump is on one side, and one answer serves all regions.
  if (borders.empty())
    std::ranges::fill(inside, IsSwallowed(m_lumps[own], m_lumps[other]));
  for (int const edge : borders) {
    Hinge const& hinge = *HingeOf(own, m_hinges(edge));
    for (int const side : {0, 1}) {
      // Leaders are asked for only now that all joins are done, since a join could change them. An
      // undecided angle leaves the region open, and its next border gets a try.
      std::optional<bool>& known = inside[regions.Leader(hinge.pieces[side])];
      if (!known && !liesOnOther(hinge.pieces[side]))
        known = LeadsInto(edge, hinge, side, *HingeOf(other, m_hinges(edge)));
    }
  }

  for (int piece = 0; piece < std::ssize(m_pieces); ++piece) {
    if (m_pieces[piece].lump != own || liesOnOther(piece))
      continue;
    std::optional<bool> const known = inside[regions.Leader(piece)];
    // Each piece must have an answer by now, and lumps of one operand may not lie in each other.
    Require(known && !(*known && m_lumps[own].operand == m_lumps[other].operand));
    // Being inside any one of the other lumps is enough, so an earlier yes is kept.
    m_pieces[piece].isInside |= *known;
  }
}

// By the angles of the three pieces about the edge. None where they are too alike.
std::optional<bool> CutSkins::LeadsInto(int edge, Hinge const& own, int side, Hinge const& other) const
{
  enum Answer { kOutside, kInside, kUndecided };
  auto const face = [&](int piece) { return TopoDS::Face(m_pieces[piece].face); };
  // The edge is turned as it runs in the own piece, which fits the order of the sides in
  // AddToHinge.
  TopoDS_Shape const run = m_hinges.FindKey(edge).Oriented(side == 0 ? TopAbs_FORWARD : TopAbs_REVERSED);
  int const answer = BOPTools_AlgoTools::IsInternalFace(
      face(own.pieces[side]), TopoDS::Edge(run), face(other.pieces[0]), face(other.pieces[1]), m_context);
  return answer == kUndecided ? std::nullopt : std::optional(answer == kInside);
}

// A lump that shares no edge with the other lies in it as a whole, or not at all. From within, every way out
// leads through the skin. Mostly one is open, and the solid needs no classifying.
bool CutSkins::IsSwallowed(Lump const& own, Lump const& other)
{
  auto const reach = [](Lump const& lump, int face) -> Bnd_Box const& {
    return Survey::Of(lump.operand->topology).FaceReach(face);
  };
  // A single face whose box is apart from the other's box shows that the lump is not wholly
  // inside.
  if (std::ranges::any_of(own.solid->faces, [&](int face) { return reach(own, face).IsOut(other.box); }))
    return false;
  gp_Pnt const point = PointOn(own.solid->shape);
  auto const isOpen = [&](gp_Dir const& way) {
    Bnd_Box ray;
    // The box becomes a half-line from the point. For a part between the legs of a U, the one
    // through the open top meets no face's box, and the answer is found without the classifier.
    ray.Set(point, way);
    return std::ranges::all_of(other.solid->faces, [&](int face) { return reach(other, face).IsOut(ray); });
  };
  for (gp_Dir const& axis : {gp::DX(), gp::DY(), gp::DZ()})
    if (isOpen(axis) || isOpen(axis.Reversed()))
      return false;
  // A point on the skin counts as inside too; only a clear OUT does not.
  return BRepClass3d_SolidClassifier(other.solid->shape, point, get_resabs()).State() != TopAbs_OUT;
}

}  // namespace tjx::occ
