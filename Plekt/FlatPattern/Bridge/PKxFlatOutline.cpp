/*
 * Turns a body record of the model into an outline of vertices, edges with real curves, and loops.
 * Points and edges keep their places, so the ids in the records serve as indices into the outline.
 * Each edge gets its curve from its type and its end points. The loops come last, because sorting
 * out closed edges needs the finished vertices and edges.
 */
#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"

#include <numbers>

#include "Plekt/FlatPattern/Bridge/PKxDMModel.h"
#include "host/kyge/KyGe.h"

namespace {

using Record = PKxDMEdgeRecord;

std::shared_ptr<KyGeCurve3d const> ArcOf(Record const& record, KyGePoint3d const& centre,
                                         KyGePoint3d const& start, KyGePoint3d const& end)
{
  // Ends that coincide have no angle between them, so they are taken as a full circle. If they are
  // two different vertices at one place, the arc has shrunk to a point and the sweep becomes 0
  // below.
  double const sweep = start.isEqualTo(end) ? 2 * std::numbers::pi
                                            : (start - centre).angleTo(end - centre, KyGeVector3d::kZAxis);
  bool const isPoint = record.start != record.end && start.isEqualTo(end);
  return std::make_shared<KyGeCircArc3d>(centre, KyGeVector3d::kZAxis, start - centre, record.radius, 0,
                                         isPoint ? 0 : sweep);
}

std::shared_ptr<KyGeCurve3d const> CurveOf(Record const& record, std::vector<KyGePoint3d> const& points,
                                           KyGePoint3d const& start, KyGePoint3d const& end)
{
  if (record.type == Record::kArc)
    return ArcOf(record, points[record.center], start, end);
  // Any type but an arc, a sampled curve or a relief polyline becomes a straight segment between
  // the ends.
  if (record.type != Record::kSampled && record.type != Record::kReliefPolyline)
    return std::make_shared<KyGeLineSeg3d>(start, end);

  // The record lists only the points between the ends, so both ends are added here.
  KyArray<KyGePoint3d> through{start};
  for (std::size_t const id : record.polyPoints)
    through.push_back(points[id]);
  through.push_back(end);
  if (record.type == Record::kReliefPolyline)
    return std::make_shared<KyGePolyline3d>(through);
  return std::make_shared<KyGeNurbCurve3d>(through);
}

PKxEdge ConvertEdge(Record const& record, std::vector<KyGePoint3d> const& points)
{
  PKxEdge edge{.start = record.start, .end = record.end, .collision = record.collision};
  // ArcOf turns about +Z only. An arc about -Z from (1,0) to (0,1) covers 270 degrees clockwise,
  // which is the same arc as the one from (0,1) counter-clockwise to (1,0). The ends must be
  // swapped before the curve is made from them.
  if (record.type == Record::kArc && record.normal.z < 0)
    std::swap(edge.start, edge.end);
  edge.curve = CurveOf(record, points, points[edge.start], points[edge.end]);
  edge.edge = record.kernelEdges.empty() ? TJxEDGE() : record.kernelEdges.front();
  edge.face = record.faces.empty() ? TJxFACE() : record.faces.back();
  // A straight edge with faces but no kernel edge is the middle line of a bend. Curve and kernel
  // edge have to be set before this test.
  edge.fromFaces = edge.curve->type() == KyGe::kLineSeg3d && !edge.edge && !record.faces.empty();
  if (edge.fromFaces)
    edge.faces = record.faces;
  return edge;
}

// A closed edge among others becomes a loop of its own, behind them.
void AppendLoops(PKxDMLoopRecord const& record, PKxOutlineSet& outline)
{
  // An index, not a reference, because adding a loop for a closed edge may move the vector's
  // contents.
  std::size_t const place = outline.loops.size();
  outline.loops.push_back({record.orientation != PKxDMLoopRecord::kUnknown});
  for (std::size_t const id : record.edgeIds) {
    PKxEdge const& edge = outline.edges[id];
    // An edge that is alone in its loop stays there, closed or not. Among others, a closed one
    // gets its own loop, counted as classified, except for a closed polyline, which goes into no
    // loop but remains in the edges.
    if (record.edgeIds.size() < 2 ||
        !outline.vertices[edge.start].point.isEqualTo(outline.vertices[edge.end].point))
      outline.loops[place].edges.push_back(id);
    else if (edge.curve->type() != KyGe::kPolyline3d)
      outline.loops.push_back({true, {id}});
  }
}

}  // namespace

PKxOutlineSet ConvertBody(PKxDMBodyRecord const& body)
{
  PKxOutlineSet outline;
  for (KyGePoint3d const& point : body.points)
    outline.vertices.push_back({point});
  for (Record const& edge : body.edges)
    outline.edges.push_back(ConvertEdge(edge, body.points));
  for (PKxDMFaceRecord const& face : body.faces)
    for (PKxDMLoopRecord const& loop : face.loops)
      AppendLoops(loop, outline);
  return outline;
}
