#pragma once

#include <cstdint>
#include <string>

#include "host/oze/OzeIDed.h"

class QHxXmlElement;

// A formula for the bends within a bound:  0 deg < β ≤ 90 deg :  β * (ρ + 0.4 * μ)
//
// Formula and limits are expressions (GYxUnitUtil.h); the formula may use the four symbols below. A side of
// the bound without number or without operator is open.
class PKxCustomBoundedEquation : public OzeIDed {
  OZE_PERSISTENT(PKxCustomBoundedEquation)

public:
  enum CustomEquationOperator : std::uint32_t { kLess = 0, kLessOrEqual = 1, kEqual = 2, kNoOperator = 3 };
  static constexpr wchar_t kAngle = L'β', kThickness = L'μ', kRadius = L'ρ', kPi = L'π';

  PKxCustomBoundedEquation() = default;
  explicit PKxCustomBoundedEquation(OzeRef<PKxCustomBoundedEquation> const& source)
      : PKxCustomBoundedEquation(*source)
  {
  }
  // `bound` as GetBoundText writes it.
  PKxCustomBoundedEquation(std::wstring const& bound, std::wstring equation);
  bool ClonesWithOwner() const override { return true; }
  bool operator==(PKxCustomBoundedEquation const&) const;

  std::wstring const& GetEquation() const { return m_equation; }
  void SetEquation(std::wstring equation) { m_equation = std::move(equation); }
  std::wstring const& GetFirNumber() const { return m_firstNumber; }
  void SetFirNumber(std::wstring const& number) { m_firstNumber = number; }
  CustomEquationOperator GetFirOperator() const { return m_firstOperator; }
  void SetFirOperator(CustomEquationOperator comparison) { m_firstOperator = comparison; }
  std::wstring const& GetVariable() const { return m_variable; }
  bool HasKnownVariable() const;  // angle, thickness or radius; else the bound never holds
  void SetVariable(std::wstring const& variable) { m_variable = variable; }
  CustomEquationOperator GetLastOperator() const { return m_lastOperator; }
  void SetLastOperator(CustomEquationOperator comparison) { m_lastOperator = comparison; }
  std::wstring const& GetLastNumber() const { return m_lastNumber; }
  void SetLastNumber(std::wstring const& number) { m_lastNumber = number; }

  // The five pieces of the bound with nothing between them: "0 deg≤β<90 deg", "ρ<2 mm".
  std::wstring GetBoundText() const;
  static CustomEquationOperator ConvertBoundOperator(wchar_t);
  // Whether the bound holds for this value of the variable, given the values of its two numbers. Within the
  // kernel's resolution of a limit the value counts as that limit.
  bool Contains(double value, double first, double last) const;

  int SaveAttributes(QHxXmlElement&) const;
  void LoadAttributes(QHxXmlElement const&, int version);

private:
  void Fields(OzeFields&);
  void ReadBoundText(std::wstring const&);

  std::wstring m_equation;
  std::wstring m_firstNumber;
  std::wstring m_lastNumber;
  std::wstring m_variable;
  CustomEquationOperator m_firstOperator = kNoOperator;
  CustomEquationOperator m_lastOperator = kNoOperator;
};
