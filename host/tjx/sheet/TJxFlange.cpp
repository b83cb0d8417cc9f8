#include "host/tjx/sheet/TJxFlange.h"

#include <BRepBndLib.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <algorithm>
#include <numbers>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxToolBodies.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/SheetMap.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

namespace tjx::occ {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;

Wrap WrapOf(TJxFlange::Bend const& bend)
{
  Require(bend.innerRadius > get_resabs() && bend.neutralRadius >= bend.innerRadius &&
              bend.angle > get_resnor() && bend.angle < kTurn &&
              bend.flatDirection.isPerpendicularTo(bend.direction),
          code::kImpossibleBend);
  return {Wrap::Fold,
          KyGe::ToOcc(bend.point).XYZ(),
          KyGe::ToOccDir(bend.flatDirection).XYZ(),
          KyGe::ToOccDir(bend.direction).Reversed().XYZ(),
          bend.neutralRadius,
          bend.angle};
}

// A bend, and how far it reaches along its axis: right across the slab, or up to a side relief.
struct Strip {
  explicit Strip(TJxFlange::Bend const& bend) : wrap(WrapOf(bend))
  {
    for (KyGePoint3d const& relief : bend.points) {
      double const place = wrap.Local(KyGe::ToOcc(relief).XYZ()).Y();
      (place < 0 ? from : to) = place;
    }
  }

  Wrap wrap;
  double from = -Precision::Infinite(), to = Precision::Infinite();
};

// Both ends of each bend.
std::vector<Junction> JunctionsOf(TopoDS_Shape const& slab, std::vector<Strip> const& strips,
                                  double thickness)
{
  Bnd_Box box;
  BRepBndLib::Add(slab, box, false);
  gp_XYZ const centre = (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2;
  double const reach = std::sqrt(box.SquareExtent());

  std::vector<Junction> junctions;
  for (auto const& [wrap, from, to] : strips)
    for (double const x : {0.0, wrap.FlatLength()}) {
      gp_XYZ const origin = wrap.origin + wrap.across * x;
      double const middle = wrap.Local(centre).Y();
      // The neutral layer lies somewhere within the sheet, so twice the thickness about it covers all.
      if (junctions.empty() || std::abs(junctions.back().DistanceOf(origin)) > get_resabs())
        junctions.push_back({origin, wrap.Along(), wrap.outward, 2 * thickness,
                             std::max(from, middle - reach), std::min(to, middle + reach)});
    }
  return junctions;
}

// The bends form one chain, so the place of a point along it says where it goes. What lies beside a side
// relief hangs on the wall, however far it comes back towards the base.
Placement PlacementAt(gp_XYZ const& point, std::vector<Strip> const& strips)
{
  Placement placement;
  for (auto const& [wrap, from, to] : strips) {
    gp_XYZ const local = wrap.Local(point);
    bool const beside = local.Y() < from - get_resabs() || local.Y() > to + get_resabs();
    double const x = beside ? wrap.FlatLength() : local.X();
    if (x < get_resabs())
      break;
    if (x < wrap.FlatLength() - get_resabs())
      return {wrap, placement.motion};
    placement.motion.Multiply(wrap.MotionAt(wrap.FlatLength()));
  }
  return placement;
}

void Fold(TJxBODY const& slab, std::vector<TJxFlange::Bend> const& bends, double thickness)
{
  std::vector<Strip> strips;
  for (TJxFlange::Bend const& bend : bends) {
    strips.emplace_back(bend);
    if (strips.size() > 1) {
      Wrap const& before = strips.end()[-2].wrap;
      Require(before.Local(strips.back().wrap.origin).X() > before.FlatLength() - get_resabs(),
              code::kImpossibleBend);
    }
  }

  SheetParting const parting(ShapeOf(slab), JunctionsOf(ShapeOf(slab), strips, thickness));
  SheetLayout layout;
  for (int zone = 0; zone < parting.ZoneCount(); ++zone)
    layout.zones.push_back(PlacementAt(parting.PointOf(zone), strips));
  for (Junction const& junction : parting.Junctions())
    layout.junctions.push_back(PlacementAt(junction.origin, strips));
  SettleSheet(slab, parting, layout, MapSheet(slab, parting, layout), nullptr);
}

// The wrap that lays a curve round the cylinder flat, beginning at the curve's point for 0.
Wrap WrapAlong(std::function<gp_XYZ(double)> const& curve, KyGeEllipCone const& neutral)
{
  constexpr int kSteps = 32;
  gp_XYZ const centre = KyGe::ToOcc(neutral.origin()).XYZ();
  gp_XYZ const axis = KyGe::ToOccDir(neutral.axisOfSymmetry()).XYZ();
  auto const radialAt = [&](int step) {
    gp_XYZ const offset = curve(static_cast<double>(step) / kSteps) - centre;
    return gp_Dir(offset - axis * offset.Dot(axis));
  };
  double turn = 0;
  for (int step = 0; step < kSteps; ++step)
    turn += radialAt(step).AngleWithRef(radialAt(step + 1), axis);
  Require(std::abs(turn) > get_resnor(), code::kImpossibleBend);

  gp_XYZ const outward = radialAt(0).XYZ();
  return {Wrap::Flatten,
          centre + axis * (curve(0) - centre).Dot(axis) + outward * neutral.majorRadius(),
          axis.Crossed(outward) * (turn > 0 ? 1 : -1),
          outward,
          neutral.majorRadius(),
          std::abs(turn)};
}

bool IsStraight(Geom_BSplineCurve const& spline)
{
  gp_Lin const chord(spline.StartPoint(), gp_Vec(spline.StartPoint(), spline.EndPoint()));
  return std::ranges::all_of(spline.Poles(),
                             [&](gp_Pnt const& pole) { return chord.Distance(pole) < get_resabs() / 10; });
}

}  // namespace
}  // namespace tjx::occ

TJxFlange::TJxFlange(TJxBODY& blank, std::vector<TJxBODY> const& tools, KyGeVector3d const& thickness,
                     std::vector<Bend> const& bends, TJxBODY const& startPiece, TJxBODY const& endPiece,
                     bool pieceOnly, TJxTagManager* tags)
    : m_blank(blank), m_tools(tools), m_thickness(thickness), m_bends(bends), m_tags(tags)
{
  if (!pieceOnly)
    m_pieces = {startPiece, endPiece};
}

BLxResult TJxFlange::compute()
{
  using namespace tjx::occ;
  return Operate({m_blank}, [&] {
    RequireAlive(m_blank);
    // Copies, so that a failure further on finds the originals as they were.
    auto const applyCopies = [&](std::vector<TJxBODY> const& bodies, tjx::Bool_type operation) {
      for (TJxBODY const& body : bodies)
        if (TJxBODY copy; body) {
          Require(tjx::copy_body(body, copy));
          Require(tjx::boolean(copy, m_blank, operation));
          Require(!BodyOf(m_blank)->topology->faces.empty(), tjx::code::kBadProfile);
        }
    };
    Require(TJxExtrude(m_blank, m_thickness, 0, m_tags).compute());
    Require(BodyOf(m_blank)->topology->lumps.at(0).IsSolid(), tjx::code::kBadProfile);
    applyCopies(m_tools, tjx::Bool_subtract);
    if (!m_bends.empty())
      Fold(m_blank, m_bends, m_thickness.length());
    applyCopies(m_pieces, tjx::Bool_intersect);
    for (TJxBODY const& tool : m_tools)
      Require(tjx::delete_entity(tool));
  });
}

BLxResult tjx::wrap_onto_bend(TJxBODY const& slab, TJxFlange::Bend const& bend, double thickness)
{
  return occ::Operate({slab}, [&] {
    occ::RequireAlive(slab);
    occ::Fold(slab, {bend}, thickness);
  });
}

BLxResult tjx::unfold_edge(TJxEDGE const& edge, bool sameSense, KyGeEllipCone const& neutral, TJxEDGE& flat,
                           KyGePoint3d const& start, KyGeVector3d const& direction)
{
  using namespace tjx::occ;
  flat = {};
  return Operate([&] {
    RequireAlive(edge);
    double first = 0, last = 0;
    Handle(Geom_Curve) const curve = BRep_Tool::Curve(ShapeOf(edge), first, last);
    auto const folded = [&](double share) {
      return curve->Value(std::lerp(first, last, sameSense ? share : 1 - share)).XYZ();
    };
    Wrap const wrap = WrapAlong(folded, neutral);

    KyGeVector3d const ahead = direction.orthoProject(neutral.axisOfSymmetry());
    Require(!ahead.isZeroLength(), code::kZeroVector);
    auto const developed = [&](double share) {
      gp_XYZ const local = wrap.Local(folded(share));
      return KyGe::ToOcc(start + ahead.normal() * local.X()).XYZ() + wrap.Along() * local.Y();
    };
    Handle(Geom_BSplineCurve) const spline = FitCurve(developed, {0, 1});
    flat = IsStraight(*spline) ? make_edge(start, KyGe::FromOcc(spline->EndPoint()), PartitionOf(edge))
                               : make_edge(*KyGe::FromOcc(spline, 0, 1), PartitionOf(edge));
    RequireAlive(make_coedge(flat));
  });
}
