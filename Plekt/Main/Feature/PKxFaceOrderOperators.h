#pragma once

#include "host/gy/features/GYxFaceOrderOperator.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxTagAttribCurrency.h"

class GYxFragment;
class WDxFaceOrderOperator;

// When a boolean makes one face of two, the operator in force says whose name survives. Those of the module
// judge by the faces themselves, and may answer the same both ways round.
//
//   PKxFlangeFaceOrderOperator order(fragment);
//   PKxFaceMergeOrderScope const scope(&order);
//   tjx::unite(flange, body);

// While it lives the given operator is in force.
class PKxFaceMergeOrderScope {
public:
  explicit PKxFaceMergeOrderScope(WDxFaceOrderOperator* order);
  PKxFaceMergeOrderScope(PKxFaceMergeOrderScope const&) = delete;
  PKxFaceMergeOrderScope& operator=(PKxFaceMergeOrderScope const&) = delete;
  ~PKxFaceMergeOrderScope();

private:
  WDxFaceOrderOperator* m_former;
};

// Asks about two names by asking about the faces that carry them.
class PKxFaceOrderOperator : public GYxFaceOrderOperator {
public:
  using GYxFaceOrderOperator::ComputesPriorTo;

  explicit PKxFaceOrderOperator(OzeRef<GYxFragment> const& fragment) : GYxFaceOrderOperator(fragment) {}

  bool ComputesPriorTo(WDxNameTagAttribCurrency const& a, WDxNameTagAttribCurrency const& b) const final;
  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override = 0;

protected:
  // By the history alone; false unless both are named.
  bool WasMadeEarlier(TJxFACE const& a, TJxFACE const& b) const;
};

// While plates are trimmed to a bend: the faces of the first body win.
class PKxConnectionFaceOrderOperator : public PKxFaceOrderOperator {
public:
  using PKxFaceOrderOperator::ComputesPriorTo;

  PKxConnectionFaceOrderOperator(OzeRef<GYxFragment> const& fragment, TJxBODY first);
  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override;

private:
  TJxBODY m_first;
};

// While a bend joins the part: the faces of the part win, and of these the ones without a path number.
class PKxConnectionBendOrderOperator : public PKxFaceOrderOperator {
public:
  using PKxFaceOrderOperator::ComputesPriorTo;

  PKxConnectionBendOrderOperator(OzeRef<GYxFragment> const& fragment, TJxBODY part);
  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override;

private:
  TJxBODY m_part;
};

// While reliefs are cut: a flange wins over a relief, a relief over a trim or an extension.
class PKxBendReliefOrderOperator : public PKxFaceOrderOperator {
public:
  using PKxFaceOrderOperator::ComputesPriorTo;
  using PKxFaceOrderOperator::PKxFaceOrderOperator;

  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override;
};

// While flanges join the part: any face wins over a relief, else the one made earlier.
class PKxFlangeFaceOrderOperator : public PKxFaceOrderOperator {
public:
  using PKxFaceOrderOperator::ComputesPriorTo;
  using PKxFaceOrderOperator::PKxFaceOrderOperator;

  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override;
};
