// What the user has set for single regions and bends of a lofted flange. Each state is filled by a collector:
//
//   radius, unfold style -> bend -> bend set -+
//             press-brake type, facet size ---+-> region -> region set -> the lofted flange
//
// A region is known by the sketch geometry that it spans on the two sections, which its collector remembers.
#pragma once

#include <vector>

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/core/GYxStateSet.h"
#include "host/gy/sketches/GYxCurve2Traversal.h"
#include "host/gy/sketches/GYxPlanarSketch.h"

struct TJxLoftedFlangeSpan;

// Curves, each followed by its end point where the region spans no more of it than that point.
using PKxSketchSpan = std::vector<GYxSketchOccGeom>;
using PKxTraversals = std::vector<OzeRef<GYxCurve2Traversal>>;

class PKxLoftedFlangeBend : public GYxStateSet {
  OZE_PERSISTENT(PKxLoftedFlangeBend)

public:
  // `index`: its place among the bends of its region.
  PKxLoftedFlangeBend(OzeRef<GYxFragment> const& fragment, std::uint32_t index)
      : GYxStateSet(fragment), m_index(index)
  {
  }
  explicit PKxLoftedFlangeBend(OzeStream const* stream) : GYxStateSet(stream) {}

  std::uint32_t GetIndex() const { return m_index; }
  // Each is empty where the flange's own holds.
  OzeRef<GYxReal> GetRadius() const { return m_radius; }
  OzeRef<PKxUnfoldStyleState> GetUnfoldState() const { return m_unfoldState; }

  void Add(OzeRef<GYxState> state) override;
  // These two leave the index alone.
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::uint32_t m_index = 0;
  OzeRef<GYxReal> m_radius;
  OzeRef<PKxUnfoldStyleState> m_unfoldState;
};

class PKxLoftedFlangeBendSet : public GYxStateSet {
  OZE_PERSISTENT(PKxLoftedFlangeBendSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<PKxLoftedFlangeBend>> const& GetBends() const { return m_bends; }

  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<PKxLoftedFlangeBend>> m_bends;
};

class PKxLoftedFlangeRegion : public GYxStateSet {
  OZE_PERSISTENT(PKxLoftedFlangeRegion)

public:
  using GYxStateSet::GYxStateSet;

  // Each may be empty. The size counts only together with a type.
  OzeRef<PKxLoftedFlangeType> GetPressBrakeType() const { return m_pressBrakeType; }
  OzeRef<GYxReal> GetFacetSize() const { return m_facetSize; }
  OzeRef<PKxLoftedFlangeBendSet> GetBends() const { return m_bends; }

  // Appends what its collector remembers, as far as that is still in the sketches.
  void GetSpans(PKxSketchSpan& first, PKxSketchSpan& second) const;
  // Appends the sketch geometry from which the kernel's span was made.
  static void GetSketchOccSpan(TJxLoftedFlangeSpan const& span, PKxTraversals const& traversals,
                               PKxSketchSpan& out);

  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<PKxLoftedFlangeType> m_pressBrakeType;
  OzeRef<GYxReal> m_facetSize;
  OzeRef<PKxLoftedFlangeBendSet> m_bends;
};

class PKxLoftedFlangeRegionSet : public GYxStateSet {
  OZE_PERSISTENT(PKxLoftedFlangeRegionSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<PKxLoftedFlangeRegion>> const& GetRegions() const { return m_regions; }

  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<PKxLoftedFlangeRegion>> m_regions;
};

// It keeps tags and not the geometry itself, so the record outlasts edits that replace a curve.
class PKxLoftedFlangeRegionCollector : public GYxStateCollector {
  OZE_PERSISTENT(PKxLoftedFlangeRegionCollector)

public:
  PKxLoftedFlangeRegionCollector(OzeRef<GYxFragment> const& fragment, OzeRef<GYxStateSet> const& region,
                                 PKxSketchSpan const& first, PKxSketchSpan const& second);
  explicit PKxLoftedFlangeRegionCollector(OzeStream const* stream) : GYxStateCollector(stream) {}

  void GetSpans(PKxSketchSpan& first, PKxSketchSpan& second) const;
  void GetDependencies(GYxDependencies* dependencies) const override;

private:
  struct RecordedSpan {
    std::vector<WDxGenTag> tags;
    OzeRef<GYxPlanarSketch> sketch;

    void Record(PKxSketchSpan const& span);
    void Resolve(PKxSketchSpan& span) const;
  };

  void Fields(OzeFields& f);

  RecordedSpan m_first, m_second;
};
