/*
 * Turns the blank of a flat pattern so that a chosen line lies along x or y, and carries the
 * feature's other results with it. A derived class says in WantedAlignment what it wants, TurnFor
 * makes a rotation of that, and MoveResults applies the difference from the turn already made.
 * Compute and Check share TurnFor, so both refuse the same lines. The state that links one compute
 * to the next is m_currentTransform, which must match how the bodies lie now.
 */
#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignerBase.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Sketches/PKxSketchPlaces.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

BLxResult CannotAlign()
{
  return BLxWarning(PKxCode::kCannotAlign, "FlatPattern/FlatPatternAligner");
}

bool IsBroadFace(TJxFACE const& face)
{
  return tjx::is_PlanarFace(face) && tjx::plane_normal(face).isParallelTo(KyGeVector3d::kZAxis);
}

}  // namespace

BLxResult PKxFlatPatternAlignerBase::Check() const
{
  return TurnFor(WantedAlignment()) ? BLxResult() : CannotAlign();
}

BLxResult PKxFlatPatternAlignerBase::Compute(GYxComputeContext* context)
{
  // Must come before IsComatose is asked below, so that the answer reflects the inputs as they are
  // now.
  PropagateHealthToSelf();
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  OzeRef<GYxBody> const blank = part ? part->GetStoredSolidBody() : nullptr;
  std::optional<KyGeMatrix3d> const turn = blank && !IsComatose() ? TurnFor(WantedAlignment()) : std::nullopt;
  if (!turn) {
    // Sick means that the feature is there but the line or the blank is not; without a usable
    // feature the aligner is comatose. m_currentTransform stays, since no body has moved.
    SetHealth(m_feature && !m_feature->IsComatose() ? GYxFlag::kSick : GYxFlag::kComatose);
    return CannotAlign();
  }

  // Undoes the last turn and makes the new one in a single step. If the blank was turned by 30
  // degrees and now needs 90 about the same pivot, it moves by 60.
  MoveResults(*turn * m_currentTransform.inverse(), blank->GetModelerBody());
  // Stored only after the move; MoveResults needs the step from the old turn to the new one.
  m_currentTransform = *turn;
  if (context)
    context->bodiesMoved = true;
  return {};
}

void PKxFlatPatternAlignerBase::AddComputeContextAttribute(GYxComputeContext* context)
{
  // One attribute serves the whole context, so a second aligner adds no other.
  if (!context->GetAttribute<GYxComputeStateRollbackAttribute>())
    context->Emplace<GYxComputeStateRollbackAttribute>();
}

// The turn counts from the blank as the feature made it. Only what is seen of the line from above has a say.
std::optional<KyGeMatrix3d> PKxFlatPatternAlignerBase::TurnFor(Alignment const& alignment) const
{
  if (!alignment.line)
    return std::nullopt;
  // The line is measured on the blank as it lies now, so the last turn is taken out of it first.
  KyGeMatrix3d const back = m_currentTransform.inverse();
  KyGeVector3d const direction = back * alignment.line->direction;
  // A line that stands upright, or one between two vertices at the same place, has no direction in
  // the plane, and atan2 would give a meaningless angle.
  if (std::hypot(direction.x, direction.y) < tjx::get_resabs() || !std::isfinite(alignment.furtherAngle))
    return std::nullopt;

  using std::numbers::pi;
  // Radians. A line that ran at 30 degrees and is to be vertical without flip wants -90, so the
  // rotation below is -120; with flip it wants +90 and turns by 60.
  double const wanted =
      (alignment.horizontal ? 0 : -pi / 2) + (alignment.flip ? pi : 0) + alignment.furtherAngle;
  // The middle is taken back as well, because the rotation applies to the unturned blank. The
  // origin is a fixed point and needs no such step.
  KyGePoint3d const pivot = alignment.aboutOrigin ? KyGePoint3d::kOrigin : back * alignment.line->middle;
  return KyGeMatrix3d::rotation(wanted - std::atan2(direction.y, direction.x), KyGeVector3d::kZAxis, pivot);
}

// The blank may also stand in one of the feature's body sets, and must move only once.
void PKxFlatPatternAlignerBase::MoveResults(KyGeMatrix3d const& motion, TJxBODY const& blank) const
{
  GYxNodeSet results;
  GetFragment()->GetImmediateDependents(m_feature, results);

  // The blank goes in first, so the search below also finds it when a body set holds it again.
  std::vector<TJxBODY> bodies{blank};
  for (OzeRef<GYxNode> const& result : results) {
    // Placements are moved here and are not bodies; the cast below then gives nothing for a node
    // that is no body set.
    if (auto const placements = OzeCast<PKxTransformedFeatureListState>(result))
      placements->TransformAll(motion);
    auto const set = OzeCast<GYxBodyStateSet>(result);
    for (OzeRef<GYxBody> const& body : set ? set->GetBodies() : std::vector<OzeRef<GYxBody>>()) {
      if (body && std::ranges::find(bodies, body->GetModelerBody()) == bodies.end())
        bodies.push_back(body->GetModelerBody());
    }
  }
  for (TJxBODY const& body : bodies) {
    if (body)
      tjx::transform_body(body, motion);
  }
  MoveTransposedSketches(m_feature, motion);
}

TJxEDGE PKxFlatPatternAlignerBase::FindEdge(OzeRef<GYxMatchedEdge> const& edge) const
{
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  if (!part || !edge)
    return {};
  for (OzeRef<GYxBody> const& body : part->GetBodies()) {
    std::vector<TJxEDGE> found;
    // A match that yields no edges counts as a miss, and the search goes on with the next body.
    if (edge->GetEdgeForPreview(body->GetModelerBody(), found) && !found.empty())
      return found.front();
  }
  return {};
}

TJxVERTEX PKxFlatPatternAlignerBase::FindVertex(OzeRef<GYxMatchedVertex> const& vertex)
{
  std::vector<TJxVERTEX> found;
  return vertex && vertex->GetVertex(found) ? found.front() : TJxVERTEX();
}

std::optional<PKxFlatPatternAlignerBase::Line> PKxFlatPatternAlignerBase::LineAlong(TJxEDGE const& edge)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  auto const broadFace = std::ranges::find_if(faces, IsBroadFace);
  // An edge between side faces, such as one across the thickness, gives no line. An edge without
  // any faces is let through and runs as its own coedge does.
  if (!edge || (!faces.empty() && broadFace == faces.end()))
    return std::nullopt;
  TJxCOEDGE const coedge = faces.empty() ? tjx::get_coedge(edge) : tjx::find_coedge(edge, *broadFace);
  return Line{tjx::edge_mid_position(edge), tjx::coedge_start_direction(coedge)};
}

std::optional<PKxFlatPatternAlignerBase::Line> PKxFlatPatternAlignerBase::LineThrough(TJxVERTEX const& start,
                                                                                      TJxVERTEX const& end)
{
  if (!start || !end)
    return std::nullopt;
  // Not brought to unit length: TurnFor uses the angle, and a length near zero tells it that the
  // vertices coincide. From (0,0) to (4,2) the middle is (2,1).
  KyGeVector3d const way = tjx::get_position(end) - tjx::get_position(start);
  return Line{tjx::get_position(start) + way / 2, way};
}
