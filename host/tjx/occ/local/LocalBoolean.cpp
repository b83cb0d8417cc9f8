#include "host/tjx/occ/local/LocalBoolean.h"

#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <map>
#include <tuple>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/entities/Guard.h"

namespace tjx::occ {
namespace {

// In the same place, and no less exact. Of an edge, the ends are not looked at.
bool IsPlainCopy(TopoDS_Shape const& copy, TopoDS_Shape const& original)
{
  auto const isAsExact = [](auto const& a, auto const& b) {
    constexpr double kRounding = 1 + 1e-9;  // the library adds a last digit
    return BRep_Tool::Tolerance(a) <= BRep_Tool::Tolerance(b) * kRounding;
  };
  auto const courseOf = [](TopoDS_Edge const& edge) {
    TopLoc_Location location;
    double first = 0, last = 0;
    Geom_Curve const* const curve = BRep_Tool::Curve(edge, location, first, last).get();
    return std::tuple(curve, location, first, last);
  };
  if (copy.ShapeType() != original.ShapeType())
    return false;
  if (original.ShapeType() == TopAbs_VERTEX) {
    TopoDS_Vertex const &a = TopoDS::Vertex(copy), &b = TopoDS::Vertex(original);
    return BRep_Tool::Pnt(a).IsEqual(BRep_Tool::Pnt(b), 0) && isAsExact(a, b);
  }
  TopoDS_Edge const &a = TopoDS::Edge(copy), &b = TopoDS::Edge(original);
  return courseOf(a) == courseOf(b) && isAsExact(a, b);
}

}  // namespace

LocalBoolean::LocalBoolean(Topology const& tool, Topology const& blank, Bool_type type)
    : m_type(type), m_skins(tool, blank)
{
  ListShells(JoinKeptPieces());
  RequireNoVoid();
}

// ---- Which pieces are kept

// Both bodies lie on the same side of it.
bool LocalBoolean::HasFlushTwin(Piece const& piece) const
{
  return piece.twin != kNone && piece.face.IsEqual(PieceAt(piece.twin).face);
}

// Of two twins the blank's stands for both.
bool LocalBoolean::IsKept(Piece const& piece) const
{
  if (piece.twin != kNone)
    return !piece.isTool && HasFlushTwin(piece) == (m_type != Bool_subtract);
  return piece.isInside == (m_type == Bool_intersect || IsTurned(piece));
}

TopoDS_Shape LocalBoolean::AsKept(TopoDS_Shape const& shape, Piece const& piece) const
{
  return IsTurned(piece) ? shape.Reversed() : shape;
}

bool LocalBoolean::SharesVolume() const
{
  return std::ranges::any_of(m_skins.Pieces(),
                             [&](Piece const& piece) { return piece.isInside || HasFlushTwin(piece); });
}

std::vector<CommonSkin> LocalBoolean::SkinBetween() const
{
  std::vector<CommonSkin> skin;
  for (Piece const& piece : m_skins.Pieces())
    if (piece.twin != kNone && piece.isTool && !HasFlushTwin(piece))
      skin.push_back({piece.face, piece.origin, PieceAt(piece.twin).origin});
  return skin;
}

bool LocalBoolean::ChangesBlank() const
{
  return std::ranges::any_of(m_skins.Pieces(),
                             [&](Piece const& piece) { return IsKept(piece) == piece.isTool; });
}

// Every edge must be run once each way. A region on the wrong side, or a crossing that the library has
// missed, leaves the skin open here.
Groups LocalBoolean::JoinKeptPieces() const
{
  Groups joined = m_skins.Neighbourhoods();
  for (std::vector<CutSkins::Hinge> const& hinges : m_skins.Hinges()) {
    std::vector<int> with, against;
    for (CutSkins::Hinge const& hinge : hinges) {
      for (int const side : {0, 1}) {
        if (Piece const& piece = PieceAt(hinge.pieces[side]); IsKept(piece))
          ((side == 1) == IsTurned(piece) ? with : against).push_back(hinge.pieces[side]);
      }
    }
    Require(with.size() == against.size());
    for (std::size_t i = 0; i < with.size(); ++i) {
      // Only lumps that just touch along the edge may run it more often, and they stay apart there.
      Piece const &a = PieceAt(with[i]), &b = PieceAt(against[i]);
      Require(with.size() == 1 || (a.lump == b.lump && !a.isInside && !b.isInside));
      joined.Join(with[i], against[i]);
    }
  }
  return joined;
}

void LocalBoolean::ListShells(Groups joined)
{
  std::map<int, std::size_t> shellOfGroup;
  for (int piece = 0; piece < std::ssize(m_skins.Pieces()); ++piece) {
    if (!IsKept(PieceAt(piece)))
      continue;
    auto const [entry, isNew] = shellOfGroup.try_emplace(joined.Leader(piece), m_shells.size());
    if (isNew)
      m_shells.emplace_back();
    m_shells[entry->second].push_back(piece);
  }
}

// All that lies outside a solid without voids hangs together. So what two have in common has no void, and a
// cut leaves only those that are walled by the tool alone. But a union may close one in: there a lump that
// has neither lost nor gained a piece is a solid still, and of two other shells one might be a void.
void LocalBoolean::RequireNoVoid() const
{
  auto const isInsideOut = [&](Shell const& shell) {
    return std::ranges::all_of(shell, [&](int piece) { return IsTurned(PieceAt(piece)); });
  };
  Require(std::ranges::none_of(m_shells, isInsideOut));
  if (m_type != Bool_unite)
    return;
  std::vector<bool> hasLost(m_skins.LumpCount());
  for (Piece const& piece : m_skins.Pieces())
    hasLost[piece.lump] = hasLost[piece.lump] || !IsKept(piece);
  auto const isReshaped = [&](Shell const& shell) {
    int const lump = PieceAt(shell.front()).lump;
    return hasLost[lump] ||
           std::ranges::any_of(shell, [&](int piece) { return PieceAt(piece).lump != lump; });
  };
  Require(std::ranges::count_if(m_shells, isReshaped) <= 1);
}

// ---- The result

Change LocalBoolean::Patch() const
{
  Shapes shells;
  for (Shell const& shell : m_shells) {
    Shapes faces;
    for (int const index : shell) {
      if (Piece const& piece = PieceAt(index); !piece.isFar)
        faces.push_back(AsKept(piece.face, piece));
    }
    if (!faces.empty())
      shells.push_back(MakeShell(faces));
  }
  return {CompoundOf(shells), m_skins.GetHistory()};
}

Shapes LocalBoolean::KeptFromMerging() const
{
  Shapes kept = m_skins.RimVertices();
  for (CutSkins::RimEdge const& rim : m_skins.Rim())
    kept.push_back(rim.edge);
  for (Piece const& piece : m_skins.Pieces()) {
    if (piece.isFar || !IsKept(piece) || !IsCurved(piece.face))
      continue;
    for (TopAbs_ShapeEnum const type : {TopAbs_EDGE, TopAbs_VERTEX})
      std::ranges::copy(SubShapes(piece.face, type), std::back_inserter(kept));
  }
  return kept;
}

// An edge that is merged of several gets copies of its end vertices, and so all other edges there are copied
// too. The far faces still have the originals.
void LocalBoolean::RestoreRim(Change& patch) const
{
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> copies;  // each with its original
  auto const findCopy = [&](TopoDS_Shape const& original) {
    if (Shapes const images = patch.history.Images(original);
        images.size() == 1 && !images[0].IsSame(original))
      copies.emplace_back(images[0], original);
  };
  std::ranges::for_each(m_skins.RimVertices(), findCopy);
  if (copies.empty())
    return;
  std::ranges::for_each(m_skins.Rim(), findCopy, &CutSkins::RimEdge::edge);
  Mend(patch, [&](BRepTools_ReShape& reshaper) {
    for (auto const& [copy, original] : copies) {
      Require(IsPlainCopy(copy, original));
      reshaper.Replace(copy.Oriented(TopAbs_FORWARD), original.Oriented(TopAbs_FORWARD));
    }
  });
}

// Merging may have changed an edge of the rim, or torn the patch.
void LocalBoolean::RequireFitsRim(TopoDS_Shape const& patch) const
{
  ShapeMap<int> balance;  // the runs with an edge, less those against it
  auto const count = [&](TopoDS_Shape const& edge) {
    int* const known = balance.ChangeSeek(edge);
    *(known ? known : balance.Bound(edge, 0)) += edge.Orientation() == TopAbs_FORWARD ? 1 : -1;
  };
  for (TopExp_Explorer edge(patch, TopAbs_EDGE); edge.More(); edge.Next()) {
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
      count(edge.Current());
  }
  for (CutSkins::RimEdge const& rim : m_skins.Rim()) {
    if (IsKept(PieceAt(rim.piece)))
      count(AsKept(rim.edge, PieceAt(rim.piece)));
  }
  Require(std::all_of(balance.cbegin(), balance.cend(), [](int runs) { return runs == 0; }));
}

// A face of the patch with the far holes of the pieces that it is made of. One that nothing has changed comes
// back as the very shape it was, and so keeps its boxes.
TopoDS_Shape LocalBoolean::Completed(TopoDS_Shape const& face, std::vector<int> const& pieces) const
{
  Shapes holes;
  for (int const index : pieces) {
    Piece const& piece = PieceAt(index);
    if (!piece.whole.IsNull() && piece.face.IsSame(face))
      return AsKept(piece.whole, piece);
    for (TopoDS_Shape const& hole : piece.farHoles)
      holes.push_back(AsKept(hole, piece));
  }
  return WithHoles(face, holes);
}

void LocalBoolean::Graft(Change& patch) const
{
  RestoreRim(patch);
  RequireFitsRim(patch.shape);
  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(patch.shape, TopAbs_FACE, faces);

  ShapeMap<TopoDS_Shape> completed;
  Shapes solids;
  for (Shell const& shell : m_shells) {
    Shapes skin;
    std::map<int, std::vector<int>> piecesOfFace;
    for (int const index : shell) {
      if (Piece const& piece = PieceAt(index); piece.isFar) {
        skin.push_back(AsKept(piece.face, piece));
      } else {
        Shapes const images = patch.history.Images(piece.face);
        Require(images.size() == 1 && faces.Contains(images.front()));
        piecesOfFace[faces.FindIndex(images.front())].push_back(index);
      }
    }
    for (auto const& [face, pieces] : piecesOfFace) {
      Require(!completed.IsBound(faces(face)));
      skin.push_back(*completed.Bound(faces(face), Completed(faces(face), pieces)));
    }
    solids.push_back(MakeSolid(skin));
  }
  patch.shape = CompoundOf(solids);
  patch.history.Then(std::move(completed));
}

}  // namespace tjx::occ
