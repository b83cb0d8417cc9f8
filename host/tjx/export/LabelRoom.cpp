#include "host/tjx/export/LabelRoom.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tjx {
namespace {

using Stroke = std::vector<KyGePoint2d>;

int CountCrossings(Stroke const& stroke, LabelBox const& box)
{
  int crossings = 0;
  for (std::size_t i = 1; i < stroke.size(); ++i) {
    double first = 0, last = 1;  // the stretch of this side that lies within the box
    for (KyGeVector2d const& axis : {box.right, box.up}) {
      double const start = (stroke[i - 1] - box.middle).dotProduct(axis);
      double const length = (stroke[i] - stroke[i - 1]).dotProduct(axis);
      double const reach = axis.dotProduct(axis);
      double const in = (-reach - start) / length, out = (reach - start) / length;
      first = std::max(first, std::min(in, out));
      last = std::min(last, std::max(in, out));
    }
    crossings += first < last;
  }
  return crossings;
}

double Distance(KyGePoint2d const& point, Label const& label)
{
  KyGeVector2d const line = label.to - label.from;
  double const share = (point - label.from).dotProduct(line) / std::max(line.dotProduct(line), 1e-12);
  return point.distanceTo(label.from + line * std::clamp(share, 0.0, 1.0));
}

// Read from below or from the right, as on any drawing.
KyGeVector2d ReadingOf(Label const& label)
{
  // A line that is a hair from upright is read like one that isn't.
  constexpr KyGeVector2d kForwards(1, 0.02);
  KyGeVector2d const line = (label.to - label.from).normal();
  double const forwards = line.dotProduct(kForwards);
  return forwards > 0 ? line : forwards < 0 ? -line : KyGeVector2d(1, 0);
}

LabelBox FindRoom(Label const& label, std::vector<Label> const& all, std::vector<Stroke> const& strokes,
                  double letter)
{
  constexpr double kGap = 0.3, kStep = 0.5;  // in sizes of the font
  constexpr int kRows = 10;
  constexpr double kCrossing = 1e3, kNearerToAnother = 1e6;  // a step along the line costs 1

  KyGeVector2d const right = ReadingOf(label) * letter, up = right.perpVector();
  // Letters are about half as wide as high. The rest is room on either side.
  double const halfWidth = (label.text.size() + 2) / 4.0;
  double const halfLine = label.from.distanceTo(label.to) / letter / 2;
  int const steps = static_cast<int>(std::max(halfLine - halfWidth, halfWidth) / kStep) + 1;

  LabelBox best;
  double least = std::numeric_limits<double>::max();
  auto const consider = [&](int row, int step, int side) {
    double cost = 2 * row + std::abs(step);
    if (cost >= least)
      return;
    KyGePoint2d const middle = label.from + (label.to - label.from) / 2 + right * (step * kStep) +
                               up * (side * (kGap + 0.5 + row * kStep));
    LabelBox const box{middle, right * halfWidth, up / 2};
    for (Stroke const& stroke : strokes)
      cost += kCrossing * CountCrossings(stroke, box);
    for (Label const& other : all)
      cost += kNearerToAnother * (Distance(middle, other) < Distance(middle, label));
    if (cost < least) {
      least = cost;
      best = box;
    }
  };
  for (int row = 0; row < kRows; ++row)
    for (int step = 0; step <= steps; ++step)
      for (int const side : {1, -1})
        for (int const way : {1, -1})
          consider(row, way * step, side);
  return best;
}

}  // namespace

std::vector<KyGePoint2d> LabelBox::Corners() const
{
  return {middle - right + up, middle + right + up, middle - right - up, middle + right - up};
}

std::vector<LabelBox> place_labels(std::vector<Label> const& labels, std::vector<Stroke> strokes,
                                   double letter)
{
  std::vector<LabelBox> boxes;
  for (Label const& label : labels) {
    boxes.push_back(FindRoom(label, labels, strokes, letter));
    strokes.push_back(boxes.back().Corners());
  }
  return boxes;
}

}  // namespace tjx
