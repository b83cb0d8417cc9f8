#include "Plekt/Util/Cut/PKxSheetPatch.h"

#include <algorithm>
#include <set>

#include "Plekt/Util/Cut/PKxBendCrossing.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// The skin as it would be without pockets.
class Skin {
public:
  Skin(PKxSheetPatch::Piece const& piece, PKxBendCrossing const* bend) : m_bend(bend)
  {
    if (!bend) {
      m_up = tjx::plane_normal(piece.face);
      m_point = tjx::plane_point(piece.face) + m_up * piece.depth;
    }
  }

  // Out of the sheet.
  KyGeVector3d UpAt(KyGePoint3d const& point) const
  {
    return m_bend ? FromAxis(point).normal() * (m_bend->isInner ? -1 : 1) : m_up;
  }
  double DepthOf(KyGePoint3d const& point) const
  {
    if (!m_bend)
      return (m_point - point).dotProduct(m_up);
    double const outward = FromAxis(point).length() - FromAxis(m_bend->origin).length();
    return m_bend->isInner ? outward : -outward;
  }

  bool IsFacingUp(TJxFACE const& face, KyGePoint3d const& point) const
  {
    return tjx::face_normal(face, point).isCodirectionalTo(UpAt(point), kResolution);
  }
  // Of a face that looks up: it belongs to this plate or bend, and not to a neighbour.
  bool IsOfSameKind(TJxFACE const& face) const
  {
    KyGePoint3d onAxis;
    KyGeVector3d axis;
    if (!m_bend)
      return tjx::is_PlanarFace(face);
    return tjx::is_CylindricalFace(face) && tjx::get_face_axis(face, onAxis, axis) &&
           m_bend->Axis().isColinearTo(KyGeLine3d(onAxis, axis));
  }

private:
  KyGeVector3d FromAxis(KyGePoint3d const& point) const
  {
    return (point - m_bend->axisPoint).orthoProject(m_bend->turnAxis);
  }

  PKxBendCrossing const* m_bend;
  KyGePoint3d m_point;
  KyGeVector3d m_up;
};

bool IsWithin(double depth, double thickness)
{
  return depth > -tjx::get_resabs() && depth < thickness + tjx::get_resabs();
}

// The side face of a part may run along several plates and bends, and tells nothing of what belongs together.
bool IsWallOfPocket(TJxFACE const& face, Skin const& skin, double thickness)
{
  return std::ranges::all_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
    return IsWithin(skin.DepthOf(tjx::edge_start_position(edge)), thickness) &&
           IsWithin(skin.DepthOf(tjx::edge_end_position(edge)), thickness);
  });
}

// In an unfolded sheet plates and bends lie in one plane, and are patches of their own all the same: those
// that a face joins smoothly are not found again past a wall that runs over the line between them. Answers
// whether there are any.
bool AddWithFlatNeighbours(TJxFACE const& face, std::set<TJxFACE>& known)
{
  std::vector<TJxFACE> joined(tjx::is_PlanarFace(face) ? 1 : 0, face);
  for (std::size_t next = 0; next < joined.size(); ++next)
    for (TJxEDGE const& edge : tjx::get_all_edges(joined[next]))
      if (TJxFACE const beyond = tjx::get_adjacent_face(edge, joined[next]);
          tjx::is_blend_smooth(edge) && tjx::is_PlanarFace(beyond) && known.insert(beyond).second)
        joined.push_back(beyond);
  return joined.size() > 1;
}

}  // namespace

PKxSheetPatch::PKxSheetPatch(Piece const& first, PKxBendCrossing const* bend, double thickness)
    : pieces{first}
{
  Skin const skin(first, bend);
  std::set<TJxFACE> known{first.face};
  isUnfolded = AddWithFlatNeighbours(first.face, known);
  auto const lookPast = [&](TJxFACE const& wall) {
    for (TJxEDGE const& edge : tjx::get_all_edges(wall)) {
      TJxFACE const face = tjx::get_adjacent_face(edge, wall);
      KyGePoint3d const middle = tjx::edge_mid_position(edge);
      double const depth = skin.DepthOf(middle);
      if (!face || !IsWithin(depth, thickness) || !skin.IsFacingUp(face, middle))
        continue;
      Piece const piece{face, depth < tjx::get_resabs() ? 0 : depth};
      if (!skin.IsOfSameKind(face) && tjx::is_LinearEdge(edge))
        ways.push_back({piece, edge});
      else if (skin.IsOfSameKind(face) && known.insert(face).second) {
        pieces.push_back(piece);
        if (piece.depth == 0)
          isUnfolded |= AddWithFlatNeighbours(face, known);
      }
    }
  };
  for (std::size_t next = 0; next < pieces.size(); ++next)
    for (TJxEDGE const& edge : tjx::get_all_edges(pieces[next].face))
      if (TJxFACE const wall = tjx::get_adjacent_face(edge, pieces[next].face);
          wall && !tjx::is_blend_smooth(edge) && known.insert(wall).second &&
          IsWallOfPocket(wall, skin, thickness))
        lookPast(wall);
}

bool PKxSheetPatch::IsParted() const
{
  return std::ranges::any_of(pieces.begin() + 1, pieces.end(),
                             [](Piece const& piece) { return piece.depth == 0; });
}

std::vector<PKxSheetPatch::Way> PKxSheetPatch::BendLines() const
{
  std::vector<Way> lines = ways;
  for (Piece const& piece : pieces)
    for (TJxEDGE const& edge : tjx::get_all_edges(piece.face))
      if (tjx::is_LinearEdge(edge) && tjx::is_blend_smooth(edge))
        lines.push_back({piece, edge});
  return lines;
}
