#include "Plekt/diagnoses/PKxResultArgsHolder.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/units/GYxExprTree.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeClass.h"
#include "host/qh/JZxStyle.h"

OZE_CLASS(PKxResultArgsHolder, OzeVMeta, 0, 0xE88, "{28FF51C1-CF38-4DF0-859B-0B960ECB825D}")

namespace {

using Tag = PKxResultArg::Tag;

constexpr std::size_t kMostArguments = 5;

std::wstring PlainNumber(double value)
{
  return BLx::FormatString16(L"%lf", value);
}

std::wstring InUnit(double value, GYxUnit const& unit, GYxUnitContext const& context)
{
  std::wstring text;
  return unit.ReconstructString(context, text, value) ? text : PlainNumber(value);
}

// The thickness of the owner's sheet, when the user typed it as one number.
GYxExprNumeric const* TypedThickness(OzeRefBase const& owner)
{
  OzeRef<PKxUserSettingsAttribute> settings = OzeCast<PKxUserSettingsAttribute>(owner);
  if (!settings)
    settings = PKxUtil::GetMetalBendSettings(OzeCast<GYxNode>(owner));
  OzeRef<GYxReal> const thickness = settings ? settings->GetThicknessRef() : nullptr;
  return thickness ? dynamic_cast<GYxExprNumeric const*>(thickness->GetRoot()) : nullptr;
}

std::wstring LikeThickness(double value, OzeRefBase const& owner, GYxUnitContext context)
{
  GYxExprNumeric const* const thickness = TypedThickness(owner);
  if (!thickness || !thickness->GetUnit())
    return PlainNumber(value);
  context.DisplaySettings().word = thickness->GetDisplayWord();
  context.DisplaySettings().useWord = true;
  return InUnit(value, *thickness->GetUnit(), context);
}

std::wstring Format(PKxResultArg const& argument, OzeRefBase const& owner)
{
  if (argument.tag == Tag::kMessage)
    return BLx::LoadBLxMessage(argument.messageId);
  if (argument.tag == Tag::kStyle) {
    OzeRef<JZxStyle> const style = OzeCast<JZxStyle>(argument.style);
    return style ? style->GetStyleName() : L"";
  }

  OzeRef<GYxUnitManager> const units = GYxUnitManager::LookupUnitManager(owner);
  if (!units || argument.tag == Tag::kNumber)
    return PlainNumber(argument.value);
  if (argument.tag == Tag::kParameterValue)
    return LikeThickness(argument.value, owner, units);
  return InUnit(argument.value, argument.tag == Tag::kAngle ? units->AngleUnit() : units->LengthUnit(),
                units);
}

}  // namespace

void PKxResultArg::Fields(OzeFields& fields)
{
  fields(tag);
  if (tag < Tag::kNumber || tag > Tag::kStyle)
    throw OzeStreamError("an argument of a message is of no known kind");
  if (tag == Tag::kMessage)
    fields(messageId);
  else if (tag == Tag::kStyle)
    fields.Shared(style);
  else
    fields(value);
}

void PKxResultArgsHolder::AddNumberArg(double number)
{
  m_arguments.push_back({Tag::kNumber, number});
}

void PKxResultArgsHolder::AddMessageArg(std::uint32_t id)
{
  m_arguments.push_back({.tag = Tag::kMessage, .messageId = id});
}

void PKxResultArgsHolder::AddLengthArg(double length)
{
  m_arguments.push_back({Tag::kLength, length});
}

void PKxResultArgsHolder::AddAngleArg(double angle)
{
  m_arguments.push_back({Tag::kAngle, angle});
}

void PKxResultArgsHolder::AddParameterValueArg(double value)
{
  m_arguments.push_back({Tag::kParameterValue, value});
}

void PKxResultArgsHolder::AddStyleArg(OzeRefBase const& style)
{
  m_arguments.push_back({.tag = Tag::kStyle, .style = style});
}

std::wstring PKxResultArgsHolder::FormatMessage(OzeRefBase const& owner, std::uint32_t id) const
{
  if (m_arguments.size() > kMostArguments)
    return BLx::LoadBLxMessage(id);
  return BLx::LoadBLxMessage(id, FormatArguments(owner));
}

std::vector<std::wstring> PKxResultArgsHolder::FormatArguments(OzeRefBase const& owner) const
{
  std::vector<std::wstring> texts;
  for (PKxResultArg const& argument : m_arguments)
    texts.push_back(Format(argument, owner));
  return texts;
}

void PKxResultArgsHolder::Fields(OzeFields& fields)
{
  fields(m_arguments);
}
