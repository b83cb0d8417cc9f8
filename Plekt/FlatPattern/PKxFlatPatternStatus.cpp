/*
 * Passes the health of a flat pattern on to the user: one function sets it at the browser entry
 * and the part's status, the other turns a warning into a diagnosis on a sick node.
 */
#include "Plekt/FlatPattern/PKxFlatPatternStatus.h"

#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxFlatPatternPatient.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/PKxFlatPatternBrowserRep.h"
#include "host/gy/interfaces/IFxFlatPattern.h"

void PKxShowFlatPatternHealth(PKxFlatPatternPatient const& pattern, std::uint32_t health)
{
  // The entry and the status are independent: a pattern without an entry still gets its status
  // set.
  if (OzeRef<PKxFlatPatternBrowserRep> const entry = pattern.GetBrowserRep())
    entry->SetHealth(health);
  OzeRef<GYxPart> const flatPart = pattern.GetFlatPatternPart();
  auto* const status = Oze::InterfaceSet(flatPart)->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  if (!status)
    return;
  // Compared as whole values, not as bits, so anything but exactly one of the two flags shows as
  // healthy.
  if (health == GYxFlag::kComatose)
    status->SetFlatPatternComatose(flatPart);
  else if (health == GYxFlag::kSick)
    status->SetFlatPatternSick(flatPart);
  else
    status->SetFlatPatternHealthy(flatPart);
}

BLxResult PKxRefuseFlatPattern(OzeRef<GYxNode> const& node, BLxResult const& warning,
                               GYxComputeContext* context)
{
  OzeRef<BLxDiagnosis> record;
  if (warning == PKxCode::kSeveralSolidBodies)
    record = PKxDiagnose::Report<PKxDiagFlatPatternMultibody>(context, node, warning, node);
  else if (warning == PKxCode::kBodyHasOwnRule)
    record = PKxDiagnose::Report<PKxDiagFlatPatternRuleOverride>(context, node, warning, node);
  else if (warning == PKxCode::kASideLost)
    record = PKxDiagnose::Report<PKxDiagASideError>(context, node, warning, node);
  else
    record = PKxDiagnose::Report<PKxDiagFlatPatternNoSolidBody>(context, node, warning, node);
  // The caller gets the warning back, not success, and can return it directly from its compute.
  BLxHospital::AdmitPatient(node, record.Get());
  node->SetSick();
  return warning;
}
