// From a face of the folded sheet into the plane.
//
// A point of the face has two coordinates, (u, v). On a plane they are lengths. On a bend u is the angle
// about the axis, followed along the edges so that it may pass a half turn, and v runs along the generator.
// Laid flat, the neutral layer keeps its lengths:
//
//   cylinder:  x = u * neutral radius, y = v
//   cone:      polar coordinates, with the angle u * sin(half angle) and v measured from the neutral apex
//
// A rigid motion then puts the face beside the one from which it was reached.
#pragma once

#include <complex>
#include <optional>
#include <unordered_map>

#include "unfolder/KFactors.h"

namespace unfolder {

using FlatPoint = std::complex<double>;

class FaceMap {
public:
  // The back skin is seen through the sheet. A piece of a parted bend turns by the angle of the first of
  // `wholeBends` that holds it. Throws kRing for a face that closes round its axis, and kNotDevelopable for a
  // bend that leaves no room for the sheet.
  FaceMap(Body const& body, Id face, bool isBack, double thickness, KFactors& kFactors,
          std::vector<Id> const& wholeBends = {});

  // Puts the two ends of one of its straight edges where the neighbour has them.
  void LayBeside(FaceMap const& neighbour, Id edge);
  // Of two parallel planes: puts this one right behind the other.
  void LayBehind(FaceMap const& front);

  // The points of Body::Trace, for an edge of this face.
  std::vector<FlatPoint> Trace(Id edge) const;
  // Of an arc that stays one: its centre, and whether it runs counter-clockwise.
  std::pair<FlatPoint, bool> ArcOf(Id edge) const;
  // Of a bend: the ends of the generator at half its angle. None for a piece that doesn't reach so far.
  std::optional<std::pair<FlatPoint, FlatPoint>> MiddleLine() const;

private:
  struct Place {
    double u = 0, v = 0;
  };

  void FollowAngles();
  std::vector<Id> FollowLoop(Id first, std::unordered_multimap<Id, Id> const& edgesAt);
  bool TakeRangeOf(FaceMap const& wholeBend);
  void FindNeutralLayer(double thickness, KFactors& kFactors);
  Place PlaceOf(KyGePoint3d const& point, double nearAngle = 0) const;
  std::vector<Place> PlacesOf(Id edge, double startAngle) const;
  std::vector<Place> PlacesOf(Id edge) const;
  FlatPoint Flat(Place const& place) const;
  void Move(FlatPoint from, FlatPoint fromNext, FlatPoint to, FlatPoint toNext);

  Body const& m_body;
  Face const& m_face;
  std::vector<Id> m_edges;
  KyGeVector3d m_x, m_y, m_z;  // a plane's z looks up; a bend's is its axis, the way a cone widens
  double m_hand = 1;           // -1 where a bend is seen from its axis
  std::unordered_map<Id, double> m_angles;  // by vertex
  double m_firstAngle = 0, m_lastAngle = 0;
  double m_neutral = 0;  // a cylinder's neutral radius; on a cone what v lacks to the neutral apex
  FlatPoint m_turn = 1, m_shift = 0;
};

}  // namespace unfolder
