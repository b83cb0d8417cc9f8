#pragma once

#include "host/gy/core/GYxNode.h"

// The entry of the flat pattern in the browser of the folded part. Its health only colours the entry.
class PKxFlatPatternBrowserRep : public GYxNode {
  OZE_PERSISTENT(PKxFlatPatternBrowserRep)

public:
  using GYxNode::GYxNode;

  // Tells the observers of the part that the entry is to be drawn again.
  void RefreshBrowser();
};
