#include "host/tjx/sheet/TJxLoftedFlange.h"

#include <algorithm>
#include <numbers>

#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/loft/LoftSheet.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

constexpr double kUsualFacet = std::numbers::pi / 12;
constexpr double kWidestFacet = 2 * std::numbers::pi / 3;
constexpr int kMostFacets = 360;

// The turn of the widest facet on this arc.
double FacetTurn(SectionPiece const& arc, TJxLoftedFlange::EPressBrakeType type, double size)
{
  if (size == 0)
    return kUsualFacet;
  switch (type) {
    case TJxLoftedFlange::FacetLength:
      return 2 * std::asin(std::min(size / (2 * arc.Radius()), 1.0));
    case TJxLoftedFlange::ChordDeviation:
      return 2 * std::acos(std::max(1 - size / arc.Radius(), 0.0));
    case TJxLoftedFlange::FacetCount:
      return std::abs(arc.turn) / std::round(size);
    default:
      return size;
  }
}

int FacetCountOf(LoftRegion const& region, TJxLoftedFlange::EPressBrakeType type, double size)
{
  Require(size >= 0 && (type != TJxLoftedFlange::FacetCount || size >= 0.5), code::kBadFacetSize);
  double count = 1;
  for (SectionPiece const& piece : region)
    if (piece.IsArc())
      count = std::max(count, std::abs(piece.turn) / std::min(FacetTurn(piece, type, size), kWidestFacet));
  Require(count < kMostFacets + get_resabs(), code::kBadFacetSize);
  return static_cast<int>(std::ceil(count - get_resabs()));
}

void RequireRadius(double radius)
{
  Require(radius > get_resabs() && std::isfinite(radius), code::kNoSuchBend);
}

TJxLoftedFlangeSpan SpanOf(SectionPiece const& piece)
{
  TJxLoftedFlangeSpan span;
  for (SectionPiece::Source const& source : piece.sources) {
    span.coedges.push_back(source.coedge);
    span.progenitors.push_back({source.from, source.to});
  }
  return span;
}

}  // namespace

struct TJxLoftedFlange::State {
  struct Forming {
    double radius = 0;
    int facets = 1;
    std::vector<double> bendRadii{};  // none: all have the region's
  };

  OzeRef<TJxPartition> partition;
  TJxWIRE first, second;
  double radius = 0;
  TJxLoftListener* names = nullptr;

  bool dieFormed = true;
  std::optional<LoftSections> sections;
  std::vector<LoftRegion> regions;
  std::vector<Forming> forming;    // by region
  std::optional<PressBrake> plan;  // until the facets change
  std::vector<std::pair<TJxENTITY, LoftPart>> made;
  std::uint32_t reason = 0;

  // The work runs with the sections read and paired.
  BLxResult Run(std::function<void()> const& work)
  {
    return Operate([&] {
      BLxResult const result = Attempt([&] {
        if (regions.empty())
          Pair();
        work();
      });
      bool const isOwn = result == code::kFacetsTooNarrow || result == code::kCornerTooTight ||
                         result == code::kBadFacetSize || result == code::kNoSuchBend;
      reason = 0;
      if (result.IsOk())
        return;
      if (isOwn)
        Fail(result.GetStringId());
      reason = code::IsReasonForNoSurface(result.GetStringId()) ? result.GetStringId() : code::kNoSurface;
      Fail(code::kNoSurface);
    });
  }

  void Pair()
  {
    sections = LoftSection::Read(first, second);
    AlignSections(*sections);
    regions = PairSections(*sections);
    forming.assign(regions.size(), {radius});
  }

  PressBrake const& Plan()
  {
    if (!plan) {
      std::vector<int> counts;
      std::ranges::transform(forming, std::back_inserter(counts), &Forming::facets);
      plan.emplace(*sections, regions, counts);
    }
    return *plan;
  }

  bool IsConvex(std::size_t region) const { return regions[region][0].turn * (*sections)[0].Rise() > 0; }

  std::vector<TJxLoftedFlangeBend> BendsOf(std::size_t region)
  {
    std::vector<TJxLoftedFlangeBend> bends;
    if (dieFormed)
      return {IsFlat(regions[region]) ? 0U : 1U, {IsConvex(region)}};
    for (PressBrake::Fold const& fold : Plan().Bends())
      if (fold.region == region)
        bends.push_back({fold.angle > 0});
    return bends;
  }

  double RadiusOf(std::size_t region, std::size_t bend) const
  {
    std::vector<double> const& own = forming[region].bendRadii;
    return bend < own.size() ? own[bend] : forming[region].radius;
  }

  std::vector<LoftPart> Form()
  {
    RequireRadius(radius);
    std::vector<double> radii;
    if (dieFormed) {
      for (std::size_t region = 0; region < regions.size(); ++region)
        radii.push_back(RadiusOf(region, 0));
      return DieForm(*sections, regions, radii);
    }
    std::vector<std::size_t> counted(regions.size());
    for (PressBrake::Fold const& fold : Plan().Bends())
      radii.push_back(RadiusOf(fold.region, counted[fold.region]++));
    return Plan().Build(radii);
  }
};

TJxLoftedFlange::TJxLoftedFlange(OzeRef<TJxPartition> const& partition, TJxWIRE const& first,
                                 TJxWIRE const& second, double radius, TJxLoftListener* names)
    : m_state(std::make_unique<State>(State{partition, first, second, radius, names}))
{
}

TJxLoftedFlange::~TJxLoftedFlange() = default;

BLxResult TJxLoftedFlange::SetDieForm()
{
  return m_state->Run([&] { m_state->dieFormed = true; });
}

BLxResult TJxLoftedFlange::SetPressBrake(EPressBrakeType type, double size)
{
  State& state = *m_state;
  return state.Run([&] {
    state.dieFormed = false;
    state.plan.reset();
    for (std::size_t i = 0; i < state.regions.size(); ++i)
      state.forming[i].facets = FacetCountOf(state.regions[i], type, size);
  });
}

BLxResult TJxLoftedFlange::GetRegions(std::vector<TJxLoftedFlangeRegion>& regions)
{
  using enum TJxLoftedFlangeRegion::EConvexity;
  State& state = *m_state;
  return state.Run([&] {
    std::size_t const before = regions.size();
    for (std::size_t i = 0; i < state.regions.size(); ++i) {
      LoftRegion const& region = state.regions[i];
      auto const convexity = IsFlat(region) ? Flat : state.IsConvex(i) ? Convex : Concave;
      regions.push_back({convexity, SpanOf(region[0]), SpanOf(region[1]), {}, state.BendsOf(i)});
    }
    for (auto const& [entity, part] : state.made)
      if (TJxFACE const face{entity})
        regions[before + part.region].faces.push_back({face});
  });
}

BLxResult TJxLoftedFlange::SetRegionOverride(std::size_t region, double radius, EPressBrakeType type,
                                             double size)
{
  State& state = *m_state;
  return state.Run([&] {
    Require(region < state.regions.size(), code::kNoSuchBend);
    RequireRadius(radius);
    state.forming[region] = {radius, state.dieFormed ? 1 : FacetCountOf(state.regions[region], type, size)};
    state.plan.reset();
  });
}

BLxResult TJxLoftedFlange::SetBendOverrides(std::size_t region, std::size_t count, double const* radii)
{
  State& state = *m_state;
  return state.Run([&] {
    Require(region < state.regions.size() && count == state.BendsOf(region).size(), code::kNoSuchBend);
    std::for_each(radii, radii + count, RequireRadius);
    if (state.dieFormed && count > 0 && std::ranges::none_of(state.regions[region], &SectionPiece::IsCorner))
      Require(std::abs(radii[0] - state.forming[region].radius) < get_resabs(), code::kNoSuchBend);
    state.forming[region].bendRadii.assign(radii, radii + count);
  });
}

BLxResult TJxLoftedFlange::compute(TJxBODY& sheet)
{
  State& state = *m_state;
  state.made.clear();
  return state.Run([&] {
    std::vector<LoftPart> const parts = state.Form();
    Shapes faces;
    for (LoftPart const& part : parts)
      if (part.shape.ShapeType() == TopAbs_FACE)
        faces.push_back(part.shape);
    sheet = MakeBody(MakeShell(faces), state.partition.Get());

    for (LoftPart const& part : parts) {
      TJxENTITY const& made = state.made.emplace_back(BodyOf(sheet)->Find(part.shape), part).first;
      LoftRegion const& region = state.regions[part.region];
      if (state.names)
        state.names->OnLofted(made, {region[0].Origin(), region[1].Origin(), part.role, part.number});
    }
  });
}

void TJxLoftedFlange::MarkNotchEdges()
{
  for (auto const& [entity, part] : m_state->made)
    if (part.role == TJxLoftOrigin::Notch || part.role == TJxLoftOrigin::BendAtNotch)
      set_attrib(entity, get_ATTRIB_TJX_LoftedFlangeNotch_TYPE());
}

TJxFACE TJxLoftedFlange::GetBendFace(std::size_t region, std::size_t bend) const
{
  for (auto const& [entity, part] : m_state->made)
    if (part.region == region && std::cmp_equal(part.bend, bend))
      return TJxFACE(entity);
  return {};
}

std::uint32_t TJxLoftedFlange::GetReason() const
{
  return m_state->reason;
}
