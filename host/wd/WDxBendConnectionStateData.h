#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/blx/BLxSequentialSet.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxName.h"

// Travels with a feature through all its tagging steps and remembers the model edge that is being worked on
// (WDxTagMgrBend::SetEmbeddedName). Tag managers made afterwards put that edge into their names: so two
// flanges of one feature get different faces.
class WDxBendConnectionStateData {
public:
  virtual ~WDxBendConnectionStateData() = default;

  WDxEmbeddedName GetEmbeddedName() const { return m_edge; }

  // The edge was found by the name under which it was picked. What is built on it is then named after that,
  // whatever has become of the faces there since.
  void NotePick(TJxEDGE const& edge, WDxName const& pick);

private:
  friend class WDxTagMgrBend;

  struct Piece {
    std::vector<std::string> keys;  // of the pick
    WDxName today;

    friend bool operator==(Piece const&, Piece const&) = default;
  };

  void NoteEdge(TJxEDGE const& edge) const;

  std::map<TJxEDGE, std::vector<std::string>> m_pickedKeys;
  mutable WDxEmbeddedName m_edge;
  mutable std::vector<Piece> m_edgesSoFar;
};
