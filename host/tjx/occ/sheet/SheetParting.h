// A sheet parted into zones along the sections where its bends begin and end.
//
// Each zone will move, or be wrapped, as one. Zones are what hangs together without crossing a junction, so
// the walls of holes and formed features fall to the right one by themselves.
//
// A face that runs across a junction must be split there, which costs more than all the rest. But the usual
// side face, a plane square to the bend's axis, lies in the same plane afterwards: it stays whole, belongs to
// no zone, and its edges go with the skins.
#pragma once

#include <gp_XYZ.hxx>
#include <optional>
#include <vector>

#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/entities/Settle.h"

namespace tjx::occ {

/// A rectangle across the sheet.
struct Junction {
  /// A further rectangle in its plane, round a piece of the section of a rib. Heights count from the origin.
  struct Bulge {
    double from, to, low, high;
  };

  gp_XYZ origin;          ///< in the middle of the sheet
  gp_XYZ along, through;  ///< unit vectors: the bend's axis, and from skin to skin
  double thickness = 0;
  double from = 0, to = 0;  ///< along
  /// The edges of the skins that lie in it. With them, it parts only the material that they bound, and not
  /// another piece of the sheet that passes through the same place, as in a blank that overlaps itself.
  Shapes lines{};
  std::vector<Bulge> bulges{};
  /// Of the bend's axis. What lies beyond it belongs to another end of the bend.
  std::optional<double> axisHeight{};

  double DistanceOf(gp_XYZ const& point) const { return (point - origin).Dot(along.Crossed(through)); }
  double PlaceOf(gp_XYZ const& point) const { return (point - origin).Dot(along); }
  double HeightOf(gp_XYZ const& point) const { return (point - origin).Dot(through); }
  gp_XYZ PointAt(double place, double height) const { return origin + along * place + through * height; }
  gp_XYZ Onto(gp_XYZ const& point) const { return PointAt(PlaceOf(point), HeightOf(point)); }
  /// Round these points. The junction grows as long as that.
  void AddBulge(std::vector<gp_XYZ> const& points);
  /// In its plane and between the skins, however far along.
  bool IsInLine(gp_XYZ const& point) const;
  bool Contains(gp_XYZ const& point) const;
  /// Not beyond the axis.
  bool IsOnSide(gp_XYZ const& point) const { return !axisHeight || HeightOf(point) / *axisHeight < 1; }
};

class SheetParting {
public:
  /// A zone touches a junction at this point. It lies in the junction's plane exactly: about the axis of a
  /// sharp bend, what an edge may lack to the plane is an angle that counts.
  struct Link {
    int zone, junction;
    gp_XYZ point;
  };
  /// A face, edge or vertex lies in a zone, or else on a junction. So does a side face that stayed whole.
  struct Site {
    int zone = kNone, junction = kNone;
    bool operator==(Site const&) const = default;
  };

  SheetParting(TopoDS_Shape const& sheet, std::vector<Junction> junctions);

  /// The sheet with the faces split that had to be, and how it came about.
  Change const& Parted() const { return m_parted; }
  bool WasSplit() const { return m_wasSplit; }
  /// Faces of the given sheet that the library split into unsound pieces. The parting is of no use with any.
  Shapes const& BrokenFaces() const { return m_broken; }
  std::vector<Junction> const& Junctions() const { return m_junctions; }
  std::vector<Link> const& Links() const { return m_links; }
  int ZoneCount() const { return static_cast<int>(m_zonePoints.size()); }
  /// A point of the zone, off the junctions if it has any such.
  gp_XYZ const& PointOf(int zone) const { return m_zonePoints[zone]; }
  /// For a face, edge or vertex of the parted sheet.
  Site SiteOf(TopoDS_Shape const& part) const { return m_sites(part); }
  /// For a part of the sheet as it was given: that of its largest piece, which inherits its record.
  Site SiteOfOriginal(TopoDS_Shape const& part) const;

private:
  class Survey;
  void Split(Shapes const& faces, Shapes const& tools);
  /// To what has become of the junctions' edges.
  void FollowLines();
  void FindZones(Survey const& survey);
  void NoteLinks(TopoDS_Shape const& part, Survey const& survey);

  Change m_parted;
  bool m_wasSplit = false;
  Shapes m_broken;
  std::vector<Junction> m_junctions;
  std::vector<Link> m_links;
  std::vector<gp_XYZ> m_zonePoints;
  ShapeMap<Site> m_sites;
};

/// Planes are not checked: the library splits and merges them safely, and there are many.
bool IsBrokenCurvedFace(TopoDS_Shape const& face);

/// The points where the edge passes from one side of the plane to the other, between its ends.
std::vector<gp_XYZ> PassagesThrough(TopoDS_Edge const& edge, gp_XYZ const& onPlane, gp_XYZ const& normal);

}  // namespace tjx::occ
