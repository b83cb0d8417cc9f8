#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"

// One entry of the browser for several features, its children, which do the work. It computes after them.
class GYxBrowserCollector : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxBrowserCollector)

public:
  using GYxDirectedConstraint::GYxDirectedConstraint;

  // The collector whose child the node is, or empty.
  static OzeRef<GYxBrowserCollector> ParentOf(GYxNode const& child);

  virtual void GetSketches(GYxNodes& sketches) const;
  virtual void EnableAdaptive(bool adaptive);
  // Puts a GYxBrowserCollectorChildAttribute on the child.
  virtual void AddChild(OzeRef<GYxNode> child);
  virtual void RemoveChild(OzeRef<GYxNode> child);
  virtual bool CanBeSuppressed() const { return true; }
  // Takes it and its children out of the history, or back in.
  void Suppress(bool suppressed);
  // In order of adding.
  GYxNodes const& GetChildren() const { return m_children; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  GYxNodeSet GetDeleteNominees() const override;

private:
  void Fields(OzeFields& f);

  GYxNodes m_children;
};
