/*
 * Turns transitions and corner reliefs into the numbers that the unfolder library understands, and
 * sets them up from a kind, a size or a relief type. The setters of PKxUnfoldOptions work out the
 * reach from the reference thickness at the time of the call, so the thickness has to be set
 * before them.
 */
#include "Plekt/FlatPattern/Bridge/PKxUnfoldOptions.h"

#include <tuple>

#include "Plekt/Styles/PKxOptionTypes.h"

namespace {

constexpr double kReachInThicknesses = 4;

// Each kind writes only the codes it uses. A kind without a case leaves the caller's values alone.
void BendToCodes(PKxContourRecord const& record, PKxContourCodes& codes)
{
  switch (record.m_bendKind) {
    case PKxContourRecord::kNoTransition:
      codes.bendCode = 0;
      break;
    case PKxContourRecord::kArc:
      // Variant 0 gives code 5 with the first value; any other variant gives 4 with the second.
      codes.bendCode = record.m_bendVariant == 0 ? 5 : 4;
      codes.bendA = record.m_bendVariant == 0 ? record.m_bendValue1a : record.m_bendValue1b;
      break;
    case PKxContourRecord::kSmooth:
      std::tie(codes.bendCode, codes.bendA, codes.bendB) =
          std::tuple(3, record.m_bendValue2a, record.m_bendValue2b);
      break;
    case PKxContourRecord::kLine:
      codes.bendCode = 1;
      break;
    case PKxContourRecord::kNoBendRelief:
      codes.bendCode = 13;
      break;
    default:
      break;
  }
}

void CornerToCodes(PKxContourRecord const& record, PKxContourCodes& codes)
{
  if (record.m_cornerKind == PKxContourRecord::kNoCornerRelief) {
    codes.cornerCode = 0;
  } else if (record.m_cornerKind == PKxContourRecord::kRound) {
    constexpr std::int32_t kByVariant[] = {5, 4, 11, 10, 21};
    // A variant outside the table is treated as 1, which keeps the index in range.
    std::int32_t const variant =
        record.m_cornerVariant1 >= 0 && record.m_cornerVariant1 <= 4 ? record.m_cornerVariant1 : 1;
    codes.cornerCode = kByVariant[variant];
    // Even variants use value 1b and odd ones 1a: variant 2 gives code 11 with 1b, variant 3 gives
    // 10 with 1a.
    codes.cornerA = variant % 2 == 0 ? record.m_cornerValue1b : record.m_cornerValue1a;
  } else if (record.m_cornerKind == PKxContourRecord::kSquare) {
    std::tie(codes.cornerCode, codes.cornerA, codes.cornerB) =
        record.m_cornerVariant2 == 0 ? std::tuple(8, record.m_cornerValue2a, record.m_cornerValue2b)
                                     : std::tuple(7, record.m_cornerValue2c, record.m_cornerValue2d);
  } else if (record.m_cornerKind == PKxContourRecord::kStraight && record.m_cornerVariant3 >= 0 &&
             record.m_cornerVariant3 <= 2) {
    // Variants 0 to 2 become codes 1 to 3. Only the last has a value of its own; the others keep
    // the caller's cornerA.
    codes.cornerCode = record.m_cornerVariant3 + 1;
    codes.cornerA = record.m_cornerVariant3 == 2 ? record.m_cornerValue3 : codes.cornerA;
  }
}

}  // namespace

// Members not named here go back to their initial values. The three named ones start at 0.1 and
// have to be set to 0 by hand; m_cornerVariant3 is 2 again afterwards.
void PKxContourRecord::Clear()
{
  *this = {.m_bendValue2a = 0, .m_bendValue2b = 0, .m_cornerValue3 = 0};
}

void PKxContourRecord::SetCornerRelief(std::int32_t reliefType, double size, std::int32_t roundVariant)
{
  switch (reliefType) {
    case PKxReliefType::kCornerRound:
    case PKxReliefType::kCornerRoundAtVertex:
    case PKxReliefType::kCornerArcWeld:
      m_cornerKind = kRound;
      m_cornerVariant1 = roundVariant;
      // A round relief keeps half the size, so 0.6 is stored as 0.3. The square one below keeps
      // the whole size in both its values.
      m_cornerValue1b = size / 2;
      break;
    case PKxReliefType::kCornerSquare:
    case PKxReliefType::kCornerSquareAtVertex:
      m_cornerKind = kSquare;
      m_cornerVariant2 = 0;
      m_cornerValue2a = m_cornerValue2b = size;
      break;
    case PKxReliefType::kCornerStraight:
      m_cornerKind = kStraight;
      m_cornerVariant3 = 2;
      // The size is not used here: a straight relief gets the fixed value 2, which ToCodes passes
      // on as code 3 with cornerA 2.
      m_cornerValue3 = 2;
      break;
    default:
      m_cornerKind = kNoCornerRelief;
  }
}

void PKxContourRecord::ToCodes(PKxContourCodes& codes) const
{
  BendToCodes(*this, codes);
  CornerToCodes(*this, codes);
  // Both lengths are copied for any kind, even one that has left its code alone.
  codes.bendLength = m_bendLength;
  codes.cornerLength = m_cornerLength;
}

void PKxUnfoldOptions::SetReferenceThickness(double thickness)
{
  if (thickness > 0)
    m_referenceThickness = thickness;
}

void PKxUnfoldOptions::SetBendKind(std::int32_t kind)
{
  // The reach is set for every kind: with the initial reference thickness of 0.1 it is 0.4.
  m_contour.m_bendKind = kind;
  m_contour.m_bendLength = m_contour.m_bendValue2a = m_contour.m_bendValue2b =
      kReachInThicknesses * m_referenceThickness;
}

void PKxUnfoldOptions::SetBendKindValue(std::int32_t variant, double value)
{
  SetBendKind(PKxContourRecord::kArc);
  m_contour.m_bendVariant = variant;
  (variant == 0 ? m_contour.m_bendValue1a : m_contour.m_bendValue1b) = value;
}

void PKxUnfoldOptions::SetCornerKind(std::int32_t kind, double length)
{
  m_contour.m_cornerKind = kind;
  // Only exactly 0 asks for the usual reach; a negative length is kept as given.
  m_contour.m_cornerLength = length == 0 ? kReachInThicknesses * m_referenceThickness : length;
}
