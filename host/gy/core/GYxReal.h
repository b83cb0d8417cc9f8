#pragma once

#include "host/gy/core/GYxScalar.h"
#include "host/gy/core/GYxValueStack.h"
#include "host/gy/units/GYxExpression.h"
#include "host/gy/units/GYxUnitComplex.h"

// A number in centimetres, in radians or plain. It may follow an expression over other parameters:
//   parameters -> GYxEquation -> real
// GYxUnitUtil makes and edits such reals. They are shared by reference: writing one is seen by all who read
// it.
class GYxReal : public GYxScalar {
  OZE_PERSISTENT(GYxReal)
public:
  explicit GYxReal(OzeRef<GYxFragment> const& = {}, double value = 0);
  GYxReal(OzeRef<GYxFragment> const&, std::wstring const& name, double value);
  GYxReal(OzeRef<GYxFragment> const&, std::wstring const& name, double value, GYxUnitComplex const& unit);
  explicit GYxReal(OzeStream const* stream) : GYxScalar(stream) {}

  double GetValue() const { return m_value; }
  // With an expression the value holds only until the equation computes again.
  void SetValue(double);

  // Null for a plain value.
  GYxExprTree const* GetRoot() const;
  GYxExpression const& GetExpression() const { return m_expression; }
  // Only stores it; GYxEquation::Ensure makes the real follow it.
  void SetExpression(GYxExpression);
  GYxUnitComplex const& GetUnitType() const { return m_unit; }
  void SetUnitType(GYxUnitComplex const& unit) { m_unit = unit; }

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  void CacheValue() override;
  void RestoreValue() override;
  void Dump_Attributes(OzeDumpAttrs&) const override;

private:
  void Fields(OzeFields&);
  BLxResult PostClone(GYxReal& clone, OzeCloneCommander&) const;

  double m_value = 0;
  GYxUnitComplex m_unit;
  GYxExpression m_expression;
  GYxValueStack<double> m_cached;
};
using GYxReals = std::vector<OzeRef<GYxReal>>;
