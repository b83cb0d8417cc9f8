// A bend as a plain sector of a ring that goes on without end along its axis. The tools that rip a curved
// corner edge are pieces of it. Heights are taken along `outwards`, from the point at which the zone starts.
//
//            .-""  end                 Whatever cuts a piece off is square to the bend's skins,
//          /  .-                       so what stays has a true side face and lies flat.
//         |  |    + axis
//        start
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class PKxBendZone {
public:
  enum class Skin { kInner, kOuter };

  // The zone of a cylindrical face as far round as this edge of it goes, from one end of the edge. None for a
  // face without an inner radius, and for a straight or closed edge.
  static std::optional<PKxBendZone> Of(TJxFACE const& bend, TJxEDGE const& edge, TJxVERTEX const& start,
                                       double thickness);
  // Goes on from the first corner of the face to the last.
  void TakeInAllOf(TJxFACE const& bend);
  // Between these shares, which may lie outside.
  PKxBendZone Between(double from, double to) const;
  // From its end to its start.
  PKxBendZone Backwards() const;

  double Angle() const { return m_angle; }
  double Radius(Skin skin) const { return m_innerRadius + (skin == Skin::kOuter ? m_thickness : 0); }
  KyGePoint3d OnAxis() const { return m_origin; }
  // Along the axis, from the face to the edge and beyond.
  KyGeVector3d Outwards() const { return m_outwards; }
  KyGeVector3d Radial(KyGePoint3d const& point) const { return (point - m_origin).orthoProject(m_axis); }
  double HeightOf(KyGePoint3d const& point) const { return (point - m_origin).dotProduct(m_outwards); }
  // From 0 at the start to 1 at the end.
  double ShareOf(KyGePoint3d const& point) const;

  // The height at which this skin comes from within the corner to the nearer skin of the other bend.
  double HeightAtBend(double share, Skin own, PKxBendZone const& other, Skin others) const;

  struct Span {
    double from, to;
  };
  // The sector between two radii and two heights.
  BLxResult MakeBendZoneBody(Span radii, Span heights, TJxBODY& body) const;
  // The bend's material between the heights, under the part of one skin that lies behind the plane.
  BLxResult MakeBendPatchBody(Skin skin, KyGePlane const& plane, Span heights, TJxBODY& patch) const;
  // The bend's material from a line that is straight in the flat up to a height on either side of it. The
  // line has these heights at the zone's start and end.
  BLxResult MakeWrappedBody(Span line, double upTo, TJxBODY& body) const;
  // The same from a curve, which is given by its heights and goes on beyond the zone.
  BLxResult MakeBodyFromRim(std::function<double(double share)> const& heightAt, double upTo,
                            TJxBODY& body) const;
  // The sheet between these heights, as far as it goes on straight after the zone's end.
  BLxResult MakePlateBeyond(Span heights, double length, TJxBODY& body) const;
  // Ends the tool where it comes to this skin of the wall: of the bend, and of what goes on straight from
  // both its ends.
  BLxResult StopAtWall(Skin skin, Span heights, TJxBODY const& tool) const;

private:
  KyGePoint3d PointAt(double radius, double height, double share = 0) const;
  BLxResult Turn(std::vector<KyGePoint3d> const& section, TJxBODY& body) const;
  // Its normal points to the axis.
  BLxResult MakeSkin(Skin skin, Span heights, TJxBODY& sheet) const;
  BLxResult Thicken(Skin skin, TJxBODY& sheet) const;

  KyGePoint3d m_origin;
  KyGeVector3d m_axis;  // the zone turns right-handed about it
  KyGeVector3d m_outwards, m_start;
  double m_angle = 0, m_innerRadius = 0, m_thickness = 0;
};
