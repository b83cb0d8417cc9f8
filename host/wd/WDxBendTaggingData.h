#pragma once

#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"

#include <cstdint>

class TJxBODY;

// What WDxTagMgrBend is told about a bend, relief or trim body.
struct WDxBendTaggingData {
  enum : std::uint32_t { kFirstPlate = 1, kSecondPlate = 2 };
  enum : std::uint32_t { kExtension = 1, kAlignedExtension = 2, kTrim = 3 };

  std::uint32_t bendAttribute = 0;  // the kernel's number of the bend
  std::uint32_t wireKind = 0;       // of a trim or extension body
  std::uint32_t sideMode = 0;       // the plate that the body works on

  KyGeVector3d firstWireDirection;  // for a relief: along the bend
  KyGeVector3d secondWireDirection;
  KyGeVector3d reliefDirection;  // for a relief: the position of the bend's middle
  KyGeVector3d firstBendVector;
  KyGeVector3d secondBendVector;
  KyGeVector3d flangeDirection;

  TJxBODY* taggedBody = nullptr;
  TJxBODY* secondBody = nullptr;

  int transitionType = 0;
  int faceTagIndex = 0;  // tells the finished bodies of one feature apart
  double transitionRadius = 0;

  KyGePoint3d connectionPoint;
  KyGeVector3d connectionVector1;
  KyGeVector3d connectionVector2;
  bool hasConnectionGeometry = false;
};
