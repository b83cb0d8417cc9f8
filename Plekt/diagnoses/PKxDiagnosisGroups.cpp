/*
 * Gives the records that sum up failures their names, texts, causes and stored fields. The two
 * about the flattened sheet keep no finished text: their GetDescription and GetResult both call
 * Warning, which builds it from a code and a browser name, so the two agree. The group for failed
 * inputs finds its causes through its node.
 */
#include "Plekt/diagnoses/PKxDiagnosisGroups.h"

#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisKind.h"
#include "Plekt/diagnoses/PKxFlatPatternPatient.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxDiagFeatureInputFailures, BLxDiagnoses, 0, 0xE88, "{D6A766DA-42DE-11D4-AA34-0060B0EFCC9D}")
OZE_CLASS(PKxFlatpatternComputeErrors, BLxDiagnoses, 0, 0xE88, "{2B9A6CD2-F0CF-4C54-918E-11DDA9F1096E}")
OZE_CLASS(PKxDiagFlatComputeFailures, BLxDiagnoses, 0, 0xE88, "{B21CB2AF-9320-11D4-AA52-0060B0EFCC9D}")
OZE_CLASS(PKxDiagBrowserCollectorModelingFailure, GYxDiagBrowserCollectorModelingFailure, 0, 0xE88,
          "{699C9053-93F3-11D4-AA53-0060B0EFCC9D}")

namespace {

// Names are fixed for these two records, whatever the text below them says.
constexpr std::uint32_t kBlankOverlapsName = 0x602606BE;
constexpr std::uint32_t kNotLaidFlatName = 0x602606A5;

}  // namespace

// Asks the node for its causes at each call and does not go by the children that
// ReportFailedInputs added. When the reference no longer leads to a node, the answer is false and
// nothing is added.
bool PKxDiagFeatureInputFailures::GetCauses(BLxHospital& hospital, Causes& causes) const
{
  OzeRef<GYxNode> const node = OzeCast<GYxNode>(m_node);
  return node && GYxDiagnosis::GetCauses(node, hospital, causes);
}

void PKxDiagFeatureInputFailures::Fields(OzeFields& fields)
{
  // Holds the place of a result ahead of the other fields. What is read into it is dropped, but
  // without it the node and the flag would be read from the wrong position.
  BLxResult alwaysEmpty;
  fields(alwaysEmpty);
  fields.Shared(m_node);
  fields(m_flag);
}

void PKxFlatpatternComputeErrors::Fields(OzeFields& fields)
{
  fields.Shared(m_shownAt);
}

// A newly made record still owes the user its message; RecordMessage uses up the flag.
PKxDiagFlatComputeFailures::PKxDiagFlatComputeFailures(OzeRefBase const& flatPattern, PKxCurveList edges)
    : m_flatPattern(flatPattern), m_curves(std::move(edges)), m_messageDue(true)
{
}

BLxStringResource PKxDiagFlatComputeFailures::GetName() const
{
  return kBlankOverlapsName;
}

std::wstring PKxDiagFlatComputeFailures::GetDescription() const
{
  return Warning().Text();
}

BLxResult PKxDiagFlatComputeFailures::GetResult()
{
  return Warning();
}

BLxResult PKxDiagFlatComputeFailures::RecordMessage()
{
  // The exchange clears the flag before the base is called, so only the first call posts. Later
  // calls return an empty result.
  return std::exchange(m_messageDue, false) ? BLxDiagnoses::RecordMessage() : BLxResult();
}

BLxResult PKxDiagFlatComputeFailures::Warning() const
{
  PKxFlatPatternPatient const* const flatPattern = PKxFlatPatternPatient::Of(m_flatPattern);
  // If the reference does not lead to a flat pattern, the name stays empty but the warning is
  // still given.
  std::wstring const name = flatPattern ? PKxBrowserNameOf(flatPattern->GetBrowserRep()) : L"";
  return BLxWarning(PKxCode::kBlankOverlapsItself, "diagnoses/PKxFlatPatternDiagnoses", {name});
}

void PKxDiagFlatComputeFailures::Fields(OzeFields& fields)
{
  fields.Shared(m_flatPattern);
  fields(m_curves);
}

PKxDiagBrowserCollectorModelingFailure::PKxDiagBrowserCollectorModelingFailure()
    : GYxDiagBrowserCollectorModelingFailure(nullptr, nullptr)
{
}

PKxDiagBrowserCollectorModelingFailure::PKxDiagBrowserCollectorModelingFailure(
    OzeRef<GYxBrowserCollector> const& collector, OzeRef<GYxFragment> const& fragment, BLxResult result)
    : GYxDiagBrowserCollectorModelingFailure(collector, fragment), m_result(std::move(result))
{
}

BLxStringResource PKxDiagBrowserCollectorModelingFailure::GetName() const
{
  return kNotLaidFlatName;
}

std::wstring PKxDiagBrowserCollectorModelingFailure::GetDescription() const
{
  return Warning().Text();
}

BLxResult PKxDiagBrowserCollectorModelingFailure::GetResult()
{
  return Warning();
}

BLxResult PKxDiagBrowserCollectorModelingFailure::Warning() const
{
  // A result of 0xA02606C0 is told as 0xA02606C1, that the feature overlaps; others become
  // 0xA02606A7.
  std::uint32_t const code =
      m_result == PKxCode::kFeatureOverlapsInBlank ? PKxCode::kOverlapsInBlank : PKxCode::kNotLaidFlat;
  return BLxWarning(code, "diagnoses/PKxDiagnoses", {PKxBrowserNameOf(GetCollector())});
}

void PKxDiagBrowserCollectorModelingFailure::Fields(OzeFields& fields)
{
  // Stored because Warning needs the result to choose between its two codes after a reload.
  fields(m_result);
}
