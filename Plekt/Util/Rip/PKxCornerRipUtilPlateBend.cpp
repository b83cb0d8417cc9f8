// The rip of a curved edge at which a plate meets the end of a bend, as round the floor of a pot.
//
//                        |    | bend          The plate loses a shell beside the bend (a). The bend loses
//                        +----+ - gap plane   what lies below the gap plane (b), and with it the corner
//                        | b  |               (c). With kOverlap one of the two keeps its own and the
//     first  ------+-----+----+               corner, and only the other gives way.
//     plate        |  a  | c  |
//     second ------+-----+----+
//
// The plate may be inclined to the axis. Its cuts are square to the plate and those of the bend square to the
// bend, so their rims are ellipses.

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "Plekt/Util/Rip/PKxBendZone.h"
#include "Plekt/Util/Rip/PKxCornerRipUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxRipCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

using PKxCornerRipUtils::KeepBehind;
using Skin = PKxBendZone::Skin;

struct PKxCornerRipUtil::PlateAndBend {
  TJxFACE plateFace, bendFace;
  PKxRipSidePlanes plate;
  PKxBendZone zone;
  PKxBendZone::Span heights;  // far beyond the corner
  PKxBendZone::Span block;    // just beyond it
  bool outward = false;       // the plate lies within the bend, and ends outwards
  double thickness = 0;
  TJxEDGE edge;                                    // on the plate's first plane
  std::vector<KyGePlane> ends;                     // of the plate, where other bends begin
  std::vector<std::pair<PKxBendZone, Skin>> next;  // these bends, with their skins within the corner
  bool overlaps = false;                           // one of the two walls keeps the corner
  double gap = 0;

  bool IsSquare() const { return plate.first.normal().isParallelTo(zone.Outwards(), kResolution); }
  Skin Near() const { return outward ? Skin::kInner : Skin::kOuter; }
  Skin Far() const { return outward ? Skin::kOuter : Skin::kInner; }

  // The zone between two radii, and between the plate's planes.
  BLxResult MakeSlab(double radius, double otherRadius, TJxBODY& slab) const
  {
    auto const [from, to] = std::minmax(radius, otherRadius);
    if (IsSquare())
      return zone.MakeBendZoneBody(
          {from, to}, {zone.HeightOf(plate.first.pointOnPlane()), zone.HeightOf(plate.second.pointOnPlane())},
          slab);
    BLxResult result = zone.MakeBendZoneBody({from, to}, heights, slab);
    for (KyGePlane const& plane : {plate.first, plate.second})
      result = result.IsOk() ? KeepBehind(plane, slab) : result;
    return result;
  }

  // Square through the plate, from the ellipse in which one of its planes cuts the cylinder of that radius.
  BLxResult MakePlug(KyGePlane const& plane, double radius, TJxBODY& plug) const
  {
    KyGeVector3d const normal = plane.normal(), major = zone.Outwards().orthoProject(normal).normal();
    KyGeEllipArc3d const rim(zone.OnAxis().project(plane, zone.Outwards()) + normal * thickness, major,
                             normal.crossProduct(major),
                             radius / std::abs(normal.dotProduct(zone.Outwards())), radius);
    BLxResult const made = tjx::make_ewire({tjx::make_edge(rim)}, plug);
    return made.IsOk() ? tjx::sweep_profile_vec(plug, normal * (-3 * thickness)) : made;
  }

  // What the plate loses beside the bend: it ends at that radius on each of these planes, or further back.
  BLxResult MakeGapShell(double gap, std::vector<KyGePlane> const& planes, TJxBODY& shell) const
  {
    double const near = zone.Radius(Near()), free = outward ? std::max(0.0, near - gap) : near + gap;
    if (IsSquare() || free < tjx::get_resabs())
      return MakeSlab(near, free, shell);

    BLxResult result;
    for (KyGePlane const& plane : planes) {
      TJxBODY piece, plug;
      if (!result.KeepFirst(MakeSlab(near, outward ? 0 : free + thickness, piece))
               .KeepFirst(MakePlug(plane, free, plug))
               .IsOk())
        break;
      result = outward ? tjx::subtract(plug, piece) : tjx::intersect(plug, piece);
      result = result.IsOk() && shell ? tjx::unite(piece, shell) : result;
      shell = shell ? shell : piece;
    }
    return result;
  }

  // How a rim goes on beyond the edge: as the bend does there, or along its tangent where that has ended.
  struct Onwards {
    double length = 0;
    bool isStraight = false;
  };
  // The edge as it would lie on a cylinder of that radius. Where there is no such cylinder its tangents meet.
  std::vector<TJxEDGE> DrawRim(double radius, KyGeVector3d const& aside,
                               std::array<Onwards, 2> const& beyond) const
  {
    KyGePoint3d const centre = zone.OnAxis().project(plate.first, zone.Outwards());
    double const scale = radius / zone.Radius(Near());
    KyGeMatrix3d drawn;
    drawn.setCoordSystem(centre + (KyGePoint3d::kOrigin - centre) * scale + aside,
                         KyGeVector3d::kXAxis * scale, KyGeVector3d::kYAxis * scale,
                         KyGeVector3d::kZAxis * scale);
    KyGePoint3d const start = drawn * tjx::edge_start_position(edge),
                      end = drawn * tjx::edge_end_position(edge);
    KyGePoint3d const before = start - tjx::edge_start_direction(edge) * beyond[0].length,
                      after = end + tjx::edge_end_direction(edge) * beyond[1].length;
    if (radius <= tjx::get_resabs()) {
      KyGePoint3d corner;
      if (!KyGeLine3d(before, start).intersectWith(KyGeLine3d(end, after), corner, kResolution))
        return {};
      return {tjx::make_edge(before, corner), tjx::make_edge(corner, after)};
    }

    std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(edge);
    curve->transformBy(drawn);
    if (auto* const arc = dynamic_cast<KyGeEllipArc3d*>(curve.get())) {
      auto const turn = [&](Onwards const& onwards) {
        return onwards.isStraight ? 0 : onwards.length / std::min(arc->majorRadius(), arc->minorRadius());
      };
      arc->setAngles(arc->startAng() - turn(beyond[0]), arc->endAng() + turn(beyond[1]));
    }
    std::vector<TJxEDGE> rim{tjx::make_edge(*curve)};
    if (beyond[0].isStraight)
      rim.insert(rim.begin(), tjx::make_edge(before, start));
    if (beyond[1].isStraight)
      rim.push_back(tjx::make_edge(end, after));
    return rim;
  }

  // So far, or half way, into the plate from where it meets the bend.
  double Before(double gap) const { return zone.Radius(Near()) + (outward ? -gap : gap); }
  double Beyond() const { return outward ? zone.Radius(Far()) + thickness : zone.Radius(Far()) / 2; }

  // Where the plate must end square before a radius on both its planes: by how much the rim on the second
  // plane lies aside of that on the first, if it is further back. Along a longer rim it may be each in turn.
  std::vector<KyGeVector3d> RimsOnBothPlanes() const
  {
    KyGeVector3d const aside = zone.OnAxis().project(plate.second, zone.Outwards()) +
                               plate.first.normal() * thickness -
                               zone.OnAxis().project(plate.first, zone.Outwards());
    auto const isFurtherBack = [&](KyGePoint3d const& point) {
      return (aside.dotProduct(zone.Radial(point)) < 0) == outward;
    };
    bool const start = isFurtherBack(tjx::edge_start_position(edge)),
               end = isFurtherBack(tjx::edge_end_position(edge));
    if (start != end)
      return {{}, aside};
    return {start ? aside : KyGeVector3d()};
  }

  // How a rim goes on beyond an end of the edge, so that it passes whatever ends the plate there. The spread
  // is how far the rims lie from the edge at most, as a share of its radius.
  std::optional<Onwards> PastEnd(bool isStart, double spread, KyGeVector3d const& aside) const
  {
    KyGePoint3d const point = isStart ? tjx::edge_start_position(edge) : tjx::edge_end_position(edge);
    KyGeVector3d const onwards = isStart ? -tjx::edge_start_direction(edge) : tjx::edge_end_direction(edge);
    auto const line =
        std::ranges::find_if(ends, [&](KyGePlane const& one) { return one.isOn(point, kResolution); });
    // The next straight tool may end aslant in the plate, in the plane through the bend's axis.
    bool const isStraight = line == ends.end();
    KyGeVector3d const square =
        isStraight ? zone.Outwards().crossProduct(zone.Radial(point)) : line->normal();
    double const slope = square.dotProduct(onwards);
    if (std::abs(slope) < tjx::get_resabs())
      return std::nullopt;
    KyGePoint3d const centre = zone.OnAxis().project(plate.first, zone.Outwards());
    double const missing = square.dotProduct(isStraight ? Through() : (point - centre) * spread);
    double const length = std::abs(missing / slope) + aside.length() + thickness / 4;
    return Onwards{length, isStraight || length > zone.Radius(Near()) / 4};
  }

  KyGeVector3d Through() const { return plate.first.normal() * -thickness; }

  // The plate between two such rims, square to it, beside a bend that forms a mitre with the plate's own
  // bends.
  BLxResult MakePlateEnd(PKxBendZone::Span radii, KyGeVector3d const& aside, TJxBODY& piece) const
  {
    double const near = zone.Radius(Near());
    double const spread = std::max(std::abs(radii.from - near), std::abs(radii.to - near)) / near;
    std::optional<Onwards> const before = PastEnd(true, spread, aside), after = PastEnd(false, spread, aside);
    if (!before || !after)
      return PKxCode::kNotFound;

    std::vector<TJxEDGE> outline = DrawRim(radii.from, aside, {*before, *after}),
                         far = DrawRim(radii.to, aside, {*before, *after});
    if (outline.empty())
      return PKxCode::kNotFound;
    std::ranges::reverse(far);
    outline.push_back(
        tjx::make_edge(tjx::edge_end_position(outline.back()), tjx::edge_end_position(far.front())));
    outline.insert(outline.end(), far.begin(), far.end());
    outline.push_back(
        tjx::make_edge(tjx::edge_start_position(far.back()), tjx::edge_start_position(outline.front())));
    BLxResult result = tjx::make_ewire(outline, piece);
    result = result.IsOk() ? tjx::sweep_profile_vec(piece, Through()) : result;
    for (KyGePlane const& end : ends)
      result = result.IsOk() ? KeepBehind(end, piece) : result;
    return result;
  }

  // What the plate keeps there: all that ends square before the bend's far skin on both its planes.
  BLxResult MakeKeptPlateEnd(TJxBODY& keep) const
  {
    BLxResult result;
    for (KyGeVector3d const& aside : RimsOnBothPlanes()) {
      TJxBODY piece;
      result.KeepFirst(MakePlateEnd({Before(thickness / 2), zone.Radius(Far())}, aside, piece));
      result = result.IsOk() && keep ? tjx::intersect(piece, keep) : result;
      keep = keep ? keep : piece;
    }
    return result;
  }

  // What the plate keeps of the corner: all that ends square to it without standing out of the bend.
  BLxResult MakePlateKeepBody(TJxBODY& keep) const
  {
    BLxResult result = MakeSlab(zone.Radius(Near()), zone.Radius(Far()), keep);
    for (KyGePlane const& plane :
         IsSquare() ? std::vector<KyGePlane>() : std::vector{plate.first, plate.second}) {
      TJxBODY plug;
      if (result.KeepFirst(MakePlug(plane, zone.Radius(Far()), plug)).IsOk())
        result = outward ? tjx::intersect(plug, keep) : tjx::subtract(plug, keep);
    }
    return result;
  }

  // On which skin the bend must end for its other end to lie no further. Along a longer rim it may be each.
  std::vector<Skin> EndingSkins() const
  {
    KyGeVector3d const normal = plate.first.normal() * plate.first.normal().dotProduct(zone.Outwards());
    auto const rises = [&](KyGePoint3d const& point) { return normal.dotProduct(zone.Radial(point)) < 0; };
    bool const start = rises(tjx::edge_start_position(edge)), end = rises(tjx::edge_end_position(edge));
    if (start != end)
      return {Skin::kInner, Skin::kOuter};
    return {start ? Skin::kInner : Skin::kOuter};
  }

  // The bend from where the plane cuts one of these skins until it has left the plate.
  BLxResult MakeBendStump(KyGePlane const& plane, std::vector<Skin> const& skins, TJxBODY& stump) const
  {
    if (IsSquare())
      return zone.MakeBendZoneBody(
          {zone.Radius(Skin::kInner), zone.Radius(Skin::kOuter)},
          {zone.HeightOf(plane.pointOnPlane()), zone.HeightOf(plate.second.pointOnPlane())}, stump);
    BLxResult result;
    for (Skin const skin : skins) {
      TJxBODY patch;
      if (result.KeepFirst(zone.MakeBendPatchBody(skin, plane, {heights.from, block.to}, patch)).IsOk() &&
          stump)
        result = tjx::unite(patch, stump);
      stump = stump ? stump : patch;
    }
    return result;
  }

  // The bend through the whole corner, and what it keeps of that: all that ends square without standing out
  // of the plate.
  BLxResult MakeBendCorner(TJxBODY& all, TJxBODY& keep) const
  {
    BLxResult result;
    if (IsSquare())
      return result.KeepFirst(MakeSlab(zone.Radius(Near()), zone.Radius(Far()), all))
          .KeepFirst(MakeSlab(zone.Radius(Near()), zone.Radius(Far()), keep));
    result = zone.MakeBendZoneBody({zone.Radius(Skin::kInner), zone.Radius(Skin::kOuter)}, block, all);
    for (Skin const skin : EndingSkins()) {
      TJxBODY patch;
      result.KeepFirst(zone.MakeBendPatchBody(skin,
                                              KyGePlane(plate.second.pointOnPlane(), plate.second.normal()),
                                              {block.from - thickness / 4, block.to}, patch));
      result = result.IsOk() && keep ? tjx::intersect(patch, keep) : result;
      keep = keep ? keep : patch;
    }
    return result;
  }
};

namespace {

// The bend ends there, or its mitre with another bend begins.
bool EndsAtBorder(TJxCOEDGE const& neighbour)
{
  TJxEDGE const edge = tjx::get_edge(neighbour);
  return tjx::is_LinearEdge(edge) ||
         std::ranges::all_of(tjx::get_ordered_faces_on_edge(edge), tjx::is_CylindricalFace);
}

// Where the plate runs on into other bends at the ends of its edge: it loses nothing beyond these planes.
std::vector<KyGePlane> BendLinesBeside(TJxEDGE const& edge, TJxFACE const& plate, double thickness)
{
  std::vector<KyGePlane> ends;
  TJxCOEDGE const border = tjx::find_coedge(edge, plate);
  for (TJxCOEDGE const& neighbour : {tjx::get_previous_coedge(border), tjx::get_next_coedge(border)}) {
    TJxEDGE const end = tjx::get_edge(neighbour);
    KyGePoint3d const point = tjx::edge_mid_position(end);
    if (tjx::is_LinearEdge(end) && tjx::is_blend_smooth(end))
      ends.emplace_back(point, PKxRipSidePlanes::At(plate, end, point, thickness).cross);
  }
  return ends;
}

// Beside a mitre the edge and its partner don't begin at the same turn. The shorter zone is the bend's share:
// the rest is the mitre's, and two tools there, with almost the same wall, could not be united.
std::optional<PKxBendZone> FindShorterZone(TJxFACE const& bend, TJxEDGE const& edge, TJxEDGE const& partner,
                                           double thickness)
{
  auto const zone = PKxBendZone::Of(bend, edge, tjx::get_start_vertex(edge), thickness);
  if (!zone || !partner)
    return std::nullopt;
  for (TJxFACE const& twin : tjx::get_ordered_faces_on_edge(partner)) {
    auto const other = PKxBendZone::Of(twin, partner, tjx::get_start_vertex(partner), thickness);
    if (other && other->Angle() < zone->Angle() - tjx::get_resabs())
      return other;
  }
  return zone;
}

// From the first height at which a rim of the bend meets the plate to the last, and a little beyond.
PKxBendZone::Span HeightsOfBlock(std::array<TJxEDGE, 2> const& rims, PKxRipSidePlanes const& plate,
                                 PKxBendZone const& zone, double thickness)
{
  std::vector<double> heights;
  for (TJxEDGE const& rim : rims)
    for (double const share : {0.0, 0.5, 1.0})
      for (KyGePlane const& plane : {plate.first, plate.second})
        heights.push_back(
            zone.HeightOf(tjx::edge_rel_param_position(rim, share).project(plane, zone.Outwards())));
  auto const [low, high] = std::ranges::minmax(heights);
  return {low - thickness / 4, high + thickness / 4};
}

// The bends that form a mitre with the edge's own, with the skin on which the edge lies.
std::vector<std::pair<PKxBendZone, Skin>> BendsAtMitres(TJxEDGE const& edge, double thickness)
{
  std::vector<std::pair<PKxBendZone, Skin>> bends;
  for (TJxFACE const& bend : tjx::get_ordered_faces_on_edge(edge)) {
    TJxCOEDGE const rim = tjx::find_coedge(edge, bend);
    for (TJxCOEDGE const& neighbour : {tjx::get_previous_coedge(rim), tjx::get_next_coedge(rim)}) {
      TJxEDGE const mitre = tjx::get_edge(neighbour);
      TJxFACE const next = tjx::get_adjacent_face(mitre, bend);
      auto zone = PKxBendZone::Of(next, mitre, tjx::get_start_vertex(mitre), thickness);
      if (tjx::is_PlanarFace(bend) || tjx::is_LinearEdge(mitre) || !zone)
        continue;
      zone->TakeInAllOf(next);
      bends.emplace_back(*zone, tjx::IsInnerCylinder(next) ? Skin::kInner : Skin::kOuter);
    }
  }
  return bends;
}

// The straight edge beyond the bend measures the gap of an obtuse overlap on the second wall's outer skin,
// which takes that wall back by this much more.
double OverlapMeasuredOnOuterSkin(TJxEDGE const& edge, TJxFACE const& plate, TJxFACE const& bend,
                                  double thickness)
{
  double most = 0;
  for (KyGePoint3d const& end : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
    double const angle = PKxRipSidePlanes::At(plate, edge, end, thickness)
                             .cross.angleTo(PKxRipSidePlanes::At(bend, edge, end, thickness).cross);
    most = std::max(most, -thickness * std::cos(angle));
  }
  return most;
}

}  // namespace

BLxResult PKxCornerRipUtil::ComputePlateBendRip(TJxEDGE const& edge, std::vector<TJxFACE> faces)
{
  if (!tjx::is_PlanarFace(faces.front()))
    std::ranges::reverse(faces);
  TJxFACE const &plateFace = faces.front(), &bendFace = faces.back();
  TJxCOEDGE const rim = tjx::find_coedge(edge, bendFace);
  TJxEDGE const partner = PartnerOf(edge);
  auto const zone = FindShorterZone(bendFace, edge, partner, m_thickness);
  if (!zone || !EndsAtBorder(tjx::get_previous_coedge(rim)) || !EndsAtBorder(tjx::get_next_coedge(rim)))
    return PKxCode::kNotFound;

  KyGePoint3d const start = tjx::edge_start_position(edge);
  PKxRipSidePlanes plate = PKxRipSidePlanes::At(plateFace, edge, start, m_thickness);
  PKxRipSidePlanes bend = PKxRipSidePlanes::At(bendFace, edge, start, m_thickness);
  if (double angle = 0; !PKxCornerRipUtils::OrderSidePlanes(plate, bend, angle).IsOk())
    return PKxCode::kNotFound;
  if (m_cornerType != PKxCornerTypeEnum::kGap && m_cornerType != PKxCornerTypeEnum::kOverlap)
    return {};

  // Where the mitre below runs out in a plate it takes both walls back. So does the little that is left of
  // the higher bend above it: of an overlap there would only be crumbs.
  bool const runsOut = EndsInPlate(tjx::get_edge(tjx::get_previous_coedge(rim))) ||
                       EndsInPlate(tjx::get_edge(tjx::get_next_coedge(rim)));
  bool const overlaps = m_cornerType == PKxCornerTypeEnum::kOverlap && !runsOut;
  double gap = m_gap;
  if (m_cornerType == PKxCornerTypeEnum::kOverlap && runsOut && !IsOfFirstWall(plateFace))
    gap += OverlapMeasuredOnOuterSkin(edge, plateFace, bendFace, m_thickness);

  double const reach = tjx::get_entity_box(tjx::get_body(edge)).diagonal() + gap;
  TJxEDGE const innerEdge = plate.first.isOn(start, kResolution) ? edge : partner;
  PlateAndBend const corner{.plateFace = plateFace,
                            .bendFace = bendFace,
                            .plate = plate,
                            .zone = *zone,
                            .heights = {-reach, reach},
                            .block = HeightsOfBlock({edge, partner}, plate, *zone, m_thickness),
                            .outward = plate.cross.dotProduct(zone->Radial(start)) > 0,
                            .thickness = m_thickness,
                            .edge = innerEdge,
                            .ends = BendLinesBeside(edge, plateFace, m_thickness),
                            .next = BendsAtMitres(innerEdge, m_thickness),
                            .overlaps = overlaps,
                            .gap = gap};
  if (m_previews && m_cornerType == PKxCornerTypeEnum::kGap)
    PreviewDiagonals(edge);
  return ComputeBendZoneBodies(corner).IsOk() ? ComputeBendFaceBodies(corner) : PKxCode::kNotFound;
}

// The corner is shown parted between the two, from its inner edge to the outer one.
void PKxCornerRipUtil::PreviewDiagonals(TJxEDGE const& edge)
{
  for (KyGePoint3d const& end : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
    KyGePoint3d const start = tjx::edge_start_position(PartnerOf(edge)),
                      other = tjx::edge_end_position(PartnerOf(edge));
    m_previewCurves.push_back(
        std::make_unique<KyGeLineSeg3d>(end, end.distanceTo(start) < end.distanceTo(other) ? start : other));
  }
}

// The plate's share.
BLxResult PKxCornerRipUtil::ComputeBendZoneBodies(PlateAndBend const& corner)
{
  if (!corner.ends.empty())
    return ComputePlateEnd(corner);
  bool const keeps = corner.overlaps && IsOfFirstWall(corner.plateFace);
  if (keeps ? m_previews : corner.gap < tjx::get_resabs())
    return {};

  std::vector planes{corner.plate.first};
  if (corner.overlaps)
    planes.push_back(corner.plate.second);
  TJxBODY piece;
  BLxResult const result =
      keeps ? corner.MakePlateKeepBody(piece) : corner.MakeGapShell(corner.gap, planes, piece);
  if (result.IsOk())
    AddCurvedPiece(piece, keeps ? m_keep : m_tool);
  return result;
}

// The same beside a mitre.
BLxResult PKxCornerRipUtil::ComputePlateEnd(PlateAndBend const& corner)
{
  double const gapEnd = corner.Before(corner.gap), beyond = corner.Beyond();
  std::vector<TJxBODY> tools;
  TJxBODY keep;
  BLxResult result;
  if (!corner.overlaps) {
    result = corner.MakePlateEnd({gapEnd, beyond}, {}, tools.emplace_back());
  } else if (IsOfFirstWall(corner.plateFace)) {
    if (m_previews)
      return {};
    double const withinBend = (corner.Before(0) + corner.zone.Radius(corner.Far())) / 2;
    result = corner.MakePlateEnd({withinBend, beyond}, {}, tools.emplace_back());
    result.KeepFirst(corner.MakeKeptPlateEnd(keep));
  } else {
    // The bend ends square, and so it may reach into the plate.
    PKxBendZone bend = corner.zone;
    bend.TakeInAllOf(corner.bendFace);
    for (KyGeVector3d const& aside : corner.RimsOnBothPlanes()) {
      result.KeepFirst(corner.MakePlateEnd({gapEnd, beyond}, aside, tools.emplace_back()));
      result = result.IsOk() ? bend.StopAtWall(corner.Near(), corner.heights, tools.back()) : result;
    }
  }
  if (!result.IsOk())
    return result;
  for (TJxBODY const& tool : tools)
    AddCurvedPiece(tool, m_tool);
  AddCurvedPiece(keep, m_keep);
  return {};
}

// The bend's share, with the corner.
BLxResult PKxCornerRipUtil::ComputeBendFaceBodies(PlateAndBend const& corner)
{
  TJxBODY tool, keep;
  BLxResult result;
  if (corner.overlaps && IsOfFirstWall(corner.bendFace)) {
    if (m_previews)
      return {};
    result = corner.MakeBendCorner(tool, keep);
  } else {
    result = corner.MakeBendStump(PKxCornerRipUtils::Moved(corner.plate.first, corner.gap),
                                  corner.overlaps ? corner.EndingSkins() : std::vector{corner.Near()}, tool);
    // Beside a mitre the plate's tool takes the corner: all but what ends square there.
    KyGePlane const& inner = corner.plate.first;
    if (result.IsOk() && !corner.overlaps && corner.outward && !corner.ends.empty())
      result = KeepBehind(KyGePlane(inner.pointOnPlane(), -inner.normal()), tool);
    // The plate's own bend ends square beside it, and so it may reach into this one.
    for (auto const& [zone, skin] :
         corner.overlaps ? corner.next : std::vector<std::pair<PKxBendZone, Skin>>())
      result = result.IsOk() ? zone.StopAtWall(skin, corner.heights, tool) : result;
    // The corner stays with the plate, so only the gap is shown.
    if (result.IsOk() && corner.overlaps && m_previews)
      result = KeepBehind(KyGePlane(inner.pointOnPlane(), -inner.normal()), tool);
  }
  if (result.IsOk()) {
    AddCurvedPiece(keep, m_keep);
    AddCurvedPiece(tool, m_tool);
  }
  return result;
}

void PKxCornerRipUtil::AddCurvedPiece(TJxBODY const& piece, Growing& to)
{
  if (!tjx::get_lump(piece))
    return;
  if (m_previews) {
    for (TJxEDGE const& edge : tjx::get_all_edges(piece))
      m_previewCurves.push_back(tjx::make_curve3d(edge));
    return;
  }
  Tag(piece, m_faceTagCounter++);
  to.pieces.push_back(piece);
}
