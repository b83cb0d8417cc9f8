#pragma once

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// Where the extended faces of two plates or bends cross.
struct PKxIntersectEdge {
  TJxEDGE edge;
  TJxFACE first, second;  // the faces of the sheet that were extended
};

// The geometry of corners: skins that reach beyond the sheet's end, rails drawn on them, and the walls under
// those. A rail is a list of free edges on one skin; on a bend it leads from one junction to the other. What
// can't be built is answered as an empty handle or list.
class PKxIntCornerUtil {
public:
  using Rail = std::vector<TJxEDGE>;

  // Extended faces reach `extensionValue` to both sides.
  PKxIntCornerUtil(double thickness, double extensionValue)
      : m_thickness(thickness), m_extension(extensionValue)
  {
  }
  PKxIntCornerUtil(PKxIntCornerUtil const&) = delete;

  // ---- Extended faces: sheets on the face's own surface, with its normal

  // From the line of the edge into the face, as far as that reaches.
  TJxBODY build_extended_planar_surface(TJxFACE const& face, TJxEDGE const& edge) const;
  // Between two lines that run the same way, up to where they cross. Their own points lie at the face.
  TJxBODY build_extended_planar_surface(TJxFACE const& face, KyGeLine3d const& first,
                                        KyGeLine3d const& second) const;
  // All but the angle between two such lines, which cross ahead.
  TJxBODY PlaneAroundInnerCorner(TJxFACE const& face, KyGeLine3d const& first,
                                 KyGeLine3d const& second) const;
  // Between the generators through the two points.
  TJxBODY build_extended_cylinder_surface(TJxFACE const& face, KyGePoint3d const& first,
                                          KyGePoint3d const& second) const;

  // ---- Rails across a bend, from p1 to p2. The points may lie on either skin.

  // Straight in the flat.
  static Rail build_linear_rail(TJxFACE const& skin, KyGePoint3d const& p1, KyGePoint3d const& p2);
  // Each of the edges, which lie on the skin, slides along the axis until its ends are on that straight rail.
  // Empty unless they cross the bend exactly once.
  static Rail build_interpolated_rail(Rail const& edges, TJxFACE const& skin, KyGePoint3d const& p1,
                                      KyGePoint3d const& p2);
  // The same, but they slide as one.
  static Rail build_warped_rail(Rail const& edges, TJxFACE const& skin, KyGePoint3d const& p1,
                                KyGePoint3d const& p2);
  // The edge slides along the axis, as it is, until it passes through the point.
  static Rail build_rail_through_position(TJxEDGE const& edge, TJxFACE const& skin, KyGePoint3d const& point);

  // ---- Intersections

  // Where two faces cross; nothing where they only touch, or can't be intersected.
  static Rail Intersect(TJxFACE const& first, TJxFACE const& second);
  // Of plate, bend, base, bend and plate on one skin: records where each bend, if it went on, would meet the
  // other bend and the other's plate.
  void build_Intersection_Geometry_CornerRelief(std::array<TJxFACE, 5> const& path);
  std::vector<PKxIntersectEdge> GetIntersections(TJxFACE const& face) const;
  Rail GetIntersectionGeometry(TJxFACE const& face) const;
  // The face's recorded intersections, moved so that they lead from p1 to p2.
  Rail BuildLinearWarpedEdge(TJxFACE const& face, KyGePoint3d const& p1, KyGePoint3d const& p2) const;
  // The first end of an edge that lies on the line.
  static std::optional<KyGePoint3d> get_pos_on_junction(Rail const& edges, KyGeLine3d const& line);

  // ---- The same for any two sides of a corner, on both skins

  // The plates and bends of one side, in their order.
  struct Chains {
    std::vector<TJxFACE> front, back;
  };
  // Records where each face of one side would meet each of the other on the same skin.
  void build_Intersection_Geometry(Chains const& first, Chains const& second);
  Rail GetIntersectionGeometryFront(TJxFACE const& face) const;
  Rail GetIntersectionGeometryBack(TJxFACE const& face) const;
  // End to end from the line, as far as they hang together. A single one is answered wherever it lies.
  Rail GetOrderedIntersectionGeoms(TJxFACE const& face, KyGeLine3d const& from) const;
  // Those, moved so that they lead from p1 to p2.
  Rail BuildCornerLinearWarpedEdge(TJxFACE const& face, KyGeLine3d const& from, KyGePoint3d const& p1,
                                   KyGePoint3d const& p2) const;

  // ---- Walls

  // Through the thickness under the rail, which lies on the surface of `host`. At the middle of each edge it
  // looks to the side of `outward`.
  TJxBODY BuildDetailBody(Rail const& rail, TJxFACE const& host, KyGeVector3d const& outward) const;

private:
  TJxBODY BuildDetailGeometry(TJxEDGE const& edge, TJxFACE const& host, KyGeVector3d const& outward) const;
  TJxFACE ExtendedFace(TJxFACE const& face, TJxFACE const& neighbour);
  using Records = std::vector<PKxIntersectEdge>;
  void Record(TJxFACE const& first, TJxFACE const& second, Records& records);
  Records Cross(std::vector<TJxFACE> const& first, std::vector<TJxFACE> const& second);

  double m_thickness;
  double m_extension;
  std::map<TJxFACE, TJxFACE> m_extendedFaces;
  Records m_intersections, m_frontIntersections, m_backIntersections;
};
