// Punches, holes and cuts, repeated in rows and columns or mirrored.
//
//   Pattern row = AddPattern(part, {.features = {punch.Node()}, .step = {15, 0, 0}, .count = 4});
//   AddMirror(part, {.features = {row.Node()}, .plane = KyGePlane({0, 25, 0}, KyGeVector3d::kYAxis)});
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "commands/SheetMetalPart.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"

namespace commands {

// `features`, in both: punches, holes, cuts and patterns, of one solid. A pattern stands for all its
// occurrences, its originals too; what is named twice is made once.
struct PatternOptions {
  std::vector<OzeRef<GYxNode>> features;
  KyGeVector3d step;  // in model space; not 0
  Value count = 2;    // with the original; a whole number from 1
  std::optional<KyGeVector3d> secondStep;
  Value secondCount = 2;
};

struct MirrorOptions {
  std::vector<OzeRef<GYxNode>> features;
  KyGePlane plane;
};

// A handle: copies stand for the same pattern or mirror.
class Pattern {
public:
  // An entry of the browser, such as part.Entry(L"Pattern1").
  explicit Pattern(OzeRef<GYxNode> const& entry);

  // The length of a step, and the count. Empty for a direction that it lacks, and for a mirror.
  OzeRef<GYxReal> Spacing() const;
  OzeRef<GYxReal> Count() const;
  OzeRef<GYxReal> SecondSpacing() const;
  OzeRef<GYxReal> SecondCount() const;
  OzeRef<GYxPattern> const& Node() const { return Alive(m_pattern); }

private:
  OzeRef<GYxPattern> m_pattern;
};

// An occurrence that misses the part is left out, and the pattern is sick.
Pattern AddPattern(SheetMetalPart& part, PatternOptions const& options);
Pattern AddMirror(SheetMetalPart& part, MirrorOptions const& options);

namespace code {
inline constexpr std::uint32_t kNotRepeatable = 0xE0261C14;
inline constexpr std::uint32_t kFeaturesApart = 0xE0261C15;
}  // namespace code

}  // namespace commands
