// What the flat pattern keeps on graph objects between computes.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "host/gy/core/GYxAttribute.h"
#include "host/kyge/KyGeMatrix3d.h"

class GYxBodySet;
class GYxDirectedConstraint;
class GYxFeature;
class GYxPlanarSketch;
class OzeKernelEntityWrapper;
class TJxBODY;

// On the sketch into which a projection flat pattern draws.
class PKxFlatPatternAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternAttribute)

public:
  PKxFlatPatternAttribute(OzeRef<GYxPlanarSketch> const& sketch,
                          OzeRef<GYxDirectedConstraint> const& projection);
  explicit PKxFlatPatternAttribute(OzeStream const*);

  OzeRef<GYxBodySet> GetBodySet() const { return m_bodySet; }
  OzeRef<GYxDirectedConstraint> GetFlatPatternProj() const { return m_projection; }

private:
  void Fields(OzeFields&);

  OzeRef<GYxBodySet> m_bodySet;
  OzeRef<GYxDirectedConstraint> m_projection;
};

// On the geometry in that sketch: what a curve stands for.
class PKxFlatPatternSketchAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternSketchAttribute)

public:
  enum CurveType : std::int32_t {
    kOuterOutline = 0,
    kFeatureOutline = 2,  // of an opening that the outline doesn't cut
    kInnerOutline = 4,
    kBendTangentLine = 5,
    kBendMiddleLine = 6,
    kArcCentre = 7,
  };

  // Nothing for an empty reference, and for geometry that has its type already.
  static void MarkOnce(OzeRef<GYxObject> const& geometry, CurveType type);

  PKxFlatPatternSketchAttribute(OzeRef<GYxObject> const& owner, CurveType type)
      : GYxAttribute(owner), m_type(type)
  {
  }
  explicit PKxFlatPatternSketchAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  CurveType GetCurveType() const { return m_type; }

private:
  void Fields(OzeFields&);

  CurveType m_type{};
};

// On the flat-pattern feature: its finished outputs, each under the position of its template argument. While
// the cache holds a blank, the feature gives these out instead of unfolding.
class PKxFlatPatternBodyCacheAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternBodyCacheAttribute)

public:
  using CachePair = std::pair<std::uint32_t, OzeRef<OzeKernelEntityWrapper>>;

  explicit PKxFlatPatternBodyCacheAttribute(OzeRef<GYxFeature> const& feature);
  explicit PKxFlatPatternBodyCacheAttribute(OzeStream const*);
  ~PKxFlatPatternBodyCacheAttribute() override;

  // Appends a copy. For no body, and for one that can't be copied, the pair has an empty reference.
  void AddCachePair(std::uint32_t key, TJxBODY const& body);
  // The wrapper belongs to the cache from now on.
  void AddCachePair(CachePair const& pair) { m_cache.push_back(pair); }
  void ClearCache();
  std::vector<CachePair> GetCacheList() const { return m_cache; }

private:
  void Fields(OzeFields&);

  std::vector<CachePair> m_cache;
};

// On the flat-pattern feature: where the blank was put when the pattern was first made.
class PKxFlatPatternInitialXformAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternInitialXformAttribute)

public:
  PKxFlatPatternInitialXformAttribute(OzeRef<GYxFeature> const& feature, KyGeMatrix3d const& transform);
  explicit PKxFlatPatternInitialXformAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  KyGeMatrix3d GetTransform() const { return m_transform; }
  void SetTransform(KyGeMatrix3d const& transform) { m_transform = transform; }

private:
  void Fields(OzeFields&);

  KyGeMatrix3d m_transform;
};

// Only old documents have one. It goes when the stationary face is exchanged.
class PKxFlatPatternOrientationAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternOrientationAttribute)

public:
  explicit PKxFlatPatternOrientationAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

private:
  void Fields(OzeFields&);

  KyGeMatrix3d m_transform;
};

// On the flat-pattern feature: the turn about z, from the stationary face's alignment edge, that the first
// compute chose.
class PKxFlatPatternRotationAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternRotationAttribute)

public:
  PKxFlatPatternRotationAttribute(OzeRef<GYxFeature> const& feature, double rotation);
  explicit PKxFlatPatternRotationAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  double GetRotation() const { return m_rotation; }

private:
  void Fields(OzeFields&);

  double m_rotation = 0;
};
