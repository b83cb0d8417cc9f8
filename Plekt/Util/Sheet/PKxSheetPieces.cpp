#include "Plekt/Util/Sheet/PKxSheetPieces.h"

#include <algorithm>
#include <set>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

PKxSheetPieces::PKxSheetPieces(TJxBODY const& body) : m_body(body)
{
  for (TJxLUMP const& lump : tjx::get_all_lumps(body))
    m_faces.push_back(tjx::get_all_faces(lump));
}

std::vector<std::vector<TJxLUMP>> PKxSheetPieces::Fragments() const
{
  std::vector<TJxLUMP> const lumps = tjx::get_all_lumps(m_body);
  if (lumps.size() < 2 || m_faces.empty())
    return {};

  std::vector<std::vector<TJxLUMP>> fragments(m_faces.size());
  std::vector<TJxLUMP> strays;
  for (TJxLUMP const& lump : lumps) {
    std::vector<TJxFACE> const faces = tjx::get_all_faces(lump);
    std::set<TJxFACE> const own(faces.begin(), faces.end());
    bool known = false;
    for (std::size_t piece = 0; piece < m_faces.size(); ++piece) {
      if (std::ranges::none_of(m_faces[piece], [&](TJxFACE const& face) { return own.contains(face); }))
        continue;
      fragments[piece].push_back(lump);
      known = true;
    }
    if (!known)
      strays.push_back(lump);
  }
  // One with new faces only was cut from the piece that lies nearest.
  for (TJxLUMP const& stray : strays) {
    KyGePoint3d const place = tjx::get_position(tjx::get_all_vertices(stray).front());
    auto const distance = [&](std::vector<TJxLUMP> const& piece) {
      double least = std::numeric_limits<double>::max();
      for (TJxLUMP const& lump : piece)
        for (TJxVERTEX const& vertex : tjx::get_all_vertices(lump))
          least = std::min(least, place.distanceTo(tjx::get_position(vertex)));
      return least;
    };
    std::ranges::min_element(fragments, {}, distance)->push_back(stray);
  }
  std::erase_if(fragments, [](auto const& piece) { return piece.size() < 2; });
  return fragments;
}

void PKxSheetPieces::Drop(double largestVolume, std::function<bool(TJxLUMP const&)> const& isScrap) const
{
  constexpr double kLargestShare = 0.01;
  for (std::vector<TJxLUMP> const& piece : Fragments()) {
    double whole = 0;
    for (TJxLUMP const& lump : piece)
      whole += tjx::get_volume(lump);
    for (TJxLUMP const& lump : piece) {
      if (lump && tjx::get_volume(lump) < std::min(largestVolume, kLargestShare * whole) && isScrap(lump))
        tjx::remove_lump(m_body, lump);
    }
  }
}

void PKxSheetPieces::DropCrumbs(double largestVolume) const
{
  Drop(largestVolume, [](TJxLUMP const&) { return true; });
}

void PKxSheetPieces::DropCorners(KyGeVector3d const& normal, double side, double thickness) const
{
  Drop(side * side * thickness, [&](TJxLUMP const& lump) {
    double const area = tjx::get_volume(lump) / thickness;
    return std::ranges::any_of(tjx::get_all_faces(lump), [&](TJxFACE const& face) {
      return tjx::is_PlanarFace(face) && tjx::plane_normal(face).isParallelTo(normal) &&
             IsSameLength(tjx::get_area(face), area);
    });
  });
}

bool PKxSheetPieces::IsSevered() const
{
  return !Fragments().empty();
}
