#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/wd/WDxName.h"

class OzeSegment;
class WDxFeatureOrderOperator;

// The circumstances under which a feature names the edges it stands on. Embedded names follow from the body
// alone, so only the version is kept.
struct WDxEmbeddedNameBuilderData {
  WDxEmbeddedNameBuilderData() = default;
  WDxEmbeddedNameBuilderData(std::uint32_t version, OzeRef<WDxNameTable> const&, OzeSegment*,
                             WDxFeatureOrderOperator const*, BLxSequentialSet<WDxName>*,
                             BLxSequentialSet<std::uint32_t> const&)
      : namingVersion(version)
  {
  }

  std::uint32_t namingVersion = 0;
};

// Travels with a feature through all its tagging steps and remembers the model edge that is being worked on
// (WDxTagMgrBend::SetEmbeddedName). Tag managers made afterwards put that edge into their names: so two
// flanges of one feature get different faces.
class WDxBendConnectionStateData {
public:
  WDxBendConnectionStateData() = default;
  WDxBendConnectionStateData(WDxEmbeddedNameBuilderData const&) {}
  virtual ~WDxBendConnectionStateData() = default;

  WDxEmbeddedName GetEmbeddedName() const { return m_edge; }

private:
  friend class WDxTagMgrBend;

  void NoteEdge(WDxName const& edge) const;

  mutable WDxEmbeddedName m_edge;
  mutable std::vector<WDxName::Content> m_edgesSoFar;
};
