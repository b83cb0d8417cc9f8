#pragma once

#include <cstdint>
#include <vector>

#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// Two edges that a bend is to join, each with the piece of side face along it.
struct PKxBendEdgePair {
  TJxEDGE firstEdge;
  PKxSheetMetalFace firstFace;
  TJxEDGE secondEdge;  // empty where the first is a sharp corner
  PKxSheetMetalFace secondFace;
  std::vector<KyGePoint3d> corners;  // of the part of the first face that faces the second: four, or none
  std::int32_t index = -1;           // its place along the bend, once that is known
};
