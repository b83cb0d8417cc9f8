// How a cut across bends finds its way where grooves have parted the skin on which it walks. The other skin
// tells which pieces of a plate belong together. And where a groove has taken a bend line from end to end,
// the bend still hangs on that skin, so the walk goes on there.
//
//        plate     groove    bend
//     ------------.      .--------
//                 |______|               the skin of the outline
//     -----------------:----------       the other skin, with the bend line

#include <set>

#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// From the rim of a face to where the other skin is asked for: well above the resolution.
constexpr double kInset = 20 * tjx::get_resabs();

// The walls of slots are smooth too, but no longer than the sheet is thick.
std::vector<TJxEDGE> BendLinesOf(TJxFACE const& bend, double thickness)
{
  std::vector<TJxEDGE> lines =
      tjx::is_CylindricalFace(bend) ? tjx::get_all_edges(bend) : std::vector<TJxEDGE>();
  std::erase_if(lines, [&](TJxEDGE const& edge) {
    return !tjx::is_LinearEdge(edge) || tjx::edge_length(edge) < thickness + tjx::get_resabs() ||
           !tjx::is_blend_smooth(edge);
  });
  return lines;
}

bool AreInLine(TJxEDGE const& edge, KyGeLineSeg3d const& other)
{
  return tjx::is_LinearEdge(edge) &&
         KyGeLine3d(tjx::edge_start_position(edge), tjx::edge_start_direction(edge)).isColinearTo(other);
}

KyGeVector3d ThroughSheetAt(TJxEDGE const& line, TJxFACE const& skin, double thickness)
{
  return tjx::face_normal(skin, tjx::edge_mid_position(line)) * -thickness;
}

bool HasTwin(TJxEDGE const& line, TJxFACE const& bend, double thickness)
{
  KyGeVector3d const through = ThroughSheetAt(line, bend, thickness);
  KyGeLineSeg3d const behind(tjx::edge_start_position(line) + through,
                             tjx::edge_end_position(line) + through);
  BBox box;
  box.addPoint(behind.startPoint());
  box.addPoint(behind.endPoint());
  return std::ranges::any_of(
      tjx::find_edges_near(tjx::get_body(bend), box, tjx::get_resabs()),
      [&](TJxEDGE const& edge) { return AreInLine(edge, behind) && tjx::is_blend_smooth(edge); });
}

// The pieces of the other skin that lie under the rim of a plate.
std::set<TJxFACE> FacesBehind(TJxFACE const& plate, double thickness)
{
  KyGeVector3d const up = tjx::plane_normal(plate);
  std::set<TJxFACE> behind;
  for (TJxCOEDGE const& rim : tjx::get_all_coedges(tjx::get_outer_loop(plate))) {
    KyGePoint3d const inside =
        tjx::coedge_mid_position(rim) + up.crossProduct(tjx::coedge_mid_direction(rim)) * kInset;
    if (TJxFACE const face =
            tjx::find_face_at_point(tjx::get_body(plate), inside - up * thickness, tjx::get_resabs()))
      behind.insert(face);
  }
  return behind;
}

}  // namespace

// A groove from rim to rim parts the skin of a plate. The other skin tells what belongs together.
std::vector<TJxFACE> PKxCutXBendUtil::FindRestOfPlate(TJxFACE const& plate) const
{
  KyGeVector3d const up = tjx::plane_normal(plate);
  KyGePoint3d const onPlate = tjx::plane_point(plate);
  std::vector<TJxFACE> rest = tjx::get_all_faces(tjx::get_body(plate));
  std::erase_if(rest, [&](TJxFACE const& face) {
    return face == plate || !tjx::is_PlanarFace(face) ||
           !tjx::plane_normal(face).isCodirectionalTo(up, kResolution) ||
           std::abs((tjx::plane_point(face) - onPlate).dotProduct(up)) > tjx::get_resabs();
  });
  if (rest.empty())
    return {};
  std::set<TJxFACE> const behind = FacesBehind(plate, m_thickness);
  std::erase_if(rest, [&](TJxFACE const& face) {
    return std::ranges::none_of(FacesBehind(face, m_thickness),
                                [&](TJxFACE const& other) { return behind.contains(other); });
  });
  return rest;
}

std::vector<TJxEDGE> const& PKxCutXBendUtil::LonelyBendLines()
{
  if (m_known.lonelyBendLines)
    return *m_known.lonelyBendLines;
  std::vector<TJxEDGE>& lonely = m_known.lonelyBendLines.emplace();
  for (TJxFACE const& bend : tjx::get_all_faces(tjx::get_body(m_startFace)))
    for (TJxEDGE const& line : BendLinesOf(bend, m_thickness))
      if (!HasTwin(line, bend, m_thickness))
        lonely.push_back(line);
  return lonely;
}

// Of a plate that pockets have parted, only one piece may reach the bend.
std::vector<TJxEDGE> PKxCutXBendUtil::BendLinesBeside(TJxFACE const& face)
{
  if (!GoesOnBehindGrooves())
    return {};
  std::vector<TJxEDGE> lines = LonelyBendLines();
  for (TJxFACE const& piece : tjx::is_PlanarFace(face) ? FindRestOfPlate(face) : std::vector<TJxFACE>())
    std::ranges::copy_if(tjx::get_all_edges(piece), std::back_inserter(lines), [](TJxEDGE const& edge) {
      return tjx::is_LinearEdge(edge) && tjx::is_blend_smooth(edge);
    });
  return lines;
}

BLxResult PKxCutXBendUtil::FindWaysRoundGrooves(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend,
                                                std::vector<PKxCutXBendFaceInfo>& ways)
{
  if (!GoesOnBehindGrooves() || LonelyBendLines().empty())
    return {};
  std::set<TJxFACE> const behind = bend ? std::set{tjx::find_partner_face(at.face, at.entry, m_thickness)}
                                        : FacesBehind(at.face, m_thickness);
  for (TJxEDGE const& line : LonelyBendLines()) {
    std::vector<TJxFACE> const sides = tjx::get_all_faces(line);
    auto const twin = std::ranges::find_if(sides, [&](TJxFACE const& side) { return behind.contains(side); });
    if (twin == sides.end())
      continue;
    KyGePoint3d const middle = tjx::edge_mid_position(line);
    double const turn = bend ? bend->TurnTo(middle) : 0;
    double length = 0;
    if (BLxResult found = turn > 0 ? FlatLength(*bend, turn, length) : BLxResult(); !found.IsOk())
      return found;
    KyGeMatrix3d const carry = turn > 0 ? bend->CarryOver(turn, length) : KyGeMatrix3d();
    ways.push_back({tjx::get_adjacent_face(line, *twin), line,
                    KyGeMatrix3d::translation(-ThroughSheetAt(line, *twin, m_thickness)) * carry, true});
  }
  return {};
}
