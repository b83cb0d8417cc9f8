/*
 * Cuts outlines across bends by going from plate to plate. For each profile Compute runs Walk,
 * which takes plates from m_workList and gives them to CutFace. That sweeps the region on the
 * plate, queues the plates beyond its bends and has CutBend wrap the strip between. The pieces of
 * all profiles gather in one list and are united at the end. Settings and start face must be set
 * before, else Compute returns kNotFound.
 */
#include "Plekt/Util/Cut/PKxCutXBendUtil_R4.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Cut/PKxBendExtentInfo_R4.h"
#include "Plekt/Util/Cut/PKxCutOutline.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxCells.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

BLxResult FitRadialWallFace(PKxRadialWalls::Rim const& rim, KyGeLine3d const& axis, double innerRadius,
                            double thickness, TJxFACE& wall)
{
  // The wall has to pass through both skins: an inner radius of 2 and a thickness of 1 give a wall
  // from radius 1 to 7, while the sheet lies between 2 and 3.
  BLxResult const fitted =
      PKxRadialWalls::Fit(rim.points, axis, innerRadius / 2, innerRadius + 5 * thickness, wall);
  return fitted.IsOk() ? PKxRadialWalls::Turn(wall, rim.middle, rim.outward) : fitted;
}

BLxResult MakeWallFaceAlongCoedge(TJxCOEDGE const& coedge, KyGeLine3d const& tangent, KyGeLine3d const& axis,
                                  double thickness, double innerRadius, TJxFACE& wall)
{
  constexpr int kSamples = 25;
  KyArray<KyGePoint3d> samples;
  // A closed edge gets 26 samples instead of 25, as its end falls on its start.
  if (std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(tjx::get_edge(coedge)))
    curve->getSamplePoints(curve->isClosed() ? kSamples + 1 : kSamples, samples);

  PKxRadialWalls::Rim rim;
  BLxResult const wrapped = PKxRadialWalls::Wrap(coedge, samples, tangent, axis, rim);
  return wrapped.IsOk() ? FitRadialWallFace(rim, axis, innerRadius, thickness, wall) : wrapped;
}

}  // namespace

BLxResult PKxCutXBendUtil_R4::Compute(TJxBODY& tool)
{
  tool = {};
  m_pieces.clear();
  if (!m_settings || !m_startFace)
    return PKxCode::kNotFound;

  BLxResult last;
  for (TJxBODY const& profile : m_profiles)
    last = Walk(profile);
  if (m_pieces.empty())
    return last;

  // The first stage sets all pieces into one graph of cells. The second builds the body from those
  // cells in the first piece, which therefore becomes the tool.
  tjx::TJxCellGraph graph;
  if (!tjx::selective_boolean_stage1(m_pieces, graph).IsOk() ||
      !tjx::selective_boolean_stage2(m_pieces.front(), tjx::GetCellsFromGraph(graph)).IsOk())
    return PKxCode::kNotFound;
  tool = m_pieces.front();
  return {};
}

BLxResult PKxCutXBendUtil_R4::Walk(TJxBODY const& profile)
{
  // Both start afresh, so that each outline can reach plates an earlier one has visited.
  m_workList = {{m_startFace}};
  m_visited.clear();
  PKxCutOutline outline;
  BLxResult result = outline.Read(profile);
  if (result.IsOk())
    result = outline.Cover();
  for (std::size_t next = 0; result.IsOk() && next < m_workList.size(); ++next) {
    // A copy, because CutFace appends to m_workList and may move its items.
    PKxCutXBendWorkItem_R4 const item = m_workList[next];
    // A plate can be queued twice, over two bends, before its turn comes. The first carry counts.
    if (m_visited.insert(item.face).second)
      result = CutFace(outline, item);
  }
  return result;
}

BLxResult PKxCutXBendUtil_R4::CutFace(PKxCutOutline const& outline, PKxCutXBendWorkItem_R4 const& item)
{
  TJxBODY region;
  bool whole = false;
  if (!outline.OnFace(item.face, item.carry, region, whole).IsOk() ||
      !Pieces().AddUnder(region, tjx::plane_normal(item.face) * -m_thickness).IsOk())
    return PKxCode::kNotFound;

  for (TJxFACE const& neighbour : PKxCornerUtil::GetPlanarFacesAcrossBends(item.face)) {
    // The plate just cut and the one it was reached from are both visited by now, so a bend is cut
    // from one side only.
    if (m_visited.contains(neighbour))
      continue;
    PKxBendExtentInfo_R4 const bend(item.face, neighbour, m_settings, m_thickness);
    if (!bend.valid)
      continue;
    // Read from the right: the outline is laid on this plate, shifted over the flat length of the
    // bend and then folded round its axis.
    m_workList.push_back({neighbour, bend.foldRotation * bend.unrollTranslation * item.carry});
    if (BLxResult cut = CutBend(outline, item, bend); !cut.IsOk())
      return cut;
  }
  return {};
}

BLxResult PKxCutXBendUtil_R4::CutBend(PKxCutOutline const& outline, PKxCutXBendWorkItem_R4 const& item,
                                      PKxBendExtentInfo_R4 const& bend)
{
  std::vector<TJxEDGE> edges;
  bend.GetEdgesOnFace(item.face, edges);
  // The frame starts on the bend line, with x across the bend and y along its axis.
  KyGePoint3d const origin = tjx::edge_start_position(edges.front());
  KyGeVector3d const across = bend.flatOffset.normal();
  KyGeMatrix3d frame;
  frame.setCoordSystem(origin, across, bend.foldAxis, across.crossProduct(bend.foldAxis));

  // Along the axis the strip has no ends.
  BBox const box = outline.BoxAt(frame.inverse() * item.carry);
  // With a flat length of 5 and an outline from 10 to 30 along the axis, the rectangle runs from 0
  // to 5 and from 9 to 31. The margin of 1 keeps its ends from clipping the outline.
  BBox const rectangle{{0, box.minPoint.y - 1, 0}, {bend.flatOffset.length(), box.maxPoint.y + 1, 0}};
  TJxBODY strip;
  if (BLxResult clipped = outline.InRectangle(frame, rectangle, item.carry, strip); !clipped.IsOk() || !strip)
    return clipped;
  if (!WrapProfileOntoBend(strip, bend, {origin, bend.foldAxis}).IsOk())
    return PKxCode::kNotFound;
  return {};
}

BLxResult PKxCutXBendUtil_R4::WrapProfileOntoBend(TJxBODY const& strip, PKxBendExtentInfo_R4 const& bend,
                                                  KyGeLine3d tangent)
{
  KyGeLine3d const axis(bend.axisPoint, bend.foldAxis);
  TJxBODY solid;
  // The pieces are bounded by the bend's own body. The strip is moved to the radius whose arc is
  // as long as the bend in the flat: 3.14 over 90 degrees gives 2.
  BLxResult result = bend.ExtractBendBody(solid);
  result.KeepFirst(
      PKxRadialWalls::MoveToNeutralRadius(strip, axis, tangent, bend.flatOffset.length() / bend.bendAngle));
  if (!result.IsOk())
    return result;
  // Runs after the move, since each wall is sampled from a coedge of the strip where it then lies.
  return Pieces().AddWithinWalls(strip, solid, [&](TJxCOEDGE const& coedge, TJxFACE& wall) {
    return MakeWallFaceAlongCoedge(coedge, tangent, axis, m_thickness, bend.innerRadius, wall);
  });
}
