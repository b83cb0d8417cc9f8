#include "Plekt/FlatPattern/PKxOppositeFace.h"

#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/oze/OzeClass.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxOppositeFace, GYxDirectedConstraint, 0, 0xF18, "{73CAC628-0B0C-4405-B69D-519FA8B23BAD}")

namespace {
constexpr char const* kSource = "FlatPattern/OppositeFace";
}

PKxOppositeFace::PKxOppositeFace(OzeRef<GYxFragment> const& fragment, OzeRef<GYxFace> const& input,
                                 OzeRef<GYxFace> const& output, OzeRef<GYxBool> const& flip)
    : GYxDirectedConstraint(fragment), m_inputFace(input), m_oppositeFace(output), m_flip(flip)
{
}

PKxOppositeFace::PKxOppositeFace(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

void PKxOppositeFace::Fields(OzeFields& fields)
{
  fields(m_inputFace, m_oppositeFace, m_flip);
}

bool PKxOppositeFace::Flipped() const
{
  return m_flip && m_flip->GetValue();
}

void PKxOppositeFace::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_inputFace);
  dependencies->insert(m_flip);
}

void PKxOppositeFace::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_oppositeFace);
}

GYxNodeSet PKxOppositeFace::GetDeleteNominees() const
{
  GYxNodeSet nominees{m_flip, m_oppositeFace};
  if (!ASideFace())
    nominees.insert(m_inputFace);
  return nominees;
}

OzeRef<GYxFace> PKxOppositeFace::ASideFace() const
{
  auto const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  return settings && m_inputFace ? settings->Get_ASide_Face(m_inputFace->GetModelerBody()) : nullptr;
}

TJxFACE PKxOppositeFace::KernelInputFace() const
{
  return PKxFirstFaceOf(m_inputFace, m_inputFace->GetModelerBody());
}

BLxResult PKxOppositeFace::Compute(GYxComputeContext* context)
{
  auto const giveUp = [this](BLxResult const& reason) {
    SetComatose();
    return reason;
  };
  PropagateHealthToSelf();
  if (IsComatose() || !m_inputFace || !m_oppositeFace)
    return giveUp(BLxResultCode{kConstraintComatose});
  if (!Flipped()) {
    m_inputFace->PassValue(m_oppositeFace, GYxState::kForward);
    return {};
  }

  if (OzeRef<GYxFace> const aSide = KernelInputFace() ? nullptr : ASideFace()) {
    m_inputFace = aSide;
    if (!KernelInputFace() && PKxASideConstraintOf(aSide))
      return giveUp(PKxReportLostASide(aSide, context, kSource));
  }
  auto const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  TJxFACE const face = KernelInputFace();
  if (!face || !settings)
    return giveUp(BLxResultCode{kConstraintComatose});

  TJxFACE const twin =
      PKxUtil::FindOpposingSheetMetalFace(face, settings->GetThickness(), 2 * tjx::get_resabs());
  if (!twin)
    return giveUp(BLxError(PKxCode::kNoOppositeFace, kSource));
  m_oppositeFace->SetFace(twin, WDxFeatureTag{WDxFeatureId(GetNodeId())});
  return {};
}
