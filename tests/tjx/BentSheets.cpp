#include "tests/tjx/BentSheets.h"

#include <cmath>
#include <deque>

namespace bent {
namespace {

// A point of the front skin and the direction in which the sheet runs there.
struct Station {
  KyGePoint3d front;
  double heading = 0;

  KyGeVector3d Normal() const { return {-std::sin(heading), 0, std::cos(heading)}; }
  KyGePoint3d Back() const { return front - Normal() * kThickness; }

  Station After(Piece const& piece, double share) const
  {
    if (piece.angle == 0)
      return {front + KyGeVector3d{std::cos(heading), 0, std::sin(heading)} * (piece.length * share),
              heading};
    double const toAxis = piece.angle > 0 ? piece.radius : -piece.radius - kThickness;
    Station next{front, heading + piece.angle * share};
    next.front = front + (Normal() - next.Normal()) * toAxis;
    return next;
  }
};

std::unique_ptr<KyGeCurve3d> Through(Piece const& piece, KyGePoint3d const& a, KyGePoint3d const& b,
                                     KyGePoint3d const& c)
{
  if (piece.angle == 0)
    return std::make_unique<KyGeLineSeg3d>(a, c);
  return std::make_unique<KyGeCircArc3d>(a, b, c);
}

}  // namespace

TJxBODY Sheet(std::vector<Piece> const& pieces, double width)
{
  Station at;
  std::deque<std::unique_ptr<KyGeCurve3d>> section;
  section.push_back(std::make_unique<KyGeLineSeg3d>(at.Back(), at.front));
  for (Piece const& piece : pieces) {
    Station const middle = at.After(piece, 0.5), end = at.After(piece, 1);
    section.push_back(Through(piece, at.front, middle.front, end.front));
    section.push_front(Through(piece, end.Back(), middle.Back(), at.Back()));
    at = end;
  }
  section.push_back(std::make_unique<KyGeLineSeg3d>(at.front, at.Back()));

  std::vector<KyGePoint3d> points;
  std::vector<KyGeCurve3d const*> curves;
  for (auto const& curve : section) {
    curve->hasStartPoint(points.emplace_back());
    curves.push_back(curve.get());
  }
  TJxBODY wire;
  EXPECT_OK(tjx::build_wire(true, points, curves, wire));
  return Swept(wire, {0, width, 0});
}

double FlatLength(std::vector<Piece> const& pieces)
{
  double length = 0;
  for (Piece const& piece : pieces)
    length += piece.length + std::abs(piece.angle) * (piece.radius + kKFactor * kThickness);
  return length;
}

double ConstantKFactor::k_factor(double, double, double, std::uint32_t& error)
{
  ++questions;
  error = m_error;
  return m_value;
}

void Prepare(TJxUnfold& unfold, TJxBODY const& body)
{
  unfold.set_body(body);
  unfold.set_thickness(kThickness);
  unfold.set_alignment(tjx::find_face_at_point(body, {0.01, 0.01, 0}, 1e-6), {}, KyGeVector3d::kXAxis);
  unfold.set_flatpattern_compute();
  unfold.set_for_refold(true);
  unfold.set_default_deformation_method(std::make_shared<ConstantKFactor>(kKFactor));
}

}  // namespace bent
