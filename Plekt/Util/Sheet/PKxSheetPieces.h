#pragma once

#include <functional>
#include <vector>

#include "host/kyge/KyGeVector3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// The loose pieces of a body before a feature works on it, to tell afterwards what that feature has cut
// apart. A lump is known by the faces that it has kept.
class PKxSheetPieces {
public:
  explicit PKxSheetPieces(TJxBODY const& body);

  // What two notches cut loose between them falls away as scrap: less than this volume, and than a hundredth
  // of the piece that it was cut from. A piece that was loose before stays, however small.
  void DropCrumbs(double largestVolume) const;
  // The same for a flat corner that a bend has cut off between itself and the next one, from a plate with
  // this normal. `side`: that of the square that it may fill.
  void DropCorners(KyGeVector3d const& normal, double side, double thickness) const;
  // One of the former pieces is in several now.
  bool IsSevered() const;

private:
  // The present lumps of each former piece that has more than one.
  std::vector<std::vector<TJxLUMP>> Fragments() const;
  void Drop(double largestVolume, std::function<bool(TJxLUMP const&)> const& isScrap) const;

  TJxBODY m_body;
  std::vector<std::vector<TJxFACE>> m_faces;  // of each former piece
};
