/*
 * Stores an expression as its text plus references matched to the names in it by position. The
 * names in the text may thus be out of date: GetText puts in the present ones, and Evaluate
 * ignores them and hands out parameters in order. Loading and cloning go through the constructor,
 * which decides anew from the text whether it is a single number.
 */
#include "host/gy/units/GYxExpression.h"

#include "host/gy/core/GYxReal.h"
#include "host/gy/units/GYxExprEvaluator.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"

GYxExprTree::GYxExprTree(std::wstring text, GYxReals references, GYxUnitComplex const& unit,
                         GYxUnitContext const& context)
    : m_text(std::move(text)),
      m_references(std::move(references)),
      m_unit(unit),
      m_documentUnits(context.Length(), context.Angle())
{
}

GYxExprTree::~GYxExprTree() = default;

std::wstring GYxExprTree::GetText() const
{
  std::wstring text;
  std::size_t copied = 0;
  auto reference = m_references.begin();
  for (GYxExprLexer lexer(m_text); !lexer.AtEnd() && reference != m_references.end(); lexer.Advance()) {
    if (lexer.Kind() != GYxExprToken::kName)
      continue;
    // The iterator moves on even past an empty reference, whose old name then stays in the text,
    // so later names keep their partners. If b in "a+b*2" is now called width, the result is
    // "a+width*2".
    if (OzeRef<GYxReal> const& parameter = *reference++) {
      // Works because the lexer's tokens point into m_text itself.
      auto const start = static_cast<std::size_t>(lexer.Text().data() - m_text.data());
      text += m_text.substr(copied, start - copied) + parameter->GetName();
      copied = start + lexer.Text().size();
    }
  }
  return text + m_text.substr(copied);
}

BLxResult GYxExprTree::Evaluate(std::wstring const& owner, double& value) const
{
  return Evaluate(owner, m_references, value);
}

BLxResult GYxExprTree::Evaluate(std::wstring const& owner, GYxReals const& parameters, double& value) const
{
  auto reference = parameters.begin();
  // A named variable, because the evaluator keeps only a reference to it. The k-th name asked for
  // gets the k-th parameter; an empty or absent one gives null, and the evaluator refuses the
  // text.
  GYxExprEvaluator::Lookup const inOrder = [&](std::wstring_view) -> GYxReal const* {
    return reference != parameters.end() ? (reference++)->Get() : nullptr;
  };
  GYxExprEvaluator evaluator(m_text, m_documentUnits, inOrder);
  std::optional<double> const result = evaluator.Evaluate(m_unit);
  if (!result)
    return evaluator.Refusal(owner);
  value = *result;
  return {};
}

std::uint16_t GYxExprNumeric::GetDisplayWord() const
{
  return GYxSingleNumber::Read(m_text).value_or(GYxSingleNumber{}).decimals;
}

GYxExpression::GYxExpression(std::wstring text, GYxReals references, GYxUnitComplex const& unit,
                             GYxUnitContext const& context)
{
  // A single number names no parameters, so its references are dropped. Its own unit, if written,
  // replaces the given one.
  if (std::optional<GYxSingleNumber> const single = GYxSingleNumber::Read(text))
    m_root =
        std::make_shared<GYxExprNumeric>(std::move(text), GYxReals{}, single->unit.value_or(unit), context);
  else
    m_root = std::make_shared<GYxExprTree>(std::move(text), std::move(references), unit, context);
}

// Load must read in this same order: presence, text, references, then the units of the value, of
// lengths and of angles.
void GYxExpression::Save(OzeStream& stream) const
{
  stream.Write(m_root != nullptr);
  if (!m_root)
    return;
  stream.Write(m_root->m_text);
  stream.Write(m_root->m_references);
  for (GYxUnitComplex const& unit :
       {m_root->m_unit, m_root->m_documentUnits.Length(), m_root->m_documentUnits.Angle()})
    OzeSaveData(unit, stream);
}

GYxExpression GYxExpression::Load(OzeStream& stream)
{
  bool present = false;
  stream.Read(present);
  if (!present)
    return {};

  std::wstring text;
  GYxReals references;
  GYxUnitComplex unit, length, angle;
  stream.Read(text);
  stream.Read(references);
  for (GYxUnitComplex* stored : {&unit, &length, &angle})
    OzeLoadData(*stored, stream);
  return {std::move(text), std::move(references), unit, {length, angle}};
}

GYxExpression GYxExpression::Clone(OzeCloneCommander& commander) const
{
  if (!m_root)
    return {};
  GYxReals references;
  // Each reference is carried over in its place, since the copied text finds its parameters by
  // position.
  for (OzeRef<GYxReal> const& reference : m_root->m_references)
    references.push_back(commander.CloneRef(reference));
  return {m_root->m_text, std::move(references), m_root->m_unit, m_root->m_documentUnits};
}

void OzeSaveData(GYxExpression const& expression, OzeStream& stream)
{
  expression.Save(stream);
}

void OzeLoadData(GYxExpression& expression, OzeStream& stream)
{
  expression = GYxExpression::Load(stream);
}

void OzeCloneData(GYxExpression const& from, GYxExpression& to, OzeCloneCommander& commander)
{
  to = from.Clone(commander);
}
