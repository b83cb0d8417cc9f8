#include "host/tjx/export/LabelRoom.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Strokes = std::vector<std::pair<KyGePoint2d, KyGePoint2d>>;
using Stroke = Strokes::value_type;

// In sizes of the font.
constexpr double kWidthOfLetter = 0.6;
constexpr double kHalfHeight = 0.5;
constexpr double kGap = 0.3;  // between the text and its line
constexpr double kStep = 0.5;
constexpr int kRows = 10;
constexpr double kCostOfTurning = 4;

double HalfWidthOf(std::string const& text)
{
  // The bytes that continue a letter of UTF-8 are none of their own.
  auto const letters = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
  return kWidthOfLetter * static_cast<double>(letters) / 2;
}

// Read from below or from the right, as on any drawing.
KyGeVector2d ReadingOf(KyGeVector2d const& direction)
{
  // A line that is a hair from upright is read like one that isn't.
  constexpr KyGeVector2d kForwards(1, 0.02);
  return direction.dotProduct(kForwards) < 0 ? -direction : direction;
}

// From the middle of the line to that of its text, in sizes of the font.
struct Way {
  double cost;
  KyGeVector2d offset;
  KyGeVector2d reading;
};

// The best first.
std::vector<Way> WaysFrom(KyGeVector2d const& line, double halfWidth)
{
  KyGeVector2d const along = line.length() > 0 ? ReadingOf(line.normal()) : KyGeVector2d(1, 0);
  KyGeVector2d const across = along.perpVector();
  int const steps = static_cast<int>((line.length() / 2 + halfWidth + kGap) / kStep) + 1;
  std::vector<Way> ways;
  for (int row = 0; row < kRows; ++row)
    for (int step = -steps; step <= steps; ++step)
      for (int side : {1, -1})
        for (bool turned : {false, true}) {
          double const away = kGap + (turned ? halfWidth : kHalfHeight) + row * kStep;
          ways.push_back({2 * row * kStep + std::abs(step) * kStep + (turned ? kCostOfTurning : 0),
                          along * (step * kStep) + across * (side * away),
                          turned ? ReadingOf(across) : along});
        }
  std::ranges::stable_sort(ways, {}, &Way::cost);
  return ways;
}

double Distance(KyGePoint2d const& point, Stroke const& stroke)
{
  auto const& [from, to] = stroke;
  KyGeVector2d const line = to - from;
  double const share = line.length() > 0 ? (point - from).dotProduct(line) / line.dotProduct(line) : 0;
  return point.distanceTo(from + line * std::clamp(share, 0.0, 1.0));
}

std::size_t CountCrossings(Strokes const& strokes, LabelRoom::Place const& place, KyGeVector2d const& half)
{
  return std::ranges::count_if(strokes, [&](Stroke const& stroke) {
    double first = 0, last = 1;  // the stretch of it that lies within the text's box
    auto const clip = [&](KyGeVector2d const& axis, double reach) {
      double const start = (stroke.first - place.middle).dotProduct(axis);
      double const length = (stroke.second - stroke.first).dotProduct(axis);
      double const in = (-reach - start) / length, out = (reach - start) / length;
      first = std::max(first, std::min(in, out));
      last = std::min(last, std::max(in, out));
    };
    clip(place.reading, half.x);
    clip(place.reading.perpVector(), half.y);
    return first < last;
  });
}

}  // namespace

LabelRoom::LabelRoom(KyGePoint2d const& low, KyGePoint2d const& high, double letter)
    : m_low(low), m_high(high), m_letter(letter)
{
}

void LabelRoom::Occupy(std::vector<KyGePoint2d> const& stroke)
{
  for (std::size_t i = 1; i < stroke.size(); ++i)
    m_strokes.emplace_back(stroke[i - 1], stroke[i]);
}

std::vector<LabelRoom::Place> LabelRoom::PlacesOf(std::vector<Label> const& labels)
{
  std::vector<Place> places;
  for (Label const& label : labels) {
    Place const place = places.emplace_back(PlaceOf(label, labels));
    KyGeVector2d const half = place.reading * (HalfWidthOf(label.text) * m_letter);
    for (double const height : {-kHalfHeight, 0.0, kHalfHeight}) {
      KyGePoint2d const middle = place.middle + place.reading.perpVector() * (height * m_letter);
      Occupy({middle - half, middle + half});
    }
  }
  return places;
}

LabelRoom::Place LabelRoom::PlaceOf(Label const& label, std::vector<Label> const& all) const
{
  double const halfWidth = HalfWidthOf(label.text);
  KyGeVector2d const line = label.to - label.from;
  KyGePoint2d const middle = label.from + line / 2;
  double const reach = line.length() / 2 + (kRows * kStep + 3 * halfWidth) * m_letter;
  Strokes near = m_strokes;
  std::erase_if(near, [&](Stroke const& stroke) { return Distance(middle, stroke) > reach; });
  auto const isNearerToAnother = [&](KyGePoint2d const& point) {
    double const own = Distance(point, {label.from, label.to});
    return std::ranges::any_of(all, [&](Label const& other) {
      return Distance(point, {other.from, other.to}) < own;
    });
  };

  Place best;
  std::size_t fewest = std::numeric_limits<std::size_t>::max();
  for (Way const& way : WaysFrom(line / m_letter, halfWidth)) {
    constexpr std::size_t kMisplaced = 1000;
    Place const place{middle + way.offset * m_letter, way.reading};
    std::size_t crossings = CountCrossings(near, place, {halfWidth * m_letter, kHalfHeight * m_letter});
    if (crossings < fewest && (!IsWithin(place, halfWidth) || isNearerToAnother(place.middle)))
      crossings += kMisplaced;
    if (crossings < fewest) {
      fewest = crossings;
      best = place;
    }
    if (fewest == 0)
      break;
  }
  return best;
}

bool LabelRoom::IsWithin(Place const& place, double halfWidth) const
{
  double const width = halfWidth * m_letter, height = kHalfHeight * m_letter;
  double const x = std::abs(place.reading.x) * width + std::abs(place.reading.y) * height;
  double const y = std::abs(place.reading.y) * width + std::abs(place.reading.x) * height;
  return place.middle.x - x > m_low.x && place.middle.x + x < m_high.x && place.middle.y - y > m_low.y &&
         place.middle.y + y < m_high.y;
}
