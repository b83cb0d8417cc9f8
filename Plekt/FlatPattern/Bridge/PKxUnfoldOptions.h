// What one run of the external unfolder is told. Plain values; lengths are centimetres.
#pragma once

#include <cstdint>
#include <string>

struct PKxBendAllowance {
  enum Method : std::int32_t { kNone, kKFactor, kBendTable };

  Method m_method = kKFactor;
  double m_kFactor = 0.5;
  std::string m_bendTablePath;
};

// Transitions and corner reliefs in the library's numbers, in the order of a "KONTUR" line.
struct PKxContourCodes {
  std::int32_t bendCode = 0;
  double bendLength = 0, bendA = 0, bendB = 0;
  std::int32_t cornerCode = 0;
  double cornerLength = 0, cornerA = 0, cornerB = 0;
  double tolerance = 1e-4;
};

// The same in ours. The digit in the name of a variant or value is the kind that uses it.
struct PKxContourRecord {
  enum BendKind : std::int32_t { kNoTransition, kArc, kSmooth, kLine, kNoBendRelief };
  enum CornerKind : std::int32_t { kNoCornerRelief, kRound, kSquare, kStraight };

  void Clear();
  // From a value of PKxReliefType and its size. The corner's length stays.
  void SetCornerRelief(std::int32_t reliefType, double size, std::int32_t roundVariant = 0);
  // Codes that it has no word for keep their values.
  void ToCodes(PKxContourCodes& codes) const;

  std::int32_t m_bendKind = kNoTransition, m_bendVariant = 0;
  double m_bendLength = 0;
  double m_bendValue1a = 0, m_bendValue1b = 0, m_bendValue2a = 0.1, m_bendValue2b = 0.1;
  std::int32_t m_cornerKind = kNoCornerRelief;
  std::int32_t m_cornerVariant3 = 2, m_cornerVariant1 = 0, m_cornerVariant2 = 0;
  double m_cornerValue2a = 0, m_cornerValue2b = 0, m_cornerValue2c = 0, m_cornerValue2d = 0;
  double m_cornerValue1a = 0, m_cornerValue1b = 0, m_cornerValue3 = 0.1;
  double m_cornerLength = 0;
};

struct PKxUnfoldOptions {
  // Transitions and reliefs reach four times as far. What is not above 0 is passed over.
  void SetReferenceThickness(double thickness);
  void SetBendKind(std::int32_t kind);
  // An arc with this radius.
  void SetBendKindValue(std::int32_t variant, double value);
  // A length of 0 stands for the usual reach.
  void SetCornerKind(std::int32_t kind, double length);

  bool m_contourSwitch = false;  // the blank is the third body of the result
  std::int32_t m_mode = 0;
  double m_thickness = 0;  // 0: the library measures it
  double m_referenceThickness = 0.1;
  double m_firstTolerance = 1e-5, m_secondTolerance = 1e-5;  // of the library's two steps
  double m_modeValue = 0.01;
  PKxBendAllowance m_bendAllowance;
  PKxContourRecord m_contour;
  bool m_isUpdate = false;  // the user has seen this pattern before, and its warnings
};
