/*
 * Builds the tool body of a cut that runs on over bends. Compute reads each profile and either
 * finds that it repeats an earlier opening or sends its outline over the skin with Walk, whose
 * callback gives plates to CutFace and bends to CutBend. Walk goes breadth first, and each face in
 * its list comes with the matrix that lays the outline there. Bends, patches, neighbours and zones
 * are kept in m_known for all outlines of one Compute, while the pieces gather in m_pieces until
 * their opening takes them. The start face and the rule data have to be set before.
 */
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"

#include <map>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlange.h"
#include "host/wd/WDxTagMgrCut.h"

namespace {

// Where the outline has come to lie on each face. On a closed ring it comes from both sides, and lies
// elsewhere each time: further round by the ring's length.
class Arrivals {
public:
  Arrivals(TJxFACE const& start, std::array<KyGePoint3d, 4> const& outline)
      : m_start(start), m_reach(outline.begin(), outline.end())
  {
    // The outline's corners have to stay in front: IsFurtherRound takes its two axes from the
    // first three points.
    std::ranges::copy(PKxCutOutline::RectangleAround(start, tjx::plane_normal(start)),
                      std::back_inserter(m_reach));
  }

  struct Places {
    TJxEDGE entry;  // over which it came first; all carries are those there
    std::vector<KyGeMatrix3d> carries;
  };
  Places& On(TJxFACE const& face) { return m_places[face]; }

  // `carry` is that over the first entry.
  bool IsNew(PKxCutXBendFaceInfo const& at, KyGeMatrix3d const& carry)
  {
    TJxFACE const& face = at.face;
    std::vector<KyGeMatrix3d> const& known = On(face).carries;
    // A first arrival counts even where the outline lies far off, so the walk gets over the whole
    // skin. A later one must lie near the face and a full round away from every carry known there.
    return known.empty() ||
           (IsNear(face, at.carry) && std::ranges::all_of(known, [&](KyGeMatrix3d const& other) {
              return IsFurtherRound(face, other, carry);
            }));
  }

private:
  // Else the outline would run round for ever.
  bool IsNear(TJxFACE const& face, KyGeMatrix3d const& carry) const
  {
    KyGeVector3d const margin =
        KyGeVector3d(1, 1, 1) * (10 * tjx::get_resabs());  // for the box of a plate is flat
    BBox box;
    for (KyGePoint3d const& point : m_reach)
      box.addPoint(carry * point - margin).addPoint(carry * point + margin);
    return BoxesOverlap(box, tjx::get_entity_box(face));
  }

  // What is turned has come round a corner, and what has moved by less than a face is long has come over a
  // bridge: neither lies flat, and the first way counts.
  bool IsFurtherRound(TJxFACE const& face, KyGeMatrix3d const& known, KyGeMatrix3d const& carry) const
  {
    // The motion between the two arrivals, seen from the start plane. If both axes keep their
    // direction it is a pure shift, and `way` is its length and direction. `known` then turns the
    // way into the plane of the face, to be measured there too.
    KyGeMatrix3d const back = known.inverse() * carry;
    KyGeVector3d const x = m_reach[1] - m_reach[0], y = m_reach[2] - m_reach[0];
    KyGeVector3d const way = back * m_reach[0] - m_reach[0];
    return (back * x).isEqualTo(x) && (back * y).isEqualTo(y) && IsShorter(m_start, way) &&
           IsShorter(face, known * way);
  }

  static bool IsShorter(TJxFACE const& face, KyGeVector3d const& way)
  {
    // Compares the face's extent along the way with the way itself, both multiplied by the way's
    // length. On a face 100 long a way of 400 gives 40000 < 160000, a full round. A way of 60
    // gives 6000 against 3600, so the two places would overlap on the face. A way of zero is the
    // same place again and fails the first test.
    KyGeVector3d const length = tjx::get_entity_extrema(face, way) - tjx::get_entity_extrema(face, -way);
    return way.length() > tjx::get_resabs() &&
           length.dotProduct(way) < way.dotProduct(way) + tjx::get_resabs();
  }

  TJxFACE m_start;
  std::vector<KyGePoint3d> m_reach;  // around the start face and the outline
  std::map<TJxFACE, Places> m_places;
};

}  // namespace

PKxCutXBendUtil::PKxCutXBendUtil(std::int32_t birthday, WDxFeatureIdentifier feature, double thickness,
                                 double cutDepth)
    : m_birthday(birthday), m_feature(std::move(feature)), m_thickness(thickness), m_cutDepth(cutDepth)
{
}

void PKxCutXBendUtil::SetRuleData(SheetMetalVariableData const* rules)
{
  // Null rules clear the settings too, and Walk then returns kNotFound.
  m_rules = rules;
  m_settings = rules ? PKxUtil::GetMetalBendSettings(OzeCast<GYxPart>(rules->GetComponent())) : nullptr;
}

// ---- The walk

BLxResult PKxCutXBendUtil::Walk(std::array<KyGePoint3d, 4> const& outline, Step const& step)
{
  if (!m_startFace || !m_rules)
    return PKxCode::kNotFound;

  std::vector<PKxCutXBendFaceInfo> workList{{m_startFace}};
  Arrivals arrivals(m_startFace, outline);
  // The list grows within the loop, so it is walked by index, and `at` is a copy because push_back
  // may move the items.
  for (std::size_t next = 0; next < workList.size(); ++next) {
    PKxCutXBendFaceInfo const at = workList[next];
    PKxBendCrossing* bend = nullptr;
    if (BLxResult found = FindBend(at, bend); !found.IsOk())
      return found;
    if (!bend && !tjx::is_PlanarFace(at.face))
      continue;

    // The places of a bend are kept as seen from its first entry. When the outline now comes in
    // over another line, its carry is first taken round to that entry, by the angle between the
    // two and the flat length of that angle. Otherwise the same place would look like a new one.
    Arrivals::Places const& former = arrivals.On(at.face);
    KyGeMatrix3d carry = at.carry;
    if (double const turn = bend && former.entry ? bend->TurnTo(tjx::edge_mid_position(former.entry)) : 0;
        turn > tjx::get_resabs()) {
      double length = 0;
      if (BLxResult found = FlatLength(*bend, turn, length); !found.IsOk())
        return found;
      carry = bend->CarryOver(turn, length) * carry;
    }
    // This is what ends the walk: a face reached again with a carry it already has, such as the
    // one just left, goes no further.
    if (!arrivals.IsNew(at, carry))
      continue;
    PKxSheetPatch const& patch = PatchAt(at, bend);
    if (bend)
      bend->ReachOver(patch);
    // Marks the whole patch as reached. A piece that stands for itself is left out, since
    // FindNeighbours lists it for a visit of its own, and that visit would be dropped if the carry
    // were already noted here.
    for (PKxSheetPatch::Piece const& piece : patch.pieces)
      if (piece.face == at.face || !patch.IsForItself(piece)) {
        auto& [entry, carries] = arrivals.On(piece.face);
        entry = entry ? entry : at.entry;
        carries.push_back(carry);
      }

    // The step comes before the search for neighbours, because it may close the inner or outer
    // loops to the walk.
    Onward onward;
    if (BLxResult done = step(at, bend, onward); !done.IsOk())
      return done;
    std::vector<PKxCutXBendFaceInfo> const* neighbours = nullptr;
    if (BLxResult found = FindNeighbours(at, bend, onward, neighbours); !found.IsOk())
      return found;
    // The neighbour's carry leads from this face to the next and so is applied after at.carry. It
    // has to be at.carry and not `carry`, as the neighbours are measured from this entry and not
    // from the first.
    for (auto const& [face, entry, carry, depth] : *neighbours)
      workList.push_back({face, entry, carry * at.carry, depth});
  }
  return {};
}

PKxSheetPatch const& PKxCutXBendUtil::PatchAt(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend)
{
  // Kept by face alone: the first visit settles the patch, with its bend and depth. References to
  // it last until m_known is reset, for a std::map does not move its items.
  auto const known = m_known.patches.find(at.face);
  if (known != m_known.patches.end())
    return known->second;
  PKxSheetPatch::Piece const first{at.face, at.depth};
  bool const isOlder = !m_isPreview && m_birthday < kWrapsExactly;
  return m_known.patches
      .emplace(at.face, isOlder ? PKxSheetPatch(first) : PKxSheetPatch(first, bend, m_thickness))
      .first->second;
}

BLxResult PKxCutXBendUtil::FlatLength(PKxBendCrossing const& bend, double turn, double& length) const
{
  // The length is asked for `turn`, not for the whole angle of the bend, so a line part way round
  // gets its own length.
  BLxResult result = GetFlatLengthOfBend(m_settings, bend.face, bend.innerRadius, turn, m_thickness, length);
  if (!m_feature.IsNull())
    PostAtUnfoldStyle(m_settings, result);
  return result;
}

BLxResult PKxCutXBendUtil::FindBend(PKxCutXBendFaceInfo const& at, PKxBendCrossing*& bend)
{
  // A face that is no bend is remembered as well, as an empty optional, and so is examined once
  // for each entry. The pointer handed out leads into the map, so what Walk changes on the bend
  // stays for later visits.
  auto const [known, isNew] = m_known.bends.try_emplace({at.face, at.entry});
  std::optional<PKxBendCrossing>& crossing = known->second;
  if (isNew)
    crossing = PKxBendCrossing::Of(at.face, at.entry, m_thickness, at.depth);
  bend = crossing ? &*crossing : nullptr;
  if (!isNew || !crossing)
    return {};

  // The neutral radius is that of the arc as long as the bend is in the flat: 7.85 over 90
  // degrees, or 1.57, gives 5.
  double length = 0;
  BLxResult result = FlatLength(*crossing, crossing->angle, length);
  crossing->neutralRadius = length / crossing->angle;
  return result;
}

BLxResult PKxCutXBendUtil::FindNeighbours(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend,
                                          Onward onward, std::vector<PKxCutXBendFaceInfo> const*& neighbours)
{
  // `onward` belongs to the key because it decides which loops are searched. The same face may be
  // asked again with other loops by another outline.
  auto const [known, isNew] = m_known.neighbours.try_emplace({at.face, at.entry, onward});
  neighbours = &known->second;
  if (!isNew)
    return {};

  PKxSheetPatch const& patch = PatchAt(at, bend);
  std::vector<PKxSheetPatch::Way> ways;
  for (PKxSheetPatch::Piece const& piece : patch.pieces) {
    std::vector<TJxFACE> faces;
    std::vector<TJxEDGE> edges;
    collect_smooth_adjacent_faces(piece.face, faces, edges, !onward.inner, !onward.outer);
    for (std::size_t i = 0; i < faces.size(); ++i)
      if (!bend || tjx::is_LinearEdge(edges[i]))  // else it lies beside the bend, not beyond it
        ways.push_back({{faces[i], piece.depth}, edges[i]});
  }
  if (onward.outer)
    ways.insert(ways.end(), patch.ways.begin(), patch.ways.end());

  // Such a piece goes in without entry, with the identity and with depth 0. Walk then treats it as
  // a plate of its own, on which the outline lies as it does here.
  for (PKxSheetPatch::Piece const& piece : patch.pieces)
    if (onward.outer && patch.IsForItself(piece))
      known->second.push_back({piece.face});

  for (auto const& [next, line] : ways) {
    KyGeMatrix3d& carry = known->second.emplace_back(next.face, line, KyGeMatrix3d(), next.depth).carry;
    // On a plate, and at the line where the bend was entered, the turn is zero and the identity
    // stands. Farther lines get the shift and rotation for their angle.
    double const turn = bend ? bend->TurnTo(tjx::edge_mid_position(line)) : 0;
    if (turn < tjx::get_resabs())
      continue;
    double length = 0;
    if (BLxResult found = FlatLength(*bend, turn, length); !found.IsOk())
      return found;
    carry = bend->CarryOver(turn, length);
  }
  return {};
}

// ---- The tool

BLxResult PKxCutXBendUtil::Compute(TJxBODY& tool)
{
  tool = {};
  // Bends and flat lengths from an earlier call may rest on another start face, thickness or set
  // of rules.
  m_known = {};
  // Sweep dereferences these names when tagging, so they must exist before the first step.
  m_known.names.emplace(tjx::get_body(m_startFace));
  m_isPreview = false;
  m_pieces.clear();
  m_plates.clear();
  // An opening may point to an earlier one as its original. A deque keeps those in place when more
  // are pushed, which a vector would not.
  std::deque<Opening> openings;
  for (TJxBODY const& profile : m_profiles) {
    Opening opening;
    PKxCutOutline const& outline = opening.outline;
    if (BLxResult read = opening.outline.Read(profile); !read.IsOk())
      return read;
    if (KyGeVector3d normal;
        !tjx::find_normal_to_profile(profile, normal) || !normal.isParallelTo(tjx::plane_normal(m_startFace)))
      return {};

    // Stands before Cover and Walk, so a repeat is spared both and ends up with no pieces of its
    // own.
    FindOriginal(opening, openings);
    if (BLxResult covered = opening.original ? BLxResult() : opening.outline.Cover(); !covered.IsOk())
      return covered;
    BLxResult const cut =
        opening.original
            ? BLxResult()
            : Walk(outline.Corners(),
                   [&](PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend, Onward& onward) {
                     BLxResult const met = bend ? CutBend(outline, at, *bend) : CutFace(outline, at, onward);
                     opening.isPlain = opening.isPlain && MeetsPlainSheet(outline, at, bend);
                     // Face, entry and onward together are the key of m_known.neighbours, so
                     // `onward` is noted as CutFace has left it.
                     opening.visits.push_back({at.face, at.entry, onward});
                     if (!bend)
                       m_plates.try_emplace(at.face, at.carry);
                     return met;
                   });
    if (!cut.IsOk())
      return cut;
    // Also leaves m_pieces empty for the next outline.
    opening.pieces = std::exchange(m_pieces, {});
    openings.push_back(std::move(opening));
  }
  return UniteOpenings(openings, tool);
}

BLxResult PKxCutXBendUtil::Sweep(TJxFACE const& region, TJxFACE const& under, KyGeVector3d const& normal,
                                 double depth, TJxBODY& piece) const
{
  BLxResult result = tjx::make_sheet_from_face(region, piece);
  // The normal looks out of the sheet, so the minus sends the sweep into it.
  if (result.IsOk())
    result = tjx::sweep_profile_vec(piece, normal * -depth);
  if (result.IsOk() && m_tagging)
    PKxNameUtil::TagCutAcrossBendFaces(WDxTagMgrCutXBend(m_feature, *m_known.names), under, piece, normal);
  return result;
}

BLxResult PKxCutXBendUtil::CutFace(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at,
                                   Onward& onward)
{
  TJxBODY region;
  bool whole = false;
  // A pocket's floor is not clipped: region stays empty and `whole` false, so the walk still goes
  // on over its outer loops.
  if (BLxResult clipped = at.depth > 0 ? BLxResult() : outline.OnFace(at.face, at.carry, region, whole);
      !clipped.IsOk())
    return clipped;
  // An outline that lies whole on the plate has nothing left to carry outward, but holes within it
  // may still lead on. From kEntersHolesOfMissedPlates on, the holes are entered even where the
  // outline misses the plate.
  onward = {.inner = region || m_birthday >= kEntersHolesOfMissedPlates, .outer = !whole};
  if (m_birthday < kWrapsExactly)
    return region ? SweepLegacy(region, at.face) : BLxResult();

  // What is clipped to the plate's face would leave out the floor beside it. So the unclipped
  // outline is swept there, and KeepWithinZone takes away what runs beyond the plate's own
  // material.
  bool const meetsFloor = MeetsFloor(at, outline.BoxAt(at.carry));
  if (BLxResult carried = meetsFloor ? outline.Carried(at.carry, region) : BLxResult(); !carried.IsOk())
    return carried;
  for (TJxFACE const& part : tjx::get_all_faces(region)) {
    TJxBODY piece;
    BLxResult result = Sweep(part, at.face, tjx::plane_normal(at.face), m_cutDepth, piece);
    if (result.IsOk() && meetsFloor)
      result = KeepWithinZone(at.face, piece);
    if (!result.IsOk())
      return result;
    // The intersection may leave a body without a lump, which would add nothing to the tool.
    if (tjx::get_lump(piece))
      m_pieces.push_back(piece);
  }
  return {};
}

// Where the sheet is thinner from this side, its skin there is another face: the floor of a pocket, a chamfer
// or a countersink.
bool PKxCutXBendUtil::MeetsFloor(PKxCutXBendFaceInfo const& at, BBox const& outline) const
{
  TJxFACE const& plate = at.face;
  // Walk has called PatchAt for this face before the step; at() relies on that.
  PKxSheetPatch const& patch = m_known.patches.at(plate);
  KyGeVector3d const up = tjx::plane_normal(plate);
  KyGePoint3d const onPlate = tjx::plane_point(plate);
  // The pieces of the patch are known here, so their boxes are enough. The outline's box is
  // stretched by the thickness to reach them: with up along z and a thickness of 2, a box at z 0
  // spans -2 to 0.
  if (at.depth > 0 || patch.IsParted()) {
    BBox under = outline;
    under.addPoint(outline.minPoint - up * m_thickness);
    under.addPoint(outline.maxPoint - up * m_thickness);
    return std::ranges::any_of(patch.pieces, [&](PKxSheetPatch::Piece const& piece) {
      return BoxesOverlap(under, tjx::get_entity_box(piece.face));
    });
  }
  auto const isFloor = [&](TJxFACE const& face) {
    if (face == plate || tjx::face_normal(face, tjx::average_point(face)).dotProduct(up) < tjx::get_resnor())
      return false;
    // Measured at the face's highest point. With a cut depth of 3, a face whose top lies 1 below
    // the plate is a floor. One 3 below is not, as the cut ends there, nor is one that rises above
    // the plate.
    KyGePoint3d const top = tjx::get_entity_extrema(face, up);
    double const depth = (onPlate - top).dotProduct(up);
    // The skin of another plate or bend, such as the next of a row of flanges, comes up as far as this one.
    bool const isSkin =
        depth < tjx::get_resabs() && tjx::face_normal(face, top).isCodirectionalTo(up, kResolution);
    // A face that runs smoothly into the plate is a bend or its like, which the walk reaches by
    // itself.
    return !isSkin && depth > -tjx::get_resabs() && depth < m_cutDepth - tjx::get_resabs() &&
           std::ranges::none_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
             return tjx::find_coedge(edge, plate) && tjx::is_blend_smooth(edge);
           });
  };
  BBox under = outline;
  under.addPoint(outline.minPoint - up * m_cutDepth);
  under.addPoint(outline.maxPoint - up * m_cutDepth);
  return std::ranges::any_of(tjx::find_faces_near(tjx::get_body(plate), under, 0), isFloor);
}

BLxResult PKxCutXBendUtil::CutBend(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at,
                                   PKxBendCrossing const& bend)
{
  TJxBODY strip;
  // An empty strip with a good result means that the outline misses this bend.
  if (BLxResult clipped = outline.InRectangle(bend.Frame(), bend.Strip(), at.carry, strip);
      !clipped.IsOk() || !strip)
    return clipped;
  if (m_birthday < kWrapsExactly)
    return MapStripOntoBendLegacy(strip, bend);
  return MapStripOntoBend(
      strip, bend, at.depth == 0 && bend.IsPlainWithin(outline.BoxAt(bend.Frame().inverse() * at.carry)));
}

BLxResult PKxCutXBendUtil::CopyZone(TJxFACE const& face, TJxBODY& zone)
{
  // A reference into the map, so the zone is isolated once and then kept. Callers get a copy, and
  // their intersection leaves the kept one alone.
  TJxBODY& known = m_known.zones[face];
  BLxResult const isolated =
      known ? BLxResult() : isolate_face_region(m_known.patches.at(face), m_thickness, known);
  return isolated.IsOk() ? tjx::copy_body(known, zone) : isolated;
}

BLxResult PKxCutXBendUtil::KeepWithinZone(TJxFACE const& face, TJxBODY const& piece)
{
  TJxBODY zone;
  BLxResult const copied = CopyZone(face, zone);
  // The callers go on with `piece`, so what both have in common has to end up there.
  return copied.IsOk() ? tjx::intersect(zone, piece) : copied;
}

// Where the bend is not plain, other material may stand in its strip, as the next bend round a corner does.
// So there the piece is cut down to the bend's own.
BLxResult PKxCutXBendUtil::MapStripOntoBend(TJxBODY const& strip, PKxBendCrossing const& bend, bool isPlain)
{
  // Leads away from the axis: the normal of the inner skin looks towards it and is turned round.
  // The inner radius is held to the neutral one, which comes from the flat length and can be
  // smaller: 2.83 over 90 degrees gives 1.8, and an inner radius of 2 then becomes 1.8.
  KyGeVector3d const outward = bend.isInner ? -bend.normal : bend.normal;
  TJxFlange::Bend const wrap{.flatDirection = bend.across,
                             .direction = -outward,
                             .point = bend.axisPoint + outward * bend.neutralRadius,
                             .neutralRadius = bend.neutralRadius,
                             .innerRadius = std::min(bend.innerRadius, bend.neutralRadius),
                             .angle = bend.reach.maxPoint.x};
  // Cuts from before kHasDepth go through the whole thickness at bends, whatever depth is set.
  double const depth = m_birthday < kHasDepth ? m_thickness : m_cutDepth;

  for (TJxFACE const& part : tjx::get_all_faces(strip)) {
    TJxBODY piece;
    // Swept in the flat first and then wrapped, and only then held against the zone, which is the
    // material of the bent sheet.
    BLxResult result = Sweep(part, bend.face, bend.normal, depth, piece);
    if (result.IsOk())
      result = tjx::wrap_onto_bend(piece, wrap, m_thickness);
    if (result.IsOk() && !isPlain)
      result = KeepWithinZone(bend.face, piece);
    if (!result.IsOk())
      return result;

    if (m_birthday >= kPartsWallsAtBends)
      PKxUtil::SetNoCombineOnCommonEdges(piece, m_thickness);
    if (tjx::get_lump(piece))
      m_pieces.push_back(piece);
  }
  return {};
}
