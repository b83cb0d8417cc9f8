#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/units/GYxUnitContext.h"
#include "host/oze/OzeRef.h"

class GYxReal;
using GYxReals = std::vector<OzeRef<GYxReal>>;

// An expression as a parameter keeps it (the language: GYxUnitUtil.h). It refers to other parameters by
// identity, so they may be renamed, and it remembers the units in which its bare numbers were meant.
class GYxExprTree {
public:
  enum EquationType { kInvalid = 0, kNumber = 1, kExpression = 2 };

  // `references`: one for each parameter name of the text, in its order. `unit`: that of the value.
  GYxExprTree(std::wstring text, GYxReals references, GYxUnitComplex const& unit, GYxUnitContext const&);
  virtual ~GYxExprTree();

  std::wstring GetText() const;  // with the present names
  GYxReals const& GetReferences() const { return m_references; }
  // From the present values of the references. Fails, and leaves `value`, when one of them is gone or the
  // result is no number; the message names `owner`.
  BLxResult Evaluate(std::wstring const& owner, double& value) const;
  // The same from other parameters, one for each reference.
  BLxResult Evaluate(std::wstring const& owner, GYxReals const& parameters, double& value) const;

protected:
  friend class GYxExpression;
  std::wstring m_text;
  GYxReals m_references;
  GYxUnitComplex m_unit;
  GYxUnitContext m_documentUnits;
};

// An expression that is one number, with or without a unit.
class GYxExprNumeric : public GYxExprTree {
public:
  using GYxExprTree::GYxExprTree;

  GYxUnitComplex const* GetUnit() const { return &m_unit; }  // the one it was written or read in
  std::uint16_t GetDisplayWord() const;                      // its number of decimals
};
