#pragma once

#include "unfolder/Model.h"

namespace unfolder {

// The faces that are reached from a first one over edges where both normals agree.
struct Skin {
  struct Step {
    Id face;
    Id from, over;  // the face and the edge by which it was reached; meaningless for the first
  };

  std::vector<Step> steps;  // breadth first
  std::vector<bool> has;    // by face
};

// How the faces of a folded body hang together.
class Skins {
public:
  explicit Skins(Body const& body) : m_body(body), m_faces(body.FacesOfEdges()) {}

  // Throws kNotDevelopable for a smooth edge that is curved, kRing where the skin meets itself in a crease.
  Skin From(Id first) const;
  // Of a bend's face that hangs on one side only, as a piece does that an opening parts from its bend: those
  // in line with it that begin there too and reach the other side, the nearest first.
  std::vector<Id> WholeBendsBeside(Id piece, Skin const& skin) const;
  // The plane on the other side of the sheet from face 0, and its distance. A thickness above 0 is the only
  // distance that counts. Throws kNoStart.
  std::pair<Id, double> FindBack(double thickness) const;
  // At this edge of the front's outline the sheet goes on, but not in a way that can be developed.
  bool GoesOnBeyond(Id edge, Skin const& front, Skin const& back, double thickness) const;
  // Throws when material stands on the skin beside this edge of its outline: kRing if it is the sheet itself,
  // else kNotDevelopable. `sheetIsLeft`: seen from the edge's start and from outside.
  void RequireFree(Id edge, Skin const& skin, Skin const& other, bool sheetIsLeft) const;
  // Every edge lies between two faces or more.
  bool IsClosed() const;

private:
  bool IsSmooth(Id edge) const;
  std::vector<Id> EdgesOf(Id face) const;
  std::vector<KyGeVector3d> EndsOf(Id bend) const;
  double GapAlongAxis(Id bend, Id other) const;
  double ExtentOf(Id face) const;
  std::vector<bool> NeighboursOf(Id face) const;
  std::vector<bool> PointsJoinedTo(Id face) const;

  Body const& m_body;
  std::vector<std::vector<Id>> m_faces;  // by edge
};

// Outward, at a point of the face; the zero vector on a face without surface data.
KyGeVector3d NormalAt(Face const& face, KyGePoint3d const& point);
// Open, and within the resolution of its chord.
bool IsStraight(std::vector<KyGePoint3d> const& trace);

// What a sampled curve may be off a line or circle, and two points off each other, to count as the same.
inline constexpr double kResolution = 1e-5;

}  // namespace unfolder
