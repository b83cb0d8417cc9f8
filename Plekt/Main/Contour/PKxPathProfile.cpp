/*
 * Holds the inputs and outputs that sheet profiles share, and the checks around their compute. The
 * constructor wires up the nodes but leaves the body set empty, so SetBodySet or TakeBodySetFrom
 * has to supply it before StartCompute can succeed. A derived Compute calls StartCompute first,
 * uses the inputs only if that returns true, and reports a later failure through Refuse.
 */
#include "Plekt/Main/Contour/PKxPathProfile.h"

#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/diagnoses/PKxContourCodes.h"
#include "host/gy/sketches/GYxLoopIdAttribute.h"
#include "host/gy/sketches/GYxSketchTagAttribute.h"

PKxPathProfile::PKxPathProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPath> const& path,
                               OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& bendRadius,
                               OzeRef<PKxOffsetDirectionType> const& offsetType, OzeRef<GYxWire> const& wire,
                               std::int32_t birthday)
    : GYxDirectedConstraint(fragment),
      m_thickness(thickness),
      m_bendRadius(bendRadius),
      m_offsetType(offsetType),
      m_path(path),
      m_wire(wire)
{
  SetBirthday(birthday);
  // A wire that already carries a loop id keeps it; otherwise it gets one with id 0.
  if (wire && !wire->FindAttribute<GYxLoopIdAttribute>())
    OzeNew<GYxLoopIdAttribute>(GetSegment(), wire, 0);
  // Without a path or a planar sketch the normal stays empty, and StartCompute then turns the
  // profile comatose.
  if (OzeRef<GYxPlanarSketch> const sketch = path ? path->GetPlanarSketch() : nullptr)
    m_sketchNormal = sketch->GetNormal();
  // The side starts out as the sketch normal, or as a default vector if there is none, until a
  // compute sets it.
  m_side = OzeNew<GYxVector3>(GetSegment(), fragment,
                              m_sketchNormal ? m_sketchNormal->GetVector() : KyGeVector3d());
}

OzeRef<WDiSketchTagTable> PKxPathProfile::GetSketchTagTable() const
{
  auto const attribute = FindAttribute<GYxSketchTagAttribute>();
  return attribute ? attribute->GetSketchTagTable() : nullptr;
}

void PKxPathProfile::TakeBodySetFrom(BLxGUID const& templateGuid, std::size_t argument)
{
  GYxNodeSet readers;
  if (m_wire && m_wire->GetFragment())
    m_wire->GetFragment()->GetImmediateDependents(m_wire, readers);
  for (OzeRef<GYxNode> const& reader : readers) {
    auto const feature = OzeCast<GYxFeature>(reader);
    if (!feature || feature->GetTemplateGUID() != templateGuid)
      continue;
    // The first feature with this template ends the search even if it has no body set; m_bodySet
    // then keeps its value.
    if (auto const bodies = feature->GetState<GYxBodyStateSet>(argument))
      SetBodySet(bodies);
    return;
  }
}

void PKxPathProfile::GetDependencies(GYxDependencies* dependencies) const
{
  GYxDirectedConstraint::GetDependencies(dependencies);
  dependencies->insert({m_thickness, m_offsetType, m_path, m_sketchNormal, m_bendRadius});
}

void PKxPathProfile::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert({m_wire, m_side});
}

GYxNodeSet PKxPathProfile::GetDeleteNominees() const
{
  // Nominates the path's wire along with the base's nominees when the profile is deleted.
  GYxNodeSet nominees = GYxDirectedConstraint::GetDeleteNominees();
  if (m_path)
    nominees.insert(m_path->GetWire());
  return nominees;
}

OzeRef<GYxLoop> PKxPathProfile::TheLoop() const
{
  return m_path && m_path->GetLoops().size() == 1 ? m_path->GetLoops().front() : nullptr;
}

bool PKxPathProfile::StartCompute(GYxComputeContext* context)
{
  // Health is reset first, so that a failure of the previous compute does not outlast its cause;
  // the inputs' health is taken over after that.
  SetHealthy();
  PropagateHealthToSelf();
  // A missing input makes the profile comatose without a record, since Refuse needs the path and
  // its loop to show them. A loop that is there but invalid does get one.
  if (!m_wire || !m_bodySet || !TheLoop() || !m_thickness || !m_offsetType || !m_sketchNormal || !m_side)
    SetComatose();
  else if (!TheLoop()->IsValid())
    (void)Refuse(BLxError(PKxCode::kPathBroken), context);
  return !IsComatose();
}

BLxResult PKxPathProfile::Refuse(BLxResult const& reason, GYxComputeContext* context)
{
  SetComatose();
  if (auto const record = PKxDiagnose::NewIfWanted<PKxDiagFeatureInputFailures>(context, nullptr, true)) {
    // The record needs an error or a warning to show, so any other reason is shown as kPathBroken.
    // The caller still gets the original reason back.
    BLxResult const told = reason.IsError() || reason.IsWarning() ? reason : BLxError(PKxCode::kPathBroken);
    record->AddChild(PKxDiagnose::New<PKxDiagPathInvalid>(m_path->GetPlanarSketch(), told,
                                                          TheLoop()->MakeKyGeCurve3ds(), PKxCurveList(),
                                                          std::vector<KyGePoint3d>(), false)
                         .Get());
    PKxDiagnose::Report(record, this);
  }
  return reason;
}
