/*
 * Turns ordered lists of curves into wire bodies, and finds the straight edges of a body that
 * given segments lie along. For wires, the curves are checked for ends first; then chain after
 * chain is cut from the front of the list, oriented in place, built and united into one body. For
 * segments, the edge between the vertices at both ends is tried first, and only then are the edges
 * of the body searched for an overlap.
 */
#include "Plekt/Util/Sheet/PKxProfileUtil.h"

#include <algorithm>
#include <span>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Curves = std::span<KyGeCurve3d* const>;

struct Ends {
  explicit Ends(KyGeCurve3d const* curve)
      : exist(curve && curve->hasStartPoint(start) && curve->hasEndPoint(end))
  {
  }

  // Declared before exist because members are initialised in this order: the initialiser of exist
  // fills both points.
  KyGePoint3d start, end;
  bool exist;
};

bool Meet(KyGePoint3d const& a, KyGePoint3d const& b)
{
  return a.isEqualTo(b, kResolution);
}

// A closed curve is a chain by itself.
bool GoesOnFrom(KyGeCurve3d const* curve, KyGePoint3d const& point)
{
  Ends const ends(curve);
  return !curve->isClosed() && (Meet(ends.start, point) || Meet(ends.end, point));
}

// Orients the curves of the first chain; answers where each of them starts, and where the last ends.
std::vector<KyGePoint3d> TakeChain(Curves curves)
{
  // The first curve has no predecessor, so the second decides its direction. With a first curve
  // from (1,0) to (0,0) and a second from (1,0) to (1,1), only the start is touched, and the first
  // is reversed.
  Ends const first(curves.front());
  if (curves.size() > 1 && !GoesOnFrom(curves[1], first.end) && GoesOnFrom(curves[1], first.start))
    curves.front()->reverseParam();

  std::vector<KyGePoint3d> points{Ends(curves.front()).start, Ends(curves.front()).end};
  for (KyGeCurve3d* curve : curves.subspan(1)) {
    // A closed first curve stops here at once, with two coinciding points and one curve.
    if (Meet(points.front(), points.back()) || !GoesOnFrom(curve, points.back()))
      break;
    if (!Meet(Ends(curve).start, points.back()))
      curve->reverseParam();
    points.push_back(Ends(curve).end);
  }
  return points;
}

}  // namespace

BLxResult PKxProfileUtil::BuildWireFromCurves(std::vector<KyGeCurve3d*> const& curves,
                                              OzeRef<TJxPartition> const& partition, TJxBODY& wires)
{
  wires = {};
  if (!std::ranges::all_of(curves, [](KyGeCurve3d const* curve) { return Ends(curve).exist; }))
    return PKxCode::kNotFound;

  for (Curves rest = curves; !rest.empty();) {
    std::vector<KyGePoint3d> const points = TakeChain(rest);
    // A chain of n curves has n + 1 points. At least one curve is taken each time, so the loop
    // ends.
    Curves const chain = rest.first(points.size() - 1);
    rest = rest.subspan(chain.size());

    TJxBODY wire;
    BLxResult result = tjx::build_wire(Meet(points.front(), points.back()), points,
                                       {chain.begin(), chain.end()}, wire, partition);
    if (result.IsOk() && wires)
      result = tjx::unite(wire, wires);
    if (!result.IsOk())
      return result;
    if (!wires)
      wires = wire;
  }
  return {};
}

void PKxProfileUtil::FindColinearEdges(TJxBODY const& body, std::vector<KyGeLineSeg3d> const& segments,
                                       std::vector<TJxEDGE>& edges)
{
  for (KyGeLineSeg3d const& segment : segments) {
    KyGePoint3d const start = segment.startPoint(), end = segment.endPoint();
    auto const sharesStretch = [&](TJxEDGE const& edge) {
      KyGeLineSeg3d line(tjx::edge_start_position(edge), tjx::edge_end_position(edge));
      // GetSpanDistance needs both pieces to run the same way.
      if (line.direction().dotProduct(end - start) < 0)
        line.reverseParam();
      KyGePoint3d from;
      double length = 0;
      PKxQueryUtil::GetSpanDistance(start, end, line.startPoint(), line.endPoint(), segment.direction(), from,
                                    length);
      // The line is only the chord of a curved edge, so the kind of edge is asked too. Edges that
      // merely touch share a length of 0 and fail.
      return tjx::is_LinearEdge(edge) && line.isColinearTo(segment) && length >= tjx::get_resabs();
    };
    if (TJxEDGE const between =
            FindCommonLinearEdge(FindVertexAtPoint(body, start), FindVertexAtPoint(body, end))) {
      edges.push_back(between);
      continue;
    }
    std::vector<TJxEDGE> const all = tjx::get_all_edges(body);
    if (auto const found = std::ranges::find_if(all, sharesStretch); found != all.end())
      edges.push_back(*found);
  }
}

TJxVERTEX PKxProfileUtil::FindVertexAtPoint(TJxBODY const& body, KyGePoint3d const& point)
{
  return tjx::find_vertex_at_point(body, point, tjx::get_resabs());
}

TJxEDGE PKxProfileUtil::FindCommonLinearEdge(TJxVERTEX const& a, TJxVERTEX const& b)
{
  TJxEDGE const edge = tjx::find_common_edge(a, b);
  return tjx::is_LinearEdge(edge) ? edge : TJxEDGE();
}
