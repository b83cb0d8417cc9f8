// The trim of joints born before 5: each edge is taken by itself, and its tools are named once they are
// built.
#include <algorithm>

#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Bend/PKxSharpCorner.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Util/PKxUtil";
// From this birthday on the union of the plates tells where they cross.
constexpr std::int32_t kUnionFindsCrossings = 4;

using Faces = std::vector<PKxSheetMetalFace>;

class OldTrim {
public:
  OldTrim(PKxJointTrim& trim, std::vector<TJxEDGE> const& edges, bool pointTagging, int& counter)
      : m_trim(trim), m_edges(edges), m_pointTagging(pointTagging), m_counter(counter)
  {
  }

  BLxResult AddToolsAt(TJxEDGE const& edge, bool twoBodies)
  {
    TJxBODY corner;
    if (BLxResult cut = TrimSharpCorner(m_trim, edge, 0, corner); !cut.IsOk())
      return cut;
    if (corner) {
      auto number = static_cast<std::uint32_t>(m_counter);
      PKxNameUtil::TagExtrudedBody(m_trim.tags.feature, corner, {}, {}, number);
      m_counter = static_cast<int>(number) + 1;
      return {};
    }

    PKxSheetMetalFace own;
    Faces const others = FindEnds(edge, own);
    bool const primary = m_trim.newPlate || own.GetNormal().isParallelTo(
                                                EndFaceAlong(m_edges.front(), m_trim.thickness).GetNormal());
    BLxResult result = AddTools(own, others, edge, primary);
    // Where the edges of both plates are given, each gets its turn.
    for (std::size_t i = 0; result.IsOk() && twoBodies && m_trim.newPlate && i < others.size(); ++i) {
      if (TJxEDGE const beside = FindEdgeBeside(edge, others[i].GetFace()))
        result = AddTools(others[i], {own}, beside, false);
    }
    return result;
  }

private:
  Faces FindEnds(TJxEDGE const& edge, PKxSheetMetalFace& own) const
  {
    Faces others;
    if (m_trim.newPlate) {
      (void)PKxUtil::GetFrontFaceSections(edge, m_trim.newPlate, m_trim.thickness, m_trim.bendType, own,
                                          others, m_trim.tags.birthday);
      return others;
    }
    own = EndFaceAlong(edge, m_trim.thickness);
    for (TJxEDGE const& other : m_edges) {
      PKxSheetMetalFace const end = EndFaceAlong(other, m_trim.thickness);
      if (end.IsSideFace() && !end.GetNormal().isParallelTo(own.GetNormal()))
        others.push_back(end);
    }
    return others;
  }

  BLxResult AddTools(PKxSheetMetalFace const& own, Faces const& others, TJxEDGE const& edge, bool primary)
  {
    std::size_t const before = m_trim.tools.size();
    BLxResult result = PKxUtil::ComputePlateTrimExtendBodies(m_trim, own, others, edge, primary);
    for (std::size_t i = before; i < m_trim.tools.size(); ++i) {
      PKxJointTrim::Tool const& tool = m_trim.tools[i];
      std::optional<KyGePoint3d> const point =
          m_pointTagging ? std::optional(m_trim.ends.back().line.startPoint()) : std::nullopt;
      PKxNameUtil::TagTrimExtendBody(tool.body, tool.distance < 0, m_trim.tags.feature, own.GetNormal(),
                                     point, m_counter);
      ++m_counter;
    }
    return result;
  }

  PKxJointTrim& m_trim;
  std::vector<TJxEDGE> const& m_edges;
  bool m_pointTagging;
  int& m_counter;
};

bool CrossesAwayFromBend(PKxJointTrim& trim, TJxBODY const& sheet)
{
  std::vector<KyGeCurve3d*> expected;
  for (PKxJointTrim::NewEnd& end : trim.ends) {
    if (end.plate == trim.newPlate)
      expected.push_back(&end.line);
  }
  std::vector<double> distances;
  std::ranges::transform(trim.tools, std::back_inserter(distances), &PKxJointTrim::Tool::distance);
  return PKxUtil::FindIntersectionCurves(trim.newPlate, sheet, expected, distances, {}, trim.thickness,
                                         trim.radius);
}

}  // namespace

BLxResult PKxUtil::ComputePlateTrimExtendBodies(PKxJointTrim& trim, PKxSheetMetalFace const& own,
                                                Faces const& others, TJxEDGE const& edge, bool primary)
{
  if (others.empty())
    return BLxError(PKxCode::kNoConnectionEdges, kSource);
  for (PKxSheetMetalFace const& other : others) {
    PKxEndMove move{.edge = edge, .face = own, .primary = primary};
    if (BLxResult found = FindDistanceToBend(own, other, trim.radius, move.distance); !found.IsOk())
      return found;
    move.outline = FindPlateEdgeAtBendLine(edge, own, other, move.distance);
    if (BLxResult added = move.outline.empty() ? BLxResult() : TrimExtendPlates(trim, move); !added.IsOk())
      return added;
  }
  return {};
}

BLxResult PKxUtil::TrimExtendBendPlates(PKxJointTrim& trim, TJxBODY const& first, TJxBODY const& second,
                                        std::vector<std::vector<TJxEDGE>> const& edgeSets, bool pointTagging,
                                        int& counter)
{
  std::vector<TJxEDGE> const edges = StraightEdgesOf(edgeSets);
  if (edges.empty())
    return BLxError(PKxCode::kNoConnectionEdges, kSource);
  OldTrim gathering(trim, edges, pointTagging, ++counter);
  for (TJxEDGE const& edge : edges) {
    if (BLxResult added = gathering.AddToolsAt(edge, first != second); !added.IsOk())
      return added;
  }
  BLxResult applied = trim.Apply();
  if (applied.IsOk() && trim.newPlate && trim.tags.birthday < kUnionFindsCrossings &&
      CrossesAwayFromBend(trim, first))
    return BLxWarning(PKxCode::kSelfIntersection, kSource);
  return applied;
}
