// The rip of the mitre between two bends. Each bend is cut off at a line that is straight in the flat.
//
// Round the floor of a pan both bends leave one plate, and the mitre runs out in its corner V. In the flat
// their strips overlap in a parallelogram, and that goes, whatever type and gap are:
//
//        floor       |  bend
//     ---------------V.......           Elsewhere the mitre has a corner at both ends, as a straight edge
//     has.
//        bend        :       :          There the type and the gap say where each bend ends, and the line
//        joins
//     ---------------:.......:          the two places.

#include <algorithm>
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

  bool IsSquare() const
  {
    KyGePoint3d onAxis;
    KyGeVector3d axis, other;
    return tjx::get_face_axis(faces[0], onAxis, axis) && tjx::get_face_axis(faces[1], onAxis, other) &&
           std::abs(axis.dotProduct(other)) < tjx::get_resabs();
  }

  // By how much both bends turn along the edge.
  double Turn(double thickness) const
  {
    double turn = 0;
    for (TJxFACE const& face : faces)
      if (auto const zone = PKxBendZone::Of(face, edge, tjx::get_start_vertex(edge), thickness))
        turn += zone->Angle();
    return turn;
  }

  // Along the mitre on one skin.
  std::vector<KyGePoint3d> Samples(bool ownSkin) const
  {
    constexpr int kSteps = 28;
    std::vector<KyGePoint3d> points;
    for (int step = 0; step <= kSteps; ++step)
      points.push_back(tjx::edge_rel_param_position(ownSkin ? edge : partner, 1.0 * step / kSteps));
    return points;
  }
  std::vector<KyGePoint3d> Samples() const
  {
    std::vector<KyGePoint3d> points = Samples(true);
    std::ranges::copy(Samples(false), std::back_inserter(points));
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
    if (!std::ranges::all_of(Samples(), liesOn))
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

  // How far back the line must go so that the bends hang together nowhere. Were it only to touch the mitre at
  // the worst place, they would still meet in a point there, and have no blank.
  double Overshoot(PKxBendZone const& zone, Span line) const
  {
    double worst = 0;
    for (KyGePoint3d const& point : Samples())
      worst = std::max(worst, std::lerp(line.from, line.to, zone.ShareOf(point)) - zone.HeightOf(point));
    double const clearance = (zone.Radius(Skin::kOuter) - zone.Radius(Skin::kInner)) / 20;
    return worst < tjx::get_resabs() ? 0 : worst + clearance;
  }
};

namespace {

// What meets at an end of the mitre.
struct EndOfMitre {
  EndOfMitre(TJxVERTEX const& end, std::array<TJxFACE, 2> const& bends) : vertex(end)
  {
    auto const runsAlongAxis = [&](TJxEDGE const& edge) {
      return std::ranges::any_of(bends, [&](TJxFACE const& bend) {
        KyGePoint3d onAxis;
        KyGeVector3d axis;
        return tjx::get_face_axis(bend, onAxis, axis) &&
               axis.isParallelTo(tjx::edge_start_direction(edge), kResolution);
      });
    };
    std::vector<TJxEDGE> straight = tjx::get_edges_from_vertex(end);
    std::size_t const count = straight.size();
    std::erase_if(straight, std::not_fn(tjx::is_LinearEdge));
    isSmooth = std::ranges::any_of(
        straight, [&](TJxEDGE const& edge) { return runsAlongAxis(edge) && tjx::is_blend_smooth(edge); });
    hasSideEdge = isSmooth && !std::ranges::all_of(straight, runsAlongAxis);
    runsOut = isSmooth && !hasSideEdge && count == 3;
  }

  TJxVERTEX vertex;
  bool isSmooth, hasSideEdge, runsOut;
};

// The one end at which the mitre runs out in a plate, if it has one.
TJxVERTEX FindCutVertex(TJxEDGE const& edge, std::array<TJxFACE, 2> const& bends)
{
  EndOfMitre const start(tjx::get_start_vertex(edge), bends), end(tjx::get_end_vertex(edge), bends);
  if (start.isSmooth && end.isSmooth && !start.hasSideEdge && !end.hasSideEdge)
    return {};
  return end.runsOut ? end.vertex : start.runsOut ? start.vertex : TJxVERTEX();
}

// A bend as it lies in the flat beside the plate.
struct Strip {
  PKxBendZone zone;
  KyGeVector3d across;  // away from the plate
  double allowance = 0;
};

}  // namespace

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
  std::vector<TJxFACE> around = tjx::get_ordered_faces_on_vertex(vertex);
  std::erase_if(around,
                [&](TJxFACE const& face) { return face == corner.faces[0] || face == corner.faces[1]; });
  if (around.empty() || !tjx::is_PlanarFace(around.front()))
    return PKxCode::kNotFound;
  TJxFACE const plate = around.front();

  std::vector<Strip> strips;
  for (TJxFACE const& bend : corner.faces) {
    std::optional<PKxBendZone> zone = PKxBendZone::Of(bend, corner.edge, vertex, m_thickness);
    std::vector<TJxEDGE> const shared = PKxCornerUtil::GetEdgesSharedWithFace(plate, bend);
    if (!zone || shared.empty())
      return PKxCode::kNotFound;
    zone->TakeInAllOf(bend);
    Strip& strip = strips.emplace_back(
        *zone, PKxRipSidePlanes::At(plate, shared.front(), tjx::get_position(vertex), 0).cross);
    if (!PKxCornerUtil::GetBendFlatLength(m_ruleData, bend, zone->Radius(Skin::kInner), zone->Angle(),
                                          strip.allowance)
             .IsOk())
      return PKxCode::kNotFound;
  }

  for (int const side : {0, 1}) {
    Strip const &own = strips[side], &other = strips[1 - side];
    double const slope = own.zone.Outwards().dotProduct(other.across);
    if (std::abs(slope) < tjx::get_resabs())
      return PKxCode::kNotFound;
    // The other strip begins and ends at these heights on the plate's edge, and this much higher at the
    // wall's.
    double const near = std::min(0.0, other.allowance / slope), far = std::max(0.0, other.allowance / slope);
    double const rise = -own.allowance * own.across.dotProduct(other.across) / slope;
    double const back = near - corner.Overshoot(own.zone, {near, near + rise});
    double upTo = far + std::max(0.0, rise);
    if (double const reach = corner.Reach(own.zone); reach > upTo + tjx::get_resabs())
      upTo = reach + m_thickness / 4;
    BLxResult result = own.zone.MakeWrappedBody({back, back + rise}, upTo, tools.emplace_back());
    // A slanted end winds into the other bend's zone, whose tool must then stay on its side of the mitre.
    if (auto const mitre = corner.Mitre(own.zone); result.IsOk() && mitre && !IsSameLength(rise, 0))
      result = KeepBehind(*mitre, tools.back());
    if (!result.IsOk())
      return result;
  }
  return {};
}

// With kOverlap the first bend ends square at the inner edge of the mitre. Each tool stops at
// the mitre, or where that is warped at what the other bend keeps.
BLxResult PKxCornerRipUtil::ComputeBendRipByType(TwoBends corner, std::vector<TJxBODY>& tools) const
{
  bool const overlaps = m_cornerType == PKxCornerTypeEnum::kOverlap;
  if (!overlaps && m_cornerType != PKxCornerTypeEnum::kGap)
    return PKxCode::kNotFound;
  if (m_previews && !overlaps)
    return {};
  // Both bends must be parted as far as they meet on either skin.
  if (TwoBends const other = corner.OnOtherSkin();
      other.Turn(m_thickness) > corner.Turn(m_thickness) + tjx::get_resabs())
    corner = other;

  std::array const ends{tjx::edge_start_position(corner.edge), tjx::edge_end_position(corner.edge)};
  std::array<std::array<PKxRipSidePlanes, 2>, 2> walls;  // by end and side
  double angle = 0;                                      // at the end
  for (int const end : {0, 1}) {
    for (int const side : {0, 1})
      walls[end][side] = PKxRipSidePlanes::At(corner.faces[side], corner.edge, ends[end], m_thickness);
    if (!PKxCornerRipUtils::OrderSidePlanes(walls[end][0], walls[end][1], angle).IsOk())
      return PKxCode::kNotFound;
  }
  bool const isInnerEdge = walls[0][0].first.isOn(ends[0], kResolution);
  if (isInnerEdge != walls[1][0].first.isOn(ends[1], kResolution))
    return {};  // the corner turns inside out on its way

  std::array<TJxBODY, 2> kept;
  tools.resize(2);
  for (int const side : {0, 1}) {
    auto const zone =
        PKxBendZone::Of(corner.faces[side], corner.edge, tjx::get_start_vertex(corner.edge), m_thickness);
    // At a waist the tool of one bend would reach into the plate beside the other, were no mitre to stop it.
    std::optional<KyGePlane> const mitre = zone ? corner.Mitre(*zone) : std::nullopt;
    bool const bulges = isInnerEdge == tjx::IsInnerCylinder(corner.faces[side]);
    if (!zone || (!mitre && !bulges))
      return PKxCode::kNotFound;
    auto const heightAt = [&](int end) {
      KyGePlane const& skin =
          overlaps && angle >= std::numbers::pi / 2 ? walls[end][side].second : walls[end][side].first;
      KyGePlane const atGap = PKxCornerRipUtils::Moved(walls[end][1 - side].first, m_gap);
      return zone->HeightOf(ends[end].orthoProject(skin).project(atGap, zone->Outwards()));
    };
    Span line{heightAt(0), heightAt(1)};
    double const back = corner.Overshoot(*zone, line);
    line = {line.from - back, line.to - back};

    // Between bends of unequal radii the inner edge leaves the wider one earlier than the outer edge does. A
    // wall that ran on from there would lie almost on that of the next edge. At an oblique corner the overlap
    // of that edge would cut a crumb off the bend.
    std::vector<KyGePoint3d> const rim = corner.Samples(isInnerEdge);
    bool const endsAlongRim = overlaps && side == 0;
    if (endsAlongRim && !mitre &&
        (std::abs(zone->ShareOf(rim.front()) - zone->ShareOf(rim.back())) < 1 - kSameTurn ||
         !corner.IsSquare()))
      return PKxCode::kNotFound;

    double const beyond = corner.Reach(*zone) + m_thickness;
    double const before = std::min({0.0, line.from, line.to}) - 4 * m_thickness;
    auto const part = [&](double upTo, TJxBODY& piece) {
      return endsAlongRim ? zone->MakeBodyFromRim(rim, upTo, piece)
                          : zone->MakeWrappedBody(line, upTo, piece);
    };
    BLxResult result =
        endsAlongRim && mitre
            ? zone->MakeBendPatchBody(
                  bulges ? Skin::kInner : Skin::kOuter, KyGePlane(ends[0], -mitre->normal()),
                  {-tjx::get_entity_box(tjx::get_body(corner.edge)).diagonal(), beyond}, tools[side])
            : part(beyond, tools[side]);
    if (result.IsOk())
      result = mitre ? KeepBehind(*mitre, tools[side]) : part(before, kept[side]);
    if (!result.IsOk())
      return result;
  }
  if (!kept[0])
    return {};
  BLxResult const first = tjx::subtract(kept[1], tools[0]);
  return first.IsOk() ? tjx::subtract(kept[0], tools[1]) : first;
}
