// The rip of the mitre between two bends. Each bend is cut off at a line that is straight in the flat.
//
// Round the floor of a pan both bends leave one plate, and the mitre runs out in its corner V. In the flat
// their strips overlap in a parallelogram, and that goes, whatever type and gap are:
//
//        floor       |  bend
//     ---------------V.......           Elsewhere the mitre has a corner at both ends, as a straight edge
//        bend        :       :          has. There the type and the gap say where each bend ends, and the
//     ---------------:.......:          line joins the two places.

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Rip/PKxBendZone.h"
#include "Plekt/Util/Rip/PKxCornerRipUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxRipCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

using PKxCornerRipUtils::KeepBehind;
using Skin = PKxBendZone::Skin;
using Span = PKxBendZone::Span;

constexpr double kSameTurn = 1e-5;  // as a share of a bend

struct PKxCornerRipUtil::TwoBends {
  TJxEDGE edge, partner;
  std::array<TJxFACE, 2> faces;  // the first wall first

  // The same mitre, from its edge on the other side of the sheet.
  TwoBends OnOtherSkin() const
  {
    std::vector<TJxFACE> const twins = tjx::get_ordered_faces_on_edge(partner);
    KyGePoint3d onAxis;
    KyGeVector3d axis, twinAxis;
    bool const sameOrder = tjx::get_face_axis(faces[0], onAxis, axis) &&
                           tjx::get_face_axis(twins.front(), onAxis, twinAxis) &&
                           axis.isParallelTo(twinAxis, kResolution);
    return {partner, edge,
            sameOrder ? std::array{twins.front(), twins.back()} : std::array{twins.back(), twins.front()}};
  }

  // Both walls at an end of the edge, each with its inner plane first.
  struct Walls {
    KyGePoint3d point;
    std::array<PKxRipSidePlanes, 2> planes;
    double angle = 0;

    bool AreAtInnerEdge() const { return planes[0].first.isOn(point, kResolution); }
  };
  // Of the start and the end; empty when the walls don't meet there.
  std::vector<Walls> WallsAtEnds(double thickness) const
  {
    std::vector<Walls> ends;
    for (KyGePoint3d const& point : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
      Walls& walls = ends.emplace_back(point);
      for (int const side : {0, 1})
        walls.planes[side] = PKxRipSidePlanes::At(faces[side], edge, point, thickness);
      if (!PKxCornerRipUtils::OrderSidePlanes(walls.planes[0], walls.planes[1], walls.angle).IsOk())
        return {};
    }
    return ends;
  }

  // Along the mitre on one skin.
  static std::vector<KyGePoint3d> Samples(TJxEDGE const& skin)
  {
    constexpr int kSteps = 28;
    std::vector<KyGePoint3d> points;
    for (int step = 0; step <= kSteps; ++step)
      points.push_back(tjx::edge_rel_param_position(skin, 1.0 * step / kSteps));
    return points;
  }

  // The plane of the mitre, looking out of the zone's bend; none when the mitre is warped.
  std::optional<KyGePlane> Mitre(PKxBendZone const& zone) const
  {
    KyGePlane const plane(tjx::edge_start_position(edge), tjx::edge_mid_position(edge),
                          tjx::edge_end_position(edge));
    auto const liesOn = [&](KyGePoint3d const& point) {
      return plane.distanceTo(point) < 10 * tjx::get_resabs();
    };
    if (!std::ranges::all_of(Samples(edge), liesOn) || !std::ranges::all_of(Samples(partner), liesOn))
      return std::nullopt;
    return KyGePlane(plane.pointOnPlane(),
                     plane.normal() * std::copysign(1, plane.normal().dotProduct(zone.Outwards())));
  }

  // The height at which the zone has left the bend's material for good.
  double Reach(PKxBendZone const& zone) const
  {
    return std::max(zone.HeightOf(tjx::get_entity_extrema(edge, zone.Outwards())),
                    zone.HeightOf(tjx::get_entity_extrema(partner, zone.Outwards())));
  }

  // How far at most the line lies beyond the mitre on that skin.
  static double Excess(PKxBendZone const& zone, Span line, TJxEDGE const& skin)
  {
    double most = -std::numeric_limits<double>::max();
    for (KyGePoint3d const& point : Samples(skin))
      most = std::max(most, std::lerp(line.from, line.to, zone.ShareOf(point)) - zone.HeightOf(point));
    return most;
  }

  // How far back the line must go so that the bends hang together nowhere. Were it only to touch the mitre at
  // the worst place, they would still meet in a point there, and have no blank.
  double Overshoot(PKxBendZone const& zone, Span line) const
  {
    double const worst = std::max(Excess(zone, line, edge), Excess(zone, line, partner));
    double const clearance = (zone.Radius(Skin::kOuter) - zone.Radius(Skin::kInner)) / 20;
    return worst < tjx::get_resabs() ? 0 : worst + clearance;
  }
};

// One bend as far as it meets the other on either skin.
struct PKxCornerRipUtil::MitredBend {
  void TakeIn(std::vector<TwoBends::Walls> const& others)
  {
    double from = 0, to = 1;
    for (TwoBends::Walls const& end : others) {
      double const share = zone.ShareOf(end.point);
      if (share < from - kSameTurn) {
        from = share;
        ends[0] = end;
      } else if (share > to + kSameTurn) {
        to = share;
        ends[1] = end;
      }
    }
    zone = zone.Between(from, to);
  }

  PKxBendZone zone;
  std::vector<TwoBends::Walls> ends;  // of the zone
  Skin inner;                         // on the inner side of the corner
};

// A bend as it lies in the flat beside the plate.
struct PKxCornerRipUtil::Strip {
  PKxBendZone zone;
  KyGeVector3d across;  // away from the plate
  double allowance = 0;
};

namespace {

// What meets at an end of the mitre.
struct EndOfMitre {
  EndOfMitre(TJxEDGE const& mitre, TJxVERTEX const& end, std::array<TJxFACE, 2> const& bends) : vertex(end)
  {
    auto const runsAlongAxis = [&](TJxEDGE const& edge) {
      return tjx::is_LinearEdge(edge) && std::ranges::any_of(bends, [&](TJxFACE const& bend) {
               KyGePoint3d onAxis;
               KyGeVector3d axis;
               return tjx::get_face_axis(bend, onAxis, axis) &&
                      axis.isParallelTo(tjx::edge_start_direction(edge), kResolution);
             });
    };
    std::vector<TJxEDGE> others = tjx::get_edges_from_vertex(end);
    std::erase(others, mitre);
    isSmooth = std::ranges::any_of(
        others, [&](TJxEDGE const& edge) { return runsAlongAxis(edge) && tjx::is_blend_smooth(edge); });
    // A corner edge may go on from here, also as a curve between one bend and the plate after the other.
    hasSideEdge = isSmooth && !std::ranges::all_of(others, runsAlongAxis);
    runsOut = isSmooth && !hasSideEdge && others.size() == 2;
  }

  TJxVERTEX vertex;
  bool isSmooth, hasSideEdge, runsOut;
};

// The one end at which the mitre runs out in a plate, if it has one.
TJxVERTEX FindCutVertex(TJxEDGE const& edge, std::array<TJxFACE, 2> const& bends)
{
  EndOfMitre const start(edge, tjx::get_start_vertex(edge), bends),
      end(edge, tjx::get_end_vertex(edge), bends);
  if (start.isSmooth && end.isSmooth && !start.hasSideEdge && !end.hasSideEdge)
    return {};
  return end.runsOut ? end.vertex : start.runsOut ? start.vertex : TJxVERTEX();
}

}  // namespace

bool PKxCornerRipUtil::EndsInPlate(TJxEDGE const& edge)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  return std::ranges::all_of(faces, tjx::is_CylindricalFace) &&
         FindCutVertex(edge, {faces.front(), faces.back()});
}

BLxResult PKxCornerRipUtil::ComputeBendEdgeRip(TJxEDGE const& edge, std::vector<TJxFACE> faces)
{
  if (!PartnerOf(edge) || !std::ranges::all_of(faces, tjx::is_CylindricalFace))
    return PKxCode::kNotFound;
  TwoBends corner{edge, PartnerOf(edge), {faces.front(), faces.back()}};
  std::array tags{m_faceTagCounter + 2, m_faceTagCounter + 3};
  m_faceTagCounter += 4;
  if (!IsOfFirstWall(corner.faces[0])) {
    std::swap(corner.faces[0], corner.faces[1]);
    std::swap(tags[0], tags[1]);
  }

  std::vector<TJxBODY> tools;  // of the two bends, or none
  TJxVERTEX const cutVertex = FindCutVertex(edge, corner.faces);
  if (!(cutVertex ? ComputeRipAcrossBends(corner, cutVertex, tools) : ComputeBendRipByType(corner, tools))
           .IsOk())
    return PKxCode::kNotFound;
  for (std::size_t i = 0; !m_previews && i < tools.size(); ++i) {
    Tag(tools[i], tags[i]);
    m_tool.pieces.push_back(tools[i]);
  }
  return {};
}

BLxResult PKxCornerRipUtil::ComputeRipAcrossBends(TwoBends const& corner, TJxVERTEX const& vertex,
                                                  std::vector<TJxBODY>& tools) const
{
  std::vector<Strip> const strips = FlatStripsAt(corner, vertex);
  if (strips.empty())
    return PKxCode::kNotFound;
  BLxResult result = MakeToolOfStrip(corner, strips[0], strips[1], tools.emplace_back());
  return result.IsOk() ? MakeToolOfStrip(corner, strips[1], strips[0], tools.emplace_back()) : result;
}

std::vector<PKxCornerRipUtil::Strip> PKxCornerRipUtil::FlatStripsAt(TwoBends const& corner,
                                                                    TJxVERTEX const& vertex) const
{
  std::vector<TJxFACE> around = tjx::get_ordered_faces_on_vertex(vertex);
  std::erase_if(around,
                [&](TJxFACE const& face) { return face == corner.faces[0] || face == corner.faces[1]; });
  if (around.empty() || !tjx::is_PlanarFace(around.front()))
    return {};
  TJxFACE const plate = around.front();

  std::vector<Strip> strips;
  for (TJxFACE const& bend : corner.faces) {
    std::optional<PKxBendZone> zone = PKxBendZone::Of(bend, corner.edge, vertex, m_thickness);
    std::vector<TJxEDGE> const shared = PKxCornerUtil::GetEdgesSharedWithFace(plate, bend);
    if (!zone || shared.empty())
      return {};
    zone->TakeInAllOf(bend);
    Strip& strip = strips.emplace_back(
        *zone, PKxRipSidePlanes::At(plate, shared.front(), tjx::get_position(vertex), 0).cross);
    if (!PKxCornerUtil::GetBendFlatLength(m_ruleData, bend, zone->Radius(Skin::kInner), zone->Angle(),
                                          strip.allowance)
             .IsOk())
      return {};
  }
  return strips;
}

BLxResult PKxCornerRipUtil::MakeToolOfStrip(TwoBends const& corner, Strip const& own, Strip const& other,
                                            TJxBODY& tool) const
{
  double const slope = own.zone.Outwards().dotProduct(other.across);
  if (std::abs(slope) < tjx::get_resabs())
    return PKxCode::kNotFound;
  // The other strip begins and ends at these heights on the plate's edge, and this much higher at the wall's.
  double const near = std::min(0.0, other.allowance / slope), far = std::max(0.0, other.allowance / slope);
  double const rise = -own.allowance * own.across.dotProduct(other.across) / slope;
  double const back = near - corner.Overshoot(own.zone, {near, near + rise});
  double upTo = far + std::max(0.0, rise);
  if (double const reach = corner.Reach(own.zone); reach > upTo + tjx::get_resabs())
    upTo = reach + m_thickness / 4;
  BLxResult result = own.zone.MakeWrappedBody({back, back + rise}, upTo, tool);
  // Each tool stays on its side of the mitre: a slanted end would wind into the other bend's zone. And where
  // the skins of two tools crossed, they would touch in the corner of the plate, and far from the origin
  // rounding moves such a place further than the resolution.
  if (auto const mitre = corner.Mitre(own.zone); result.IsOk() && mitre)
    result = KeepBehind(*mitre, tool);

  // A wall that leans outwards after the other bend, or begins earlier, is in this one's way.
  double const freeAngle = std::max(own.zone.Angle(), std::numbers::pi / 2);
  if (!result.IsOk() || other.zone.Angle() >= freeAngle - tjx::get_resabs())
    return result;
  double const length = upTo - back + own.zone.Radius(Skin::kOuter) + other.zone.Radius(Skin::kOuter);
  TJxBODY wall;
  result = other.zone.MakePlateBeyond({-length, length}, length, wall);
  return result.IsOk() ? tjx::subtract(wall, tool) : result;
}

// With kOverlap the first bend ends square at the inner edge of the mitre. Each tool stops at the mitre.
// Where that is warped, as between unequal bends, each takes all that its bend has round the corner.
BLxResult PKxCornerRipUtil::ComputeBendRipByType(TwoBends corner, std::vector<TJxBODY>& tools) const
{
  bool const overlaps = m_cornerType == PKxCornerTypeEnum::kOverlap;
  if (!overlaps && m_cornerType != PKxCornerTypeEnum::kGap)
    return PKxCode::kNotFound;
  if (m_previews && !overlaps)
    return {};

  TwoBends twin = corner.OnOtherSkin();
  std::vector<TwoBends::Walls> ends = corner.WallsAtEnds(m_thickness),
                               twinEnds = twin.WallsAtEnds(m_thickness);
  if (ends.empty() || twinEnds.empty())
    return PKxCode::kNotFound;
  if (ends[0].AreAtInnerEdge() != ends[1].AreAtInnerEdge())
    return {};  // the corner turns inside out on its way
  if (!ends[0].AreAtInnerEdge()) {
    std::swap(corner, twin);
    std::swap(ends, twinEnds);
  }

  std::vector<MitredBend> bends;
  for (TJxFACE const& face : corner.faces) {
    auto const zone = PKxBendZone::Of(face, corner.edge, tjx::get_start_vertex(corner.edge), m_thickness);
    if (!zone)
      return PKxCode::kNotFound;
    bends.push_back({*zone, ends, tjx::IsInnerCylinder(face) ? Skin::kInner : Skin::kOuter});
    bends.back().TakeIn(twinEnds);
  }
  std::array<TJxBODY, 2> kept;
  for (int const side : {0, 1}) {
    BLxResult const made = overlaps && side == 0
                               ? MakeToolAlongRim(corner, bends[0], bends[1], tools.emplace_back())
                               : MakeToolAtGap(corner, bends, side, tools.emplace_back(), kept[side]);
    if (!made.IsOk())
      return made;
  }
  for (int const side : {0, 1})
    if (BLxResult const spared = kept[side] ? tjx::subtract(kept[side], tools[1 - side]) : BLxResult();
        !spared.IsOk())
      return spared;
  return {};
}

BLxResult PKxCornerRipUtil::MakeToolAlongRim(TwoBends const& corner, MitredBend const& bend,
                                             MitredBend const& other, TJxBODY& tool) const
{
  PKxBendZone const& zone = bend.zone;
  double const beyond = corner.Reach(zone) + m_thickness;
  auto const rim = [&](double share) {
    return zone.HeightAtBend(share, bend.inner, other.zone, other.inner);
  };
  std::optional<KyGePlane> const mitre = corner.Mitre(zone);
  if (!mitre)
    return zone.MakeBodyFromRim(rim, beyond, tool);
  double const reach = tjx::get_entity_box(tjx::get_body(corner.edge)).diagonal();
  BLxResult const made = zone.MakeBendPatchBody(
      bend.inner, KyGePlane(mitre->pointOnPlane(), -mitre->normal()), {-reach, beyond}, tool);
  return made.IsOk() ? KeepBehind(*mitre, tool) : made;
}

BLxResult PKxCornerRipUtil::MakeToolAtGap(TwoBends const& corner, std::vector<MitredBend> const& bends,
                                          int side, TJxBODY& tool, TJxBODY& kept) const
{
  PKxBendZone const& zone = bends[side].zone;
  bool const overlaps = m_cornerType == PKxCornerTypeEnum::kOverlap;
  auto const heightAt = [&](TwoBends::Walls const& end) {
    PKxRipSidePlanes const& own = end.planes[side];
    KyGePlane const atGap = PKxCornerRipUtils::Moved(end.planes[1 - side].first, m_gap);
    bool const onOuterSkin = overlaps && end.angle >= std::numbers::pi / 2;
    return zone.HeightOf(
        end.point.orthoProject(onOuterSkin ? own.second : own.first).project(atGap, zone.Outwards()));
  };
  Span line{heightAt(bends[side].ends[0]), heightAt(bends[side].ends[1])};
  // At a waist the gap is narrowest in the middle.
  double const back = std::max(corner.Overshoot(zone, line), corner.Excess(zone, line, corner.edge) + m_gap);
  if (back > tjx::get_resabs())
    line = {line.from - back, line.to - back};
  double const beyond = corner.Reach(zone) + m_thickness;
  BLxResult const made = zone.MakeWrappedBody(line, beyond, tool);
  if (!made.IsOk())
    return made;
  if (auto const mitre = corner.Mitre(zone))
    return KeepBehind(*mitre, tool);
  // Either bend ends square, and so it may reach into the other's wall.
  if (!overlaps)
    return zone.MakeWrappedBody(line, std::min(line.from, line.to) - m_thickness, kept);
  PKxBendZone first = bends[1 - side].zone;
  first.TakeInAllOf(corner.faces[1 - side]);
  double const reach = tjx::get_entity_box(tjx::get_body(corner.edge)).diagonal();
  return first.StopAtWall(bends[1 - side].inner, {-reach, reach}, tool);
}
