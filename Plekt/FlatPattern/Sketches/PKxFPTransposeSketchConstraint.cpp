/*
 * Ties a source sketch to its copy on the blank and keeps the copy's place and content up to date.
 * Others only store a target placement and a flag for whether it holds; Compute moves the copy to
 * it, lets the content follow when the source has changed, and warns when there is no place. The
 * mark on the source leads back to this node and also holds the check sum of the last look.
 * Letting go runs through UnmarkSource and RemoveCopiedSketch, in that order, since both work from
 * m_source.
 */
#include "Plekt/FlatPattern/Sketches/PKxFPTransposeSketchConstraint.h"

#include "Plekt/FlatPattern/Sketches/PKxFacePosConstraint.h"
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxComputeCycle.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/gy/features/GYxDiagOfFeature.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeSegment.h"

OZE_CLASS(PKxFPTransposeSketchConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{1D294C0D-DC37-4B02-9D1E-5A60F1BE753F}")

namespace {

// The part that is told is that of `inPartOf`, which need not be the part that holds `node`: the
// folded part hears of a copy made in the flat one.
void TellPartOf(GYxNode const& inPartOf, OzeRef<GYxNode> const& node, std::uint32_t event)
{
  OzeNotifier::NotifyOf(GYxNodeEvent(GYxPart::Of(inPartOf), node, node->GetMeta(), event));
}

}  // namespace

PKxFPTransposeSketchConstraint::PKxFPTransposeSketchConstraint(OzeRef<GYxFragment> const& fragment,
                                                               OzeRef<GYxFeature> const& feature)
    : GYxDirectedConstraint(fragment), m_feature(feature)
{
}

PKxFPTransposeSketchConstraint::~PKxFPTransposeSketchConstraint()
{
  if (GetSegment()->IsClosing())
    return;
  // After PreDeleteNotify has let go, m_source is empty and this does nothing. The empty set means
  // that the source's position constraint is deleted too.
  UnmarkSource({});
  m_content.Release();
}

OzeRef<PKxFPTransposeSketchConstraint> PKxFPTransposeSketchConstraint::Of(GYxPlanarSketch const& source)
{
  auto const mark = source.FindAttribute<GYxFPTransSourceSketchAttribute>();
  return mark ? OzeCast<PKxFPTransposeSketchConstraint>(mark->GetConstraint()) : nullptr;
}

// ---- Making the copy, and letting it go

bool PKxFPTransposeSketchConstraint::CreateCopiedSketch(OzeRef<GYxPlanarSketch> const& source,
                                                        GYxNodeSet& made)
{
  if (m_source)
    return false;
  m_source = source;
  // The copy starts at the source's own placement in the folded part. It reaches the blank only
  // when Compute applies m_target.
  auto const placement = OzeNew<GYxTransform>(this, GetFragment(), source->GetTransform()->GetTransform());
  m_copy = OzeNew<GYxPlanarSketch>(this, GetFragment(), placement);
  made.insert({placement, m_copy});
  OzeNew<GYxFPTransCloneSketchAttribute>(this, m_copy);
  m_copy->SetVisible();
  m_copy->SetBrowserLabel(PKxTransposeSketchUtil::FreeLabel(
      GetFragment(), source->GetBrowserLabel() + L":" + BLx::LoadBLxMessage(PKxCode::kCopiedSketchSuffix)));
  if (OzeRef<GYxPart> const part = GYxPart::Of(*this))
    part->MakeBrowserVisible(m_copy);

  m_content.Follow(m_source, m_copy, made);
  // Has to come after the content is there: GetDependents now names the copy's transform and its
  // copied geometry, where before it named nothing.
  GetFragment()->DependencyChange(this);
  TellPartOf(*source, m_copy, GYxNodeEvent::kCreated);
  return true;
}

bool PKxFPTransposeSketchConstraint::RemoveCopiedSketch()
{
  // Only marks are taken off. The geometry, texts and pictures stay in the copy as ordinary
  // content.
  m_content.Release();
  if (m_copy)
    m_copy->UnsetFPTransCopiedSketch();
  if (m_source)
    m_source->UnsetFPTransSourceSketch();
  m_source = m_copy = nullptr;
  GetFragment()->DependencyChange(this);
  return true;
}

void PKxFPTransposeSketchConstraint::UnmarkSource(GYxNodeSet const& goingAnyway)
{
  // Emptied before anything is deleted, so a PreDeleteNotify that comes back here during the
  // delete finds no source and returns. A position constraint that is in `goingAnyway` is left to
  // the deletion already under way.
  OzeRef<GYxPlanarSketch> const source = std::exchange(m_source, nullptr);
  if (!source)
    return;
  source->UnsetFPTransSourceSketch();
  if (auto const position = PKxTransposeSketchUtil::FindFacePosConstraint(source);
      !goingAnyway.contains(position))
    Oze::Delete(position);
}

void PKxFPTransposeSketchConstraint::PreDeleteNotify(GYxNodeSet const& deleted)
{
  if (!m_source || !(deleted.contains(m_source) || deleted.contains(m_copy) || deleted.contains(this)))
    return;
  // This has to be first. RemoveCopiedSketch also empties m_source, and without it the source's
  // position constraint could no longer be found and would stay behind.
  UnmarkSource(deleted);
  RemoveCopiedSketch();
}

// ---- Its place in the graph

void PKxFPTransposeSketchConstraint::SetTransform(KyGeMatrix3d const& target)
{
  m_target = target;
  MarkBehind();
}

void PKxFPTransposeSketchConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  // The source is read in Compute but not named here. Its changes arrive through its position
  // constraint, the flat pattern's node and the feature.
  dependencies->insert(m_feature);
}

void PKxFPTransposeSketchConstraint::GetDependents(GYxDependencies* dependents) const
{
  if (!m_copy)
    return;
  // What the user has drawn on the copy is left out, so it does not hang on this node.
  for (OzeRef<GYxGeometry2> const& geometry : m_copy->GetGeometries())
    if (geometry->IsFPCopiedSketchGeometry())
      dependents->insert(geometry);
  dependents->insert(m_copy->GetTransform());
}

void PKxFPTransposeSketchConstraint::PropagateSuppressionToSelf()
{
  // Follows a source that is itself suppressed. A source that is merely rolled back makes
  // GetInputHealthStatus answer sick instead of comatose, and so does not count as suppression.
  if (IsDirectlySuppressed() || !m_source || !m_source->IsComatose() || m_source->IsUnsuppressed() ||
      GetInputHealthStatus() != GYxFlag::kComatose)
    return;
  SetIndirectlySuppressed();
  TellPartOf(*this, this, GYxNodeEvent::kRecomputed);
}

std::uint32_t PKxFPTransposeSketchConstraint::GetInputHealthStatus()
{
  if (m_source && PKxTransposeSketchUtil::IsRolledBack(m_source))
    return GYxFlag::kSick;
  return GYxNodeUtil::GetDependencyHealthFlags({m_feature, m_source});
}

void PKxFPTransposeSketchConstraint::PropagateHealthToSelf()
{
  GYxDirectedConstraint::PropagateHealthToSelf();
  if (!m_copy)
    return;
  constexpr std::uint32_t kFlag = GYxGeometry2::kOwnerComatose;
  for (OzeRef<GYxGeometry2> const& geometry : m_copy->GetGeometries())
    if (((geometry->GeomFlags() & kFlag) != 0) != IsComatose() && geometry->IsFPCopiedSketchGeometry())
      geometry->SetGeomFlags(kFlag, IsComatose());
}

// ---- Computing

BLxResult PKxFPTransposeSketchConstraint::Compute(GYxComputeContext* context)
{
  SetHealthy();
  if (m_feature)
    PropagateHealthToSelf();
  if (!m_feature || !m_source || (!GYxSketchUtil::SketchAligner(m_source) && !m_source->IsCopiedURSketch()))
    SetComatose();
  if (IsComatose())
    return {};
  if (!m_copy || !m_copy->GetTransform())
    return PKxCode::kNotFound;

  // Without a place the copy is not moved, but its content below still follows the source.
  if (m_placed)
    m_copy->GetTransform()->SetTransform(m_target);
  // Asking has a side effect: the new check sum is stored, so a second call in the same compute
  // could answer false and the change would be lost.
  if (GYxNodeSet made; SourceHasChanged()) {
    m_content.Follow(m_source, m_copy, made);
    GetFragment()->DependencyChange(this);
  } else if (m_placed && ((Flags() | m_copy->GetTransform()->Flags()) & GYxFlag::kHealth) == 0) {
    GYxComputeCycle::LeaveOutputs(*this);
  }
  return m_placed ? BLxResult() : WarnOfLostPlace(context);
}

// The check sum knows nothing of texts.
bool PKxFPTransposeSketchConstraint::SourceHasChanged() const
{
  auto const mark = m_source->FindAttribute<GYxFPTransSourceSketchAttribute>();
  if (!mark)
    return true;
  std::uint32_t const before = mark->GetCheckSumValue();
  mark->SetCheckSumValue(m_source->GetCheckSumValue());
  // A text on either side counts as a change each time. With a check sum of 17 before and after,
  // one text in the source still gives true; m_content.HasTexts() also catches the case where the
  // source's last text has just gone and its copy must follow.
  return mark->GetCheckSumValue() != before || !m_source->GetText().empty() || m_content.HasTexts();
}

BLxResult PKxFPTransposeSketchConstraint::WarnOfLostPlace(GYxComputeContext* context)
{
  SetSick();
  BLxResult warning =
      BLxWarning(PKxCode::kSketchNotOnBlank, PKxCode::kFlatPatternSource, {m_source->GetBrowserLabel()});
  if (GYxDiagnosis::OkToCreate(context))
    GetFragment()->AddDiagnosis(this, OzeNew<GYxDiagOfFeature>(Oze::TransientSegment(),
                                                               WDxFeatureIdentifier(), GetFragment(), warning)
                                          .Get());
  return warning;
}

void PKxFPTransposeSketchConstraint::Fields(OzeFields& fields)
{
  fields(m_feature, m_source, m_copy, m_content, m_target);
}

BLxResult PKxFPTransposeSketchConstraint::PostRestore(OzeMetaContext&)
{
  // WarnOfLostPlace leaves this node sick. If it is sick while the feature is not, the place was
  // lost, so the flag comes back as false; if the feature is sick as well, that explains the
  // health and the flag is true. A comatose node comes back without a place until the next
  // unfolding gives it one.
  m_placed = !IsComatose() && (!IsSick() || (m_feature && m_feature->IsSick()));
  return {};
}
