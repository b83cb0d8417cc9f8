// The values that are no parameters: flags, options, points, GUIDs.

#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxGUID.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(GYxBool, GYxVariable, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000040}")
OZE_CLASS(GYxEnum, GYxVariable, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000041}")
OZE_CLASS(GYxOperationEnum, GYxEnum, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000042}")
OZE_CLASS(GYxTerminationEnum, GYxEnum, 0, 0xF18, "{3E1B7C52-8A64-4F0D-9B13-C07500000005}")
OZE_CLASS(GYxPoint3, GYxState, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000043}")
OZE_CLASS(GYxGUID, GYxState, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000044}")

GYxBool::GYxBool(OzeRef<GYxFragment> const& fragment, bool value) : GYxVariable(fragment), m_value(value) {}

void GYxBool::SetValue(bool value)
{
  Change(m_value, value);
}

void GYxBool::EditValue(bool value)
{
  SetValue(value);
  MarkEdited();
}

void GYxBool::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxVariable::PassValue(target, direction);
  if (OzeRef<GYxBool> const flag = OzeCast<GYxBool>(target))
    flag->SetValue(m_value);
}

void GYxBool::CacheValue()
{
  m_cached.Push(m_value);
}

void GYxBool::RestoreValue()
{
  m_cached.PopInto(m_value);
}

void GYxBool::Fields(OzeFields& fields)
{
  fields(m_value);
}

GYxEnum::GYxEnum(OzeRef<GYxFragment> const& fragment, std::uint16_t defaultValue, std::uint16_t value)
    : GYxVariable(fragment), m_default(defaultValue), m_value(value)
{
}

void GYxEnum::SetValue(std::uint16_t value)
{
  Change(m_value, value);
}

void GYxEnum::EditValue(std::uint16_t value)
{
  SetValue(value);
  MarkEdited();
}

void GYxEnum::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxVariable::PassValue(target, direction);
  if (OzeRef<GYxEnum> const option = OzeCast<GYxEnum>(target))
    option->SetValue(m_value);
}

void GYxEnum::CacheValue()
{
  m_cached.Push(m_value);
}

void GYxEnum::RestoreValue()
{
  m_cached.PopInto(m_value);
}

GYxEnum::ValueDescription const* GYxEnum::GetValueDescription() const
{
  return nullptr;
}

OzeRef<GYxObject> GYxEnum::Clone() const
{
  return OzeCast<GYxObject>(GetMeta()->Construct(GetSegment()));
}

void GYxEnum::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxVariable::Dump_Attributes(attributes);
  attributes.Add(L"Value", std::to_wstring(m_value));
}

void GYxEnum::Fields(OzeFields& fields)
{
  fields(m_default, m_value);
}

GYxPoint3::GYxPoint3(OzeRef<GYxFragment> const& fragment, KyGePoint3d const& point)
    : GYxState(fragment), m_point(point)
{
}

void GYxPoint3::SetPoint(KyGePoint3d const& point)
{
  Change(m_point.x, point.x);
  Change(m_point.y, point.y);
  Change(m_point.z, point.z);
}

void GYxPoint3::PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const
{
  CopyValue(target, KyGeMatrix3d::kIdentity);
}

void GYxPoint3::CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const
{
  GYxState::PassValue(target, kForward);
  if (OzeRef<GYxPoint3> const point = OzeCast<GYxPoint3>(target))
    point->SetPoint(motion * m_point);
}

void GYxPoint3::CacheValue()
{
  m_cached.Push(m_point);
}

void GYxPoint3::RestoreValue()
{
  m_cached.PopInto(m_point);
}

void GYxPoint3::Fields(OzeFields& fields)
{
  fields(m_point);
}

GYxGUID::GYxGUID(OzeRef<GYxFragment> const& fragment, BLxGUID const& value)
    : GYxState(fragment), m_value(value)
{
}

void GYxGUID::SetValue(BLxGUID const& value)
{
  Change(m_value, value);
}

void GYxGUID::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (OzeRef<GYxGUID> const guid = OzeCast<GYxGUID>(target))
    guid->SetValue(m_value);
}

void GYxGUID::Fields(OzeFields& fields)
{
  fields(m_value);
}
