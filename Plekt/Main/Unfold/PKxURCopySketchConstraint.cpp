/*
 * Ties a copied sketch to its source across an unfold or refold. The source and the working
 * feature drive the constraint, which in turn drives the copy's placement and copied geometry.
 * Compute moves the copy by the motion tracked on the source's face and renews its geometry when
 * the source has changed. The tie can be cut, and then the copy either goes on alone or is let go.
 */
#include "Plekt/Main/Unfold/PKxURCopySketchConstraint.h"

#include "Plekt/Util/Unfold/PKxPreviewCopy.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/PKxURCopyAttributes.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeNotifier.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

OZE_CLASS(PKxURCopySketchConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{C4DEAA7B-86BF-4D94-8E4B-DBA312CF8F8A}")

namespace {

void Tell(OzeRef<GYxNode> const& node, std::uint32_t news)
{
  OzeNotifier::NotifyOf(GYxNodeEvent(node->GetFragment()->GetContainer(), node, node->GetMeta(), news));
}

}  // namespace

void PKxURCopySketchConstraint::Fields(OzeFields& f)
{
  f(m_feature, m_source, m_copy, m_geometries);
}

// ---- Making and parting

bool PKxURCopySketchConstraint::CreateCopiedSketch(OzeRef<GYxPlanarSketch> const& source, GYxNodeSet& created)
{
  // One constraint serves one copy: with a source already set, nothing is made.
  if (m_source || !source || !m_feature)
    return false;
  m_source = source;
  // The copy starts exactly where the source lies. Place later takes this equality as the sign
  // that the copy hasn't been moved yet.
  auto const placement = OzeNew<GYxTransform>(this, GetFragment(), source->GetTransform()->GetTransform());
  m_copy = OzeNew<GYxPlanarSketch>(this, GetFragment(), placement);
  created.insert(GYxNodeSet{placement, m_copy});
  // Stores the source's checksum of this moment, so that Compute doesn't copy the geometry again
  // until the source changes.
  OzeNew<PKxURCopySketchAttribute>(this, m_copy, source)->stamp = source->GetCheckSumValue();

  m_copy->SetBrowserLabel(source->GetBrowserLabel() + L":" +
                          BLx::LoadBLxMessage(PKxCode::kCopiedSketchSuffix));
  m_copy->SetVisible();
  m_feature->AddChild(m_copy);
  // Needs m_source and m_copy set, as it reads both.
  Synchronize(created);
  MarkEdited();
  Tell(m_copy, GYxNodeEvent::kCreated);
  return true;
}

bool PKxURCopySketchConstraint::RemoveCopiedSketch(bool keepCopy)
{
  // The marks go first, since CopiedGeometries finds the geometry through m_copy and by those very
  // marks.
  for (OzeRef<GYxGeometry2> const& geometry : CopiedGeometries())
    geometry->UnsetCopiedURGeometry();
  m_geometries.clear();
  m_source = nullptr;
  if (m_copy)
    m_copy->UnsetCopiedURSketch();
  if (!keepCopy)
    m_copy = nullptr;
  // A copy that stays gets an attribute without a source.
  if (m_copy)
    OzeNew<PKxURCopySketchAttribute>(this, m_copy, nullptr);

  // Nothing hangs on it any more, so the graph has no reason to compute it.
  SetSinkerFlag(false);
  // Comes after the links are cleared, so that the dependencies asked for now are the new ones.
  GetFragment()->DependencyChange(this);
  return true;
}

void PKxURCopySketchConstraint::PreDeleteNotify(GYxNodeSet const& deleted)
{
  // If only the source is deleted, the copy stays as a sketch of its own, unless this constraint
  // can be purged with the rest. If the constraint is deleted too, it lets go of the copy.
  if (m_source && (deleted.contains(m_source) || deleted.contains(this)))
    RemoveCopiedSketch(!deleted.contains(this) && !IsPurgeable(deleted));
}

// ---- Links and health

std::vector<OzeRef<GYxGeometry2>> PKxURCopySketchConstraint::CopiedGeometries() const
{
  auto geometries = m_copy ? m_copy->GetGeometries() : std::vector<OzeRef<GYxGeometry2>>();
  // What was drawn on the copy itself isn't marked as copied, and so is left out of the tie.
  std::erase_if(geometries, [](auto const& geometry) { return !geometry->IsCopiedURGeometry(); });
  return geometries;
}

void PKxURCopySketchConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  if (m_feature)
    dependencies->insert(m_feature->GetFeature());
  dependencies->insert(m_source);
}

void PKxURCopySketchConstraint::GetDependents(GYxDependencies* dependents) const
{
  if (!m_source || !m_copy)
    return;
  for (OzeRef<GYxGeometry2> const& geometry : CopiedGeometries())
    dependents->insert(geometry);
  // The constraint drives the copy's transform, not the sketch node. Once parted, it drives
  // nothing.
  dependents->insert(m_copy->GetTransform());
}

void PKxURCopySketchConstraint::PropagateHealthToSelf()
{
  GYxDirectedConstraint::PropagateHealthToSelf();
  // Sets the flag or takes it back, so geometry recovers along with its constraint.
  for (OzeRef<GYxGeometry2> const& geometry : CopiedGeometries())
    geometry->SetGeomFlags(GYxGeometry2::kOwnerComatose, IsComatose());
}

void PKxURCopySketchConstraint::PropagateHealthAndSuppressionToDependents()
{
  GYxDependencies inputs;
  GetDependencies(&inputs);
  auto const isSuppressed = [](OzeRef<GYxNode> const& input) {
    return input->IsComatose() && !input->IsUnsuppressed();
  };
  // An input that is comatose because it is suppressed makes this constraint suppressed too, not
  // merely ill. This has to be settled before the base passes the state on to the dependents.
  if (IsComatose() && std::ranges::any_of(inputs, isSuppressed)) {
    SetIndirectlySuppressed();
    Tell(this, GYxNodeEvent::kRecomputed);
  }
  GYxDirectedConstraint::PropagateHealthAndSuppressionToDependents();
}

// ---- Computing

BLxResult PKxURCopySketchConstraint::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  // A missing source or feature isn't an error here: the constraint goes comatose and returns OK.
  if (IsComatose() || !m_feature || !m_source) {
    SetComatose();
    return {};
  }
  if (!m_copy || !m_copy->GetTransform())
    return PKxCode::kNotFound;
  auto const aligner = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(m_source));
  if (!aligner) {
    SetComatose();
    return {};
  }

  // It also computes while the feature is rolled back, and again when that has computed.
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  if (part && m_feature->GetFeature() &&
      part->GetLastComputedFeature() == m_feature->GetFeature()->GetNodeId())
    Place(aligner->KernelFaceInput());

  auto const mark = m_copy->FindAttribute<PKxURCopySketchAttribute>();
  std::uint32_t const stamp = m_source->GetCheckSumValue();
  // The exchange stores the new checksum and yields the old. With 5 stored and 7 read, 5 differs
  // from 7 and the geometry is renewed; next time 7 equals 7 and nothing happens. Without the
  // attribute it is renewed at each compute.
  if (GYxNodeSet created; !mark || std::exchange(mark->stamp, stamp) != stamp) {
    Synchronize(created);
    // On the web of a roll the motion depends on what is drawn.
    if (tjx::has_contour_roll_data(aligner->KernelFaceInput()))
      m_feature->GetFeature()->MarkBehind();
  }
  return {};
}

// Without tracking, the feature has not computed since the copy was placed.
void PKxURCopySketchConstraint::Place(TJxFACE const& face)
{
  if (tjx::get_tracked_nettransforms(face).empty())
    return;
  KyGeMatrix3d const drawn = m_source->GetTransform()->GetTransform();
  // Must be read before the transform is set. If the motion leaves the copy where the source is,
  // the next placement counts as the first again.
  bool const isFirstPlacement = m_copy->GetTransform()->GetTransform().isEqualTo(drawn);
  // Starts from the source, not from where the copy is now, so repeats don't add up: a source at
  // 10 moved by 5 gives 15 each time, not 20.
  m_copy->GetTransform()->SetTransform(PKxPreviewCopy::TrackedMotionOf(face) * drawn);
  // After a first placement the tracking is kept, so the same motion can be read once more.
  if (!isFirstPlacement)
    tjx::remove_position_tracking(face, PKxPreviewCopy::kSketchTracking);
}

void PKxURCopySketchConstraint::Synchronize(GYxNodeSet& created)
{
  // The map works on m_geometries, so what is matched in one run is there for the next. The
  // profile is updated after the geometry because it goes by this map.
  SketchGeomMap map(&m_geometries);
  SynchronizeSketchGeometry(m_source, m_copy, map, created);
  GYxDerivedPartUtil::UpdateProfile(map, m_source, m_copy);
  // Copied geometry counts among the dependents, so the graph must hear when it may have changed.
  GetFragment()->DependencyChange(this);
  m_copy->MarkEdited();
}
