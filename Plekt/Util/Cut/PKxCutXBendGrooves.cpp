// A groove along a bend line may take that line from the skin on which a cut across bends walks, from end to
// end. The bend still hangs on the other skin, so the walk goes on there.
//
//        plate     groove    bend
//     ------------.      .--------
//                 |______|               the skin of the outline
//     -----------------:----------       the other skin, with the bend line

#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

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

}  // namespace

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

BLxResult PKxCutXBendUtil::FindWaysRoundGrooves(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend,
                                                std::vector<PKxCutXBendFaceInfo>& ways)
{
  if (!GoesOnBehindGrooves() || LonelyBendLines().empty())
    return {};
  TJxFACE const twin = bend
                           ? tjx::find_partner_face(at.face, at.entry, m_thickness)
                           : PKxUtil::FindOpposingSheetMetalFace(at.face, m_thickness, 2 * tjx::get_resabs());
  for (TJxEDGE const& line : LonelyBendLines()) {
    if (!tjx::find_coedge(line, twin))
      continue;
    KyGePoint3d const middle = tjx::edge_mid_position(line);
    double const turn = bend ? bend->TurnTo(middle) : 0;
    double length = 0;
    if (BLxResult found = turn > 0 ? FlatLength(*bend, turn, length) : BLxResult(); !found.IsOk())
      return found;
    KyGeMatrix3d const carry = turn > 0 ? bend->CarryOver(turn, length) : KyGeMatrix3d();
    ways.push_back({tjx::get_adjacent_face(line, twin), line,
                    KyGeMatrix3d::translation(-ThroughSheetAt(line, twin, m_thickness)) * carry, true});
  }
  return {};
}
