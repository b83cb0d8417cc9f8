// A boolean of solids at the cost of what they touch. What it keeps of the cut pieces of both skins is the
// patch. That is merged and checked by itself, and only then grafted onto the far faces:
//
//   LocalBoolean const local(tool, blank, type);
//   Change change = local.Patch();
//   MergeNeighbours(blank, change, local.KeptFromMerging());
//   local.Graft(change);
//
// It takes on the plain cases only, and fails on all others without having changed anything: voids, lumps of
// one body that overlap, a face touched along a line, a warning of the library, a skin that does not close.
// The caller then works on the whole solids.
#pragma once

#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/occ/building/Contacts.h"
#include "host/tjx/occ/local/CutSkins.h"

namespace tjx::occ {

class LocalBoolean {
public:
  LocalBoolean(Topology const& tool, Topology const& blank, Bool_type type);

  Fusion::Doubt const& GetDoubt() const { return m_skins.GetDoubt(); }
  bool SharesVolume() const;
  /// Where the bodies lie on opposite sides of it.
  std::vector<CommonSkin> SkinBetween() const;
  bool ChangesBlank() const;

  /// Open shells, whose faces lack their far holes.
  Change Patch() const;
  /// The edges and vertices of the patch that belong to far faces too, or to curved ones. Curved faces are
  /// merged on copies of their edges, and those would not fit the rim.
  Shapes KeptFromMerging() const;
  /// Makes whole solids of the patch, whatever steps it has taken since. Its rim must lie as it did.
  void Graft(Change& patch) const;

private:
  using Piece = CutSkins::Piece;
  using Shell = std::vector<int>;  // of pieces

  Piece const& PieceAt(int index) const { return m_skins.Pieces()[index]; }
  bool HasFlushTwin(Piece const& piece) const;
  bool IsKept(Piece const& piece) const;
  // The walls that a cutting tool leaves face the other way.
  bool IsTurned(Piece const& piece) const { return m_type == Bool_subtract && piece.isTool; }
  TopoDS_Shape AsKept(TopoDS_Shape const& shape, Piece const& piece) const;
  Groups JoinKeptPieces() const;
  void ListShells(Groups joined);
  void RequireNoVoid() const;
  void RestoreRim(Change& patch) const;
  void RequireFitsRim(TopoDS_Shape const& patch) const;
  TopoDS_Shape Completed(TopoDS_Shape const& face, std::vector<int> const& pieces) const;

  Bool_type m_type;
  CutSkins m_skins;
  std::vector<Shell> m_shells;  // of the result
};

}  // namespace tjx::occ
