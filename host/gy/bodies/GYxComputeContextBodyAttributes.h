// By these a caller has a feature computed for its bodies, and the part left alone.
#pragma once

#include <vector>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxFeature.h"
#include "host/wd/WDxFaceMergeRegister.h"

struct GYxComputeContextBodyAccumulatorData {
  TJxBODY body;
  GYxOperationEnumValue operation = kCut;
  OzeRef<GYxFeature> feature;
  WDxFaceMergeRegister mergeRegister{};  // the merges while the body was made
};

// Gathers what features would cut from the part or join to it, for the caller to apply elsewhere.
class GYxComputeContextBodyAccumulatorAttribute : public GYxComputeContextAttribute {
public:
  std::vector<GYxComputeContextBodyAccumulatorData>& GetDataStack() { return m_entries; }

private:
  std::vector<GYxComputeContextBodyAccumulatorData> m_entries;
};

struct GYxComputeContextToolBodyAccumulatorData {
  TJxBODY tool;
  OzeRef<GYxBody> target;
};

// Gathers one tool for each target, for a caller that applies them in its own way. It goes before an
// accumulator.
class GYxComputeContextToolBodyExtractorAttribute : public GYxComputeContextAttribute {
public:
  std::vector<GYxComputeContextToolBodyAccumulatorData>& GetDataStack() { return m_entries; }

private:
  std::vector<GYxComputeContextToolBodyAccumulatorData> m_entries;
};
