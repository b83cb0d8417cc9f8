#include "host/wd/WDxPieceRow.h"

#include "host/kyge/KyGeTol.h"
#include "host/oze/OzeFields.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <map>

namespace {

using Ends = std::vector<WDxPieceRow::End>;

bool ShareAFace(WDxPieceRow::End const& a, WDxPieceRow::End const& b)
{
  return std::ranges::any_of(
      a.faces, [&](std::string const& key) { return std::ranges::binary_search(b.faces, key); });
}

// An end that is still there.
struct Known {
  std::size_t then = 0, now = 0;  // its places in the rows
  double shift = 0;
};

std::vector<Known> AllKnown(Ends const& then, Ends const& now)
{
  std::vector<Known> known;
  for (std::size_t i = 0; i < then.size(); ++i)
    for (std::size_t j = i % 2; j < now.size(); j += 2)
      if (ShareAFace(then[i], now[j]))
        known.push_back({i, j, now[j].at - then[i].at});
  return known;
}

// Without those of notches that were moved past others: of two ends that have changed places, the one that
// has moved less is where it was.
std::vector<Known> InOrder(std::vector<Known> known)
{
  std::ranges::stable_sort(known, {}, [](Known const& end) { return std::abs(end.shift); });
  std::vector<Known> ordered;
  for (Known const& end : known)
    if (std::ranges::all_of(ordered, [&](Known const& other) {
          return (other.then < end.then && other.now < end.now) ||
                 (other.then > end.then && other.now > end.now);
        }))
      ordered.push_back(end);
  std::ranges::sort(ordered, {}, &Known::then);
  return ordered;
}

using Span = WDxPieceRow::Span;

Span PieceOf(Ends const& ends, std::size_t piece)
{
  return {ends[2 * piece].at, ends[2 * piece + 1].at};
}

// Where an end would lie now: at the least, in all likelihood, and at the most.
struct Place {
  double least = 0, likely = 0, most = 0;
};

// An end that is gone has moved as its neighbours to both sides have. When those moved differently, it lies
// in between.
Place PlaceOf(std::size_t end, Ends const& then, Ends const& now, std::vector<Known> const& known)
{
  double const at = then[end].at;
  auto const next = std::ranges::lower_bound(known, end, {}, &Known::then);
  if (next != known.end() && next->then == end)
    return {now[next->now].at, now[next->now].at, now[next->now].at};
  if (known.empty()) {
    // The same edge elsewhere, or a part of it.
    double const shift = now.front().at - then.front().at;
    bool const isAsLong = std::abs(now.back().at - then.back().at - shift) < KyGeContext::gTol.equalPoint();
    double const likely = isAsLong ? at + shift : at;
    return {likely, likely, likely};
  }

  if (next != known.begin() && next != known.end()) {
    Known const &left = *std::prev(next), &right = *next;
    double const apart = then[right.then].at - then[left.then].at;
    double const share = apart > 0 ? (at - then[left.then].at) / apart : 0;
    auto const [least, most] = std::minmax({at + left.shift, at + right.shift});
    return {least, at + std::lerp(left.shift, right.shift, share), most};
  }

  double const moved = at + (next == known.begin() ? *next : *std::prev(next)).shift;
  // The end of the edge goes along when the edge has grown.
  if (end == 0 || end + 1 == then.size()) {
    double const place = end == 0 ? std::min(moved, now.front().at) : std::max(moved, now.back().at);
    return {place, place, place};
  }
  // Any other has stayed, or gone with the only ones that are known.
  auto const [least, most] = std::minmax({at, moved});
  return {least, at, most};
}

std::vector<std::size_t> PiecesOn(Span const& place, Ends const& now)
{
  constexpr double kSliver = 0.1;  // of the shorter one: then they only touch
  std::vector<std::size_t> pieces;
  for (std::size_t i = 0; i < now.size() / 2; ++i) {
    Span const piece = PieceOf(now, i);
    if (place.Common(piece) >
        std::max(KyGeContext::gTol.equalPoint(), kSliver * std::min(place.Length(), piece.Length())))
      pieces.push_back(i);
  }
  return pieces;
}

// The notch before a start or behind an end, or all that is beyond the edge. An even number is a start.
Span NotchAt(std::size_t end, std::size_t count, std::function<double(std::size_t)> const& placeOf)
{
  constexpr double kBeyond = std::numeric_limits<double>::infinity();
  if (end % 2 == 0)
    return {end == 0 ? -kBeyond : placeOf(end - 1), placeOf(end)};
  return {placeOf(end), end + 1 == count ? kBeyond : placeOf(end + 1)};
}

// It may have grown into the place of the picked one, or be what has become of that.
bool ReachesInFromOutside(Span const& place, Ends const& now)
{
  for (std::size_t i = 0; i < now.size() / 2; ++i) {
    Span const piece = PieceOf(now, i);
    if (place.Common(piece) > KyGeContext::gTol.equalPoint() && !place.Holds(piece) && !piece.Holds(place))
      return true;
  }
  return false;
}

}  // namespace

WDxPieceRow::WDxPieceRow(std::vector<End> ends) : m_ends(std::move(ends))
{
  for (std::size_t const side : {0, 1}) {
    std::map<std::string, int> counts;
    for (std::size_t i = side; i < m_ends.size(); i += 2)
      for (std::string const& key : m_ends[i].faces)
        ++counts[key];
    for (std::size_t i = side; i < m_ends.size(); i += 2)
      std::erase_if(m_ends[i].faces, [&](std::string const& key) { return counts[key] > 1; });
  }
}

double WDxPieceRow::Span::Common(Span const& other) const
{
  return std::min(to, other.to) - std::max(from, other.from);
}

bool WDxPieceRow::Span::Holds(Span const& other) const
{
  return Common(other) > other.Length() - 2 * KyGeContext::gTol.equalPoint();
}

void WDxPieceRow::AddCovered(Span covered)
{
  double const middle = (covered.from + covered.to) / 2;
  auto const next = std::ranges::find_if(m_ends, [&](End const& end) { return end.at > middle; });
  bool const isKnown = (next - m_ends.begin()) % 2 != 0;
  if (isKnown)
    return;
  if (next != m_ends.begin())
    covered.from = std::max(covered.from, std::prev(next)->at);
  if (next != m_ends.end())
    covered.to = std::min(covered.to, next->at);
  m_ends.insert(next, {End{covered.from}, End{covered.to}});
}

std::size_t WDxPieceRow::PieceAt(double place) const
{
  return std::ranges::count_if(m_ends, [&](End const& end) { return end.at < place; }) / 2;
}

WDxPieceRow::Found WDxPieceRow::FindIn(WDxPieceRow const& now, std::size_t piece) const
{
  std::vector<Known> const all = AllKnown(m_ends, now.m_ends), known = InOrder(all);
  Place const start = PlaceOf(2 * piece, m_ends, now.m_ends, known),
              end = PlaceOf(2 * piece + 1, m_ends, now.m_ends, known);
  Span const likely{start.likely, end.likely};
  Found found{.pieces = PiecesOn(likely, now.m_ends), .knownEnds = known.size()};

  auto const hasChangedPlaces = [&](std::size_t end) {
    return std::ranges::count(all, end, &Known::then) > 0 &&
           std::ranges::count(known, end, &Known::then) == 0;
  };
  found.isSure = !hasChangedPlaces(2 * piece) && !hasChangedPlaces(2 * piece + 1) &&
                 !ReachesInFromOutside(likely, now.m_ends) &&
                 PiecesOn({start.least, end.most}, now.m_ends) == found.pieces &&
                 PiecesOn({start.most, end.least}, now.m_ends) == found.pieces;
  return found;
}

bool WDxPieceRow::MayHaveBecome(WDxPieceRow const& now, std::size_t end, std::size_t endNow) const
{
  std::vector<Known> const all = AllKnown(m_ends, now.m_ends);
  if (std::ranges::any_of(all, [&](Known const& known) { return known.then == end || known.now == endNow; }))
    return std::ranges::all_of(
        all, [&](Known const& known) { return (known.then == end) == (known.now == endNow); });

  // The notch was drawn anew, or it is gone and this is another. When its neighbours moved differently, it
  // has stayed with the one that moved less.
  std::vector<Known> const known = InOrder(all);
  Span const notch = NotchAt(end, m_ends.size(), [&](std::size_t i) {
    Place const place = PlaceOf(i, m_ends, now.m_ends, known);
    return m_ends[i].at - place.least < place.most - m_ends[i].at ? place.least : place.most;
  });
  Span const notchNow = NotchAt(endNow, now.m_ends.size(), [&](std::size_t i) { return now.m_ends[i].at; });
  return notch.Common(notchNow) > KyGeContext::gTol.equalPoint();
}

void WDxPieceRow::End::Fields(OzeFields& f)
{
  f(at, faces);
}

void WDxPieceRow::Fields(OzeFields& f)
{
  f(m_ends);
  if (m_ends.size() % 2 != 0)
    throw OzeStreamError("a piece of an edge without an end");
}
