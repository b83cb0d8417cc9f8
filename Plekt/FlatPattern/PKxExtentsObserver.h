#pragma once

#include "host/gy/core/GYxNode.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeEvent.h"

class GYxPart;
class TJxBODY;

// Keeps the size of the blank in the document's properties (QHxPartProperties): whenever the solid of the
// flat-pattern part has changed it measures it. Without a blank, and when the observer is deleted, the size
// is 0.
class PKxExtentsObserver : public GYxNode, private OzeObjectObserver {
  OZE_PERSISTENT(PKxExtentsObserver)

public:
  PKxExtentsObserver(OzeRef<GYxFragment> const&, OzeRef<GYxPart> const& flatPart);
  explicit PKxExtentsObserver(OzeStream const* stream) : GYxNode(stream) {}
  ~PKxExtentsObserver() override;

  // The properties don't describe a present blank.
  bool IsOutOfDate() const { return m_outOfDate; }
  void UpdateExtentsProperties(OzeRef<GYxPart> const& flatPart);

  // The exact box along the axes. False for an empty body.
  static bool ComputeBodyExtents(TJxBODY const&, KyGePoint3d& minimum, KyGePoint3d& maximum);

private:
  bool Notify(OzeEvent const&) override;
  void Subscribe();
  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);

  OzeRef<GYxPart> m_part;
  bool m_outOfDate = true;
};
