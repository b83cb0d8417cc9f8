#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/wd/WDxName.h"

// Travels with a feature through all its tagging steps and remembers the model edge that is being worked on
// (WDxTagMgrBend::SetEmbeddedName). Tag managers made afterwards put that edge into their names: so two
// flanges of one feature get different faces.
class WDxBendConnectionStateData {
public:
  virtual ~WDxBendConnectionStateData() = default;

  WDxEmbeddedName GetEmbeddedName() const { return m_edge; }

private:
  friend class WDxTagMgrBend;

  void NoteEdge(WDxName const& edge) const;

  mutable WDxEmbeddedName m_edge;
  mutable std::vector<WDxName::Content> m_edgesSoFar;
};
