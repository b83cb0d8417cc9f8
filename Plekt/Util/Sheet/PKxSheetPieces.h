#pragma once

#include <map>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

// The loose pieces of a body before a feature works on it, to tell afterwards what that feature has cut
// apart. A lump is known by the faces that it has kept.
class PKxSheetPieces {
public:
  explicit PKxSheetPieces(TJxBODY const& body);

  // What two notches cut loose between them falls away as scrap: less than this volume, and than a hundredth
  // of the piece that it was cut from. A piece that was loose before stays, however small.
  void DropCrumbs(double largestVolume) const;
  // One of the former pieces is in several now.
  bool IsSevered() const;

private:
  // The present lumps of each former piece that has more than one.
  std::vector<std::vector<TJxLUMP>> Fragments() const;

  TJxBODY m_body;
  std::vector<std::vector<TJxFACE>> m_faces;  // of each former piece
};
