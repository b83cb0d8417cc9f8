#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNode.h"
#include "host/oze/OzeRef.h"

class GYxFragment;

// Above means earlier in the history. A node without a place of its own takes that of its collector, else
// that of the first feature that depends on it; without any place it is neither above nor below anything.
struct GYxBrowserUtil {
  enum EInsertionLocationType { kAfter = 0, kAtEnd = 1 };

  static OzeRef<GYxNode> GetStopNode(OzeRef<GYxFragment> const& fragment);
  // Without the stop node.
  static GYxNodes GetTopLevelBrowserNodes(OzeRef<GYxFragment> const& fragment);
  // Counted from 1; 0 without a place.
  static std::uint32_t GetPlace(OzeRef<GYxNode> const& node);
  static bool IsAnyNode1AboveAnyNode2(OzeRef<GYxNode> const& first, OzeRef<GYxNode> const& second);
  // Active in the history.
  static bool IsAnyNodeAboveStopNode(OzeRef<GYxNode> const& node);
  static bool IsNodeJustAboveStopNode(OzeRef<GYxNode> const& node);
  // Puts the child right below the parent, in place of where it was, and notes whose it is.
  static void NestBrowserNode(OzeRef<GYxNode> const& parent, OzeRef<GYxNode> const& child);
  // Any node of the fragment has it.
  static bool DoesBrowserLabelExist(OzeRef<GYxFragment> const& fragment, std::wstring const& label);
};
