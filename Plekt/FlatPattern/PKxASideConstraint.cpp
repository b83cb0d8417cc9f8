// The A-side constraints as nodes of the graph; what they compute stands with the flat pattern.

#include "Plekt/FlatPattern/PKxASideConstraint.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxASideConstraint, GYxDirectedConstraint, 0, 0xF18, "{CADC79F0-5AA7-472E-BCF0-DF7307467754}")
OZE_CLASS(PKxASideSinkerConstraint, GYxDirectedConstraint, 0, 0xF18, "{E0C6D843-3556-4A31-8DF6-D9DDA8CE9879}")

namespace {
constexpr std::uint32_t kASideLabel = 0x602605E3;
constexpr std::uint32_t kASideTooltip = 0x602605E4;
}  // namespace

PKxASideConstraint::PKxASideConstraint(OzeRef<GYxFragment> const& fragment,
                                       OzeRef<GYxMatchedFace> const& aSideFace)
    : GYxDirectedConstraint(fragment), m_face(aSideFace)
{
}

BLxGUID const& PKxASideConstraint::GetBrowserGuid()
{
  return OzeMeta<PKxASideConstraint>::Get()->GetClassGuid();
}

void PKxASideConstraint::MakeDefaultBrowserLabel()
{
  SetBrowserLabel(BLx::LoadBLxMessage(kASideLabel));
}

std::wstring const& PKxASideConstraint::GetBrowserTooltip() const
{
  static std::wstring const tooltip = BLx::LoadBLxMessage(kASideTooltip);
  return tooltip;
}

bool PKxASideConstraint::IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet*) const
{
  return deleted.contains(m_face);
}

void PKxASideConstraint::PreDeleteNotify(GYxNodeSet const& deleted)
{
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  if (settings && deleted.contains(m_face))
    settings->RemoveASide(m_face);
}

void PKxASideConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_face);
}

bool PKxASideConstraint::TransferHealthToDependents() const
{
  return false;
}

void PKxASideConstraint::Fields(OzeFields& fields)
{
  fields(m_face);
}

void PKxASideSinkerConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment()))
    for (OzeRef<GYxMatchedFace> const& face : settings->Get_ASide_Faces())
      dependencies->insert(face);
}
