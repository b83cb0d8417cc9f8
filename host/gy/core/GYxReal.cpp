#include "host/gy/core/GYxReal.h"

#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/units/GYxEquation.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(GYxVariable, GYxState, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000030}")
OZE_CLASS(GYxScalar, GYxVariable, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000031}")
OZE_CLASS(GYxReal, GYxScalar, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000032}")

void GYxVariable::Fields(OzeFields& fields)
{
  fields(m_exported);
}

GYxScalar::GYxScalar(OzeRef<GYxFragment> const& fragment, std::wstring const& name)
    : GYxVariable(fragment), m_name(name)
{
  if (fragment)
    fragment->EnterName(*this);
}

GYxScalar::~GYxScalar()
{
  if (OzeRef<GYxFragment> const fragment = GetFragment())
    fragment->LeaveName(*this);
}

void GYxScalar::SetName(std::wstring const& name)
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  if (fragment)
    fragment->LeaveName(*this);
  m_name = name;
  if (fragment)
    fragment->EnterName(*this);
}

std::wstring const& GYxScalar::GetBrowserTooltip() const
{
  return GetBrowserLabel().empty() ? m_name : GetBrowserLabel();
}

bool GYxScalar::IsDocumentParameter() const
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  return fragment && !fragment->FindDocumentVariableGUID(OzeRefTo(this)).IsNil();
}

void GYxScalar::Fields(OzeFields& fields)
{
  fields(m_name, m_linked, m_broken, m_user, m_internal, m_key);
}

BLxResult GYxScalar::PostClone(GYxScalar& clone, OzeCloneCommander&) const
{
  if (OzeRef<GYxFragment> const fragment = clone.GetFragment())
    fragment->EnterUnderFreeName(clone);
  return {};
}

GYxReal::GYxReal(OzeRef<GYxFragment> const& fragment, double value) : GYxScalar(fragment), m_value(value) {}

GYxReal::GYxReal(OzeRef<GYxFragment> const& fragment, std::wstring const& name, double value)
    : GYxScalar(fragment, name), m_value(value)
{
}

GYxReal::GYxReal(OzeRef<GYxFragment> const& fragment, std::wstring const& name, double value,
                 GYxUnitComplex const& unit)
    : GYxScalar(fragment, name), m_value(value), m_unit(unit)
{
}

void GYxReal::SetValue(double value)
{
  Change(m_value, value);
}

GYxExprTree const* GYxReal::GetRoot() const
{
  return m_expression.Root();
}

void GYxReal::SetExpression(GYxExpression expression)
{
  m_expression = std::move(expression);
}

void GYxReal::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxScalar::PassValue(target, direction);
  if (OzeRef<GYxReal> const real = OzeCast<GYxReal>(target))
    real->SetValue(m_value);
}

void GYxReal::CacheValue()
{
  m_cached.Push(m_value);
}

void GYxReal::RestoreValue()
{
  m_cached.PopInto(m_value);
}

void GYxReal::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxScalar::Dump_Attributes(attributes);
  attributes.Add(L"Name", GetName());
  attributes.Add(L"Value", BLx::FormatString16(L"%.12g", m_value));
  if (GetRoot())
    attributes.Add(L"Expression", GetRoot()->GetText());
}

void GYxReal::Fields(OzeFields& fields)
{
  fields(m_value, m_unit, m_expression);
}

// Cloned without its equation, it gets one of its own.
BLxResult GYxReal::PostClone(GYxReal& clone, OzeCloneCommander& commander) const
{
  if (!GetRoot() || !GetFragment())
    return {};
  OzeRef<GYxEquation> const equation = GetFragment()->ImmediatePredecessor<GYxEquation>(OzeRefTo(this));
  OzeRef<GYxEquation> clonedEquation;
  commander.CloneOf(equation, clonedEquation);
  if (!clonedEquation)
    GYxEquation::Ensure(&clone);
  return {};
}
