#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxBrowserCollector.h"

class GYxComputeContext;
class GYxFeature;
class GYxReal;
class PKxContourFlangeProfile;
class PKxFlangeProfile;

// The entries that face, flange, contour flange and lofted flange have in the browser. They build nothing:
// their children do, in the order plate, bend, corner. An entry takes the health of its worst child and shows
// the children's diagnoses as its own.
class PKxBaseFlangeFeature : public GYxBrowserCollector {
  OZE_PERSISTENT(PKxBaseFlangeFeature)

public:
  using GYxBrowserCollector::GYxBrowserCollector;

  // Each is the child at its fixed place, when that is of the right template; else empty.
  OzeRef<GYxFeature> GetPlate() const;
  OzeRef<GYxFeature> GetBend() const;
  OzeRef<GYxFeature> GetCorner() const;

  void GetDependents(GYxDependencies*) const override {}
  BLxResult Compute(GYxComputeContext* context) override;
  void GetSketches(GYxNodes& sketches) const override = 0;
  // Only tells the observers: adaptivity is the plate's.
  void EnableAdaptive(bool) override;
  virtual bool IsAdaptive() const;
  virtual bool IsSketchAdaptive() const;

protected:
  OzeRef<GYxFeature> ChildAt(std::size_t place, BLxGUID const& templateGuid) const;
  // The text and the next number of this class: "Flange3".
  void LabelWith(std::uint32_t textId);
  // The host's nominees and the offset parameter that the first child carries.
  GYxNodeSet NomineesWithOffset() const;
};

class PKxFaceFeature : public PKxBaseFlangeFeature {
  OZE_PERSISTENT(PKxFaceFeature)

public:
  static constexpr BLxGUID g_guid{"{4224E9EC-E5B0-4AEE-AB9F-2B4F40CDB9C9}"};

  using PKxBaseFlangeFeature::PKxBaseFlangeFeature;

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
  void GetSketches(GYxNodes& sketches) const override;
};

class PKxFlangeFeature : public PKxBaseFlangeFeature {
  OZE_PERSISTENT(PKxFlangeFeature)

public:
  static constexpr BLxGUID g_guid{"{2433306F-9077-4F84-8E92-C7F2CC20958D}"};

  using PKxBaseFlangeFeature::PKxBaseFlangeFeature;

  OzeRef<PKxFlangeProfile> GetFlangeProfile() const;

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
  // The sketch of a flange is not the user's.
  void GetSketches(GYxNodes&) const override {}
  // The child carries the flange's distance and angle; give the plate its profile first.
  void AddChild(OzeRef<GYxNode> child) override;
};

class PKxContourFlangeFeature : public PKxBaseFlangeFeature {
  OZE_PERSISTENT(PKxContourFlangeFeature)

public:
  static constexpr BLxGUID g_guid{"{D0A30B0A-E99A-437F-BACE-A4E5EFC5E329}"};

  using PKxBaseFlangeFeature::AddChild;
  using PKxBaseFlangeFeature::PKxBaseFlangeFeature;

  // The contour profile that makes the plate's wire.
  OzeRef<PKxContourFlangeProfile> GetFlangeProfile() const;
  // The child carries the offset, when the plate has its profile.
  void AddChild(OzeRef<GYxNode> const& child, OzeRef<GYxReal> const& offset);

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
  void GetSketches(GYxNodes& sketches) const override;
  GYxNodeSet GetDeleteNominees() const override { return NomineesWithOffset(); }
};

class PKxLoftedFlangeFeature : public PKxBaseFlangeFeature {
  OZE_PERSISTENT(PKxLoftedFlangeFeature)

public:
  static constexpr BLxGUID g_guid{"{376D4259-FE27-44D2-9D12-F6DCC18EFD27}"};

  using PKxBaseFlangeFeature::PKxBaseFlangeFeature;

  // Its first child.
  OzeRef<GYxFeature> GetLoftedFlangeFeature() const;

  std::int32_t GetObjectType() const override;
  void MakeDefaultBrowserLabel() override;
  void GetSketches(GYxNodes& sketches) const override;
  GYxNodeSet GetDeleteNominees() const override { return NomineesWithOffset(); }
};
