#include <algorithm>
#include <map>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/loft/LoftSheet.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

namespace tjx::occ {
namespace {

using enum TJxLoftOrigin::ERole;

class DieFormer {
public:
  DieFormer(LoftSections const& sections, std::vector<LoftRegion> const& drawn)
      : m_sections(sections), m_drawn(drawn)
  {
  }

  std::vector<LoftPart> Build()
  {
    std::vector<LoftRegion> const regions = InHalvesIfClosed(PairSections(m_sections));
    TopoDS_Edge const first = RulingAt(regions.front(), 0);
    TopoDS_Edge start = first;
    for (LoftRegion const& region : regions) {
      // A die can't draw a curve together into a point, nor leave a sharp fold.
      Require(!region[0].IsCorner() && !region[1].IsCorner(), code::kSectionsEndApart);
      bool const closes = m_sections[0].IsClosed() && &region == &regions.back();
      TopoDS_Edge const end = closes ? first : RulingAt(region, 1);
      AddFace(region, start, end);
      start = end;
    }
    if (!m_sections[0].IsClosed()) {
      m_parts.push_back({first, 0, Start});
      m_parts.push_back({start, m_drawn.size() - 1, End});
    }
    return m_parts;
  }

private:
  // So that no face meets itself.
  std::vector<LoftRegion> InHalvesIfClosed(std::vector<LoftRegion> const& regions) const
  {
    if (regions.size() > 1 || !m_sections[0].IsClosed())
      return regions;
    LoftRegion const& whole = regions.front();
    double const opposite = Partner(whole, 0, 0.5);
    return {{whole[0].Part(0, 0.5), whole[1].Part(0, opposite)},
            {whole[0].Part(0.5, 1), whole[1].Part(opposite, 1)}};
  }

  // Where the ruling from a share of the one piece meets the other.
  double Partner(LoftRegion const& region, int side, double share) const
  {
    LoftSection const &own = m_sections[side], &other = m_sections[1 - side];
    double const swept = own.BearingAt(region[side], share) - own.BearingAt(region[side], 0);
    return other.ShareAfter(region[1 - side],
                            swept / own.SweepOf(region[side]) * other.SweepOf(region[1 - side]));
  }

  TopoDS_Edge RulingAt(LoftRegion const& region, double share)
  {
    return m_edges.Add(Segment(region[0].PointAt(share), region[1].PointAt(share)));
  }

  // Rounding a corner at an arc may open a region that was not drawn: it goes with the one before.
  std::size_t DrawnRegionOf(LoftRegion const& region) const
  {
    auto const found = std::ranges::find_if(m_drawn, [&](LoftRegion const& drawn) {
      return IsFlat(drawn) == IsFlat(region) && drawn[0].Origin() == region[0].Origin() &&
             drawn[1].Origin() == region[1].Origin();
    });
    return found != m_drawn.end() ? found - m_drawn.begin() : m_parts.empty() ? 0 : m_parts.back().region;
  }

  void AddFace(LoftRegion const& region, TopoDS_Edge const& start, TopoDS_Edge const& end)
  {
    std::size_t const index = DrawnRegionOf(region);
    std::uint32_t const number = m_faceCounts[index]++;
    std::array<TopoDS_Edge, 2> rims;
    for (int const side : {0, 1})
      if (region[side].length > 0) {
        rims[side] = m_edges.Add(region[side].Curve());
        m_parts.push_back({rims[side], index, side == 0 ? FirstRim : SecondRim, number});
      }

    if (!IsFlat(region)) {
      Band const band{rims[0],
                      rims[1],
                      start,
                      end,
                      [&](double share) { return Partner(region, 0, share); },
                      [&](double share) { return Partner(region, 1, share); }};
      m_parts.push_back({MakeBand(band), index, Bend, number, 0});
      return;
    }
    Shapes loop{rims[0], end, rims[1].Reversed(), start.Reversed()};
    std::erase_if(loop, [](TopoDS_Shape const& edge) { return edge.IsNull(); });
    gp_XYZ const normal =
        (region[0].PointAt(1) - region[1].start).Crossed(region[1].PointAt(1) - region[0].start);
    m_parts.push_back({MakePlaneFace({region[0].start, normal}, loop), index, Facet, number});
  }

  LoftSections const& m_sections;
  std::vector<LoftRegion> const& m_drawn;
  WireMaker m_edges;
  std::map<std::size_t, std::uint32_t> m_faceCounts;  // by region
  std::vector<LoftPart> m_parts;
};

}  // namespace

std::vector<LoftPart> DieForm(LoftSections const& sections, std::vector<LoftRegion> const& regions,
                              std::vector<double> const& radiusOfRegion)
{
  // A corner that lies in several regions has the largest of their radii.
  auto const rounded = [&](int side) {
    return sections[side].Rounded([&](SectionPiece const& corner) {
      double radius = 0;
      for (std::size_t i = 0; i < regions.size(); ++i)
        if (regions[i][side].IsCorner() && regions[i][side].Origin() == corner.Origin())
          radius = std::max(radius, radiusOfRegion[i]);
      return radius;
    });
  };
  return DieFormer({rounded(0), rounded(1)}, regions).Build();
}

}  // namespace tjx::occ
