// Small constraints and features that tell when they compute, in a part of their own.
#pragma once

#include <gmock/gmock.h>

#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeDatabase.h"

namespace graph {

// The labels of the nodes that have computed, each followed by a blank.
inline std::string computed;

// Writes the sum of the reals it reads into the reals it writes; then runs `then`, which is not stored.
class Sum : public GYxDirectedConstraint {
  OZE_PERSISTENT(Sum)
public:
  using GYxDirectedConstraint::GYxDirectedConstraint;

  void GetDependencies(GYxDependencies* list) const override { list->insert(inputs); }
  void GetDependents(GYxDependencies* list) const override { list->insert(outputs); }
  BLxResult Compute(GYxComputeContext*) override;

  GYxNodeSet inputs;
  GYxNodeSet outputs;
  std::function<BLxResult(GYxComputeContext*)> then;

protected:
  double Total() const;
  BLxResult Finish(GYxComputeContext*);

private:
  void Fields(OzeFields&);
};

// A feature that lengthens a bar of unit section by the sum of its inputs.
class Lengthen : public Sum {
  OZE_PERSISTENT(Lengthen)
public:
  using Sum::Sum;

  bool IsFeature() const override { return true; }
  bool ModifiesBRep() const override { return true; }
  BLxResult Compute(GYxComputeContext*) override;
};

// Writes the length of the bar that it reads.
class Measure : public Sum {
  OZE_PERSISTENT(Measure)
public:
  using Sum::Sum;

  BLxResult Compute(GYxComputeContext*) override;
};

double LengthOf(OzeRef<GYxBody> const& bar);

class GraphTest : public testing::Test {
protected:
  GraphTest();
  ~GraphTest() override;

  OzeRef<GYxReal> Real(double value, std::wstring const& name = {}) const;
  OzeRef<GYxReal> Parameter(std::wstring const& name, std::wstring const& expression) const;
  template <class T = Sum>
  OzeRef<T> Add(std::wstring const& label, GYxNodeSet const& inputs, GYxNodeSet const& outputs = {}) const
  {
    OzeRef<T> const node = OzeNew<T>(m_fragment, m_fragment);
    node->SetBrowserLabel(label);
    node->inputs = inputs;
    node->outputs = outputs;
    return node;
  }
  OzeRef<Lengthen> Feature(std::wstring const& label, GYxNodeSet inputs) const;

  // Updates the part, and answers who computed.
  std::string Update(GYxComputeContext* = nullptr);
  // Saves the document, and goes on with what is loaded from that.
  void Reload();
  template <class T>
  OzeRef<T> Reloaded(std::uint32_t nodeId) const
  {
    return OzeCast<T>(m_fragment->GetNode(nodeId));
  }

  BLxResultMessageParent m_messages;
  std::unique_ptr<OzeDatabase> m_document;
  OzeRef<GYxPart> m_part;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<GYxBody> m_body;
  BLxResult m_result;  // of the last update

private:
  void FindPart();
};

}  // namespace graph
