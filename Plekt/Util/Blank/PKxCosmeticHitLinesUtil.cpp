#include "Plekt/Util/Blank/PKxCosmeticHitLinesUtil.h"

#include <algorithm>
#include <cmath>

#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxCosmeticHitLinesUtil {
namespace {

bool is_on_body_boundary(TJxBODY const& body, KyGePoint3d const& point)
{
  double const tolerance = 10 * tjx::get_resfit();
  return tjx::find_edge_at_point(body, point, tolerance) || tjx::find_vertex_at_point(body, point, tolerance);
}

// The start itself when the ray hits nothing.
KyGePoint3d FirstHit(KyGePoint3d const& start, KyGeVector3d const& direction, TJxENTITY const& target)
{
  TJxENTITY hit;
  return start + direction * tjx::ray_test_entity(start, direction, tjx::get_resabs(), target, hit);
}

// From within a face on to its border; from outside all of them back to the body.
KyGePoint3d adjust_end_point(KyGePoint3d const& point, KyGeLineSeg3d const& line,
                             std::vector<TJxFACE> const& faces)
{
  KyGeVector3d const outwards = (point - line.midPoint()).normal();
  TJxBODY body;
  for (TJxFACE const& face : faces) {
    if (std::abs((point - tjx::plane_point(face)).dotProduct(tjx::plane_normal(face))) > tjx::get_resabs())
      continue;
    tjx::PointFaceContainment const place = tjx::point_in_face(point, face);
    if (place != tjx::kPointOutside)
      return place == tjx::kPointInside ? FirstHit(point, outwards, face) : point;
    body = tjx::get_body(face);
  }
  return FirstHit(point, -outwards, body);
}

}  // namespace

BLxResult build_extent_lines(TJxBODY const& blank, KyGeLineSeg3d const& centreLine,
                             KyGeVector3d const& normal, KyGeVector3d const& toFar,
                             KyGeVector3d const& toPlus, std::vector<ExtentLine>& lines)
{
  KyGePoint3d const start = centreLine.startPoint(), end = centreLine.endPoint();
  bool startOnOutline = false, endOnOutline = false;
  std::vector<TJxFACE> faces;
  analyze_centerline(blank, start, end, normal, startOnOutline, endOnOutline, faces);

  for (bool const plusSide : {true, false}) {
    for (bool const near : {true, false}) {
      KyGeVector3d const way = (plusSide ? toPlus : -toPlus) + (near ? KyGeVector3d() : toFar);
      KyGeLineSeg3d line(start + way, end + way);
      adjust_extent_edge(line, faces, startOnOutline, endOnOutline);
      TJxBODY wire;
      if (BLxResult const built = build_line_wire(line, wire); !built.IsOk())
        return built;
      tjx::attribute_bend_extent_edge(tjx::get_all_edges(wire).at(0), !near);
      lines.push_back({wire, near, plusSide});
    }
  }
  return {};
}

// Between the skins the line meets only the walls that part sheet from air.
bool is_on_sheet(TJxBODY const& blank, KyGeLineSeg3d const& line, KyGeVector3d const& toFar)
{
  double const length = line.length();
  std::vector<double> places{0, length};
  for (TJxRayHit const& hit :
       tjx::ray_test_entity(line.startPoint() + toFar / 2, line.direction(), tjx::get_resabs(), 0, blank))
    places.push_back(std::clamp(hit.distance, 0.0, length));
  std::ranges::sort(places);
  for (std::size_t i = 1; i < places.size(); ++i) {
    KyGePoint3d const middle =
        line.startPoint() + line.direction().normal() * ((places[i - 1] + places[i]) / 2);
    if (places[i] - places[i - 1] > 10 * tjx::get_resabs() &&
        (tjx::find_face_at_point(blank, middle, tjx::get_resfit()) ||
         tjx::find_face_at_point(blank, middle + toFar, tjx::get_resfit())))
      return true;
  }
  return false;
}

void analyze_centerline(TJxBODY const& body, KyGePoint3d const& start, KyGePoint3d const& end,
                        KyGeVector3d const& direction, bool& startOnOutline, bool& endOnOutline,
                        std::vector<TJxFACE>& faces)
{
  startOnOutline = is_on_body_boundary(body, start);
  endOnOutline = is_on_body_boundary(body, end);
  if (!startOnOutline && !endOnOutline)
    return;
  for (TJxFACE const& face : tjx::get_all_faces(body))
    if (tjx::is_PlanarFace(face) && tjx::plane_normal(face).isParallelTo(direction))
      faces.push_back(face);
}

void adjust_extent_edge(KyGeLineSeg3d& line, std::vector<TJxFACE> const& faces, bool adjustStart,
                        bool adjustEnd)
{
  if (adjustStart)
    line.set(adjust_end_point(line.startPoint(), line, faces), line.endPoint());
  if (adjustEnd)
    line.set(line.startPoint(), adjust_end_point(line.endPoint(), line, faces));
}

BLxResult build_line_wire(KyGeLineSeg3d const& line, TJxBODY& wire)
{
  return tjx::build_wire(false, {line.startPoint(), line.endPoint()}, {}, wire);
}

}  // namespace PKxCosmeticHitLinesUtil
