#include "host/gy/features/PKxFlatPatternBrowserRep.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"

OZE_CLASS(PKxFlatPatternBrowserRep, GYxNode, 0, 0, "{A2250924-C1FB-4A6D-B759-0ECC3F5B8724}")

void PKxFlatPatternBrowserRep::RefreshBrowser()
{
  if (OzeRef<GYxFragment> const fragment = GetFragment())
    OzeNotifier::NotifyOf(GYxNodeEvent(fragment->GetContainer(), this, GetMeta(), GYxNodeEvent::kRecomputed));
}
