#include "host/gy/units/GYxExternalParams.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxScalar.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxExternalParamFolder, GYxAttribute, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000023}")

GYxExternalParamFolder::GYxExternalParamFolder(OzeRef<GYxObject> const& part, std::wstring const& source)
    : GYxAttribute(part), m_source(source)
{
}

std::vector<OzeRef<GYxScalar>> GYxExternalParamFolder::GetParams() const
{
  std::vector<OzeRef<GYxScalar>> params = m_params;
  std::erase_if(params, [](OzeRef<GYxScalar> const& param) { return !param; });
  return params;
}

void GYxExternalParamFolder::AddParam(OzeRef<GYxScalar> const& param)
{
  m_params.push_back(param);
  param->SetLinked(true);
  param->SetUserParameter(false);
}

void GYxExternalParamFolder::RemoveParam(OzeRef<GYxScalar> const& param)
{
  std::erase(m_params, param);
}

void GYxExternalParamFolder::Fields(OzeFields& fields)
{
  fields(m_source, m_params);
}

OzeRef<GYxExternalParamFolder> GYxExternalParamMgr::FindFolderContaining(OzeRef<GYxScalar> const& param)
{
  OzeRef<GYxFragment> const fragment = param->GetFragment();
  auto const part = fragment ? OzeCast<GYxObject>(fragment->GetContainer()) : nullptr;
  if (!part)
    return {};
  for (OzeRef<GYxAttribute> const& attribute : part->GetAttributes())
    if (auto const folder = OzeCast<GYxExternalParamFolder>(attribute);
        folder && std::ranges::count(folder->GetParams(), param) > 0)
      return folder;
  return {};
}
