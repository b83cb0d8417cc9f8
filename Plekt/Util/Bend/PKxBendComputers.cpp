// A double bend is worked out in its own plane. The first end lies at the origin and faces along x; the
// second lies at (gap, offset), with offset > 0. Both arcs have the middle radius rho, so their centres are
// (0, rho) and (gap, offset - rho), and W = (gap, offset - 2 rho) leads from one to the other.
//
// Ends that face each other are joined by the tangent that crosses between the circles: it rises by the angle
// of W plus asin(2 rho / |W|). Ends that face the same way are joined by the tangent along W.
#include "Plekt/Util/Bend/PKxBendComputers.h"

#include <cmath>
#include <numbers>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"

namespace {

constexpr char kSource[] = "Util/PKxBendComputers";
constexpr double kResabs = tjx::get_resabs();
constexpr double kPi = std::numbers::pi;

using Type = PKxDoubleBendComputer::EDoubleBendType;

struct DoubleBend {
  KyGePoint3d origin;
  KyGeVector3d x, y;
  double gap, offset, rho;
  bool turnsBack;  // both ends face the same way

  double Rise() const { return offset - 2 * rho; }
  double CentreDistance() const { return std::hypot(gap, Rise()); }
  // What two arcs of 45 degrees rise by themselves.
  double LeastOffsetAtFortyFive() const { return (2 - std::numbers::sqrt2) * rho; }

  // The circles overlap, or the second lies behind the first and too low for the sheet to pass between them.
  bool IsCramped() const { return CentreDistance() < 2 * rho - kResabs || (gap < 0 && Rise() < -kResabs); }
  double GapAtWhichCirclesTouch() const { return std::sqrt(4 * rho * rho - Rise() * Rise()); }

  KyGeCircArc3d FirstArc(double radius, double turn) const
  {
    return {origin + y * radius, x.crossProduct(y), -y, radius, 0, turn};
  }

  PKxContour Path() const
  {
    bool const touching = CentreDistance() < (turnsBack ? 0 : 2 * rho) + kResabs;
    if (turnsBack && touching)
      return {PKxEdgeBounds(FirstArc(rho, kPi))};
    double const turn = turnsBack ? std::atan2(std::max(Rise(), 0.0), gap)
                                  : std::atan2(std::abs(Rise()) < kResabs ? 0 : Rise(), gap) +
                                        (touching ? kPi / 2 : std::asin(2 * rho / CentreDistance()));
    KyGeCircArc3d const first = FirstArc(rho, turn);
    KyGePoint3d const centre = origin + x * gap + y * (offset - rho);
    KyGeCircArc3d const second = turnsBack ? KyGeCircArc3d(centre, x.crossProduct(y), -y, rho, turn, kPi)
                                           : KyGeCircArc3d(centre, y.crossProduct(x), y, rho, -turn, 0);
    PKxContour path;
    if (turn * rho > kResabs)
      path.emplace_back(first);
    if (!touching)
      path.emplace_back(KyGeLineSeg3d(first.endPoint(), second.startPoint()));
    if ((second.endAng() - second.startAng()) * rho > kResabs)
      path.emplace_back(second);
    return path;
  }
};

bool Fits(Type type, DoubleBend const& bend, double thickness, double radius)
{
  if (type == Type::kRoundU)
    return bend.offset >= radius / 10 + thickness - kResabs;
  if (type == Type::kFortyFive)
    return bend.offset >= bend.LeastOffsetAtFortyFive() - kResabs;
  if (bend.turnsBack)
    return bend.Rise() >= -kResabs;
  if (type != Type::kFixedEdges)
    return true;
  return bend.CentreDistance() >= 2 * radius - kResabs &&
         (bend.gap >= -kResabs || bend.offset >= 2 * radius - kResabs);
}

double GapNeeded(Type type, DoubleBend const& bend)
{
  if (type == Type::kFlatU || type == Type::kRoundU)
    return 0;
  if (type == Type::kFortyFive)
    return bend.offset + (std::numbers::sqrt2 - 1) * 2 * bend.rho;
  return !bend.turnsBack && bend.IsCramped() ? bend.GapAtWhichCirclesTouch() : bend.gap;
}

// Of the change of the gap.
double ShareOfFirstEnd(Type type, PKxUtil::ECornerType corner)
{
  if ((type != Type::kGeneral && type != Type::kFixedEdges) || corner == PKxUtil::kSecondOverlaps)
    return 0;
  return corner == PKxUtil::kFirstOverlaps ? 1 : 0.5;
}

void Move(KyGePoint3d& start, KyGePoint3d& end, KyGeVector3d const& way)
{
  start += way;
  end += way;
}

}  // namespace

BLxResult PKxSingleBendComputer::Compute(PKxUtil::ECornerType, KyGePoint3d& a1, KyGePoint3d& a2,
                                         KyGeVector3d const& normalA, KyGePoint3d& b1, KyGePoint3d& b2,
                                         KyGeVector3d const& normalB, std::vector<PKxContour>& outlines)
{
  KyGeVector3d const axis = normalB.crossProduct(normalA).normal();
  if (axis.isZeroLength())
    return PKxCode::kNotFound;
  KyGePoint3d corner, onSecond;
  if (!KyGeLine3d(a1, normalA).projIntersectWith(KyGeLine3d(b1, normalB), axis, corner, onSecond))
    return {};

  double const angle = normalA.angleTo(normalB);
  double const distance = a1.distanceTo(corner) - m_radius / std::tan(angle / 2);
  Move(a1, a2, normalA * distance);
  Move(b1, b2, normalB * distance);
  KyGeVector3d const outward = normalA.crossProduct(axis).normal();
  outlines.push_back(
      {PKxEdgeBounds(KyGeCircArc3d(a1 - outward * m_radius, axis, outward, m_radius, 0, kPi - angle))});
  return {};
}

Type PKxDoubleBendComputer::TypeFor(PKxBendType::PKxBendTypeValue joggleType)
{
  switch (joggleType) {
    case PKxBendType::kDoubleBendKind1:
      return kFixedEdges;
    case PKxBendType::kDoubleBendKind2:
      return kFortyFive;
    case PKxBendType::kDoubleBendKind3:
      return kFlatU;
    case PKxBendType::kDoubleBendKind4:
      return kRoundU;
    default:
      return kGeneral;
  }
}

bool PKxDoubleBendComputer::Suits(KyGeVector3d const& normalA, KyGeVector3d const& normalB) const
{
  if (normalA.isCodirectionalTo(normalB, kResolution))
    return m_type != kFortyFive;
  return normalA.isParallelTo(normalB, kResolution) && m_type != kFlatU && m_type != kRoundU;
}

BLxResult PKxDoubleBendComputer::Compute(PKxUtil::ECornerType type, KyGePoint3d& a1, KyGePoint3d& a2,
                                         KyGeVector3d const& normalA, KyGePoint3d& b1, KyGePoint3d& b2,
                                         KyGeVector3d const& normalB, std::vector<PKxContour>& outlines)
{
  KyGeTolScope const precise(kResolution);
  if (a1.isEqualTo(b1))
    return PKxCode::kNotFound;
  KyGeVector3d const across = (b1 - a1).orthoProject(normalA);
  DoubleBend bend{.origin = a1,
                  .x = normalA,
                  .y = across.normal(),
                  .gap = (b1 - a1).dotProduct(normalA),
                  .offset = across.length(),
                  .rho = m_radius + m_thickness / 2,
                  .turnsBack = normalA.dotProduct(normalB) > 0};
  if (!Suits(normalA, normalB))
    return BLxError(PKxCode::kDoubleBendInvalid, kSource);
  if (bend.y.isZeroLength() || !Fits(m_type, bend, m_thickness, m_radius))
    return BLxError(m_type == kFlatU ? PKxCode::kDoubleBendKindUnfit : PKxCode::kDoubleBendInvalid, kSource);

  double const growth = GapNeeded(m_type, bend) - bend.gap, share = ShareOfFirstEnd(m_type, type);
  Move(a1, a2, normalA * (-growth * share));
  Move(b1, b2, normalA * (growth * (1 - share)));
  bend.origin = a1;
  bend.gap += growth;
  outlines.push_back(m_type == kRoundU ? PKxContour{PKxEdgeBounds(bend.FirstArc(bend.offset / 2, kPi))}
                                       : bend.Path());
  return {};
}
