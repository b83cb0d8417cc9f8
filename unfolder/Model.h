// What the three files hold: bodies of points, edges and faces. Centimetres and radians; an id is a position.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/kyge/KyGePoint3d.h"
#include "unfolder/Blocks.h"

namespace unfolder {

using Id = std::size_t;
using Loop = std::vector<Id>;  // of edges, in any order and sense

// Ends a step with its code.
struct Failure {
  Code code;
};

struct Edge {
  enum Kind { kLine, kArc, kSampled, kUnknown };

  Kind kind = kLine;
  Id start = 0, end = 0;
  Id centre = 0;  // an arc runs right-handed about its normal, all the way round if it ends where it starts
  KyGeVector3d normal;
  double radius = 0;
  std::vector<Id> samples;         // between the ends
  std::vector<std::string> notes;  // attribute lines of the caller's, which are handed on
  bool collides = false;
};

struct Face {
  enum Kind { kPlane, kCylinder, kCone, kUnknown };

  Kind kind = kUnknown;
  KyGeVector3d axis;   // of a plane its outward normal
  KyGePoint3d origin;  // on the axis; a cone's apex
  double radius = 0, halfAngle = 0;
  double sense = 0;  // 1: the normal points away from the axis, as outside a bend; -1: towards it
  std::optional<double> kFactor;
  std::string bendTable;
  std::string handleNote;  // the line that tells the caller which face it is
  std::vector<Loop> loops;
  std::vector<Id> middleLines;

  bool IsBend() const { return kind == kCylinder || kind == kCone; }
};

struct Body {
  std::vector<KyGePoint3d> points;
  std::vector<Edge> edges;
  std::vector<Face> faces;

  Id AddPoint(KyGePoint3d const& point);
  // Points from the edge's start to its end. Those of an arc are at most a sixteenth of a turn apart, and
  // their chords stray no more than `sag`.
  std::vector<KyGePoint3d> Trace(Id edge, double sag = 1) const;
  // For each edge the faces whose loops use it, once for each use.
  std::vector<std::vector<Id>> FacesOfEdges() const;
};

// Both throw kBadFile. Whatever is read has only ids that exist, and numbers that a part could have.
std::vector<Body> ReadFile(char const* path);
// The faces are written as planes, and the first loop of each as its outer one if `loopsAreSorted`.
void WriteFlatFile(char const* path, std::vector<Body> const& bodies, bool loopsAreSorted);

}  // namespace unfolder
