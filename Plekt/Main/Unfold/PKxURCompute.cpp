/*
 * Carries an unfold or refold from its arguments to its result. Run finds the body and its
 * thickness, then the picked faces and edges on it, marks the faces under sketches, lets the
 * derived class do its Work, and concludes. Each step fills members that the next ones read, so
 * their order is fixed. An error ends in a failed feature, while a warning still delivers the body
 * and makes the feature sick.
 */
#include "Plekt/Main/Unfold/PKxURCompute.h"

#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"
#include "Plekt/Main/Feature/PKxUncertainPicks.h"
#include "Plekt/Main/Unfold/PKxUnconsumedSketchXforms.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxPreviewCopy.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

namespace {

constexpr char kSource[] = "Main/PKxUnBend";

// At an edge of a roll's end: the face that doesn't run along the roll. Empty for any other edge.
TJxFACE FaceBeyondRoll(TJxEDGE const& edge)
{
  if (!tjx::has_contour_roll_extent_edge_data(edge))
    return {};
  // Of the faces at the edge, the first that has no roll data, or that is itself marked as an
  // extent of the roll, is taken. If none is, the edge's own face must do.
  for (TJxFACE const& face : tjx::get_all_faces(edge))
    if (!tjx::has_contour_roll_data(face) || tjx::has_contour_roll_extent_face_data(face))
      return face;
  return tjx::get_face(edge);
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> PKxURCompute::MakeTemplate(OzeSegment* segment, GYxComputeFunction compute,
                                                        BLxGUID const& guid, std::uint32_t displayName,
                                                        PKxPrimitive::Argument const& type)
{
  using PKxPrimitive::InOut, PKxPrimitive::Input;
  // Given reads the arguments by position, so this order has to match the positions it is called
  // with. The body is the one argument that goes in and out, as Conclude sets it; the type comes
  // last because it differs between the two templates.
  return PKxPrimitive::MakeTemplate(
      segment, compute, guid, displayName,
      {InOut<GYxMatchedBody>(), Input<GYxFace>(), Input<GYxFaceSet>(), Input<GYxBool>(),
       Input<PKxUnconsumedSketchXformStateSet>(), Input<GYxMatchedEdge>(), Input<GYxMatchedEdge>(), type});
}

// The context and the states are held by reference and must outlive this object.
PKxURCompute::PKxURCompute(GYxComputeContext& context, GYxStates const& states, std::uint32_t failure)
    : m_context(context),
      m_feature(PKxPrimitive::ComputingFeature(context)),
      m_names(context.GetAttribute<GYxComputeContextFeatureTagAttribute>()->GetFeatureIdentifier()),
      m_states(states),
      m_failure(failure)
{
}

BLxResult PKxURCompute::Run()
{
  // Asked before the general health, so that a lost pick gets an error of its own instead of the
  // bare kNotFound below.
  if (HasLostItsPlace())
    return Conclude(BLxError(PKxCode::kStationaryFaceMissing, kSource));
  // This way out skips Conclude: no body is set and nothing is reported here.
  if (!PKxPrimitive::TakeHealthOfInputs(m_context, m_states) && m_feature->IsComatose())
    return PKxCode::kNotFound;

  BLxResult result = FindBody();
  if (result.IsOk())
    result = FindPicks();
  if (result.IsOk()) {
    // Must come before Work, since it notes where the faces lie and which webs are flat while
    // nothing has moved yet.
    TrackSketchFaces();
    BLxResult const choice = WarnOfOtherBends();
    result = Work();
    // Work's own result comes first, then the doubt about the choice, then the stretched sketches.
    result.KeepFirst(choice);
    result.KeepFirst(WarnOfStretchedSketches());
  }
  return Conclude(result);
}

bool PKxURCompute::HasLostItsPlace() const
{
  return std::ranges::any_of(std::array{kStationaryFace, kAlignmentEdge}, [&](Argument position) {
    return Given<GYxState>(position) && Given<GYxState>(position)->IsComatose();
  });
}

// The solid of the stationary face goes before the one that was given.
BLxResult PKxURCompute::FindBody()
{
  // The given body must be found even when a pick replaces it below.
  if (BLxResult found = PKxPrimitive::OnlyBodyOf(Given<GYxMatchedBody>(kBody), m_body); !found.IsOk())
    return found;
  auto const face = Given<GYxFace>(kStationaryFace);
  auto const edge = Given<GYxMatchedEdge>(kAlignmentEdge);
  // The face is asked before the edge; with neither in use the given body stays.
  if (OzeRef<GYxBody> const picked = face ? face->GetInputBody() : edge ? edge->GetInputBody() : nullptr)
    m_body = picked;

  // Without a thickness from the sheet metal rule nothing can be folded, so this is a failure and
  // not a default.
  auto const rules = PKxUtil::GetSheetMetalRuleState(m_body);
  if (!rules || !rules->GetRuleStateThicknessRef())
    return Failure();
  m_thickness = rules->GetRuleStateThicknessRef()->GetValue();
  m_sheet = m_body->GetModelerBody();
  return {};
}

BLxResult PKxURCompute::FindPicks()
{
  m_alignment = EdgeOf(kAlignmentEdge);
  std::vector<TJxFACE> stationary;
  // Without a stationary face in use, one is derived from the alignment edge, which works only at
  // the end of a roll.
  if (auto const face = Given<GYxFace>(kStationaryFace); !face)
    m_stationary = FaceBeyondRoll(m_alignment);
  else if (face->GetFaceForPreview(m_sheet, stationary))
    m_stationary = stationary.front();
  // An alignment edge may be left out, but one that is given and not found on the sheet is an
  // error.
  if (!m_stationary || (!m_alignment && Given<GYxMatchedEdge>(kAlignmentEdge)))
    return BLxError(PKxCode::kStationaryFaceMissing, kSource);

  // Faces of all sets gather in m_chosen. One that isn't found raises no error here, so Work may
  // meet an empty list.
  if (auto const bends = Given<GYxFaceSet>(kBends))
    for (OzeRef<GYxFace> const& face : bends->GetFaces())
      if (face)
        face->GetFaceForPreview(m_sheet, m_chosen);
  return {};
}

TJxEDGE PKxURCompute::EdgeOf(Argument position) const
{
  std::vector<TJxEDGE> edges;
  auto const edge = Given<GYxMatchedEdge>(position);
  return edge && edge->GetEdgeForPreview(m_sheet, edges) ? edges.front() : TJxEDGE();
}

// Their copies read the motion right after this compute.
void PKxURCompute::TrackSketchFaces()
{
  auto const placements = Given<PKxUnconsumedSketchXformStateSet>(kSketches);
  if (!placements)
    return;
  // Each placement leads to its sketch and on to the face the sketch lies on. A sketch without
  // such a face is passed over, and its web isn't watched either.
  for (OzeRef<GYxTransform> const& placement : placements->GetTransforms()) {
    auto const sketch = m_feature->GetFragment()->ImmediateSuccessor<GYxPlanarSketch>(placement);
    auto const aligner = sketch ? OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch)) : nullptr;
    TJxFACE const face = aligner ? aligner->KernelFaceInput() : TJxFACE();
    if (!face)
      continue;
    // The position tracked is the middle of the sketch, so the motion read later belongs to that
    // spot.
    tjx::set_position_tracking(
        face, {PKxPreviewCopy::kSketchTracking,
               KyGeMatrix3d::translation(PKxTransposeSketchUtil::MiddleOf(sketch).asVector())});
    if (TJxFACE const web = PKxTransposeSketchUtil::WebUnderSpread(sketch))
      m_sketchesOnWebs.push_back({sketch->GetBrowserLabel(), web, tjx::is_unrolled_entity(web)});
  }
}

BLxResult PKxURCompute::WarnOfOtherBends() const
{
  auto const bends = Given<GYxFaceSet>(kBends);
  return bends && MayBeOtherBends(bends->GetFaces()) ? BLxWarning(PKxCode::kMayTakeOtherBends, kSource)
                                                     : BLxResult();
}

BLxResult PKxURCompute::WarnOfStretchedSketches() const
{
  // A web that was rolled and is now flat, or the reverse, no longer fits its drawing. Only the
  // first such sketch is named.
  for (auto const& [label, web, wasFlat] : m_sketchesOnWebs)
    if (tjx::is_unrolled_entity(web) != wasFlat)
      return BLxWarning(PKxCode::kSketchOnStretchedWeb, kSource, {label});
  return {};
}

BLxResult PKxURCompute::Failure() const
{
  return BLxError(m_failure, kSource);
}

void PKxURCompute::Report(BLxResult const& result, PKxCurveList curves) const
{
  PKxDiagnose::Report<PKxDiagInvalidEdges>(&m_context, m_feature, m_feature, result, std::move(curves));
}

// Asks the faces as they are now, so it belongs after the fold. It reports by itself with curves,
// and Conclude then finds a diagnosis and adds none.
BLxResult PKxURCompute::WarnOfRest(std::uint32_t warning,
                                   std::function<bool(TJxFACE const&)> const& isStillSo) const
{
  std::vector<TJxENTITY> rest;
  std::vector<TJxEDGE> outlines;
  for (TJxFACE const& face : m_chosen)
    if (isStillSo(face)) {
      rest.push_back(face);
      std::ranges::copy(tjx::get_all_edges(face), std::back_inserter(outlines));
    }
  if (rest.empty())
    return {};
  BLxResult const result =
      PKxUnfoldProblems::NamingMakers(BLxWarning(warning, kSource, {L""}), rest, m_feature->GetFragment());
  Report(result, outlines);
  return result;
}

BLxResult PKxURCompute::Conclude(BLxResult const& result)
{
  // On an error the body argument isn't set.
  if (!result.IsOk() && !result.IsWarning())
    return PKxPrimitive::Fail(m_context, result, m_failure);
  Given<GYxMatchedBody>(kBody)->SetBody(m_body);
  if (result.IsWarning()) {
    m_feature->SetSick();
    // A warning that came with curves has been reported already; only one without any diagnosis is
    // reported here, so that none shows twice.
    if (m_feature->GetFragment()->FindDiagnoses(m_feature).empty())
      Report(result, {});
  }
  return result;
}

std::optional<PKxURCompute::FlatBendCount> PKxURCompute::FlatBendCount::Of(TJxCOEDGE const& coedge)
{
  FlatBendCount count;
  // The call fills all three fields; without a mark they are dropped, so that a missing mark
  // differs from a count of 0.
  if (!tjx::get_bendextentplane_attrib_data(coedge, count.aligns, count.bends, count.value))
    return {};
  return count;
}

void PKxURCompute::FlatBendCount::RemoveFrom(TJxCOEDGE const& coedge)
{
  tjx::lose_entity(tjx::get_attrib(coedge, tjx::get_ATTRIB_TJX_BendExtentPlane_TYPE()));
}

void PKxURCompute::FlatBendCount::WriteTo(TJxCOEDGE const& coedge) const
{
  // Writes all three fields, so a caller that changes one must start from what Of returned.
  tjx::set_bendextentplane_attrib(coedge, aligns, bends, value);
}
