// The skins of two solid bodies, cut by each other into pieces that know whether they lie inside the other.
//
//   near face   one whose box meets that of a face of another lump. Only these go to the library, as excerpts
//   piece       what a near face is cut into, or a far face as a whole
//   twins       one piece that belongs to both bodies: there they are flush, or touch
//   hinge       the two pieces of one lump along an edge of a cut piece
//   rim         the edges between cut pieces and far faces
//
// No solid is classified. An edge with hinges of two lumps is where one skin passes through the other, and
// the angles about it tell which side leads in. Across every other edge a piece is as its neighbour.
//
//                 | a              a, b: the tool's hinge; c, d: the blank's
//         c ------+------ d        b lies between c and d, on the side of their material: it is inside,
//         ////////|b///////        and so is all that hangs on it
#pragma once

#include <IntTools_Context.hxx>
#include <NCollection_IndexedDataMap.hxx>
#include <array>
#include <optional>

#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/local/Excerpt.h"

namespace tjx::occ {

class CutSkins {
public:
  struct Piece {
    TopoDS_Shape face;  ///< oriented as in its lump; a cut one lacks its far holes
    int lump;           ///< counted over both bodies
    bool isTool;
    int origin;  ///< the face of its body that it is cut from
    bool isFar = false;
    bool isInside = false;
    int twin = kNone;
    Shapes farHoles;
    TopoDS_Shape whole;  ///< the face itself, when it was near but nothing has touched it
  };
  struct Hinge {
    int lump;
    std::array<int, 2> pieces{kNone, kNone};  ///< the first runs with the edge, the second against it
  };
  using HingesByEdge = NCollection_IndexedDataMap<TopoDS_Shape, std::vector<Hinge>, TopTools_ShapeMapHasher>;
  struct RimEdge {
    TopoDS_Shape edge;  ///< as the far piece runs along it
    int piece;
  };

  /// Fails on all but the plain cases, and leaves the bodies as they are.
  CutSkins(Topology const& tool, Topology const& blank);

  int LumpCount() const { return static_cast<int>(m_lumps.size()); }
  std::vector<Piece> const& Pieces() const { return m_pieces; }
  HingesByEdge const& Hinges() const { return m_hinges; }
  std::vector<RimEdge> const& Rim() const { return m_rim; }
  /// The vertices that cut pieces share with far faces. Not all end an edge of the rim: a far hole may touch
  /// the outline in a vertex.
  Shapes RimVertices() const;
  /// The pieces that hang together along edges where no other lump comes.
  Groups const& Neighbourhoods() const { return m_neighbourhoods; }
  /// From the bodies to the cut pieces.
  History const& GetHistory() const { return m_history; }
  Fusion::Doubt const& GetDoubt() const { return m_doubt; }

private:
  struct Operand {
    Topology const& topology;
    bool isTool;
    std::vector<int> farPieces;  // by face; kNone for a near one
  };
  struct Lump {
    Operand* operand;
    Topology::Lump const* solid;
    Bnd_Box box;
    Boxes intruders;  // of the faces of other lumps
    std::vector<int> nearFaces;
  };
  struct NearFace {
    int lump, face;
    Excerpt excerpt;
  };

  void AddLumps(Operand& operand);
  void SortFaces(int lump);
  int AddPiece(TopoDS_Shape const& face, int lump, int origin);
  Shapes ExcerptNearFaces(std::vector<NearFace>& nearFaces) const;
  void CutNearFaces();
  void HandOutHoles(NearFace const& near, int firstPiece);
  void FindTwins();
  void FindHinges();
  void AddToHinge(TopoDS_Shape const& edge, int piece);
  void LinkFarFaces(Operand const& operand);
  void FindInside(int own, int other);
  std::optional<bool> LeadsInto(int edge, Hinge const& own, int side, Hinge const& other) const;
  static bool IsSwallowed(Lump const& own, Lump const& other);

  Operand m_blank, m_tool;
  std::vector<Lump> m_lumps;
  std::vector<Piece> m_pieces;
  HingesByEdge m_hinges;
  std::vector<RimEdge> m_rim;
  Groups m_neighbourhoods;
  History m_history;
  Fusion::Doubt m_doubt;
  Handle(IntTools_Context) m_context = new IntTools_Context;
};

}  // namespace tjx::occ
