#pragma once

#include <map>

#include "host/gy/core/GYxComputeContext.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"

class GYxComponent;

// Who computes.
class GYxComputeContextThisPtrAttribute : public GYxComputeContextAttribute {
public:
  explicit GYxComputeContextThisPtrAttribute(OzeRef<GYxNode> const& node) : m_node(node) {}

  OzeRef<GYxNode> GetNode() const { return m_node; }
  void SetNode(OzeRef<GYxNode> const& node) { m_node = node; }

private:
  OzeRef<GYxNode> m_node;
};

// As whom it computes: the owner path that new names carry, patterns first. A compute leaves the stack as it
// found it.
class GYxComputeContextFeatureTagAttribute : public GYxComputeContextAttribute {
public:
  GYxComputeContextFeatureTagAttribute(OzeRef<GYxComponent> const& component, OzeSegment* brep)
      : m_component(component), m_brep(brep)
  {
  }

  WDxFeatureIdentifier GetFeatureIdentifier() const { return m_tag; }
  WDxFeatureTag GetFeatureTag() const { return m_tag; }
  void PushFeatureId(WDxFeatureId const& id) { m_tag.push_back(id); }
  // The default id when the stack is empty.
  WDxFeatureId PopFeatureId();
  std::uint32_t GetFeatureNestingLevel() const { return static_cast<std::uint32_t>(m_tag.size()); }

  // Its partition takes all new bodies.
  OzeSegment* GetBRepSegment() const { return m_brep; }
  OzeRef<GYxComponent> GetCurrentComponent() const { return m_component; }

  // From now on a name that is looked up with this context stands for its partner: so what was placed on a
  // folded face finds the flat one.
  void AddNameSubstitutions(std::map<WDxEmbeddedName, WDxName> const& partners)
  {
    m_partners.insert(partners.begin(), partners.end());
  }
  WDxName Substituted(WDxName const& name) const;

  // The feature is computed as its mirror image: what lay to the left of a line lies to the right.
  bool sidesReversed = false;

private:
  OzeRef<GYxComponent> m_component;
  OzeSegment* m_brep;
  WDxFeatureTag m_tag;
  std::map<WDxEmbeddedName, WDxName> m_partners;
};

// Features are run once more, on the flat blank.
class GYxComputeContextSurrogateAttrib : public GYxComputeContextAttribute {
public:
  std::uint32_t instanceId = 0;  // the one punch centre or hole that is meant
};

// Features are run on behalf of another, which tells the user what went wrong: they leave no diagnoses.
class GYxComputeContextTrialAttribute : public GYxComputeContextAttribute {};

// A mark without effect of its own.
class GYxComputeStateRollbackAttribute : public GYxComputeStateAttribute {};
