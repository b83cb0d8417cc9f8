#pragma once

#include <map>

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxState.h"

class GYxBody;
class GYxDerivedPartCopier;

// Stands, in one part, for another part whose bodies it takes in.
class GYxDerivedPart : public GYxState {
  OZE_PERSISTENT(GYxDerivedPart)
public:
  static constexpr std::uint32_t kLinkBroken = 0x200;  // object flag; or the link is suppressed

  using GYxState::GYxState;

  OzeRef<GYxDerivedPartCopier> GetDerivedPartCopier() const;
};

// Makes the bodies of a derived part, and tells the sheet-metal module that it did. How the other part is
// found and copied is up to the application, which derives from this class.
class GYxDerivedPartCopier : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxDerivedPartCopier)
public:
  using SourceOfBody = std::map<OzeRef<GYxBody>, OzeRef<GYxBody>>;

  GYxDerivedPartCopier(OzeRef<GYxFragment> const&, OzeRef<GYxDerivedPart> const&);
  explicit GYxDerivedPartCopier(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxDerivedPart> GetDerivedPart() const { return m_derivedPart; }
  // Each body that it makes, with the body of the other part that it is made from.
  virtual SourceOfBody GetDerivedBodies() const = 0;

  void GetDependencies(GYxDependencies*) const override;
  BLxResult Compute(GYxComputeContext*) final;

protected:
  virtual BLxResult CopyBodies() = 0;

private:
  void Fields(OzeFields&);

  OzeRef<GYxDerivedPart> m_derivedPart;
};
