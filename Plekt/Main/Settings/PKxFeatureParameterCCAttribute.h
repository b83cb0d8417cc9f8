#pragma once

#include "host/gy/core/GYxComputeContext.h"

class GYxBody;
class GYxDerivedPart;
class GYxPart;

// For each body, the parameters that govern it.
using PKxBodyParamsMap = std::map<OzeRef<GYxBody> const, GYxNodeSet>;

// Goes with the run of a sheet-metal part: renews the private fragments of its rule style states, knows the
// parameters of each body, and gives derived bodies the rule styles of their sources.
// PKxUtil::GetParameterComputeAttribute finds or makes it.
class PKxFeatureParameterCCAttribute : public GYxComputeStateAttribute {
public:
  explicit PKxFeatureParameterCCAttribute(OzeRef<GYxPart> const& part) : m_part(part) {}

  OzeRef<GYxPart> GetContainerPart() const { return m_part; }
  // Another part makes it forget all it knew.
  void ResetContainerPart(OzeRef<GYxPart> const&);
  PKxBodyParamsMap const& GetBodyToParamsMap() const { return m_bodyParameters; }

  // Both pass over runs of other fragments.
  void PreCompute(GYxNodeSet const&) override;
  void PostCompute(GYxNodeSet const&) override;

  // ---- Derived parts (PKxDerivedPartStyles.cpp)

  // One that computes in this run. The flat pattern then waits until the styles are settled, which they are
  // by a second update at the end of the run.
  void AddDerivedPart(OzeRef<GYxDerivedPart> const&);
  BLxResult PreNodeCompute(OzeRef<GYxNode>) override;
  BLxResult PostNodeCompute(OzeRef<GYxNode>) override;
  void PostComputeAll(GYxNodeSet const&) override;

private:
  bool IsRunOfThePart(GYxNodeSet const&) const;

  OzeRef<GYxPart> m_part;
  PKxBodyParamsMap m_bodyParameters;
  GYxNodeSet m_derivedParts;
};
