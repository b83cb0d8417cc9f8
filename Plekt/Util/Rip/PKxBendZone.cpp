#include "Plekt/Util/Rip/PKxBendZone.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Rip/PKxCornerRipUtils.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxThicken.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxRip.h"

std::optional<PKxBendZone> PKxBendZone::Of(TJxFACE const& bend, TJxEDGE const& edge, TJxVERTEX const& start,
                                           double thickness)
{
  PKxBendZone zone;
  if (!tjx::is_CylindricalFace(bend) || !tjx::get_face_axis(bend, zone.m_origin, zone.m_axis))
    return std::nullopt;
  KyGePoint3d const first = tjx::get_position(start), middle = tjx::edge_mid_position(edge);
  bool const runsOn = start == tjx::get_start_vertex(edge);
  KyGeVector3d const way = tjx::edge_mid_direction(edge) * (runsOn ? 1 : -1);
  if (zone.m_axis.crossProduct(zone.Radial(middle)).dotProduct(way) < 0)
    zone.m_axis.negate();

  bool const leavesAlongAxis =
      PKxRipSidePlanes::At(bend, edge, middle, thickness).cross.dotProduct(zone.m_axis) > 0;
  zone.m_outwards = leavesAlongAxis ? zone.m_axis : -zone.m_axis;
  zone.m_origin = first - zone.Radial(first);
  zone.m_start = zone.Radial(first).normal();
  zone.m_angle = zone.m_start.angleTo(
      zone.Radial(runsOn ? tjx::edge_end_position(edge) : tjx::edge_start_position(edge)), zone.m_axis);
  zone.m_thickness = thickness;
  zone.m_innerRadius = tjx::get_cylinder_radius(bend) - (tjx::IsInnerCylinder(bend) ? 0 : thickness);
  bool const isBend = zone.m_innerRadius > tjx::get_resabs() && zone.m_angle > tjx::get_resabs() &&
                      !tjx::is_ClosedCurveEdge(edge);
  return isBend ? std::optional(zone) : std::nullopt;
}

void PKxBendZone::TakeInAllOf(TJxFACE const& bend)
{
  double from = 0, to = 1;
  for (TJxVERTEX const& corner : tjx::get_all_vertices(bend)) {
    double const share = ShareOf(tjx::get_position(corner));
    from = std::min(from, share);
    to = std::max(to, share);
  }
  *this = Between(from, to);
}

PKxBendZone PKxBendZone::Between(double from, double to) const
{
  PKxBendZone part = *this;
  part.m_start.rotateBy(from * m_angle, m_axis);
  part.m_angle *= to - from;
  return part;
}

PKxBendZone PKxBendZone::Backwards() const
{
  PKxBendZone back = Between(1, 2);
  back.m_axis.negate();
  return back;
}

double PKxBendZone::HeightAtBend(double share, Skin own, PKxBendZone const& other, Skin others) const
{
  KyGePoint3d const start = PointAt(Radius(own), 0, share);
  // Seen along the other axis it is the way to a circle, out of it or into it.
  KyGeVector3d const way = m_outwards.orthoProject(other.m_axis), from = other.Radial(start);
  double const radius = other.Radius(others), square = way.dotProduct(way), half = way.dotProduct(from);
  double const root =
      std::sqrt(std::max(0.0, half * half - square * (from.dotProduct(from) - radius * radius)));
  return (-half + (others == Skin::kInner ? root : -root)) / square;
}

// What lies outside the zone counts from its nearer end.
double PKxBendZone::ShareOf(KyGePoint3d const& point) const
{
  double const turn = m_start.angleTo(Radial(point), m_axis);
  return (turn > std::numbers::pi + m_angle / 2 ? turn - 2 * std::numbers::pi : turn) / m_angle;
}

KyGePoint3d PKxBendZone::PointAt(double radius, double height, double share) const
{
  return m_origin + m_outwards * height + KyGeVector3d(m_start).rotateBy(share * m_angle, m_axis) * radius;
}

BLxResult PKxBendZone::Turn(std::vector<KyGePoint3d> const& section, TJxBODY& body) const
{
  BLxResult const built = tjx::build_wire(section.size() > 2, section, {}, body);
  return built.IsOk() ? tjx::sweep_profile_axis(body, m_origin, m_axis, m_angle) : built;
}

BLxResult PKxBendZone::MakeBendZoneBody(Span radii, Span heights, TJxBODY& body) const
{
  return Turn({PointAt(radii.from, heights.from), PointAt(radii.to, heights.from),
               PointAt(radii.to, heights.to), PointAt(radii.from, heights.to)},
              body);
}

BLxResult PKxBendZone::MakeSkin(Skin skin, Span heights, TJxBODY& sheet) const
{
  if (m_outwards.dotProduct(m_axis) < 0)
    std::swap(heights.from, heights.to);
  return Turn({PointAt(Radius(skin), heights.from), PointAt(Radius(skin), heights.to)}, sheet);
}

BLxResult PKxBendZone::Thicken(Skin skin, TJxBODY& sheet) const
{
  return TJxThicken(false, skin == Skin::kOuter).AsTool().compute(m_thickness, sheet);
}

BLxResult PKxBendZone::MakeBendPatchBody(Skin skin, KyGePlane const& plane, Span heights,
                                         TJxBODY& patch) const
{
  BLxResult result = MakeSkin(skin, heights, patch);
  if (result.IsOk())
    result = PKxCornerRipUtils::KeepBehind(plane, patch);
  return result.IsOk() ? Thicken(skin, patch) : result;
}

BLxResult PKxBendZone::MakeWrappedBody(Span line, double upTo, TJxBODY& body) const
{
  auto const [low, high] = std::minmax({line.from, line.to, upTo});
  if (IsSameLength(line.from, line.to))
    return MakeBendZoneBody({Radius(Skin::kInner), Radius(Skin::kOuter)}, {low, high}, body);

  bool const isBeyond = upTo == high;
  TJxBODY skin;
  if (BLxResult made = MakeSkin(
          Skin::kInner, {isBeyond ? low - m_thickness : low, isBeyond ? high : high + m_thickness}, skin);
      !made.IsOk())
    return made;
  std::unique_ptr<KyGeCurve3d> const helix =
      TJxRip(tjx::get_all_faces(skin).at(0), PointAt(m_innerRadius, line.from),
             PointAt(m_innerRadius, line.to, 1))
          .GetCurve();
  if (!helix || !tjx::split_faces3d({helix.get()}, skin).IsOk() || tjx::get_all_faces(skin).size() != 2)
    return PKxCode::kNotFound;

  TJxEDGE const rim = tjx::find_edge_at_point(skin, PointAt(m_innerRadius, upTo, 0.5), tjx::get_resabs());
  BLxResult const copied = tjx::make_sheet_from_face(tjx::get_face(rim), body);
  return copied.IsOk() ? Thicken(Skin::kInner, body) : copied;
}

BLxResult PKxBendZone::MakeBodyFromRim(std::function<double(double share)> const& heightAt, double upTo,
                                       TJxBODY& body) const
{
  constexpr int kSteps = 28;
  KyArray<KyGePoint3d> points;
  double low = upTo, high = upTo;
  for (int step = -1; step <= kSteps + 1; ++step) {
    double const share = 1.0 * step / kSteps, height = heightAt(share);
    points.push_back(PointAt(m_innerRadius, height, share));
    low = std::min(low, height - m_thickness);
    high = std::max(high, height + m_thickness);
  }
  KyGePoint3d const onWall = points[points.size() / 2];
  KyGeVector3d const towards = m_outwards * (upTo - HeightOf(onWall));
  TJxFACE wall;
  BLxResult result = PKxCutXBendUtil::FitSheetThroughPointGrid(
      points, KyGeLine3d(m_origin, m_axis), m_innerRadius, m_thickness, &onWall, &towards, wall);
  if (result.IsOk())
    result = MakeBendZoneBody({Radius(Skin::kInner), Radius(Skin::kOuter)}, {low, high}, body);
  return result.IsOk() ? tjx::subtract(tjx::get_body(wall), body) : result;
}

BLxResult PKxBendZone::MakePlateBeyond(Span heights, double length, TJxBODY& body) const
{
  double const inner = Radius(Skin::kInner), outer = Radius(Skin::kOuter);
  BLxResult const built = tjx::build_wire(true,
                                          {PointAt(inner, heights.from, 1), PointAt(outer, heights.from, 1),
                                           PointAt(outer, heights.to, 1), PointAt(inner, heights.to, 1)},
                                          {}, body);
  KyGeVector3d const onwards = m_axis.crossProduct(Radial(PointAt(inner, 0, 1))).normal();
  return built.IsOk() ? tjx::sweep_profile_vec(body, onwards * length) : built;
}

BLxResult PKxBendZone::StopAtWall(Skin skin, Span heights, TJxBODY const& tool) const
{
  PKxBendZone behind = *this;
  behind.m_thickness += 4 * m_thickness;
  if (skin == Skin::kOuter) {
    behind.m_innerRadius = std::max(m_innerRadius / 4, m_innerRadius - 4 * m_thickness);
    behind.m_thickness = Radius(Skin::kOuter) - behind.m_innerRadius;
  }
  double const length = tjx::get_entity_box(tool).diagonal();
  std::array<TJxBODY, 3> parts;
  BLxResult result =
      behind.MakeBendZoneBody({behind.Radius(Skin::kInner), behind.Radius(Skin::kOuter)}, heights, parts[0]);
  result.KeepFirst(behind.MakePlateBeyond(heights, length, parts[1]));
  result.KeepFirst(behind.Backwards().MakePlateBeyond(heights, length, parts[2]));
  for (TJxBODY const& part : parts)
    result = result.IsOk() ? tjx::subtract(part, tool) : result;
  return result;
}
