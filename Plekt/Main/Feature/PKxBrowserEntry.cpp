#include "Plekt/Main/Feature/PKxBrowserEntry.h"

#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "host/blx/BLxText.h"
#include "host/blxdiag/BLxDiagnosis.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/oze/OzeMetaType.h"

namespace PKxBrowserEntry {

void Label(GYxNode& entry, std::uint32_t textId)
{
  entry.SetBrowserLabel(BLx::LoadBLxMessage(textId) +
                        std::to_wstring(entry.GetFragment()->GetCounter(entry.GetMeta()->GetClassGuid())));
}

BLxResult SpeakFor(GYxNodes const& children, OzeRef<GYxNode> const& entry, GYxComputeContext* context)
{
  if (!entry->IsSick() && !entry->IsComatose())
    return {};
  OzeRef<GYxFragment> const fragment = entry->GetFragment();
  for (OzeRef<GYxNode> const& child : GYxDiagnosis::OkToCreate(context) ? children : GYxNodes()) {
    for (BLxDiagnosis* const record : fragment->FindDiagnoses(child)) {
      fragment->RemoveDiagnosis(record);
      fragment->AddDiagnosis(entry, record);
    }
  }
  return BLxError(entry->IsComatose() ? PKxCode::kSubFeatureFailed : PKxCode::kSubFeatureSick,
                  "Main/PKxBrowserEntry", {entry->GetBrowserLabel()});
}

}  // namespace PKxBrowserEntry
