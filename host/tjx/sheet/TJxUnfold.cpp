/*
 * Drives the unfolding of a sheet body and hands out what was learned on the way. The setters fill
 * one shared state; several of them also drop the analysed sheet, so that nothing is read from one
 * that was worked out for other input. Compute analyses, flattens and aligns the body, and marks
 * the state as not flat if that fails, which changes what the bend and skin queries answer.
 * Queries append to the caller's lists, and many leave out entities that have died since they were
 * recorded. Problems wait in queues that the report methods empty one entry at a time.
 */
#include "host/tjx/sheet/TJxUnfold.h"

#include <algorithm>

#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/Unfolding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxLoftedFlangeNotchReplace.h"
#include "host/tjx/sheet/TJxOmbrelCornerReliefReplace.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

template <class Entities, class Entity>
void AppendAlive(Entities const& entities, std::vector<Entity>& list)
{
  // The state keeps handles longer than modelling steps keep their entities; a handle whose entity
  // is gone tests false.
  std::ranges::copy_if(entities, std::back_inserter(list), [](Entity const& entity) { return bool(entity); });
}

void AppendMarkedEdges(TJxBODY const& body, TJxAttribType mark, std::vector<TJxEDGE>& edges)
{
  std::ranges::copy_if(get_all_edges(body), std::back_inserter(edges),
                       [&](TJxEDGE const& edge) { return bool(get_attrib(edge, mark)); });
}

void AppendOnSkin(std::vector<std::vector<TJxFACE>> const& bends, std::set<TJxFACE> const& skin,
                  std::vector<TJxFACE>& faces)
{
  for (std::vector<TJxFACE> const& bend : bends)
    std::ranges::copy_if(bend, std::back_inserter(faces),
                         [&](auto const& face) { return skin.contains(face); });
}

void AppendCurves(TJxENTITY const& entity, TJxUnfold::Curves& curves)
{
  for (TJxEDGE const& edge : get_all_edges(entity))
    if (std::unique_ptr<KyGeCurve3d> curve = make_curve3d(edge))
      curves.push_back(std::move(curve));
}

// The face that an edge of a skin runs into at one of its ends.
TJxFACE SideFaceAt(TJxVERTEX const& end, TJxEDGE const& edge)
{
  std::vector<TJxFACE> const skin = get_all_faces(edge);
  // At the corner of a plate three faces meet: two share the edge, and the third is the one
  // wanted. With several candidates the first is taken, with none an empty face is returned.
  for (TJxFACE const& face : get_all_faces(end))
    if (std::ranges::find(skin, face) == skin.end())
      return face;
  return {};
}

}  // namespace

TJxUnfold::TJxUnfold(TJxTagManager* tags, std::int32_t version) : m_state(std::make_unique<State>())
{
  m_state->tags = tags;
  m_state->version = version;
}

TJxUnfold::~TJxUnfold() = default;

// Hands back the version number that the constructor stored.
std::int32_t TJxUnfold::GetFlatpatternBirthday() const
{
  return m_state->version;
}

// --- Set-up

void TJxUnfold::set_body(TJxBODY const& body)
{
  m_state->body = body;
  m_state->sheet.reset();
}

void TJxUnfold::set_thickness(double thickness)
{
  m_state->thickness = thickness;
  m_state->sheet.reset();
}

void TJxUnfold::set_alignment(TJxFACE const& stationary, KyGePoint3d const& point,
                              KyGeVector3d const& xDirection)
{
  m_state->stationary = stationary;
  m_state->alignmentPoint = point;
  m_state->alignmentDirection = xDirection;
  m_state->sheet.reset();
}

void TJxUnfold::set_flatpattern_compute()
{
  m_state->flatPattern = true;
}

void TJxUnfold::set_for_refold(bool forRefold)
{
  m_state->forRefold = forRefold;
  m_state->sheet.reset();
}

void TJxUnfold::set_merge_faces(bool merge)
{
  m_state->mergeFaces = merge;
}

void TJxUnfold::set_bend_angle_rep(std::int32_t representation)
{
  // Only 0 selects arc angles; each other number turns them off.
  m_state->arcAngles = representation == 0;
}

void TJxUnfold::set_excluded_faces_for_junctions(std::vector<TJxFACE> const& faces)
{
  // Replaces the whole list, to which MarkRigid and the punch hints append. A call after those
  // drops the faces they added, so this one has to come first.
  m_state->excluded = faces;
  m_state->sheet.reset();
}

void TJxUnfold::MarkDeformable(TJxFACE const& staysFolded)
{
  m_state->stayFolded.insert(staysFolded);
}

void TJxUnfold::MarkRigid(TJxFACE const& face)
{
  m_state->excluded.push_back(face);
  m_state->sheet.reset();
}

// A punch is a group of faces under one number, filled by one call a face. Its faces also count as
// rigid and so join the excluded ones.
void TJxUnfold::set_punch_face_remove_hint(TJxFACE const& face, std::uint64_t punch)
{
  m_state->punches[punch].push_back(face);
  MarkRigid(face);
}

void TJxUnfold::set_default_deformation_method(std::shared_ptr<TJxDeformation> deformation)
{
  m_state->deformation = std::move(deformation);
}

BLxResult TJxUnfold::add_local_deformation(std::vector<TJxFACE> const& bend,
                                           std::shared_ptr<TJxDeformation> deformation)
{
  if (bend.empty() || !deformation)
    return BLxResultCode{code::kNothing};
  // Kept by face, all sharing one deformation object. A second call for the same face replaces the
  // first.
  for (TJxFACE const& face : bend)
    m_state->localDeformations[face] = deformation;
  return {};
}

void TJxUnfold::TagUnfoldBendFace(TJxFACE const& face, double angle, double radius, double kFactor,
                                  bool inside, std::uint32_t number)
{
  // The radius goes before the angle here, the reverse of the parameters. Both are doubles, so a
  // mix-up would compile unnoticed.
  BendValues{inside, radius, angle, kFactor, number}.WriteTo(face);
}

// Registers a bend that is flat already, from faces that carry bend values. Entities without such
// values are passed over, as are faces already listed in this bend or an earlier one, so calling
// it twice with the same faces adds nothing. If the faces carry different values, those of the
// last one accepted hold for the bend.
void TJxUnfold::set_unfolded_bends(std::vector<TJxENTITY> const& faceEdgeEdge)
{
  State::Bend bend;
  for (TJxENTITY const& entity : faceEdgeEdge) {
    TJxFACE const face(entity);
    auto const hasIt = [&](State::Bend const& known) { return std::ranges::count(known.front, face) > 0; };
    std::optional<BendValues> const values = BendValues::Of(face);
    if (!values || hasIt(bend) || std::ranges::any_of(m_state->alreadyFlat, hasIt))
      continue;
    bend.values = *values;
    bend.innerRadius = values->innerRadius;
    bend.angle = values->angle;
    bend.kFactor = values->kFactor;
    // Uses the thickness as it is now, so set_thickness must have been called before; a later
    // change does not reach this length.
    bend.flatLength = values->FlatLength(m_state->thickness);
    bend.front.push_back(face);
    // All its extents, not just the two given: an opening may part each end.
    std::ranges::copy(ExtentEdgesOf(face), std::back_inserter(bend.start));
  }
  if (!bend.front.empty())
    m_state->alreadyFlat.push_back(bend);
}

// --- Running

BLxResult TJxUnfold::analyze()
{
  return Operate([&] {
    m_state->Analyze();
    // A body without bends is an error only when no flat pattern was asked for; a plain plate is a
    // valid flat pattern.
    Require(m_state->flatPattern || !m_state->bends.empty(), code::kNoBends);
  });
}

BLxResult TJxUnfold::compute()
{
  State& state = *m_state;
  BLxResult result = Operate({state.body}, [&] {
    state.Analyze();
    // Taken while the body is still folded, because flattening may turn the stationary face.
    // CarryByAlignment needs the direction from before.
    KyGeVector3d const normal = face_normal(state.stationary, state.alignmentPoint);
    state.Flatten();
    state.CarryByAlignment(normal);
  });
  if (!result.IsOk()) {
    // Without this the queries would go on giving flat bends from an earlier run.
    state.isFlat = false;
    return result;
  }

  // These results are chosen after Operate has ended, so the changed body is kept even when an
  // error is returned. Missing bends outrank overlaps, and overlaps outrank the first report. That
  // report stays in its queue, so get_error_report gives it out once more.
  if (state.bends.empty() && !state.flatPattern)
    result = BLxError(code::kNoBends, "tjx/Unfold");
  else if (!state.overlaps.empty())
    result = BLxWarning(code::kFlatOverlaps, "tjx/Unfold");
  else if (!state.reports.empty())
    result = state.reports.front().result;
  if (!result.IsOk())
    BLx::PostMessage(result);
  return result;
}

BLxResult TJxUnfold::remove_punches(std::vector<KyGePoint3d> const& staying)
{
  BLxResult const result = Operate({m_state->body}, [&] { m_state->RemovePunches(staying); });
  if (!result.IsOk())
    for (auto const& [number, faces] : m_state->punches)
      m_state->stayedPunches.push_back(faces);
  return result;
}

BLxResult TJxUnfold::regularise()
{
  // Without merging, this leaves the body alone and reports success.
  return m_state->mergeFaces ? regularise_body(m_state->body) : BLxResult();
}

// --- After `analyze`

BLxResult TJxUnfold::get_Bends(std::vector<TJxBend>& bends) const
{
  std::ranges::copy(m_state->isFlat ? m_state->FlatBends() : m_state->bends, std::back_inserter(bends));
  // The result speaks of the front skin, not of the bends: an empty list of bends can still come
  // with success, namely for a sheet that has none.
  return m_state->front.empty() ? BLxResultCode{code::kNothing} : BLxResult();
}

double TJxUnfold::get_thickness() const
{
  return m_state->thickness;
}

void TJxUnfold::get_front_faces(std::vector<TJxFACE>& faces) const
{
  AppendAlive(m_state->front, faces);
}

void TJxUnfold::get_back_faces(std::vector<TJxFACE>& faces) const
{
  AppendAlive(m_state->back, faces);
}

// The folded groups mix the faces of both skins, so this and its counterpart for the back filter
// the same groups by a different skin.
void TJxUnfold::get_front_bendfaces(std::vector<TJxFACE>& faces) const
{
  AppendOnSkin(m_state->folded, m_state->front, faces);
}

void TJxUnfold::get_back_bendfaces(std::vector<TJxFACE>& faces) const
{
  AppendOnSkin(m_state->folded, m_state->back, faces);
}

// Partners are the other faces in the same folded bend, on either skin. A face that belongs to no
// bend adds nothing.
void TJxUnfold::get_partner_bend_faces(TJxFACE const& face, std::vector<TJxFACE>& partners) const
{
  for (std::vector<TJxFACE> const& bend : m_state->folded)
    if (std::ranges::count(bend, face) > 0)
      std::ranges::remove_copy(bend, std::back_inserter(partners), face);
}

void TJxUnfold::get_junction_planes(std::vector<KyGePlane>& planes) const
{
  if (!m_state->sheet)
    return;
  for (FoldedSheet::Bend const& bend : m_state->sheet->AllBends()) {
    // The planes below are built from one axis and one arc, so ruled bends are left out.
    if (bend.Ruled())
      continue;
    gp_XYZ const middle =
        KyGe::ToOcc(get_entity_box(BodyOf(m_state->body)->Find(bend.faces.front()->shape)).center()).XYZ();
    gp_XYZ const along = bend.axis.Direction().XYZ(), start = bend.axis.Location().XYZ();
    // The axis location may lie far from the bend, so the middle of its face is dropped onto the
    // axis. For an axis along z through the origin and a middle of (3, 4, 25) this gives (0, 0,
    // 25).
    gp_XYZ const onAxis = start + along * (middle - start).Dot(along);
    // One plane for each end of the arc, through the inner radius. The normal is square to the
    // axis and to the radius, so it points along the sheet where the bend meets it.
    for (double const turn : {0.0, bend.arc.angle}) {
      gp_XYZ const outward = bend.arc.At(turn, bend.axis);
      planes.emplace_back(KyGe::FromOcc(gp_Pnt(onAxis + outward * bend.innerRadius)),
                          KyGe::FromOcc(gp_Vec(along.Crossed(outward))));
    }
  }
}

bool TJxUnfold::is_front_face(TJxFACE const& face) const
{
  if (!m_state->isFlat || m_state->front.contains(face))
    return m_state->front.contains(face);
  // Cuts in the flat state make new faces, which the analysis has not seen.
  auto const known = std::ranges::find_if(m_state->front, [](TJxFACE const& skin) { return bool(skin); });
  // A face counts as front if it lies in the plane of a front face that is still alive. The
  // normals must point the same way, not just be parallel, as the back skin faces the other way;
  // the distance keeps out parallel faces at another height. The test for a known face comes first
  // because the later ones dereference it.
  return known != m_state->front.end() && get_body(face) == m_state->body &&
         plane_normal(face).isCodirectionalTo(plane_normal(*known)) &&
         std::abs((plane_point(face) - plane_point(*known)).dotProduct(plane_normal(face))) < get_resabs();
}

bool TJxUnfold::is_front_edge(TJxEDGE const& edge) const
{
  // One front face beside the edge is enough, so the outline between the skin and the cut sides
  // counts as well.
  return std::ranges::any_of(get_all_faces(edge), [&](TJxFACE const& face) { return is_front_face(face); });
}

void TJxUnfold::get_bend_cycles(TJxFACE const& flatBend, TJxEDGE const& first, TJxEDGE const& second,
                                std::vector<std::vector<TJxFACE>>& cycles) const
{
  std::vector<TJxFACE> strips = FacesInLineWith(flatBend, StripFrame(flatBend, first ? first : second));
  // Strips in line with the bend may lie on the other skin; their normals point the other way,
  // which removes them. If one strip or none is left there is no cycle, and the list stays as it
  // was.
  std::erase_if(
      strips, [&](TJxFACE const& face) { return plane_normal(face).dotProduct(plane_normal(flatBend)) < 0; });
  if (strips.size() > 1)
    cycles.push_back(strips);
}

// --- After `compute`

std::vector<TJxFACE> TJxUnfold::get_new_punch_faces(std::uint64_t punch) const
{
  auto const found = m_state->overPunches.find(punch);
  return found == m_state->overPunches.end() ? std::vector<TJxFACE>() : found->second;
}

std::vector<TJxFACE> TJxUnfold::get_unbent_faces() const
{
  std::vector<TJxFACE> faces;
  for (State::Bend const& bend : m_state->FlatBends()) {
    AppendAlive(bend.front, faces);
    AppendAlive(bend.back, faces);
  }
  return faces;
}

void TJxUnfold::get_bend_centerlines_front(std::vector<TJxEDGE>& lines)
{
  m_state->AppendCentreLines(true, lines);
}

void TJxUnfold::get_bend_centerlines_back(std::vector<TJxEDGE>& lines)
{
  m_state->AppendCentreLines(false, lines);
}

void TJxUnfold::get_centerline_tagfaces(TJxEDGE const& line, std::vector<TJxFACE>& bend,
                                        std::vector<TJxFACE>& atStart, std::vector<TJxFACE>& atEnd,
                                        std::vector<TJxVERTEX>& start, std::vector<TJxVERTEX>& end) const
{
  auto const found = m_state->centreLines.find(line);
  if (found == m_state->centreLines.end())
    return;
  AppendAlive(found->second.bend, bend);
  // Added even when empty, unlike the bend faces, so that these four lists grow by one entry each
  // and stay in step for callers that gather several lines.
  atStart.push_back(found->second.atStart);
  atEnd.push_back(found->second.atEnd);
  start.push_back(get_start_vertex(line));
  end.push_back(get_end_vertex(line));
}

void TJxUnfold::fit_bend_centerlines()
{
  for (auto const& [line, made] : m_state->centreLines) {
    std::vector<TJxFACE> strips;
    AppendAlive(made.strips, strips);
    if (!line || strips.empty())
      continue;
    // The axis is fixed before either vertex moves, so both ends are placed on the same line.
    KyGeLine3d const axis(edge_start_position(line), edge_mid_direction(line));
    auto const span = SpanAlong(strips, StripFrame(strips.front(), axis), 0);
    if (!span)
      continue;
    // The line may lie on the other skin.
    for (auto const& [vertex, end] :
         {std::pair(get_start_vertex(line), span->first), std::pair(get_end_vertex(line), span->second)})
      set_vertex_position(vertex, axis.closestPointTo(end.point));
  }
}

void TJxUnfold::getBendExtents(std::vector<TJxEDGE>& front, std::vector<TJxEDGE>& back) const
{
  std::vector<TJxEDGE> all;
  for (State::Bend const& bend : m_state->FlatBends())
    for (std::vector<TJxEDGE> const* extents : {&bend.start, &bend.end})
      AppendAlive(*extents, all);
  // Where a punch was taken out there may be further pieces.
  std::ranges::copy_if(get_all_edges(m_state->body), std::back_inserter(all), is_unfolded_BendExtent_Edge);
  // The search over the whole body can also find extents that the bends have listed already.
  std::set<TJxEDGE> seen;  // two bends without a plate between them share one
  for (TJxEDGE const& extent : all)
    if (seen.insert(extent).second)
      (is_front_edge(extent) ? front : back).push_back(extent);
}

// Makes a straight copy of each front extent, as a separate wire in the partition of its source.
// An extent whose wire can't be built is left out, so the result may be shorter than the list of
// front extents.
std::vector<TJxBendExtent> TJxUnfold::build_extent_wires()
{
  std::vector<TJxEDGE> front, back;
  getBendExtents(front, back);
  std::vector<TJxBendExtent> extents;
  for (TJxEDGE const& source : front) {
    TJxVERTEX const start = get_start_vertex(source), end = get_end_vertex(source);
    TJxBODY wire;
    if (!build_wire(false, {get_position(start), get_position(end)}, {}, wire, PartitionOf(source)).IsOk())
      continue;
    TJxEDGE const copy = get_all_edges(wire).front();
    // The wire is built from start to end, so the copy's vertices match the side faces, which are
    // looked up on the source edge.
    extents.push_back({source, copy, get_start_vertex(copy), get_end_vertex(copy), SideFaceAt(start, source),
                       SideFaceAt(end, source)});
  }
  return extents;
}

void TJxUnfold::get_replace_edges(std::vector<TJxEDGE>& edges) const
{
  AppendMarkedEdges(m_state->body, get_ATTRIB_TJX_UF_ReplaceEdge_TYPE(), edges);
}

void TJxUnfold::getOmbrelEdges(std::vector<TJxEDGE>& edges) const
{
  AppendMarkedEdges(m_state->body, get_ATTRIB_TJX_UF_OmbrelReplace_TYPE(), edges);
}

void TJxUnfold::GetLoftedFlangeNotchEdges(std::vector<TJxEDGE>& edges) const
{
  AppendMarkedEdges(m_state->body, get_ATTRIB_TJX_UF_LoftedFlangeNotch_TYPE(), edges);
}

// --- Reports

BLxResult TJxUnfold::get_error_report(std::vector<TJxENTITY>& entities, bool& isError)
{
  if (m_state->reports.empty())
    return {};
  // A copy, since the entry is destroyed by the next line. Callers ask again until the queue is
  // empty; isError is then left untouched.
  State::Report const report = m_state->reports.front();
  m_state->reports.pop_front();
  AppendAlive(report.entities, entities);
  isError = report.result.IsError();
  return report.result;
}

BLxResult TJxUnfold::get_punch_error_report(std::vector<TJxENTITY>& entities)
{
  if (m_state->stayedPunches.empty())
    return {};
  AppendAlive(m_state->stayedPunches.front(), entities);
  m_state->stayedPunches.pop_front();
  return BLxWarning(code::kPunchNotRemoved, "tjx/Unfold");
}

void TJxUnfold::get_error_geom(std::vector<TJxENTITY> const& entities, Curves& faulty,
                               Curves& stationary) const
{
  for (TJxENTITY const& entity : entities)
    AppendCurves(entity, faulty);
  AppendCurves(m_state->stationary, stationary);
}

bool TJxUnfold::lies_over_itself() const
{
  return !m_state->overlaps.empty();
}

std::vector<TJxENTITY> TJxUnfold::get_interfering_faces() const
{
  std::vector<TJxENTITY> faces;
  // Faces come in pairs, entries 0 and 1 for the first overlap, 2 and 3 for the second. A face in
  // two overlaps is listed twice.
  for (auto const& [one, other] : m_state->overlaps)
    faces.insert(faces.end(), {one, other});
  return faces;
}

void TJxUnfold::get_interfering_geom(Curves& first, Curves& second) const
{
  for (auto const& [one, other] : m_state->overlaps) {
    AppendCurves(one, first);
    AppendCurves(other, second);
  }
}

void TJxUnfold::get_separation_failure_data(Curves& curves) const
{
  for (TJxEDGE const& bendLine : m_state->ring)
    AppendCurves(bendLine, curves);
}

void TJxUnfold::TagNoMergeBend(TJxFACE const& face)
{
  set_attrib(face, kNoMergeBend);
}

// Picks the largest planar face that has a parallel partner one thickness away, so a big face
// without such a partner isn't taken for a plate. Excluded faces can neither be chosen nor serve
// as partner. An empty face is returned if none qualifies.
TJxFACE TJxUnfold::get_align_face(TJxBODY const& body, double thickness, std::vector<TJxFACE> const& excluded)
{
  std::vector<std::pair<double, TJxFACE>> plates;
  for (TJxFACE const& face : get_all_faces(body))
    if (is_PlanarFace(face) && std::ranges::count(excluded, face) == 0)
      plates.emplace_back(get_area(face), face);

  auto const hasTwin = [&](TJxFACE const& face) {
    return std::ranges::any_of(plates, [&](auto const& other) {
      double distance = 0;
      return is_offset_face(face, other.second, distance) && std::abs(distance - thickness) < get_resabs();
    });
  };
  // Both skins of a plate are equally large: rounding must not choose between them.
  double largest = 0;
  TJxFACE chosen;
  // A face must be larger than the best so far by more than a relative tolerance, so of two equal
  // skins the first in the body's order wins. Areas are compared first, which spares the search
  // for a partner on smaller faces.
  for (auto const& [area, face] : plates)
    if (area > largest * (1 + get_resabs()) && hasTwin(face)) {
      largest = area;
      chosen = face;
    }
  return chosen;
}
