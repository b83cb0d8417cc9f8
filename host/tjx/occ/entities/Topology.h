// The view of one body at one moment: its shape, and how its entities hang together, by index.
//
// A topology is immutable, so copies of a body and its kept states share it. Faces, edges and vertices stand
// in the order of their creation numbers, lumps by their oldest face, wires by their oldest edge: "older" is
// "smaller index". Seams and edges without length are left out, so a hole has two loops of one coedge each.
// Only a ring that was cut open shows its double edge.
#pragma once

#include <NCollection_DataMap.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <memory>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

namespace tjx::occ {

using Shapes = std::vector<TopoDS_Shape>;
/// Keys are compared with IsSame: their orientation does not count.
template <class Value>
using ShapeMap = NCollection_DataMap<TopoDS_Shape, Value, TopTools_ShapeMapHasher>;

inline constexpr int kNone = -1;

class Survey;

struct Topology {
  struct Lump {
    TopoDS_Shape shape;  ///< a solid, or the shell of a connected sheet
    std::vector<int> faces;
    bool IsSolid() const { return shape.ShapeType() == TopAbs_SOLID; }
  };
  struct Face {
    TopoDS_Face shape;  ///< oriented as in its lump
    int lump = kNone;
    std::vector<int> loops;  ///< outer first
  };
  struct Loop {
    int face = kNone;
    bool outer = false;        ///< both rims of a closed cylinder are
    std::vector<int> coedges;  ///< in running order, from the oldest edge
  };
  struct Wire {
    TopoDS_Wire shape;
    bool closed = false, branched = false;
    std::vector<int> coedges;  ///< in running order, from the free start or the oldest edge
  };
  struct Coedge {
    TopoDS_Edge shape;  ///< oriented as it runs
    int edge = kNone;
    int face = kNone, loop = kNone, wire = kNone;  ///< face and loop, or wire
    int next = kNone, previous = kNone;            ///< none at the ends of an open wire
    int start = kNone, end = kNone;                ///< vertices, in coedge sense
    bool reversed = false;                         ///< runs against its edge
  };
  struct Edge {
    TopoDS_Edge shape;         ///< FORWARD
    std::vector<int> coedges;  ///< by face; the partner of one is the next, round
    int start = kNone, end = kNone;
  };
  struct Vertex {
    TopoDS_Vertex shape;
    std::vector<int> edges;
  };

  /// A compound of the lumps, the wires and the lone vertices.
  TopoDS_Shape shape;
  std::vector<Lump> lumps;
  std::vector<Face> faces;
  std::vector<Loop> loops;
  std::vector<Coedge> coedges;
  std::vector<Edge> edges;
  std::vector<Vertex> vertices;
  std::vector<Wire> wires;
  /// Of faces, edges and vertices.
  ShapeMap<int> indices;
  /// What the questions have worked out so far. A copy of the topology starts without it.
  mutable struct Memo {
    Memo() = default;
    Memo(Memo const&) {}
    Memo& operator=(Memo const&)
    {
      survey.reset();
      return *this;
    }
    std::shared_ptr<Survey> survey;
  } memo;

  /// Index of a face, edge or vertex; kNone when it is not shown here.
  int IndexOf(TopoDS_Shape const& part) const;
  int Count(EntityKind kind) const;
  /// Null for a loop.
  TopoDS_Shape ShapeAt(EntityKind kind, int index) const;
  /// On the other side of the coedge's edge, in a solid.
  int FaceBeyond(int coedge) const;
  /// The coedges of the face's first loop.
  std::vector<int> const& OutlineOf(int face) const { return loops[faces[face].loops.front()].coedges; }
  /// Of one shell each, and nothing beside them.
  bool HasOnlySolidsWithoutVoids() const;
};

/// The topology of `shape` with exactly these entities, in this order. Free edges are oriented as they run.
std::shared_ptr<Topology const> BuildTopology(TopoDS_Shape const& shape, Shapes const& faces,
                                              Shapes const& edges, Shapes const& vertices);

/// The same after a rigid motion. It copies no geometry: the motion goes into the one location at the root.
std::shared_ptr<Topology const> MoveTopology(Topology const& topology, gp_Trsf const& motion);

}  // namespace tjx::occ
