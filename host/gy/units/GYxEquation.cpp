/*
 * Computes a parameter from an expression that names other parameters. Ensure creates, refreshes
 * or deletes the node to suit the expression; the named parameters are its inputs and the driven
 * one its output. The node stores only the driven parameter and reads the references from that
 * parameter's expression whenever it needs them.
 */
#include "host/gy/units/GYxEquation.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxEquation, GYxDirectedConstraint, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E02}")

namespace {

// Those that the real's expression names. On a body with rules of its own, "BendRadius" means that body's.
GYxReals ParametersInForce(OzeRef<GYxReal> const& real, GYxComputeContext* context)
{
  // A copy, so that the swaps below don't alter the expression's own references. Its order and
  // length must stay, because Evaluate matches names to parameters by position.
  GYxReals parameters = real->GetRoot()->GetReferences();
  auto* const sheetMetal =
      Oze::StaticInterfaceSet()->Find<IFxSheetMetalPartUtil>(BLxGuidForIFxSheetMetalPartUtil());
  OzeRef<GYxFragment> const ofBody =
      sheetMetal ? sheetMetal->CopyParameterToRuleState(real, context) : nullptr;
  if (!ofBody)
    return parameters;
  for (OzeRef<GYxReal>& parameter : parameters) {
    BLxGUID const variable = real->GetFragment()->FindDocumentVariableGUID(parameter);
    // A variable that the body's fragment lacks, or that isn't a GYxReal there, leaves the
    // document's parameter in place.
    if (auto const copy = OzeCast<GYxReal>(ofBody->FindDocumentVariable(variable)))
      parameter = copy;
  }
  return parameters;
}

}  // namespace

GYxEquation::GYxEquation(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& driven)
    : GYxDirectedConstraint(fragment), m_driven(driven)
{
}

OzeRef<GYxEquation> GYxEquation::Ensure(OzeRef<GYxReal> const& real)
{
  OzeRef<GYxFragment> const fragment = real->GetFragment();
  if (!fragment)
    return {};
  OzeRef<GYxEquation> const equation = fragment->ImmediatePredecessor<GYxEquation>(real);
  bool const needed = real->GetRoot() && !real->GetRoot()->GetReferences().empty();

  if (equation && needed) {
    // The new expression may name other parameters, so the node's inputs have to be taken up
    // again.
    fragment->DependencyChange(equation);
    equation->MarkBehind();
    return equation;
  }
  if (equation) {
    Oze::Delete(equation);
    // No equation is left to decide the parameter's health, so it is reset here.
    real->SetHealthy();
  }
  if (!needed)
    return {};
  fragment->UseHostIdForNextNode();
  return OzeNew<GYxEquation>(real, fragment, real);
}

void GYxEquation::GetDependencies(GYxDependencies* inputs) const
{
  if (!m_driven || !m_driven->GetRoot())
    return;
  for (OzeRef<GYxReal> const& reference : m_driven->GetRoot()->GetReferences())
    inputs->insert(reference);
}

void GYxEquation::GetDependents(GYxDependencies* outputs) const
{
  outputs->insert(m_driven);
}

BLxResult GYxEquation::Compute(GYxComputeContext* context)
{
  if (!m_driven || !m_driven->GetRoot())
    return {};
  PropagateHealthToSelf();

  double value = 0;
  BLxResult result =
      m_driven->GetRoot()->Evaluate(m_driven->GetName(), ParametersInForce(m_driven, context), value);
  // After a failure `value` is still 0 and must not reach the parameter.
  if (result.IsOk())
    m_driven->SetValue(value);
  else
    SetComatose();
  return result;
}

void GYxEquation::Fields(OzeFields& fields)
{
  fields(m_driven);
}
