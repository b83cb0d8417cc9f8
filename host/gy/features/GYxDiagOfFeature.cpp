#include "host/gy/features/GYxDiagOfFeature.h"

#include "host/blx/BLxStringResource.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"

OZE_CLASS(GYxDiagOfFeature, BLxDiagnoses, 1, 0, "{3E1B7C52-8A64-4F0D-9B13-C07500000001}")
OZE_CLASS(GYxDiagFeatureModelingFailure, GYxDiagOfFeature, 0, 0, "{3E1B7C52-8A64-4F0D-9B13-C07500000002}")
OZE_CLASS(GYxDiagFeatureInputFailureCollector, GYxDiagOfFeature, 0, 0,
          "{3E1B7C52-8A64-4F0D-9B13-C07500000003}")
OZE_CLASS(GYxDiagBooleanHadNoEffect, GYxDiagOfFeature, 0, 0, "{3E1B7C52-8A64-4F0D-9B13-C07500000004}")

GYxDiagOfFeature::GYxDiagOfFeature(WDxFeatureIdentifier const& feature, OzeRef<GYxFragment> const& fragment,
                                   BLxResult reason)
    : m_feature(GYxFeatureUtil::GetFeature(feature.FeatureTag(), fragment)), m_reason(std::move(reason))
{
}

void GYxDiagOfFeature::Leave(GYxComputeContext* context, OzeRef<GYxNode> const& node, BLxResult const& reason)
{
  if (GYxDiagnosis::OkToCreate(context))
    node->GetFragment()->AddDiagnosis(
        node,
        OzeNew<GYxDiagOfFeature>(Oze::TransientSegment(), WDxFeatureIdentifier(), node->GetFragment(), reason)
            .Get());
}

BLxStringResource GYxDiagOfFeature::GetName() const
{
  if (!TellsItsReason())
    return BLxDiagnoses::GetName();
  return m_reason == kBooleanHadNoEffect ? kNoEffectName : kFeatureNotBuiltName;
}

std::wstring GYxDiagOfFeature::GetDescription() const
{
  return TellsItsReason() ? m_reason.Text() : BLxDiagnoses::GetDescription();
}

BLxResult GYxDiagOfFeature::GetResult()
{
  return TellsItsReason() ? m_reason : BLxDiagnoses::GetResult();
}

void GYxDiagOfFeature::Fields(OzeFields& f)
{
  f(m_feature, m_reason);
  std::optional<BLxError> reason = m_reason.GetError();
  std::vector<std::wstring> arguments = reason ? reason->arguments : std::vector<std::wstring>();
  if (f.Version() >= 1)
    f.OnlyStored(arguments);
  if (f.Reading() && !arguments.empty())
    m_reason = BLxError(m_reason.GetStringId(), "gy/GYxDiagOfFeature", arguments);
}

GYxDiagBooleanHadNoEffect::GYxDiagBooleanHadNoEffect(WDxFeatureIdentifier const& feature,
                                                     OzeRef<GYxFragment> const& fragment)
    : GYxDiagOfFeature(feature, fragment, BLxWarning(kBooleanHadNoEffect, "gy/GYxDiagOfFeature"))
{
}
