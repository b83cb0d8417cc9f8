#pragma once

#include <memory>

#include "host/gy/units/GYxExprTree.h"

class OzeCloneCommander;
class OzeStream;

// The field in which a parameter keeps its expression, or none. Copies share the immutable tree.
class GYxExpression {
public:
  GYxExpression() = default;
  // The arguments of GYxExprTree; a text that is one number becomes a GYxExprNumeric.
  GYxExpression(std::wstring text, GYxReals references, GYxUnitComplex const& unit, GYxUnitContext const&);

  GYxExprTree const* Root() const { return m_root.get(); }

  void Save(OzeStream&) const;
  static GYxExpression Load(OzeStream&);
  // References to parameters that are not cloned stay with the originals.
  GYxExpression Clone(OzeCloneCommander&) const;

private:
  std::shared_ptr<GYxExprTree const> m_root;
};

void OzeSaveData(GYxExpression const&, OzeStream&);
void OzeLoadData(GYxExpression&, OzeStream&);
void OzeCloneData(GYxExpression const& from, GYxExpression& to, OzeCloneCommander&);
