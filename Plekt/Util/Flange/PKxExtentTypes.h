#pragma once

#include <cstdint>

// How much of its edge a flange takes. The numbers are stored in documents.
struct PKxExtentTypes {
  enum PKxExtentType : std::int32_t {
    kEdgeExtent = 0,
    kWidthExtent = 1,
    kOffsetExtent = 2,
    kDistanceExtent = 3,
    kFromToExtent = 4,  // computes like kOffsetExtent
  };
};
