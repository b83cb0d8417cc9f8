// What all curves answer alike. Lines and circles have closed formulas; the others are searched along their
// samples.

#include <algorithm>

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGeNurbCurve3d.h"
#include "host/kyge/KyGePlane.h"

namespace {

// So many that a curve does nothing unseen between two of them.
int TellingSampleCount(KyGeCurve3d const& curve)
{
  auto const* spline = dynamic_cast<KyGeSplineEnt3d const*>(&curve);
  // A spline of 10 control points gets 73 samples.
  return 33 + (spline != nullptr ? 4 * spline->numControlPoints() : 0);
}

// Of an unbounded line, the piece from 0 to 1.
KyGeInterval SampledRange(KyGeCurve3d const& curve)
{
  KyGeInterval const range = curve.interval();
  return range.isBounded() ? range : KyGeInterval(0.0, 1.0);
}

double ParameterAt(KyGeInterval const& range, int index, int count)
{
  // Needs a count of at least 2. The first and last index give the bounds exactly, so the samples
  // include the true ends.
  return std::lerp(range.lowerBound(), range.upperBound(), static_cast<double>(index) / (count - 1));
}

KyArray<KyGePoint3d> TellingSamples(KyGeCurve3d const& curve)
{
  KyArray<KyGePoint3d> samples;
  curve.getSamplePoints(TellingSampleCount(curve), samples);
  return samples;
}

template <class Cost>
KyGePoint3d Costliest(KyArray<KyGePoint3d> const& points, Cost const& cost)
{
  return *std::ranges::max_element(points, {}, cost);
}

template <class Cost>
KyGePoint3d Cheapest(KyGeCurve3d const& curve, Cost const& cost)
{
  // There is a dip to choose from in any case: the first sample of lowest cost passes the test in
  // findDips.
  return std::ranges::min(curve.findDips(cost), {}, cost);
}

// Five-point Gauss rule for the speed.
double GaussLength(KyGeCurve3d const& curve, double from, double to)
{
  constexpr std::pair<double, double> kNodes[] = {{0.0, 0.5688888888888889},
                                                  {-0.5384693101056831, 0.4786286704993665},
                                                  {0.5384693101056831, 0.4786286704993665},
                                                  {-0.9061798459386640, 0.2369268850561891},
                                                  {0.9061798459386640, 0.2369268850561891}};
  // The nodes span -1 to 1 and the weights add up to 2, so half scales both. At constant speed 3
  // from 0 to 2 the sum is 6 and half is 1. The absolute value keeps the length of a backward
  // range positive.
  double const half = (to - from) / 2;
  double sum = 0;
  for (auto const& [node, weight] : kNodes) {
    KyGeVector3d velocity;
    curve.evalPoint(from + half * (1 + node), &velocity);
    sum += weight * velocity.length();
  }
  return sum * std::abs(half);
}

double RefinedLength(KyGeCurve3d const& curve, double from, double to, double whole, int halvingsLeft)
{
  double const middle = (from + to) / 2;
  double const left = GaussLength(curve, from, middle);
  double const right = GaussLength(curve, middle, to);
  // The halves are accepted once they agree with the whole, in proportion for long pieces and
  // absolutely for short ones. Written with a negation, the test also ends on NaN instead of
  // halving all the way down.
  if (halvingsLeft == 0 || !(std::abs(left + right - whole) > KyGe::kNoise * (1 + whole)))
    return left + right;
  return RefinedLength(curve, from, middle, left, halvingsLeft - 1) +
         RefinedLength(curve, middle, to, right, halvingsLeft - 1);
}

// Appends the parameters after `from`, up to `to`.
void SplitIntoChords(KyGeCurve3d const& curve, double from, double to, double chordTolerance,
                     int halvingsLeft, KyArray<double>& parameters)
{
  KyGeLineSeg3d const chord(curve.evalPoint(from), curve.evalPoint(to));
  auto const strays = [&](double share) {
    return chord.distanceTo(curve.evalPoint(std::lerp(from, to, share))) > chordTolerance;
  };
  // The uneven shares catch an S shape that crosses its chord in the middle. With no halvings left
  // the piece is taken as it is.
  if (halvingsLeft == 0 || std::ranges::none_of(std::array{0.5, 0.11, 0.29, 0.71, 0.89}, strays)) {
    parameters.push_back(to);
    return;
  }
  // The first half goes first so that the parameters stay in running order; `from` itself is the
  // caller's to add.
  SplitIntoChords(curve, from, (from + to) / 2, chordTolerance, halvingsLeft - 1, parameters);
  SplitIntoChords(curve, (from + to) / 2, to, chordTolerance, halvingsLeft - 1, parameters);
}

}  // namespace

bool KyGeCurve3d::isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol) const
{
  if (other.type() != type())
    return false;
  // Points are compared share by share, so the same path run backwards is not equal, and splines
  // with different numbers of control points already differ in their sample counts.
  return std::ranges::equal(TellingSamples(*this), TellingSamples(static_cast<KyGeCurve3d const&>(other)),
                            [&](KyGePoint3d const& a, KyGePoint3d const& b) { return a.isEqualTo(b, tol); });
}

KyGeInterval KyGeCurve3d::interval() const
{
  KyGeInterval range;
  getInterval(range);
  return range;
}

KyGePoint3d KyGeCurve3d::evalShare(double share, KyGeVector3d* firstDerivative) const
{
  KyGeInterval const range = SampledRange(*this);
  // The derivative is by the parameter, not by the share.
  return evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share), firstDerivative);
}

bool KyGeCurve3d::hasStartPoint(KyGePoint3d& point) const
{
  KyGeInterval const range = interval();
  if (range.isBounded())
    point = evalPoint(range.lowerBound());
  return range.isBounded();
}

bool KyGeCurve3d::hasEndPoint(KyGePoint3d& point) const
{
  KyGeInterval const range = interval();
  if (range.isBounded())
    point = evalPoint(range.upperBound());
  return range.isBounded();
}

KyGePoint3d KyGeCurve3d::closestPointTo(KyGePoint3d const& point, KyGeTol const& tol) const
{
  KyGeInterval const range = interval();
  double const parameter = paramOf(point, tol);
  if (range.contains(parameter))
    return evalPoint(parameter);
  // The far side of an ellipse can hold a second foot.
  if (type() == KyGe::kEllipArc3d)
    return Cheapest(*this, [&](KyGePoint3d const& on) { return on.distanceTo(point); });
  // On a segment or a circular arc the distance grows steadily away from the foot, so the nearer
  // end is the nearest point.
  KyGePoint3d const start = evalPoint(range.lowerBound());
  KyGePoint3d const end = evalPoint(range.upperBound());
  return point.distanceTo(start) <= point.distanceTo(end) ? start : end;
}

bool KyGeCurve3d::getNormalPoint(KyGePoint3d const& point, KyGePoint3d& foot, KyGeTol const& tol) const
{
  KyGePoint3d const nearest = closestPointTo(point, tol);
  KyGeVector3d tangent;
  evalPoint(paramOf(nearest, tol), &tangent);
  // Where an end is merely the nearest point, the way to the given point leans along the tangent.
  // For the segment (0, 0) to (1, 0) and the point (3, 4) it is (2, 4), 2 of it along the curve,
  // so there is no foot.
  if (std::abs((point - nearest).dotProduct(KyGe::Unit(tangent))) > tol.equalPoint())
    return false;
  foot = nearest;
  return true;
}

double KyGeCurve3d::distanceTo(KyGePoint3d const& point, KyGeTol const& tol) const
{
  return point.distanceTo(closestPointTo(point, tol));
}

double KyGeCurve3d::distanceTo(KyGeCurve3d const& other, KyGeTol const& tol) const
{
  auto const* straight = dynamic_cast<KyGeLinearEnt3d const*>(this);
  auto const* otherStraight = dynamic_cast<KyGeLinearEnt3d const*>(&other);
  // The search runs on a curve that is not straight, since an unbounded line would be sampled from
  // 0 to 1 only. A straight one against a curve swaps the roles once, and two straight ones skip
  // the search.
  if (straight == nullptr)
    return other.distanceTo(Cheapest(*this, [&](KyGePoint3d const& on) { return other.distanceTo(on, tol); }),
                            tol);
  if (otherStraight == nullptr)
    return other.distanceTo(*this, tol);
  KyGePoint3d here, there;
  straight->getClosestPoints(*otherStraight, here, there);
  return here.distanceTo(there);
}

bool KyGeCurve3d::isOn(KyGePoint3d const& point, KyGeTol const& tol) const
{
  return distanceTo(point, tol) <= tol.equalPoint();
}

// Every dip among the samples is narrowed by golden section.
KyArray<KyGePoint3d> KyGeCurve3d::findDips(std::function<double(KyGePoint3d const&)> const& cost) const
{
  constexpr int kNarrowings = 70;
  int const count = TellingSampleCount(*this);
  KyGeInterval const range = SampledRange(*this);
  std::vector<double> costs;
  for (KyGePoint3d const& sample : TellingSamples(*this))
    costs.push_back(cost(sample));

  KyArray<KyGePoint3d> dips;
  for (int i = 0; i < count; ++i) {
    // A dip is lower than the sample before it and not higher than the one after, so a run of
    // equal costs counts once. An end has one neighbour and can be a dip too.
    if ((i > 0 && costs[i - 1] <= costs[i]) || (i + 1 < count && costs[i + 1] < costs[i]))
      continue;
    double low = ParameterAt(range, std::max(i - 1, 0), count);
    double high = ParameterAt(range, std::min(i + 1, count - 1), count);
    for (int step = 0; step < kNarrowings; ++step) {
      // Each step keeps 0.618 of the bracket, on the side of the cheaper inner point; after 70
      // steps about 2e-15 of it is left. This takes a single dip per bracket for granted.
      double const reach = (high - low) / std::numbers::phi;
      if (cost(evalPoint(high - reach)) < cost(evalPoint(low + reach)))
        high = low + reach;
      else
        low = high - reach;
    }
    dips.push_back(evalPoint(low));
  }
  return dips;
}

double KyGeCurve3d::length(KyGeInterval const& range, KyGeTol const&) const
{
  constexpr int kMostHalvings = 30;
  int const count = TellingSampleCount(*this);
  double sum = 0;
  // Working from sample to sample keeps a short bend from hiding between the Gauss nodes of one
  // long piece.
  for (int i = 1; i < count; ++i) {
    double const from = ParameterAt(range, i - 1, count);
    double const to = ParameterAt(range, i, count);
    sum += RefinedLength(*this, from, to, GaussLength(*this, from, to), kMostHalvings);
  }
  return sum;
}

bool KyGeCurve3d::isClosed(KyGeTol const& tol) const
{
  KyGePoint3d start, end;
  // A curve shrunk to a point has equal ends too, but does not count as closed.
  return hasStartPoint(start) && hasEndPoint(end) && start.isEqualTo(end, tol) && !isDegenerate(tol);
}

bool KyGeCurve3d::isPlanar(KyGeTol const& tol) const
{
  // Curves other than splines are taken as flat without sampling.
  if (!isKindOf(KyGe::kSplineEnt3d))
    return true;
  KyArray<KyGePoint3d> const samples = TellingSamples(*this);
  // The sample farthest from the first, and then the one farthest from that chord, span a wide
  // triangle, so rounding tilts the plane little.
  KyGeLine3d const chord(samples[0],
                         Costliest(samples, [&](KyGePoint3d const& p) { return p.distanceTo(samples[0]); }));
  KyGePlane const plane(samples[0], chord.evalPoint(1),
                        Costliest(samples, [&](KyGePoint3d const& p) { return chord.distanceTo(p); }));
  return std::ranges::all_of(samples,
                             [&](KyGePoint3d const& p) { return plane.distanceTo(p) <= tol.equalPoint(); });
}

bool KyGeCurve3d::isDegenerate(KyGeTol const& tol) const
{
  KyArray<KyGePoint3d> const samples = TellingSamples(*this);
  return std::ranges::all_of(samples, [&](KyGePoint3d const& p) { return p.isEqualTo(samples[0], tol); });
}

void KyGeCurve3d::getSamplePoints(int count, KyArray<KyGePoint3d>& points) const
{
  // ParameterAt divides by count - 1.
  count = std::max(count, 2);
  KyGeInterval const range = SampledRange(*this);
  points.clear();
  for (int i = 0; i < count; ++i)
    points.push_back(evalPoint(ParameterAt(range, i, count)));
}

void KyGeCurve3d::getSamplePoints(double from, double to, double chordTolerance, KyArray<KyGePoint3d>& points,
                                  KyArray<double>* parameters) const
{
  constexpr int kMostHalvings = 16;
  // SplitIntoChords leaves out the first parameter, so the list starts with it. Sixteen halvings
  // allow up to 65536 chords.
  KyArray<double> found{from};
  SplitIntoChords(*this, from, to, chordTolerance, kMostHalvings, found);
  points.clear();
  for (double const parameter : found)
    points.push_back(evalPoint(parameter));
  if (parameters != nullptr)
    *parameters = std::move(found);
}
