#pragma once

#include <map>

#include "host/tjx/sheet/TJxLoftedFlange.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxGenTag.h"

// Names the faces and free edges of a lofted sheet after the sketch geometry that their region lies on. The
// two straight ends are named after nothing but being the ends, so what stands on them outlasts any edit.
class WDxTagMgrLoftedFlange : public TJxLoftListener {
public:
  // `bend`: the feature that counts as having had a hand in the curved faces.
  WDxTagMgrLoftedFlange(WDxFeatureIdentifier feature, WDxFeatureIdentifier bend)
      : m_feature(std::move(feature)), m_bend(std::move(bend))
  {
  }

  // The edges and vertices of a section count by their own tags, or else by their order, with this id as
  // their path number. The wire stays as it is.
  void SetLoftWireTag(TJxWIRE const& section, std::uint32_t id);
  void OnLofted(TJxENTITY const& made, TJxLoftOrigin const& origin) override;

private:
  WDxFeatureIdentifier m_feature, m_bend;
  std::map<TJxENTITY, WDxGenTag> m_sectionTags;
};
