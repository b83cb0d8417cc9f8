// The rip of a straight edge between two plates: prisms along the edge. In a section square to it,
//
//     3-----------0------ outer      each plate loses its half of the corner block, between the inner and
//     |   slot    :    /  |          the outer corner, and a slot 0-1-2-3 that reaches from the inner corner
//     2-----------1 ......|          as far as the corner type says. With kOverlap the first plate's reaches
//               inner     |          back into the block instead, and is kept.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Util/Rip/PKxCornerRipUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxRipCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxSweep.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr char kSource[] = "Util/PKxCornerRipUtil";

// A corner of a section, and the name of the face that follows it.
struct Corner {
  KyGePoint3d point;
  WDxGenTag tag;
};
using Section = std::vector<Corner>;

WDxGenTag Lateral(std::uint32_t number, std::uint32_t index)
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(number, index);
  return tag;
}

// The section of the corner through the middle of its edge. Side 0 is the first plate.
class PKxLinearRipEdge {
public:
  // The tag numbers are those of the halves of the block; the slots' are two higher.
  PKxLinearRipEdge(std::array<PKxRipSidePlanes, 2> const& sides, double angle, double thickness,
                   std::array<std::uint32_t, 2> tags)
      : m_sides(sides), m_angle(angle), m_thickness(thickness), m_tags(tags)
  {
    m_inner = sides[0].first.pointOnPlane().project(sides[1].first, sides[0].cross);
    m_outer = sides[0].second.pointOnPlane().project(sides[1].second, sides[0].cross);
  }

  // How far each plate is cut back from the inner corner. False for a type that a straight edge doesn't have.
  bool Choose(PKxCornerTypeEnum::Value type, double gap)
  {
    double const sine = std::sin(m_angle), t = m_thickness;
    if (type == PKxCornerTypeEnum::kGap)
      m_reach = {gap / sine, gap / sine};
    else if (type == PKxCornerTypeEnum::kAutoMiter)
      m_reach.fill(gap / (2 * std::sin(m_angle / 2)));
    else if (type != PKxCornerTypeEnum::kOverlap)
      return false;
    else if (m_angle < std::numbers::pi / 2)
      m_reach = {-t / sine, gap / sine};
    else
      m_reach = {-t / std::tan(m_angle / 2), (gap - t * std::cos(m_angle)) / sine};
    return true;
  }

  Section GetRipProfile(int side) const { return Slot(side, m_reach[side]); }

  // What the first plate keeps with kOverlap. Beside a bend the tool that takes both walls back there would
  // reach up into this plate, so it keeps more than the corner.
  Section GetKeptProfile(bool besideBend, double gap) const
  {
    Section kept = GetRipProfile(0);
    double const sine = std::sin(m_angle);
    double const back = (gap + m_thickness * std::abs(std::cos(m_angle))) / sine + m_thickness / 4;
    for (std::size_t const corner : {0, 1})
      kept[corner].point += m_sides[0].cross * (besideBend ? -back : 0);
    return kept;
  }

  // The side's half of the block with its slot, from the inner corner round to the outer.
  Section GetSectionPoints(int side) const
  {
    Section const slot = Slot(side, std::max(0.0, m_reach[side]));
    return {slot[1], slot[2], slot[3], {m_outer, Lateral(m_tags[side], 0)}};
  }

  // Both sides in one.
  Section GetWholeSection() const
  {
    Section const first = GetSectionPoints(0), second = GetSectionPoints(1);
    return {first[0],
            first[1],
            first[2],
            {m_outer, second[2].tag},
            {second[2].point, second[1].tag},
            {second[1].point, second[0].tag}};
  }

  KyGeVector3d NormalOfFirstPlate() const { return m_sides[0].first.normal(); }
  std::uint32_t BlockTag(int side) const { return m_tags[side]; }
  std::uint32_t SlotTag(int side) const { return m_tags[side] + 2; }

private:
  Section Slot(int side, double reach) const
  {
    KyGeVector3d const through = m_sides[side].first.normal() * -m_thickness;
    KyGePoint3d const end = m_inner - m_sides[side].cross * reach;
    WDxGenTag outside, inside;
    outside.SetProfileFaceTag(SlotTag(side));
    inside.SetBackFaceTag(SlotTag(side));
    return {{m_inner + through, Lateral(SlotTag(side), 0)},
            {m_inner, inside},
            {end, Lateral(SlotTag(side), 1)},
            {end + through, outside}};
  }

  std::array<PKxRipSidePlanes, 2> m_sides;
  double m_angle, m_thickness;
  std::array<std::uint32_t, 2> m_tags;
  KyGePoint3d m_inner, m_outer;
  std::array<double, 2> m_reach{};
};

// The section drawn out along the edge, from one plane to the other.
struct Prism {
  bool Draw(Section const& section, KyGeVector3d const& along, KyGePlane const& from, KyGePlane const& to)
  {
    for (std::size_t i = 0; i < section.size(); ++i) {
      if (section[i].point.isEqualTo(section[(i + 1) % section.size()].point, kResolution))
        continue;  // a gap of 0
      KyGeLine3d const line(section[i].point, along);
      if (!from.intersectWith(line, start.emplace_back()) || !to.intersectWith(line, end.emplace_back()))
        return false;
      tags.push_back(section[i].tag);
    }
    return true;
  }

  BLxResult Build(WDxFeatureIdentifier const& feature, std::uint32_t capTag,
                  std::vector<TJxBODY>& pieces) const
  {
    tjx::Prism made;
    if (!tjx::make_truncated_prism(start, end, made).IsOk())
      return PKxCode::kNotFound;
    for (std::size_t i = 0; i < tags.size(); ++i)
      WDxNameUtil::MakeGenTagAttrib(made.sides[i], feature, tags[i]);
    WDxNameUtil::MakeGenTagAttrib(made.startCap, feature, Lateral(capTag, 2));
    WDxNameUtil::MakeGenTagAttrib(made.endCap, feature, Lateral(capTag, 3));
    pieces.push_back(made.body);
    return {};
  }

  std::vector<KyGePoint3d> start, end;
  std::vector<WDxGenTag> tags;
};

TJxVERTEX NearerEnd(TJxEDGE const& edge, KyGePoint3d const& point)
{
  return tjx::edge_end_position(edge).distanceTo(point) <= tjx::edge_start_position(edge).distanceTo(point)
             ? tjx::get_end_vertex(edge)
             : tjx::get_start_vertex(edge);
}

// Of several the last that lies along the plate.
TJxFACE FindBendAt(TJxVERTEX const& vertex, KyGeVector3d const& plateNormal)
{
  std::vector<TJxFACE> bends = tjx::get_ordered_faces_on_vertex(vertex);
  std::erase_if(bends, std::not_fn(tjx::is_CylindricalFace));
  TJxFACE found = bends.empty() ? TJxFACE() : bends.back();
  for (TJxFACE const& bend : bends) {
    KyGePoint3d onAxis;
    if (KyGeVector3d axis;
        tjx::get_face_axis(bend, onAxis, axis) && axis.isPerpendicularTo(plateNormal, kResolution))
      found = bend;
  }
  return found;
}

// The plane that halves the angle between two edges of one face, or a status when their other faces are
// parallel.
BLxResult MitreBetween(TJxEDGE const& edge, TJxEDGE const& other, KyGePoint3d const& corner, KyGePlane& plane)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  TJxFACE const common = tjx::find_coedge(other, faces.front()) ? faces.front() : faces.back();
  KyGeVector3d const a = tjx::face_normal(tjx::get_adjacent_face(edge, common), corner),
                     b = tjx::face_normal(tjx::get_adjacent_face(other, common), corner);
  if (b.isZeroLength() || a.isParallelTo(b, kResolution))
    return PKxCode::kNotFound;
  plane = KyGePlane(corner, (a - b).normal());
  return {};
}

TJxFACE FaceBeyond(TJxCOEDGE const& coedge, TJxVERTEX const& end)
{
  return tjx::get_face(tjx::get_partner_coedge(tjx::get_adjacent_coedge(coedge, end)));
}

}  // namespace

// ---- Where the prisms end

TJxEDGE PKxCornerRipUtil::FindAdjoiningRipEdge(TJxEDGE const& edge, TJxVERTEX const& end)
{
  for (TJxEDGE const& other : tjx::get_edges_from_vertex(end))
    if (other != edge && m_ripped.contains(other) && PartnerOf(other) && PartnerOf(other) != edge)
      return other;
  return {};
}

BLxResult PKxCornerRipUtil::FindEndPlane(TJxCOEDGE const& coedge, TJxVERTEX const& end, KyGePlane& plane)
{
  TJxEDGE const edge = tjx::get_edge(coedge);
  KyGeVector3d const normal = tjx::plane_normal(tjx::get_face(coedge));
  KyGePoint3d const point = tjx::get_position(end);
  TJxVERTEX const partnerEnd = NearerEnd(PartnerOf(edge), point);

  // Where a bend begins: through its axis.
  for (TJxVERTEX const& vertex : {end, partnerEnd}) {
    KyGePoint3d const there = tjx::get_position(vertex);
    KyGePoint3d onAxis;
    if (KyGeVector3d axis; tjx::get_face_axis(FindBendAt(vertex, normal), onAxis, axis)) {
      plane = KyGePlane(there, axis.crossProduct(onAxis - there).normal());
      return {};
    }
  }

  TJxCOEDGE const neighbour = tjx::get_adjacent_coedge(coedge, end);
  if (!tjx::is_LinearEdge(tjx::get_edge(neighbour))) {
    plane = KyGePlane(point, tjx::edge_start_direction(edge));
    return {};
  }
  if (TJxEDGE const adjoining = FindAdjoiningRipEdge(edge, end))
    return MitreBetween(edge, adjoining, point, plane);

  // In the face that closes the end, else square to the plate through its next edge.
  TJxFACE const cap = FaceBeyond(coedge, end);
  std::vector<TJxFACE> const atPartner = tjx::get_all_faces(partnerEnd);
  bool const capsBothSkins = std::ranges::find(atPartner, cap) != atPartner.end();
  if (capsBothSkins && !tjx::is_PlanarFace(cap))
    return PKxCode::kNotFound;
  bool const caps =
      capsBothSkins || (tjx::is_PlanarFace(cap) && FaceBeyond(tjx::get_partner_coedge(coedge), end) == cap);
  // Over the underside of a floor the walls may lean outwards. A slot down to there would undercut the floor,
  // so it ends on it, as from the inside.
  bool const undercuts = caps && !capsBothSkins && tjx::is_edge_convex(edge) &&
                         normal.dotProduct(tjx::plane_normal(cap)) > tjx::get_resnor();
  plane =
      KyGePlane(undercuts ? tjx::get_position(partnerEnd) : point,
                caps ? tjx::plane_normal(cap) : normal.crossProduct(tjx::coedge_start_direction(neighbour)));
  return {};
}

BLxResult PKxCornerRipUtil::ComputeRipEndPlanes(TJxEDGE const& edge, TJxFACE const& face, EndPlanes& planes)
{
  if (!PartnerOf(edge))
    return BLxError(PKxCode::kNotSheetEdge, kSource);
  TJxCOEDGE const coedge = tjx::find_coedge(edge, face);
  BLxResult result = FindEndPlane(coedge, tjx::get_start_vertex(edge), planes.start);
  return result.KeepFirst(FindEndPlane(coedge, tjx::get_end_vertex(edge), planes.end));
}

// With an overlap the first wall keeps the corner. Where the second one is longer, it goes on beside that:
//
//     second  :......:      the dots are the slot
//     ________| first|________
bool PKxCornerRipUtil::StaysJoinedAtEnds(TJxEDGE const& edge)
{
  if (m_cornerType != PKxCornerTypeEnum::kOverlap || !tjx::is_LinearEdge(edge))
    return false;
  TJxEDGE const inner = tjx::is_edge_concave(edge) ? edge : PartnerOf(edge);
  for (TJxFACE const& picked : tjx::get_ordered_faces_on_edge(edge))
    for (TJxFACE const& skin : tjx::get_ordered_faces_on_edge(inner)) {
      if (IsOfFirstWall(picked) || !tjx::is_PlanarFace(picked) || !tjx::is_PlanarFace(skin) ||
          !tjx::plane_normal(skin).isParallelTo(tjx::plane_normal(picked), kResolution))
        continue;
      KyGePoint3d const middle = tjx::edge_mid_position(inner);
      KyGeVector3d const intoCorner = PKxRipSidePlanes::At(skin, inner, middle, m_thickness).cross;
      for (KyGePoint3d const& end : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
        KyGeVector3d const way =
            (end - middle).orthoProject(intoCorner).orthoProject(tjx::plane_normal(skin));
        KyGePoint3d const beside = middle + way + way.normal() * (10 * tjx::get_resabs());
        if (tjx::point_in_face(beside + intoCorner * (m_thickness / 2), skin) == tjx::kPointInside)
          return true;
      }
    }
  return false;
}

// ---- The prisms

struct PKxCornerRipUtil::StraightCorner {
  PKxLinearRipEdge section;
  KyGeVector3d along;             // the edge
  std::array<EndPlanes, 2> ends;  // of the plates

  // Then one prism serves for both plates.
  bool EndsInSamePlanes() const
  {
    return ends[0].start.isCoplanarTo(ends[1].start, kResolution) &&
           ends[0].end.isCoplanarTo(ends[1].end, kResolution);
  }

  // What the first plate keeps ends square to it, before the bend of either begins.
  EndPlanes EndsOfKept(Section const& kept) const
  {
    return {EndOfKept(kept, ends[0].start, ends[1].start, 1), EndOfKept(kept, ends[0].end, ends[1].end, -1)};
  }

private:
  KyGePlane EndOfKept(Section const& kept, KyGePlane const& own, KyGePlane const& other, double inwards) const
  {
    KyGePlane const square(own.pointOnPlane(),
                           own.normal().orthoProject(section.NormalOfFirstPlate()).normal());
    double most = 0;
    for (Corner const& corner : kept) {
      KyGeLine3d const line(corner.point, along);
      KyGePoint3d squareEnd, end;
      for (KyGePlane const* const plane : {&own, &other})
        if (square.intersectWith(line, squareEnd, kResolution) &&
            plane->intersectWith(line, end, kResolution))
          most = std::max(most, (end - squareEnd).dotProduct(along) * inwards);
    }
    return KyGePlane(square.pointOnPlane() + along * (most * inwards), square.normal());
  }
};

BLxResult PKxCornerRipUtil::ComputeLinearEdgeRip(TJxEDGE const& edge)
{
  std::array<std::uint32_t, 2> tags{m_faceTagCounter, m_faceTagCounter + 1};
  m_faceTagCounter += m_previews ? 0 : 4;
  std::array<TJxFACE, 2> faces;
  tjx::get_manifold_adjacent_faces(edge, faces[0], faces[1]);
  if (!IsOfFirstWall(faces[0])) {
    std::swap(faces[0], faces[1]);
    std::swap(tags[0], tags[1]);
  }

  KyGePoint3d const middle = tjx::edge_mid_position(edge);
  std::array sides{PKxRipSidePlanes::At(faces[0], edge, middle, m_thickness),
                   PKxRipSidePlanes::At(faces[1], edge, middle, m_thickness)};
  double angle = 0;
  if (!std::ranges::all_of(faces, tjx::is_PlanarFace) ||
      !PKxCornerRipUtils::OrderSidePlanes(sides[0], sides[1], angle).IsOk())
    return PKxCode::kNotFound;
  std::array<EndPlanes, 2> ends;
  for (int const side : {0, 1})
    if (BLxResult found = ComputeRipEndPlanes(edge, faces[side], ends[side]); !found.IsOk())
      return found;
  PKxLinearRipEdge section(sides, angle, m_thickness, tags);
  if (!section.Choose(m_cornerType, m_gap))
    return PKxCode::kNotFound;

  StraightCorner const corner{section, tjx::edge_start_direction(edge), ends};
  return m_previews ? PreviewSlots(corner) : AddPrisms(edge, corner);
}

// The wall at which each slot ends.
BLxResult PKxCornerRipUtil::PreviewSlots(StraightCorner const& corner)
{
  for (int const side : {0, 1}) {
    Section const slot = corner.section.GetRipProfile(side);
    Prism wall;
    if (!wall.Draw({slot[2], slot[3]}, corner.along, corner.ends[side].start, corner.ends[side].end))
      return PKxCode::kNotFound;
    for (auto const& [from, to] :
         {std::pair(wall.start[0], wall.end[0]), std::pair(wall.end[0], wall.end[1]),
          std::pair(wall.end[1], wall.start[1]), std::pair(wall.start[0], wall.start[1])})
      m_previewCurves.push_back(std::make_unique<KyGeLineSeg3d>(from, to));
  }
  return {};
}

BLxResult PKxCornerRipUtil::AddPrisms(TJxEDGE const& edge, StraightCorner const& corner)
{
  auto const add = [&](Section const& outline, EndPlanes const& ends, std::uint32_t capTag,
                       Growing& to) -> BLxResult {
    Prism prism;
    return prism.Draw(outline, corner.along, ends.start, ends.end)
               ? prism.Build(m_identifier, capTag, to.pieces)
               : PKxCode::kNotFound;
  };
  PKxLinearRipEdge const& section = corner.section;
  BLxResult result;
  if (corner.EndsInSamePlanes())
    result = add(section.GetWholeSection(), corner.ends[0], section.BlockTag(0), m_tool);
  else
    for (int const side : {0, 1})
      result.KeepFirst(
          add(section.GetSectionPoints(side), corner.ends[side], section.BlockTag(side), m_tool));
  if (!result.IsOk() || m_cornerType != PKxCornerTypeEnum::kOverlap)
    return result;

  bool besideBend = false;
  for (TJxEDGE const& ofSkin : {edge, PartnerOf(edge)})
    for (TJxVERTEX const& end : {tjx::get_start_vertex(ofSkin), tjx::get_end_vertex(ofSkin)})
      besideBend = besideBend || FindBendAt(end, section.NormalOfFirstPlate());
  Section const kept = section.GetKeptProfile(besideBend, m_gap);
  return add(kept, corner.EndsOfKept(kept), section.SlotTag(0), m_keep);
}
