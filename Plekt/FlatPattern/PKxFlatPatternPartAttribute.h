#pragma once

#include <string>

#include "host/gy/core/GYxAttribute.h"

class GYxDirectedConstraint;
class GYxFragment;
class GYxPart;
class PKxFullFlatPatternProj;
class PKxQRNFlatPattern;

// Hangs on the fragment of a flat-pattern part and ties it to the folded part and to the node that computes
// it. As long as it lives, the flat-pattern part has the representation state that shows the health of the
// pattern.
class PKxFlatPatternPartAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFlatPatternPartAttribute)

public:
  PKxFlatPatternPartAttribute(OzeRef<GYxFragment> const& flatFragment, OzeRef<GYxPart> const& foldedPart,
                              OzeRef<GYxDirectedConstraint> const& constraint);
  explicit PKxFlatPatternPartAttribute(OzeStream const*);
  ~PKxFlatPatternPartAttribute() override;

  // The folded part.
  OzeRef<GYxPart> GetPart() const { return m_part; }
  // The part whose fragment carries the attribute.
  OzeRef<GYxPart> GetFlatPatternPart() const;

  OzeRef<GYxDirectedConstraint> GetFlatPatternConstraint() const { return m_constraint; }
  void SetFlatPatternConstraint(OzeRef<GYxDirectedConstraint> const& constraint)
  {
    m_constraint = constraint;
  }
  // The constraint is of one of two kinds: the kernel unfolds the part, or a projection draws the blank.
  OzeRef<PKxQRNFlatPattern> GetQRNFlatPatternConstraint() const;
  OzeRef<PKxFullFlatPatternProj> GetdataMFlatPatternConstraint() const;

  static wchar_t const* BREP_SegName();
  static wchar_t const* GR_SegName();

private:
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);
  void MakeRepresentationState() const;

  OzeRef<GYxPart> m_part;
  OzeRef<GYxDirectedConstraint> m_constraint;
  std::wstring m_stateName = L"FlatPattern";
};
