// All that an unfolder library and its caller share: three blocks of raw memory, the entries and the codes.
// The layouts are a wire format. Members named after their offset mean nothing to our library; others may
// read them.
#pragma once

#include <cstddef>
#include <cstdint>

namespace unfolder {

struct SetupBlock {
  static constexpr std::int32_t kByTable = 3, kByKFactor = 6;

  std::int32_t at0 = 0;
  std::int64_t at8 = 0;
  std::int32_t method = kByKFactor;
  std::int32_t at20 = 3;
  double retryThreshold = 0;  // out: above 0 the library wants a second run after certain failures
  std::int64_t at32[3] = {};
  double kFactor = 0.5;
  std::int64_t at64 = 0;
  char const* bendTable = nullptr;
  std::int64_t at80[2] = {};
  std::int32_t wroteErrorFile = 0;  // out
  char const* const* errorFile = nullptr;
};

struct UnfoldBlock {
  static constexpr std::int32_t kFaceSet = 1, kSolid = 2;

  std::int32_t mode = kSolid;
  std::int32_t at4 = -2;
  std::int64_t at8 = 0;
  std::int32_t at16 = 2, at20 = 1, at24 = 0;
  double thickness = 0;  // 0: to be measured
  double tolerance = 1e-5;
  SetupBlock* setup = nullptr;
  std::int64_t at56 = 0;
};

struct ContourBlock {
  std::int32_t at0 = 1, at4 = 0, at8 = 1;
  double tolerance = 1e-5;
  double at24 = 1e-5;
  std::int32_t mode = 0;
  double modeValue = 0.01;
  std::int32_t bodies = 1;
  std::int32_t at52 = 1;
  std::int32_t bendCode = 0;
  double bendLength = 0, bendA = 0, bendB = 0;
  std::int32_t cornerCode = 0;
  double cornerLength = 0, cornerA = 0, cornerB = 0;
  double reliefTolerance = 0;
};

static_assert(sizeof(SetupBlock) == 112 && offsetof(SetupBlock, retryThreshold) == 24 &&
              offsetof(SetupBlock, kFactor) == 56 && offsetof(SetupBlock, bendTable) == 72 &&
              offsetof(SetupBlock, wroteErrorFile) == 96 && offsetof(SetupBlock, errorFile) == 104);
static_assert(sizeof(UnfoldBlock) == 64 && offsetof(UnfoldBlock, thickness) == 32 &&
              offsetof(UnfoldBlock, setup) == 48);
static_assert(sizeof(ContourBlock) == 128 && offsetof(ContourBlock, tolerance) == 16 &&
              offsetof(ContourBlock, modeValue) == 40 && offsetof(ContourBlock, bendCode) == 56 &&
              offsetof(ContourBlock, cornerCode) == 88 && offsetof(ContourBlock, reliefTolerance) == 120);

// The entries: of a library that does all at once, and of one that works in two steps.
using WholeJob = std::int32_t(char const* modelFile, char const* faceFile, char const* resultFile,
                              UnfoldBlock*, ContourBlock*, char isUpdate);
using FirstStep = std::int32_t(char const* modelFile, char const* faceFile, UnfoldBlock*);
using SecondStep = std::int32_t(char const* faceFile, char const* resultFile, ContourBlock*);

// The answers of our library.
enum Code : std::int32_t {
  kDone = 0,
  kBadFile = -1,
  kOverlap = -994,
  kNoBend = -999,
  kNoStart = -1001,
  kRing = -1004,
  kNotDevelopable = -1008,
};

// The first word of a line of the error file.
enum ErrorLine : std::int32_t {
  kNoTable = 1,
  kNoAngle = 2,
  kNoThickness = 3,
  kNoRadius = 4,
  kNoAllowance = 5,
};

}  // namespace unfolder
