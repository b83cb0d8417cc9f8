/*
 * Geometry helpers for cuts: box tests, smooth neighbours, curve samples, a revolved ring, bare
 * copies, and the parting of one plate or bend from its sheet. That last path uses most of the
 * rest: the body is copied without attributes, a planar section through the thickness is built at
 * each bend line, and all of them go into one cell graph. The cell that borders the copied face
 * then becomes the region. No state is kept between calls.
 */
#include "Plekt/Util/Cut/PKxCutRegions.h"

#include <algorithm>
#include <numbers>
#include <ranges>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxCells.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr int kMostSamples = 100;

// How far a parting sheet reaches out of the material: well above the resolution, well below any gap.
constexpr double kOvershoot = 5e-5;

// The rectangle through the sheet at a bend line of a skin, or of a floor under it. It goes on along the same
// line where that is longer on the other skin, as at a mitred end, or on other floors: one that ended with
// the edge would part nothing.
BLxResult SectionAt(TJxEDGE const& edge, PKxSheetPatch::Piece const& piece, double thickness,
                    TJxBODY& section)
{
  KyGePoint3d const onPiece = tjx::edge_start_position(edge);
  KyGeVector3d const along = tjx::edge_start_direction(edge), normal = tjx::face_normal(piece.face, onPiece);
  KyGeVector3d const across = along.crossProduct(normal);
  // A floor lies `depth` under its skin, so the start is lifted to skin level; depths below are
  // measured from there.
  KyGePoint3d const start = onPiece + normal * piece.depth;
  // Keeps points in the plane of the section, from the skin down to the full thickness. With a
  // thickness of 2, a point 1.5 below the line passes and one 2.5 below does not.
  auto const isUnder = [&](KyGePoint3d const& point) {
    double const below = (start - point).dotProduct(normal);
    return std::abs((point - start).dotProduct(across)) < tjx::get_resabs() && below > -tjx::get_resabs() &&
           below < thickness + tjx::get_resabs();
  };
  // Intervals along the line, measured from `start`, so the edge itself is 0 to its length.
  std::vector<std::pair<double, double>> stretches;
  for (TJxEDGE const& other : tjx::get_all_edges(tjx::get_body(piece.face))) {
    KyGePoint3d const a = tjx::edge_start_position(other), b = tjx::edge_end_position(other);
    if (isUnder(a) && isUnder(b) && tjx::is_LinearEdge(other))
      stretches.push_back(std::minmax({(a - start).dotProduct(along), (b - start).dotProduct(along)}));
  }
  std::ranges::sort(stretches);

  // The sort by low end lets one pass follow a chain. From an edge 0 to 10, stretches 8 to 14 and
  // 14 to 20 take `to` to 20, while 25 to 30 stays out because of the gap.
  double from = 0, to = tjx::edge_length(edge);
  for (auto const& [low, high] : stretches)
    if (low < to + tjx::get_resabs() && high > from)
      to = std::max(to, high);
  // The same towards the other end, in reverse order: -3 to 0 and then -7 to -3 take `from` to -7.
  for (auto const& [low, high] : stretches | std::views::reverse)
    if (high > from - tjx::get_resabs() && low < to)
      from = std::min(from, low);
  // The overshoot goes on at both ends and at both skins. An edge of 10 in a sheet of 2 gets a
  // rectangle of 10.0001 by 2.0001.
  KyGePoint3d const corner = start + along * (from - kOvershoot) + normal * kOvershoot;
  return tjx::make_bounded_planar_face(corner, corner + along * (to - from + 2 * kOvershoot),
                                       corner - normal * (thickness + 2 * kOvershoot), section);
}

void Strip(TJxBODY const& body)
{
  tjx::strip_tj_attribs(body);
  WDxNameUtil::StripAttribs(body);
}

}  // namespace

KyGePoint3d GetBoxCenter(BBox const& box)
{
  return box.isEmpty() ? KyGePoint3d::kOrigin : box.center();
}

bool BoxesOverlap(BBox const& a, BBox const& b)
{
  // Asked both ways below, because on each axis either box may be the one that lies higher.
  auto const reaches = [](KyGePoint3d const& high, KyGePoint3d const& low) {
    return high.x >= low.x && high.y >= low.y && high.z >= low.z;
  };
  return !a.isEmpty() && !b.isEmpty() && reaches(a.maxPoint, b.minPoint) && reaches(b.maxPoint, a.minPoint);
}

void collect_smooth_adjacent_faces(TJxFACE const& face, std::vector<TJxFACE>& faces,
                                   std::vector<TJxEDGE>& edges, bool skipInnerLoops, bool skipOuterLoops)
{
  for (TJxLOOP const& loop : tjx::get_all_loops(face)) {
    if (tjx::is_loop_external(loop) ? skipOuterLoops : skipInnerLoops)
      continue;
    for (TJxEDGE const& edge : tjx::get_all_edges(loop)) {
      TJxFACE const beyond = tjx::get_adjacent_face(edge, face);
      // Faces the caller has already listed count as found too. Both lists grow by one together,
      // so new entries match in order.
      if (tjx::is_blend_smooth(edge) && std::ranges::find(faces, beyond) == faces.end()) {
        faces.push_back(beyond);
        edges.push_back(edge);
      }
    }
  }
}

void sample_profile_curve(KyGeCurve3d const& curve, KyGeLinearEnt3d const& line, KyArray<KyGePoint3d>& points)
{
  // With a resabs of 1e-6 the spacing is 0.5: a segment of 20 gets 40 points, one of 3 is raised
  // from 6 to 15, one of 80 is held at 100.
  constexpr double kSpacing = 500000 * tjx::get_resabs(), kChordTolerance = 250 * tjx::get_resabs();
  constexpr int kAlongTheLine = 3, kFewestOnSegment = 15, kFewestOnCurve = 30;

  if (auto const* const segment = dynamic_cast<KyGeLineSeg3d const*>(&curve)) {
    double const byLength = std::clamp<double>(segment->length() / kSpacing, kFewestOnSegment, kMostSamples);
    // A segment parallel to the axis stays straight when wrapped, so its length doesn't matter.
    bool const isAlong = segment->isParallelTo(line, {tjx::get_resabs(), tjx::get_resnor()});
    return curve.getSamplePoints(isAlong ? kAlongTheLine : static_cast<int>(byLength), points);
  }

  points.clear();
  if (KyGeInterval const range = curve.interval(); range.isBounded())
    curve.getSamplePoints(range.lowerBound(), range.upperBound(), kChordTolerance, points);
  int const found = static_cast<int>(points.size());
  // The chord tolerance sets the count only between the limits: 50 points stay as found, 12 are
  // replaced by 30 and 240 by 100.
  if (int const wanted = std::clamp(found, kFewestOnCurve, kMostSamples); wanted != found)
    curve.getSamplePoints(wanted, points);
}

// Revolves a rectangle that stands beside the axis. Offsets 3 and 5 with length 10 give one of 2
// by 10, 3 away from the axis, turned full circle.
BLxResult sweep_ring_around_axis(KyGePoint3d const& origin, KyGeVector3d const& axis, double innerOffset,
                                 double outerOffset, double length, TJxBODY& body)
{
  KyGePoint3d const inner = origin + axis.perpVector() * innerOffset;
  BLxResult const section = tjx::make_bounded_planar_face(inner, inner + axis * length,
                                                          origin + axis.perpVector() * outerOffset, body);
  return section.IsOk() ? tjx::sweep_profile_axis(body, origin, axis, 2 * std::numbers::pi) : section;
}

BLxResult isolate_face_region(PKxSheetPatch const& patch, double thickness, TJxBODY& region)
{
  TJxFACE const& face = patch.pieces.front().face;
  if (BLxResult copied = CopyBare(tjx::get_body(face), region); !copied.IsOk())
    return copied;
  // The graph is built from the copy, so the cell has to be looked up by the copy's face, not by
  // the caller's.
  TJxFACE const inCopy = tjx::find_mapping_face(face, region);

  std::vector<TJxBODY> bodies{region};
  // A line whose section can't be made is passed over and doesn't end the call.
  for (auto const& [piece, line] : patch.BendLines())
    if (TJxBODY section; SectionAt(line, piece, thickness, section).IsOk())
      bodies.push_back(section);

  tjx::TJxCellGraph graph;
  if (BLxResult divided = tjx::selective_boolean_stage1(bodies, graph); !divided.IsOk())
    return divided;
  tjx::TJxCell const cell = tjx::GetCellBoundedByFace(graph, inCopy);
  return cell ? tjx::selective_boolean_stage2(region, {cell}) : PKxCode::kNotFound;
}

BLxResult CopyBare(TJxBODY const& body, TJxBODY& copy)
{
  BLxResult result = tjx::copy_body(body, copy);
  Strip(copy);
  return result;
}

BLxResult CopyBare(TJxFACE const& face, TJxBODY& sheet)
{
  BLxResult result = tjx::make_sheet_from_face(face, sheet);
  Strip(sheet);
  return result;
}
