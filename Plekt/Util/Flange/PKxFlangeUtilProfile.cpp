// From a path with sharp corners to the profile of the sheet. Seen along the model's edge:
//
//                          |  path                 N: the sheet's normal
//       <-- inward   N ^   |                       inward = N x along, into the sheet
//     =================o - +                       o: the edge
//
// A path that leaves at an angle is given a lead-in along the sheet, so that its start becomes a corner like
// all the others; once the corners are round, what is left of the lead-in is taken away again.
#include <cmath>
#include <optional>

#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxContourCodes.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "Plekt/diagnoses/PKxProfileCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// Turns an open planar path with sharp corners into one rounded skin of the sheet. Both public
// builders fill a ProfileBuilder that refers to the caller's wire and offset direction, so every
// step edits those in place and a failure halfway leaves them partly changed. The usual path is
// Orient, an offset, the join to the sheet and then the rounding; a wall that runs back over the
// sheet takes JoinSheetByHalfTurn instead. The offset must precede the rounding, because it pairs
// old and new coedges by index and flips the direction by which RoundCorner picks its radius.
constexpr char const* kFile = "Util/PKxFlangeUtil";
// Serves as the limit for lengths as well as for angles and cross products of directions;
// codirectional tests use kResolution.
constexpr double kResabs = tjx::get_resabs();

using Tag = std::optional<WDxGenTag>;

Tag TagOf(TJxENTITY const& entity)
{
  auto const name = WDxNameUtil::FindNameTagAttrib(entity);
  return name ? Tag(WDxNameUtil::GetGenTag(name)) : std::nullopt;
}

// Of a coedge's start, its edge and its end.
using EdgeTags = std::array<Tag, 3>;

// Start, edge, end is the order in which EdgeTags and Apply index their entries, so the three must
// change together.
std::array<TJxENTITY, 3> PartsOf(TJxCOEDGE const& coedge)
{
  return {tjx::get_start_vertex(coedge), tjx::get_edge(coedge), tjx::get_end_vertex(coedge)};
}

EdgeTags TagsOf(TJxCOEDGE const& coedge)
{
  auto const [start, edge, end] = PartsOf(coedge);
  return {TagOf(start), TagOf(edge), TagOf(end)};
}

// The wire is constant only as a handle: the boolean changes the body behind it, and callers read
// the result from the same wire.
BLxResult CombineSegment(TJxBODY const& wire, KyGePoint3d const& start, KyGePoint3d const& end,
                         tjx::Bool_type kind)
{
  TJxBODY segment;
  BLxResult built = tjx::build_wire(false, {start, end}, {}, segment, tjx::PartitionOf(wire));
  return built.IsOk() ? tjx::boolean(segment, wire, kind) : built;
}

BLxResult UniteSegmentWithWire(TJxBODY const& wire, KyGePoint3d const& start, KyGePoint3d const& end)
{
  return CombineSegment(wire, start, end, tjx::Bool_unite);
}

BLxResult SubtractSegmentFromWire(TJxBODY const& wire, TJxCOEDGE const& line)
{
  return CombineSegment(wire, tjx::coedge_start_position(line), tjx::coedge_end_position(line),
                        tjx::Bool_subtract);
}

// An aggregate filled by position in both public builders, so a field that is added or moved must
// be changed there too. It holds references and must not outlive the caller's coedge, wire,
// direction and feature.
struct ProfileBuilder {
  BLxResult Orient();
  BLxResult OffsetAndJoin(bool decideSide);
  BLxResult JoinSheetByHalfTurn(double setBack);

  TJxCOEDGE const& coedge;
  KyGeVector3d along, normal;
  double thickness, radius;
  KyGeVector3d& offsetDirection;
  bool byHalf;
  TJxBODY& wire;
  WDxFeatureIdentifier const& feature;
  bool joinsSheet, tag, joggle, updateTags;
  // Left out of the initialiser lists and worked out from the two vectors, so it must stay
  // declared after them. With normal (0,0,1) and along (1,0,0) it is (0,1,0).
  KyGeVector3d inward = normal.crossProduct(along).normal();

private:
  TJxCOEDGE First() const;
  KyGePlane SheetPlane() const { return {tjx::coedge_mid_position(coedge), normal}; }
  void Apply(TJxCOEDGE const& target, EdgeTags const& tags) const;
  bool NeedsOffset();
  BLxResult Offset(double distance);
  BLxResult JoinSheetAndRoundCorners();
  BLxResult StartOnSheetPlane();
  BLxResult RoundWithLeadIn();
  bool WantsJoggle() const;
  BLxResult AddJoggle();
  BLxResult RoundProfileWireCorners();
  BLxResult RoundCorner(TJxCOEDGE const& before, TJxCOEDGE const& after);
  void TagBend(TJxCOEDGE const& arc, Tag corner) const;
};

// Asked for anew after each change, because offsetting the wire or uniting a lead-in or an arc
// with it gives the chain another first coedge.
TJxCOEDGE ProfileBuilder::First() const
{
  std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(wire);
  return chain.empty() ? TJxCOEDGE() : chain.front();
}

// An empty tag leaves its entity alone, and without `tag` nothing is written at all. An existing
// name is changed only under updateTags; otherwise a new attribute is made.
void ProfileBuilder::Apply(TJxCOEDGE const& target, EdgeTags const& tags) const
{
  std::array<TJxENTITY, 3> const parts = PartsOf(target);
  for (std::size_t i = 0; tag && i < parts.size(); ++i) {
    auto const name = WDxNameUtil::FindNameTagAttrib(parts[i]);
    if (tags[i] && updateTags && name)
      WDxNameUtil::SetGenTag(name, *tags[i]);
    else if (tags[i])
      WDxNameUtil::MakeGenTagAttrib(parts[i], feature, *tags[i]);
  }
}

// Makes the path start at the sheet, as the later steps take the first coedge for the one to join.
// Reversing the wire flips its tangent, so the offset direction is negated to keep tangent x
// offsetDirection, the material's side, where it was.
BLxResult ProfileBuilder::Orient()
{
  KyGePoint3d start, end;
  if (!tjx::find_wire_start_end(wire, start, end))
    return PKxCode::kNotFound;
  if (!PKxFlangeUtil::EndsNearerToSheet(start, end, coedge, normal))
    return {};
  offsetDirection.negate();
  return tjx::reverse_wire(wire);
}

// Without decideSide only the half kind is offset: a thickness of 2 moves the path by 1.
// NeedsOffset may also clear joinsSheet and set the offset direction, so it has to run before the
// join.
BLxResult ProfileBuilder::OffsetAndJoin(bool decideSide)
{
  if (decideSide ? NeedsOffset() : byHalf) {
    if (BLxResult offset = Offset(byHalf ? thickness / 2 : thickness); !offset.IsOk())
      return offset;
  }
  return JoinSheetAndRoundCorners();
}

// The profile must be the skin from which the material lies against the sheet's normal. A path that starts
// into the sheet has nothing to be joined to.
bool ProfileBuilder::NeedsOffset()
{
  // For a path that leaves at an angle, `away` is the direction of the later lead-in, not that of
  // the path itself.
  bool const startsInward = inward.isCodirectionalTo(tjx::coedge_start_direction(First()), kResolution);
  KyGeVector3d const away = startsInward ? inward : -inward;
  joinsSheet = joinsSheet && !startsInward;
  if (byHalf)
    offsetDirection = normal.crossProduct(away).normal();
  // With normal z and inward y, a path that leaves the sheet has away -y. An offset direction of x
  // gives -y x x = z, material on the normal's side, so the path is offset; -x gives -z and it
  // stays.
  return byHalf || away.crossProduct(offsetDirection).normal().isEqualTo(normal, kResolution);
}

BLxResult ProfileBuilder::Offset(double distance)
{
  TJxBODY offset;
  if (BLxResult made = tjx::offset_open_planar_wire(wire, offsetDirection, distance, offset); !made.IsOk())
    return made;
  // Tags go over by index, so the offset wire needs a coedge for each old one in the same order;
  // at() throws if it has fewer. They must be copied before the old wire is deleted.
  std::vector<TJxCOEDGE> const from = tjx::get_all_coedges(wire), to = tjx::get_all_coedges(offset);
  for (std::size_t i = 0; i < from.size(); ++i)
    Apply(to.at(i), TagsOf(from[i]));
  (void)tjx::delete_entity(wire);
  wire = offset;
  // The wire is now the opposite skin, from which the material lies the other way.
  offsetDirection.negate();
  return {};
}

// Lengthens or shortens the first line, which keeps its tags.
BLxResult ProfileBuilder::StartOnSheetPlane()
{
  TJxCOEDGE const line = First();
  KyGePoint3d const start = tjx::coedge_start_position(line);
  // A start on the edge's own line needs no move.
  if (KyGeLine3d(tjx::coedge_mid_position(coedge), along).isOn(start, kResolution))
    return {};
  KyGeVector3d const direction = tjx::coedge_start_direction(line);
  // Slides the start along the line's own direction, so the line keeps its slope. A line from
  // height 3 up to 10 then starts at 0; one from -2 up to -0.5 would have its end before its start
  // and is refused below.
  KyGePoint3d const onPlane = start.project(SheetPlane(), direction);
  if ((tjx::coedge_end_position(line) - onPlane).dotProduct(direction) <= kResabs)
    return BLxError(PKxCode::kProfileNotRounded, kFile);  // the line ends before it reaches the sheet
  return tjx::set_vertex_position(tjx::get_start_vertex(line), onPlane);
}

BLxResult ProfileBuilder::RoundWithLeadIn()
{
  // The angle between path and lead-in at their common corner. A fillet of radius r uses r /
  // tan(angle / 2) of each side: at 90 degrees, with radius 1 and thickness 2, the larger radius 3
  // uses 3, and the lead-in is made 6 long.
  double const angle = tjx::coedge_start_direction(First()).angleTo(inward);
  if (BLxResult moved = StartOnSheetPlane(); !moved.IsOk() || angle <= kResabs)
    return moved;

  // Twice as long as the larger of the two radii needs.
  double const length = 2 * (radius + thickness) / std::tan(angle / 2);
  KyGePoint3d const start = tjx::coedge_start_position(First());
  // Must be read before the union, after which First() is the lead-in.
  bool const isTagged = TagOf(tjx::get_start_vertex(First())).has_value();
  if (BLxResult united = UniteSegmentWithWire(wire, start + inward * length, start); !united.IsOk())
    return united;
  if (KyGePoint3d from, to; !tjx::find_wire_start_end(wire, from, to))
    return BLxError(PKxCode::kFlangeSectionUnsound, kFile);  // the path crosses the sheet beside its edge
  // The lead-in's end is the corner about to be rounded, and TagBend names a bend only if its
  // corner has a tag.
  if (isTagged)
    Apply(First(), {WDxGenTag(), WDxGenTag(), WDxGenTag()});

  if (BLxResult rounded = RoundProfileWireCorners(); !rounded.IsOk())
    return rounded;
  // In the example above, 3 of the lead-in is left after an outer bend and 5 after an inner one.
  // If the wire already starts with an arc, there is nothing to take away.
  return tjx::is_LinearEdge(tjx::get_edge(First())) ? SubtractSegmentFromWire(wire, First()) : BLxResult();
}

bool ProfileBuilder::WantsJoggle() const
{
  // Measured with its sign, so only a path on the normal's side qualifies.
  double const height = SheetPlane().signedDistanceTo(tjx::coedge_start_position(First()));
  return joggle && tjx::coedge_start_direction(First()).isCodirectionalTo(-inward, kResolution) &&
         height > kResabs && height <= thickness + kResabs;
}

// Two arcs that touch, the inner one on the sheet and the outer one on the path, climb one thickness, or half
// of it.
BLxResult ProfileBuilder::AddJoggle()
{
  // The centres lie the sum of both radii apart, so the arcs touch on the line between them. With
  // radius 1 and thickness 1 the radii are 1 and 2, apart is 3 and rise is 2: the foot lies 1
  // below the top and sqrt(5), about 2.24, further inward. A positive thickness keeps rise below
  // apart, and so the root real.
  KyGePoint3d const top = tjx::coedge_start_position(First());
  double const outerRadius = radius + thickness, apart = radius + outerRadius;
  double const rise = 2 * radius + (byHalf ? thickness / 2 : 0);
  KyGePoint3d const outerCentre = top - normal * outerRadius;
  KyGePoint3d const innerCentre =
      outerCentre + normal * rise + inward * std::sqrt(apart * apart - rise * rise);
  KyGeVector3d const across = (innerCentre - outerCentre).normal(), axis = normal.crossProduct(inward);
  // Both arcs sweep this same angle, whose cosine is rise / apart, so the path is parallel to the
  // sheet again at the top.
  double const angle = normal.angleTo(across, axis);
  KyGeCircArc3d const lower(innerCentre, axis, -normal, radius, 0, angle);
  KyGeCircArc3d const upper(outerCentre, -axis, across, outerRadius, 0, angle);

  TJxBODY arcs;
  std::vector<KyGePoint3d> const points{innerCentre - normal * radius, outerCentre + across * outerRadius,
                                        top};
  if (BLxResult built = tjx::build_wire(false, points, {&lower, &upper}, arcs, tjx::PartitionOf(wire));
      !built.IsOk())
    return built;
  if (TagOf(tjx::get_start_vertex(First()))) {
    WDxGenTag first;
    first.SetSMFBend();
    WDxGenTag second = first;
    second.SetPathNumber(1);
    std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(arcs);
    Apply(chain[0], {first, first, first});
    // The second arc starts on the vertex where the first ends, which has just been tagged, so its
    // start is left out.
    Apply(chain[1], {std::nullopt, second, second});
  }
  return tjx::unite(arcs, wire);
}

// A path not joined to the sheet is only rounded. Otherwise a line at an angle gets a lead-in, and
// a path parallel to the sheet gets a joggle if it qualifies, before its remaining corners are
// rounded.
BLxResult ProfileBuilder::JoinSheetAndRoundCorners()
{
  if (!joinsSheet)
    return RoundProfileWireCorners();

  KyGeVector3d const direction = tjx::coedge_start_direction(First());
  bool const isLine = tjx::is_LinearEdge(tjx::get_edge(First()));
  // A lead-in needs a straight first line and a flat face beside the edge. Lacking either, a path
  // that doesn't leave straight outward returns a warning with its corners still sharp.
  if (!direction.isCodirectionalTo(-inward, kResolution) &&
      !(isLine && tjx::is_PlanarFace(tjx::get_face(coedge))))
    return BLxWarning(PKxCode::kProfileStartsAskew, kFile);
  // Parallel directions must not reach the lead-in: its length divides by tan(angle / 2), which is
  // zero at angle 0.
  if (isLine && inward.crossProduct(direction).length() > kResabs)
    return RoundWithLeadIn();
  if (BLxResult added = WantsJoggle() ? AddJoggle() : BLxResult(); !added.IsOk())
    return added;
  return RoundProfileWireCorners();
}

BLxResult ProfileBuilder::RoundProfileWireCorners()
{
  KyGePoint3d start, end;
  if (!tjx::find_wire_start_end(wire, start, end))
    return {};
  // The list is taken before any fillet, so the new arcs are not visited as corners themselves. A
  // wire without two ends is left as it is.
  std::vector<TJxCOEDGE> const chain = tjx::get_all_coedges(wire);
  for (std::size_t i = 1; i < chain.size(); ++i) {
    if (BLxResult rounded = RoundCorner(chain[i - 1], chain[i]); !rounded.IsOk())
      return rounded;
  }
  return {};
}

// Where the wire turns towards the material it is the outer skin of the bend.
BLxResult ProfileBuilder::RoundCorner(TJxCOEDGE const& before, TJxCOEDGE const& after)
{
  KyGeVector3d const in = tjx::coedge_end_direction(before), out = tjx::coedge_start_direction(after);
  // Skips tangent joints, and also an exact reversal, whose cross product is zero as well.
  if (in.crossProduct(out).length() < kResabs)
    return {};
  // `in` x offsetDirection points to the material. With in = x and offsetDirection = -z that is y:
  // a turn to y gets radius + thickness, a turn to -y the plain radius.
  bool const isOuterSkin = thickness > 0 && out.dotProduct(in.crossProduct(offsetDirection)) > 0;
  TJxVERTEX const corner = tjx::get_end_vertex(before);
  // Read before the fillet puts an arc in the vertex's place.
  Tag const bend = TagOf(corner);
  BLxResult const rounded = tjx::fillet_vertex(corner, isOuterSkin ? radius + thickness : radius,
                                               tjx::get_edge(before), tjx::get_edge(after));
  if (!rounded.IsOk() || !after)
    return BLxError(PKxCode::kProfileNotRounded, kFile);
  TagBend(tjx::get_previous_coedge(after), bend);
  return {};
}

// A bend is named after the sharp corner that it stands for.
void ProfileBuilder::TagBend(TJxCOEDGE const& arc, Tag corner) const
{
  if (!corner)
    return;
  corner->SetSMFBend();
  EdgeTags tags{corner, corner, corner};
  // If the corner's `second` is 4, the edge keeps 4, the start gets 5 and the end 6, so the three
  // can be told apart.
  if (updateTags) {
    tags[0]->SetPathNumber(corner->second + 1);
    tags[2]->SetPathNumber(corner->second + 2);
  }
  Apply(arc, tags);
}

// Above the sheet the profile is the inner skin, below it the outer one: the material is always on top.
BLxResult ProfileBuilder::JoinSheetByHalfTurn(double setBack)
{
  // The wall runs inward, so this tests whether the material lies against the normal; if so, the
  // wall is exchanged for its other skin.
  if (inward.crossProduct(offsetDirection).dotProduct(normal) < 0) {
    if (BLxResult offset = Offset(thickness); !offset.IsOk())
      return offset;
  }
  KyGePoint3d const start = tjx::coedge_start_position(First());
  double const height = SheetPlane().signedDistanceTo(start);
  double const skinRadius = height > 0 ? radius : radius + thickness;
  // The half circle's diameter must equal the height. With radius 1 and thickness 2 that means a
  // skin at height 2 above the sheet or at -6 below it. Some of the line must also remain after
  // the set-back.
  if (std::abs(std::abs(height) - 2 * skinRadius) > kResabs ||
      tjx::edge_length(tjx::get_edge(First())) - setBack <= kResabs)
    return BLxError(PKxCode::kProfileNotRounded, kFile);

  KyGePoint3d const top = start + inward * setBack, foot = top - normal * height;
  // Foot, outermost point and top fix the half circle; the middle point is shifted against inward
  // so that it bulges away from the sheet.
  KyGeCircArc3d const arc(foot, foot.midPointTo(top) - inward * skinRadius, top);
  // Taken while First() is still the wall's line; after the union it is the bend.
  Tag const corner = TagOf(tjx::get_start_vertex(First()));
  TJxBODY bend;
  BLxResult result = tjx::set_vertex_position(tjx::get_start_vertex(First()), top);
  result.KeepFirst(tjx::build_wire(false, {foot, top}, {&arc}, bend, tjx::PartitionOf(wire)));
  if (result.IsOk() && result.KeepFirst(tjx::unite(bend, wire)).IsOk())
    TagBend(First(), corner);
  return result;
}

}  // namespace

// Heights 5 at the start and 0 at the end give a surplus of 5, so the answer is true. Equal
// heights are decided by the distance to the edge's endless line, and a full tie gives false,
// which leaves the path's direction alone.
bool PKxFlangeUtil::EndsNearerToSheet(KyGePoint3d const& start, KyGePoint3d const& end,
                                      TJxCOEDGE const& coedge, KyGeVector3d const& normal)
{
  KyGePlane const sheet(tjx::coedge_mid_position(coedge), normal);
  double surplus = sheet.distanceTo(start) - sheet.distanceTo(end);
  if (std::abs(surplus) <= kResabs) {
    KyGeLine3d const edge(tjx::coedge_mid_position(coedge), tjx::coedge_mid_direction(coedge));
    surplus = edge.distanceTo(start) - edge.distanceTo(end);
  }
  return surplus > kResabs;
}

BLxResult PKxFlangeUtil::BuildProfileWireAndSheet(TJxCOEDGE const& coedge, KyGeVector3d const& along,
                                                  KyGeVector3d const& normal, double thickness, double radius,
                                                  KyGeVector3d& offsetDirection, std::int32_t offsetKind,
                                                  TJxBODY& wire, WDxFeatureIdentifier const& feature,
                                                  bool orient, bool tag, bool decideSide, bool joggle,
                                                  bool updateTags)
{
  // An empty wire counts as success and changes nothing.
  if (tjx::get_all_coedges(wire).empty())
    return {};
  // Without a coedge there is no sheet plane to measure from, so joining is switched off even when
  // `orient` is set.
  bool const byHalf = offsetKind == kOffsetByHalf, joinsSheet = orient && coedge;
  ProfileBuilder profile{coedge, along,   normal,     thickness, radius, offsetDirection, byHalf,
                         wire,   feature, joinsSheet, tag,       joggle, updateTags};

  if (BLxResult oriented = joinsSheet ? profile.Orient() : BLxResult(); !oriented.IsOk())
    return oriented;
  return profile.OffsetAndJoin(decideSide);
}

BLxResult PKxFlangeUtil::BuildWallProfile(TJxCOEDGE const& coedge, double thickness, double radius,
                                          PKxFlangeOptions const& options, std::int32_t offsetKind,
                                          KyGeVector3d& offsetDirection, TJxBODY& wire, bool joggle,
                                          bool updateTags)
{
  // Checked first, so that this refusal leaves wire and direction untouched. The wire must have at
  // least one coedge for the test that follows.
  if (EndsWithinBend(tjx::get_edge(coedge), thickness, radius, options))
    return BLxError(PKxCode::kProfileNotRounded, kFile);

  KyGeVector3d const normal = tjx::coedge_mid_normal(coedge), along = tjx::coedge_mid_direction(coedge);
  // Such a wall makes a turn of 180 degrees with the sheet, which RoundCorner would skip.
  bool const runsBack = tjx::coedge_start_direction(tjx::get_all_coedges(wire).front())
                            .isCodirectionalTo(normal.crossProduct(along), kResolution);
  WDxFeatureIdentifier const noFeature;
  // A wall that runs back forces updateTags, so that the start, edge and end of its half circle
  // get different numbers and names already there are exchanged.
  ProfileBuilder profile{coedge,
                         along,
                         normal,
                         thickness,
                         radius,
                         offsetDirection,
                         offsetKind == kOffsetByHalf,
                         wire,
                         noFeature,
                         /*joinsSheet=*/true,
                         /*tag=*/true,
                         joggle,
                         updateTags || runsBack};
  if (!runsBack)
    return profile.OffsetAndJoin(/*decideSide=*/true);
  // For a bend tangent to the edge, the outer skin, radius + thickness from the bend's centre,
  // then reaches out exactly to where the line started.
  return profile.JoinSheetByHalfTurn(options.bendLocation == kBendTangentToEdge ? radius + thickness : 0);
}
