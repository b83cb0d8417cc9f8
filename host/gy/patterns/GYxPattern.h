#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/wd/WDxFeatureId.h"

class GYxBody;

// A feature that repeats others in rows and columns. The owner path of a face names its patterns before the
// feature that made it, and whoever looks for that feature passes them over.
//
// An *element id* stands in those paths. It holds row and column, so no face is renamed when a count changes;
// 0 is the original. *Occurrence numbers* count from 1, the original, row by row.
class GYxPattern : public GYxFeature {
  OZE_PERSISTENT(GYxPattern)
public:
  static constexpr BLxGUID g_guid{"{3F6A1C00-92D4-4B7E-8C15-7E0B5D000020}"};
  static constexpr std::uint32_t kMostOccurrences = 0xFFFF;

  enum Argument : std::size_t {
    kBody,  // GYxMatchedBody
    // From one column to the next; then the same for the rows, which may be left out.
    kDirection,  // GYxVector3
    kSpacing,    // GYxReal
    kCount,      // GYxReal
    kSecondDirection,
    kSecondSpacing,
    kSecondCount,
  };

  using GYxFeature::GYxFeature;

  // They are repeated in the order of adding, a pattern with all its occurrences and its originals. One that
  // is repeated by its tool bodies gets a cache for them.
  void AddFeature(OzeRef<GYxFeature> const& feature);
  // Without those that are deleted, suppressed or have failed.
  std::vector<OzeRef<GYxFeature>> GetFeatures() const;
  OzeRef<GYxBody> GetParticipatingSolid() const;

  // Whether its arguments give a pattern.
  virtual BLxResult Check() const;
  // In the order of their occurrences.
  virtual std::vector<std::uint32_t> GetElementIds() const;
  virtual std::uint32_t GetOccurrenceNumber(std::uint32_t elementId) const;
  // From the original to there.
  virtual KyGeMatrix3d GetOccurrenceTransform(std::uint32_t occurrence) const;

  // The motion of all the patterns in an owner path, the innermost first.
  static KyGeMatrix3d GetPathTransform(WDxFeatureTag const& path, OzeRef<GYxFragment> const& fragment);

  // It depends on its features, but goes on with the others when some are suppressed or ill.
  void GetDependencies(GYxDependencies* dependencies) const override;
  void PropagateSuppressionToSelf() override;
  std::uint32_t GetInputHealthStatus() override;

private:
  void Fields(OzeFields& f);
  double Number(std::size_t position, double otherwise) const;
  std::uint32_t Count(Argument position) const;
  KyGeVector3d Step(Argument direction) const;

  std::vector<OzeRef<GYxFeature>> m_features;
};

// Its one further occurrence is the mirror image.
class GYxMirrorPattern : public GYxPattern {
  OZE_PERSISTENT(GYxMirrorPattern)
public:
  static constexpr BLxGUID g_guid{"{3F6A1C00-92D4-4B7E-8C15-7E0B5D000021}"};
  static constexpr std::size_t kPlane = 1;  // GYxPlane; the only argument after the body

  using GYxPattern::GYxPattern;

  BLxResult Check() const override;
  std::vector<std::uint32_t> GetElementIds() const override { return {0, 1}; }
  std::uint32_t GetOccurrenceNumber(std::uint32_t elementId) const override { return elementId + 1; }
  KyGeMatrix3d GetOccurrenceTransform(std::uint32_t occurrence) const override;
};
