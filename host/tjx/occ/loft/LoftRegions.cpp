#include "host/tjx/occ/loft/LoftRegions.h"

#include <algorithm>
#include <deque>
#include <numbers>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

namespace tjx::occ {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;

using Chain = std::deque<SectionPiece>;
using Chains = std::array<Chain, 2>;

Chain ChainOf(LoftSection const& section)
{
  return {section.Pieces().begin(), section.Pieces().end()};
}

double TotalSweep(LoftSection const& section)
{
  double sweep = 0;
  for (SectionPiece const& piece : section.Pieces())
    sweep += section.SweepOf(piece);
  return sweep;
}

double FirstBearing(LoftSection const& section)
{
  return section.BearingAt(section.Pieces().front(), 0);
}

SectionPiece Take(Chain& chain, double share = 1)
{
  SectionPiece const whole = chain.front();
  chain.pop_front();
  if (share == 1)
    return whole;
  chain.push_front(whole.Part(share, 1));
  return whole.Part(0, share);
}

// Walks along two chains that begin in the same bearing. Nothing when one turns where the other can't follow.
std::vector<LoftRegion> Zip(LoftSections const& sections, Chains chains)
{
  std::array const ends{chains[0].back().Part(1, 1), chains[1].back().Part(1, 1)};
  auto const isAtLine = [&](int side) { return !chains[side].empty() && chains[side].front().IsLine(); };
  auto const lineOrPoint = [&](int side) {
    return isAtLine(side)         ? Take(chains[side])
           : chains[side].empty() ? ends[side]
                                  : chains[side].front().Part(0, 0);
  };

  std::vector<LoftRegion> regions;
  while (!chains[0].empty() || !chains[1].empty()) {
    if (isAtLine(0) || isAtLine(1)) {
      regions.push_back({lineOrPoint(0), lineOrPoint(1)});
      continue;
    }
    if (chains[0].empty() || chains[1].empty() || chains[0].front().turn * chains[1].front().turn < 0)
      return {};
    std::array const sweeps{sections[0].SweepOf(chains[0].front()), sections[1].SweepOf(chains[1].front())};
    double const common = std::ranges::min(sweeps, {}, [](double sweep) { return std::abs(sweep); });
    auto const takeCommon = [&](int side) {
      bool const whole = std::abs(sweeps[side] - common) < 2 * kSameBearing;
      return Take(chains[side], whole ? 1 : sections[side].ShareAfter(chains[side].front(), common));
    };
    regions.push_back({takeCommon(0), takeCommon(1)});
  }
  return regions;
}

// --- Open sections

// By how much the second section's bearing leads at the start and at the end.
std::pair<double, double> LeadsAtEnds(LoftSections const& sections)
{
  double const atStart = std::remainder(FirstBearing(sections[1]) - FirstBearing(sections[0]), kTurn);
  return {atStart, atStart + TotalSweep(sections[1]) - TotalSweep(sections[0])};
}

SectionPiece CornerAt(SectionPiece const& piece, double share, double turn)
{
  SectionPiece corner = piece.Part(share, share);
  corner.turn = turn;
  return corner;
}

std::vector<Chains> OpenCandidates(LoftSections const& sections)
{
  auto const [atStart, atEnd] = LeadsAtEnds(sections);
  if (std::max(std::abs(atStart), std::abs(atEnd)) > kTurn / 2 - kSameBearing)
    return {};
  std::vector<Chains> candidates;
  for (int const early : {0, 1})
    for (int const late : {0, 1}) {
      Chains& chains = candidates.emplace_back(Chains{ChainOf(sections[0]), ChainOf(sections[1])});
      if (std::abs(atStart) > kSameBearing)
        chains[early].push_front(CornerAt(chains[early].front(), 0, early == 1 ? atStart : -atStart));
      if (std::abs(atEnd) > kSameBearing)
        chains[late].push_back(CornerAt(chains[late].back(), 1, late == 0 ? atEnd : -atEnd));
    }
  return candidates;
}

// --- Closed sections

// The section begun at each place where it has this bearing. A circle has no joint that must stay one.
std::vector<Chain> BeginningsAt(LoftSection const& section, double bearing)
{
  std::vector<Chain> found;
  Chain chain = ChainOf(section);
  double reached = FirstBearing(section);
  for (std::size_t i = 0; i < section.Pieces().size(); ++i) {
    double const sweep = section.SweepOf(chain.front()), sense = std::copysign(1, sweep);
    double ahead = std::remainder((bearing - reached) * sense, kTurn);
    ahead += ahead < -kSameBearing ? kTurn : 0;
    if (ahead < kSameBearing) {
      found.push_back(chain);
    } else if (ahead < std::abs(sweep) - kSameBearing) {
      double const share = section.ShareAfter(chain.front(), ahead * sense);
      Chain& begun = found.emplace_back(chain);
      if (chain.size() == 1)
        begun.front() = chain.front().Part(share, share + 1);
      else
        begun.push_back(Take(begun, share));
    }
    reached += sweep;
    chain.push_back(Take(chain));
  }
  return found;
}

std::vector<Chains> ClosedCandidates(LoftSections const& sections)
{
  int const leader = sections[0].Pieces().size() > 1 ? 0 : 1;
  std::vector<Chains> candidates;
  for (Chain const& follower : BeginningsAt(sections[1 - leader], FirstBearing(sections[leader]))) {
    candidates.push_back({follower, follower});
    candidates.back()[leader] = ChainOf(sections[leader]);
  }
  return candidates;
}

// --- The choice

// Of all that work, the one with the fewest regions, and of those the one with the shortest rulings.
std::vector<LoftRegion> BestPairing(LoftSections const& sections)
{
  auto const cost = [](std::vector<LoftRegion> const& regions) {
    double length = 0;
    for (LoftRegion const& region : regions)
      length += (region[1].start - region[0].start).Modulus();
    return std::pair(regions.size(), std::round(length / get_resabs()));
  };
  std::vector<LoftRegion> best;
  for (Chains const& chains : sections[0].IsClosed() ? ClosedCandidates(sections) : OpenCandidates(sections))
    if (std::vector<LoftRegion> regions = Zip(sections, chains);
        best.empty() || (!regions.empty() && cost(regions) < cost(best)))
      best = std::move(regions);
  return best;
}

}  // namespace

void AlignSections(LoftSections& sections)
{
  if (sections[0].IsClosed()) {
    for (LoftSection& section : sections)
      if (TotalSweep(section) * section.Rise() < 0)
        section = section.Reversed();
    return;
  }
  auto const misfit = [](LoftSections const& pair) {
    auto const [atStart, atEnd] = LeadsAtEnds(pair);
    return BestPairing(pair).empty() ? Precision::Infinite() : std::abs(atStart) + std::abs(atEnd);
  };
  if (LoftSections const turned{sections[0], sections[1].Reversed()}; misfit(turned) < misfit(sections))
    sections = turned;
}

std::vector<LoftRegion> PairSections(LoftSections const& sections)
{
  std::vector<LoftRegion> regions = BestPairing(sections);
  Require(!regions.empty(), code::kSectionsTurnApart);
  return regions;
}

}  // namespace tjx::occ
