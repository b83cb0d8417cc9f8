#include "host/tjx/sheet/TJxBendTools.h"

#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxDetailFace.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using namespace occ;

namespace {

// The two skins of a ring. Places are given in the parameters of the first.
class RingSkins {
public:
  RingSkins(TJxFACE const& bend, double thickness)
      : m_bend(bend), m_thickness(thickness), m_middle(param_middle(bend))
  {
    Require(is_CylindricalFace(bend), code::kWrongOperand);
    m_twin = find_partner_face(bend, get_all_edges(bend).front(), thickness);
    RequireAlive(m_twin);
    m_first = m_last = m_middle.y;
    for (TJxVERTEX const& vertex : get_all_vertices(bend)) {
      m_first = std::min(m_first, PlaceOf(get_position(vertex)).y);
      m_last = std::max(m_last, PlaceOf(get_position(vertex)).y);
    }
  }

  std::vector<TJxBODY> FacesBetween(KyGePoint3d const& from, KyGePoint3d const& to) const
  {
    double const start = PlaceOf(from).x, end = PlaceOf(to).x;
    KyGePoint2d const guess = param_middle(m_twin);
    auto const onTwin = [&](double x, double y) {
      return param_surface(get_geometry(m_twin), Below(x, y), &guess);
    };
    TJxBODY skin, otherSkin;
    Require(make_sheet_on_cylinder(m_bend, {start, m_first}, {end, m_last}, skin));
    Require(make_sheet_on_cylinder(m_twin, onTwin(start, m_first), onTwin(end, m_last), otherSkin));
    return {skin, otherSkin, Side(start, end, m_first), Side(start, end, m_last), Cap(start), Cap(end)};
  }

private:
  KyGePoint2d PlaceOf(KyGePoint3d const& point) const
  {
    return param_surface(get_geometry(m_bend), point, &m_middle);
  }
  KyGePoint3d At(double x, double y) const { return eval_surface(get_geometry(m_bend), {x, y}); }
  KyGePoint3d Below(double x, double y) const
  {
    return At(x, y) - face_normal(m_bend, At(x, y)) * m_thickness;
  }

  static TJxBODY Covered(std::vector<KyGePoint3d> const& corners,
                         std::vector<KyGeCurve3d const*> const& curves)
  {
    TJxBODY sheet;
    Require(build_wire(true, corners, curves, sheet));
    Require(cover_wires(sheet));
    return sheet;
  }

  TJxBODY Side(double start, double end, double y) const
  {
    return Covered({At(start, y), At(end, y), Below(end, y), Below(start, y)}, {});
  }

  TJxBODY Cap(double x) const
  {
    double const half = (m_first + m_last) / 2;
    std::vector const corners{At(x, m_first), At(x, m_last), Below(x, m_last), Below(x, m_first)};
    KyGeCircArc3d const top(corners[0], At(x, half), corners[1]),
        bottom(corners[2], Below(x, half), corners[3]);
    KyGeLineSeg3d const down(corners[1], corners[2]), up(corners[3], corners[0]);
    return Covered(corners, {&top, &down, &bottom, &up});
  }

  TJxFACE m_bend, m_twin;
  double m_thickness;
  KyGePoint2d m_middle;
  double m_first = 0, m_last = 0;  // the angles at which the bend meets its plates
};

TopoDS_Shape SolidWithin(std::vector<TJxBODY> const& sheets)
{
  BRepBuilderAPI_Sewing sewing(get_resabs());
  for (TJxBODY const& sheet : sheets)
    sewing.Add(ShapeOf(get_all_faces(sheet).at(0)));
  sewing.Perform();
  Require(sewing.NbFreeEdges() == 0 && sewing.SewedShape().ShapeType() == TopAbs_SHELL);
  TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(sewing.SewedShape()));
  Require(BRepLib::OrientClosedSolid(solid));
  return solid;
}

TJxBODY CopyOf(TJxBODY const& body)
{
  TJxBODY copy;
  Require(copy_body(body, copy));
  return copy;
}

double Reach(TJxENTITY const& entity, KyGeVector3d const& direction)
{
  return get_entity_extrema(entity, direction).asVector().dotProduct(direction);
}

// Empty when nothing lies beyond the first sheet and before the second.
TJxBODY Between(TJxBODY const& ring, TJxBODY const& first, TJxBODY const& second, KyGeVector3d const& u)
{
  if (Reach(second, u) + Reach(first, -u) < get_resabs())
    return {};
  TJxBODY const tool = CopyOf(ring);
  Require(intersect(CopyOf(first), tool));
  Require(subtract(CopyOf(second), tool));
  return get_lump(tool) ? tool : TJxBODY();
}

}  // namespace

BLxResult make_bend_ring(TJxFACE const& bend, double thickness, KyGePoint3d const& from,
                         KyGePoint3d const& to, TJxBODY& ring)
{
  return Produce(ring, [&] {
    RequireAlive(bend);
    return MakeBody(SolidWithin(RingSkins(bend, thickness).FacesBetween(from, to)), BodyOf(bend)->partition);
  });
}

BLxResult ExtractBendFromCylinder(TJxFACE const& bend, double thickness, TJxBODY& solid)
{
  return Produce(solid, [&] {
    KyGePoint3d origin;
    KyGeVector3d axis;
    Require(get_face_axis(bend, origin, axis), code::kWrongOperand);
    TJxBODY ring;
    Require(make_bend_ring(bend, thickness, get_entity_extrema(bend, -axis), get_entity_extrema(bend, axis),
                           ring));
    Require(intersect(CopyOf(get_body(bend)), ring));
    return ring;
  });
}

BLxResult getBendToolBody(TJxBODY const& ring, TJxBODY const& relief, TJxBODY& bend)
{
  return Produce(bend, [&] {
    TJxBODY const kept = CopyOf(ring);
    Require(subtract(CopyOf(relief), kept));
    return kept;
  });
}

BLxResult BuildBendToolbodies(TJxBODY const& ring, TJxBODY const& end, TJxBODY const& relief,
                              KyGeVector3d const& u, TJxBODY& addition, TJxBODY& removal)
{
  addition = removal = {};
  return Operate([&] {
    for (TJxBODY const& operand : {ring, end, relief})
      RequireAlive(operand);
    TJxBODY const lacking = Between(ring, end, relief, u);
    removal = Between(ring, relief, end, u);
    addition = lacking;
  });
}

BLxResult make_planar_disk(KyGePoint3d const& centre, KyGeVector3d const& normal, double radius,
                           TJxBODY& disk)
{
  return Produce(disk, [&] {
    Require(!normal.isZeroLength() && radius > get_resabs(), code::kZeroVector);
    KyGeCircArc3d const circle(centre, normal, radius);
    TJxBODY sheet;
    Require(build_wire(true, {circle.evalPoint(0)}, {&circle}, sheet));
    Require(cover_wires(sheet));
    return sheet;
  });
}

void adjust_face_normal(TJxBODY const& sheet, KyGeVector3d const& direction)
{
  std::vector<TJxFACE> const faces = get_all_faces(sheet);
  if (!faces.empty() && face_normal(faces.front(), average_point(faces.front())).dotProduct(direction) < 0)
    reverse_body(sheet);
}

}  // namespace tjx
