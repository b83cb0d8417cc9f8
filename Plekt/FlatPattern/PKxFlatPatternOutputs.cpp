// From the unfolded sheet to the blank with its bend lines.
#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignerBase.h"
#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignment.h"
#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/FlatPattern/PKxFlatPatternCompute.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/PKxSlantedWalls.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Replacement/PKxFlatStateReplacement.h"
#include "Plekt/FlatPattern/Sketches/PKxSketchPlaces.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxEdgeBearingsAttribute.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxPlateCheck.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"

using enum PKxFlatPatternTemplate::Argument;

namespace {

// Before these birthdays extents knew nothing of their source, and did not share their ends.
constexpr std::int32_t kExtentsFollowTheBlank = 34;
constexpr std::int32_t kExtentsBranch = 46;

// How the display tells the wire bodies apart.
struct DisplayKind {
  PKxFlatPatternTemplate::Argument set;
  std::int32_t kind;
  bool visible;
};
constexpr DisplayKind kDisplayKinds[] = {{kPunchCentres, PKxFlatPatternUtils::kDisplayOfPunchCentres, false},
                                         {kRollCentreLines, 4, true},
                                         {kRollExtents, 5, true}};

// Empty without edges.
BLxResult JoinWiresOf(std::vector<TJxEDGE> const& edges, TJxBODY& joined)
{
  // A single edge yields its own body unchanged; the kernel is asked to join from two edges on.
  std::vector<TJxBODY> wires;
  for (TJxEDGE const& edge : edges)
    wires.push_back(tjx::get_body(edge));
  joined = wires.empty() ? TJxBODY() : wires.front();
  return wires.size() > 1 ? tjx::heal_make_single_body(wires, joined) : BLxResult();
}

// Pieces in line become one edge. Empty without wires.
BLxResult JoinIntoLines(std::vector<TJxBODY> const& wires, TJxBODY& joined)
{
  if (wires.empty())
    return {};
  if (BLxResult gathered = tjx::heal_make_single_body(wires, wires.front()); !gathered.IsOk())
    return gathered;
  joined = tjx::make_branching_wires(wires.front());
  return tjx::regularise_body(joined);
}

// A relief that was drawn anew has moved the ends of the edge that the extent copies.
void SnapToBlank(TJxBendExtent const& extent, TJxBODY const& blank)
{
  // An extent that has lost its source finds the edge again by the middle of its wire. If no edge
  // passes there, the extent keeps the ends it has.
  TJxEDGE const edge = extent.source ? extent.source
                                     : tjx::find_edge_at_point(blank, tjx::edge_mid_position(extent.wire),
                                                               10 * tjx::get_resabs());
  if (!edge)
    return;
  KyGePoint3d start = tjx::edge_start_position(edge), end = tjx::edge_end_position(edge);
  // The edge may run against the extent, so its ends are paired by distance. With the extent
  // starting at x = 0 and the edge running from 10 to 0.1, the end is nearer (0.1 against 10), and
  // after the swap the extent starts at 0.1 and ends at 10.
  if (tjx::get_position(extent.start).distanceTo(end) <= tjx::get_position(extent.start).distanceTo(start))
    std::swap(start, end);
  for (auto const& [vertex, position] : {std::pair(extent.start, start), std::pair(extent.end, end)})
    if (!tjx::get_position(vertex).isEqualTo(position))
      tjx::set_vertex_position(vertex, position);
}

// They undo their last turn before they make the next, and the new blank has not been turned.
void RestartAligners(OzeRef<GYxFeature> const& feature)
{
  GYxNodeSet readers;
  feature->GetFragment()->GetImmediateKindOfSuccessors(feature, OzeMeta<GYxDirectedConstraint>::Get(),
                                                       readers);
  for (OzeRef<GYxNode> const& reader : readers)
    if (auto* const aligner = dynamic_cast<PKxFlatPatternAlignerBase*>(reader.Get()))
      aligner->ClearCurrentTransform();
}

// False as well when the wires carry no display record.
bool IsShown(TJxBODY const& wires)
{
  std::int32_t kind = 0;
  bool visible = false;
  return tjx::Get_FlatPatternVis(wires, kind, visible) && visible;
}

OzeRef<GYxBody> FirstBodyOf(OzeRef<GYxBodyStateSet> const& set)
{
  return set && !set->GetBodies().empty() ? set->GetBodies().front() : nullptr;
}

}  // namespace

// Works through the sheet in an order that matters: lines are named and rolls measured while the
// faces are still as unfolded, then reliefs are replaced, extents joined, damage looked for, marks
// taken off and everything moved. A missing stationary face or a damaged plate stops it at once.
// Other failures are gathered in result, and the remaining steps still run before the refusal at
// the end.
BLxResult PKxFlatPatternCompute::Finish()
{
  // MoveOutputs walks m_outputs, so this entry is what gets the sheet moved along with its lines.
  m_outputs[kBlank] = m_sheet;
  // Where a punch had parted it, it may have grown together with an older piece.
  if (!m_stationary)
    m_stationary = PKxFirstFaceOf(m_node->GetStartFace(), m_sheet);
  if (!m_stationary)
    return Refuse(BLxError(PKxCode::kNoStartFace, PKxCode::kFlatPatternSource));
  m_punches->UpdatePunchFacesAfterUnfold(*m_unfolder);
  m_punches->PrefixPunchIds();

  WDxTagMgrUnfoldBendLine names(WDxScope::kSweep, m_identity);
  BLxResult result = MakeCentreLines(names);
  // Birthday 34 and later build the extents before the replacement below, 33 and earlier after it.
  // Both join them afterwards, when the edges have their final ends.
  bool const extentsFollow = m_feature->GetBirthday() >= kExtentsFollowTheBlank;
  std::vector<TJxBendExtent> extents;
  if (extentsFollow)
    extents = MakeExtents(names);
  result.KeepFirst(MakeRollLines(names));
  if (Option(kReplaceGeometry, true)) {
    ReplaceFlatStateGeometry({.unfolder = *m_unfolder,
                              .settings = *m_settings,
                              .folded = m_foldedPart->GetFragment(),
                              .feature = m_identity,
                              .centreLines = Output(kCentreLines),
                              .problems = m_problems});
    // Slanted ends are worth a warning, not a refusal: the blank is still made.
    std::set<TJxENTITY> const ends = FindSlantedEnds(*m_unfolder, m_foldedPart->GetFragment());
    if (!ends.empty())
      m_problems.AddAbout({ends.begin(), ends.end()},
                          {BLxWarning(PKxCode::kSlantedEnd, PKxCode::kFlatPatternSource)},
                          m_foldedPart->GetFragment());
  }

  // They let go of their source, and without it the plates would merge under the reliefs' hands.
  if (!extentsFollow)
    extents = MakeExtents(names);
  result.KeepFirst(JoinExtents(extents));
  result.KeepFirst(m_unfolder->regularise());
  // Whatever went wrong on the way here, nobody shall cut a damaged blank.
  std::vector<TJxENTITY> const plates = tjx::find_damaged_plates(m_sheet);
  // A second list, because the loop appends the clashing walls while it walks the plates. Both are
  // blamed.
  std::vector<TJxENTITY> damaged = plates;
  for (TJxENTITY const& plate : plates)
    std::ranges::copy(tjx::find_clashing_walls(TJxFACE(plate)), std::back_inserter(damaged));
  if (!damaged.empty())
    return Refuse(BLxError(PKxCode::kUnfoldFailed, PKxCode::kFlatPatternSource), damaged);
  // From here on nothing may need the names and tags of the unfolding any more.
  RemoveWorkingMarks();
  result.KeepFirst(MoveOutputs(m_orientation));
  // Comes after MoveOutputs, which moves each body that m_outputs holds and the problems noted so
  // far. The punch wires enter the map now and are left out of that motion.
  DrawPunches();
  return result.IsOk() ? result : Refuse(result);
}

// Asked while all punches are still there, so that the blank doesn't turn when some are taken out. A blank
// that has lain before lies by the bearings of its edges, not by whichever is the longest now.
KyGeMatrix3d PKxFlatPatternCompute::Orientation() const
{
  WDxNameIndex const names(m_sheet);
  auto rotation = m_feature->FindAttribute<PKxFlatPatternRotationAttribute>();
  auto bearings = m_feature->FindAttribute<GYxEdgeBearingsAttribute>();
  std::optional<GYxEdgeBearingsAttribute::Axis> axis;
  // Bearings count only together with a stored rotation, because the angle was measured against
  // the axis they give back. If either is missing or the face isn't found, the axis is taken
  // afresh from the face.
  if (rotation && bearings)
    axis = bearings->FindAxis(m_stationary, names);
  if (!axis) {
    axis.emplace();
    GetFaceAlignmentEdge(m_stationary, axis->origin, axis->x, axis->edge);
  }
  auto const& [alignmentEdge, origin, x] = *axis;
  KyGeVector3d const z = tjx::face_normal(m_stationary, origin);

  // Done once: the angle is kept on the feature, and later computes reuse it even when another
  // edge has become the longest.
  if (!rotation) {
    TJxEDGE edge = alignmentEdge;
    KyGeVector3d longest = x;
    FindAlignmentEdge(m_stationary, tjx::find_vertex(m_sheet, origin), edge, longest);
    // An edge has no preferred direction, so one is chosen: along x or, for an edge square to x,
    // along z cross x. With x = (1,0,0) and z = (0,0,1), a longest edge of (0,-2,0) is tested
    // against (0,1,0), gives -2 and becomes (0,2,0). Either direction of the same edge thus yields
    // the same angle.
    if (longest.dotProduct(longest.isPerpendicularTo(x) ? z.crossProduct(x) : x) < 0)
      longest.negate();
    rotation = OzeNew<PKxFlatPatternRotationAttribute>(m_feature, m_feature, longest.angleTo(x, z));
  }

  // Of the twin too: when the blank is turned over, that is the face that stays.
  if (!bearings)
    bearings = OzeNew<GYxEdgeBearingsAttribute>(m_feature, m_feature);
  // Noted at each compute, so that the next one finds the axis again on the edges of the present
  // sheet.
  bearings->Note(m_stationary, *axis, names);
  // The twin's normal is opposite, so x is negated with it: (-z) cross (-x) is z cross x again,
  // and both faces share their y direction.
  if (TJxFACE const twin = PKxUtil::FindOpposingSheetMetalFace(
          m_stationary, GYxArgument<GYxReal>(m_states, kThickness)->GetValue(), 2 * tjx::get_resabs()))
    bearings->Note(twin, {{}, origin, -x}, names);

  // The inverse takes the origin to zero, x to the X axis and the normal to +Z. With origin
  // (5,2,1), x = (0,1,0) and z = (0,0,1), the point (5,5,1) lands on (3,0,0). The rotation and the
  // initial transform are multiplied in front, so they act afterwards, in that order.
  KyGeMatrix3d motion = KyGeMatrix3d().setCoordSystem(origin, x, z.crossProduct(x), z).inverse();
  motion.preMultBy(KyGeMatrix3d::rotation(rotation->GetRotation(), KyGeVector3d::kZAxis));
  if (auto const initial = m_feature->FindAttribute<PKxFlatPatternInitialXformAttribute>())
    motion.preMultBy(initial->GetTransform());
  return motion;
}

BLxResult PKxFlatPatternCompute::MakeCentreLines(WDxTagMgrUnfoldBendLine& names)
{
  std::vector<TJxEDGE> lines;
  m_unfolder->get_bend_centerlines_front(lines);
  m_unfolder->get_bend_centerlines_back(lines);
  // Each line is named by its bend and by the faces at its ends before the lines are joined into
  // one body. At least one vertex is needed at each end, as the first one is taken.
  for (TJxEDGE const& line : lines) {
    std::vector<TJxFACE> bend, atStart, atEnd;
    std::vector<TJxVERTEX> start, end;
    m_unfolder->get_centerline_tagfaces(line, bend, atStart, atEnd, start, end);
    names.TagBendCenterline(line, bend, start.front(), end.front(), atStart, atEnd);
  }
  return JoinWiresOf(lines, m_outputs[kCentreLines]);
}

std::vector<TJxBendExtent> PKxFlatPatternCompute::MakeExtents(WDxTagMgrUnfoldBendLine& names)
{
  std::vector<TJxBendExtent> const extents = m_unfolder->build_extent_wires();
  for (TJxBendExtent const& extent : extents) {
    names.TagBendExtent(extent.source, extent.start, extent.end, extent.startFace, extent.endFace,
                        extent.wire);
    // Older features free the source edge to merge with its neighbours again. Later ones leave it
    // as it is and copy its tracking tag, if it has one, to the wire, which can then be traced to
    // the edge it came from.
    std::int32_t tagInPart = 0;
    if (m_feature->GetBirthday() < kExtentsFollowTheBlank)
      tjx::remove_no_merge_attribute(extent.source);
    else if (tjx::get_trackface_attrib_data(extent.source, tagInPart))
      tjx::set_bendextent_progenitor_tagid_attrib(extent.wire, {static_cast<std::uint32_t>(tagInPart)});
  }
  return extents;
}

BLxResult PKxFlatPatternCompute::JoinExtents(std::vector<TJxBendExtent> const& extents)
{
  // What happens depends on the birthday: below 34 the wires are just joined, from 34 to 45 they
  // are first snapped to the blank, and from 46 on they are also made to share their ends.
  std::vector<TJxEDGE> lines;
  for (TJxBendExtent const& extent : extents) {
    if (m_feature->GetBirthday() >= kExtentsFollowTheBlank)
      SnapToBlank(extent, m_sheet);
    lines.push_back(extent.wire);
  }
  TJxBODY& joined = m_outputs[kExtents];
  BLxResult const result = JoinWiresOf(lines, joined);
  if (!result.IsOk() || !joined || m_feature->GetBirthday() < kExtentsBranch)
    return result;
  joined = tjx::make_branching_wires(joined);
  return tjx::regularise_body(joined);
}

// Before any relief is drawn anew: that lets the faces of a roll grow together with their neighbours.
BLxResult PKxFlatPatternCompute::MakeRollLines(WDxTagMgrUnfoldBendLine& names)
{
  if (m_rolls.features.empty())
    return {};
  std::vector<TJxBODY> extents, centreLines;
  // The extents of both junctions go into one list and become one body.
  MakeRollExtentWires(m_rolls.firstJunctions, m_sheet, names, extents);
  MakeRollExtentWires(m_rolls.secondJunctions, m_sheet, names, extents);
  MakeRollCenterlines(m_rolls, m_sheet, *m_unfolder, names, centreLines);
  BLxResult result = JoinIntoLines(extents, m_outputs[kRollExtents]);
  // The centre lines are joined even if the extents failed, since the argument is evaluated before
  // KeepFirst is entered.
  return result.KeepFirst(JoinIntoLines(centreLines, m_outputs[kRollCentreLines]));
}

void PKxFlatPatternCompute::RemoveWorkingMarks() const
{
  // The working mark of a bend extent is replaced by the lasting one, which keeps the side it lies
  // on. This has to precede the stripping below.
  for (TJxEDGE const& edge : tjx::get_all_edges(m_sheet))
    if (bool farFace = false; tjx::get_unfoldedbendextentedge_attrib_data(edge, farFace))
      tjx::set_bendextentedge_attrib(edge, farFace);
  for (TJxFACE const& face : tjx::get_all_faces(m_sheet))
    tjx::remove_refoldinfo_attrib(face);
  ATTRIB_TJX_UF_ReplaceEdge_QT_handler::strip(m_sheet);
  ATTRIB_TJX_FaceTrack_QT_handler::strip(m_sheet);
  WDxNameUtil::StripFeatureTagAttrib(m_sheet);
}

// Whatever is laid out in the coordinates of the sheet has to move with it: bodies, problems,
// transposed sketches and transferred features. A new output belongs in m_outputs before this
// call, or it stays behind. Empty entries are skipped.
BLxResult PKxFlatPatternCompute::MoveOutputs(KyGeMatrix3d const& motion)
{
  BLxResult result;
  for (auto const& [position, body] : m_outputs)
    if (body)
      result.KeepFirst(tjx::transform_body(body, motion));
  m_problems.TransformBy(motion);
  MoveTransposedSketches(m_feature, motion);
  if (auto const transferred = GYxArgument<PKxTransformedFeatureListState>(m_states, kTransferredFeatures))
    transferred->TransformAll(motion);
  return result;
}

void PKxFlatPatternCompute::DrawPunches()
{
  PKxBlankPunches::Representations const drawn = m_punches->MakeRepresentations(m_problems);
  m_outputs[kPunchWires] = drawn.wires;
  m_outputs[kPunchCentres] = drawn.centres;
}

void PKxFlatPatternCompute::Publish() const
{
  if (auto const blank = GYxArgument<GYxBody>(m_states, kBlank))
    blank->SetModelerBody(Output(kBlank));
  for (Argument const set : PKxFlatPatternTemplate::kWireSets)
    PublishWires(set, Output(set));
  // The table would hide the punch centres, so centres already marked as shown keep their mark.
  // ShowPunchBodies reads these marks and therefore follows the loop.
  for (DisplayKind const& display : kDisplayKinds)
    if (display.set != kPunchCentres || !IsShown(Output(display.set)))
      tjx::set_FlatPatternVis_attrib(Output(display.set), display.kind, display.visible);
  ShowPunchBodies();
  RestartAligners(m_feature);
}

// Into the first body of the set; any others are emptied, so that no line outlives its bend.
void PKxFlatPatternCompute::PublishWires(Argument set, TJxBODY const& wires) const
{
  auto const bodies = GYxArgument<GYxBodyStateSet>(m_states, set);
  OzeRef<GYxStateCollector> const collector = bodies ? bodies->GetCollector() : nullptr;
  if (!collector)
    return;
  // A body is made only when there are wires to hold; an empty set without wires stays empty.
  if (wires && collector->States().empty())
    collector->Add(OzeNew<GYxBody>(m_feature, m_feature->GetFragment(), TJxBODY(), GYxBody::kWire));

  // The first body takes the wires and leaves next empty, so of three bodies the second and third
  // are cleared. Without wires the first is cleared too.
  TJxBODY next = wires;
  for (OzeRef<GYxState> const& state : collector->States())
    if (auto const body = OzeCast<GYxBody>(state))
      body->SetModelerBody(std::exchange(next, {}));
}

void PKxFlatPatternCompute::ShowPunchBodies() const
{
  auto* const scene = Oze::InterfaceSet(m_feature)->Find<IFxSceneAccessUtil>(BLxGuidForIFxSceneAccessUtil());
  if (!scene)
    return;

  // A cache doesn't say which of its punches have overrides.
  bool const showsAll = !m_punches && Option(kIgnorePunchOverrides, false);
  // Three things can each show a body: the user's setting, the mark on its wires, or, for a cached
  // result that ignores overrides, the mere presence of wires.
  for (auto const& [set, wanted] :
       {std::pair(kPunchCentres, PunchDisplay().centreMark), std::pair(kPunchWires, PunchDisplay().sketch)})
    if (OzeRef<GYxBody> const body = FirstBodyOf(GYxArgument<GYxBodyStateSet>(m_states, set)))
      scene->DisplayBody(body, wanted || IsShown(Output(set)) || (Output(set) && showsAll));
}
