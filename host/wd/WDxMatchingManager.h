#pragma once

#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxName.h"

#include <map>

// What a name stands for, the best first. The getters answer an empty handle past the end.
struct WDxFaceMatch {
  std::vector<TJxFACE> faces;
  TJxFACE GetFace(std::size_t i) const { return i < faces.size() ? faces[i] : TJxFACE(); }
};
struct WDxEdgeMatch {
  std::vector<TJxEDGE> edges;
  TJxEDGE GetEdge(std::size_t i) const { return i < edges.size() ? edges[i] : TJxEDGE(); }
};

// Looks names up in several bodies, as they are at the time of the question, in the order of their node ids.
// For many questions to one body that doesn't change, keep a WDxNameIndex.
class WDxMatchingManager {
public:
  // Gives the body node its kernel body, or another one in its place: a copy, a lump, the flat pattern.
  void SetOverrideBody(std::uint32_t bodyNodeId, TJxBODY const& body);

  WDxFaceMatch MatchFaceName(WDxName const& name) const;
  WDxEdgeMatch MatchEdgeName(WDxName const& name) const;

private:
  template <class Handle>
  std::vector<Handle> Match(WDxName const& name) const;

  std::map<std::uint32_t, TJxBODY> m_bodies;
};
