/*
 * Finds faces that meet over smooth edges, and tells whether a chain of faces is a run of plates
 * and bends. The searches across bends build on GetSmoothNeighbourFaces, and AddOnce keeps nulls
 * and duplicates out of their lists. CollectPathFaces peels one shortest path after another from a
 * graph, and both path tests go through IsPathOverBends. The last two methods put a number on an
 * entity as a tracking attribute and compare it later.
 */
#include <algorithm>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

void AddOnce(std::vector<TJxFACE>& faces, TJxFACE const& face)
{
  if (face && !PKxCornerUtil::ContainsFace(faces, face))
    faces.push_back(face);
}

bool IsPathOverBends(std::size_t bends, std::vector<TJxFACE> const& path, TJxEDGE const& first,
                     TJxEDGE const& second)
{
  // Plates stand at the even places and bends at the odd ones, so two bends need 5 faces and three
  // need 7. Testing the size first also keeps path[i + 1] below in range.
  if (path.size() != 2 * bends + 1 || !tjx::is_PlanarFace(path.front()))
    return false;
  std::vector<KyGeVector3d> axes;
  for (std::size_t i = 1; i < path.size(); i += 2) {
    KyGePoint3d origin;
    KyGeVector3d axis;
    auto const isParallel = [&](KyGeVector3d const& other) { return other.isParallelTo(axis, kResolution); };
    // A new axis is held against all earlier ones, not just the last, so three bends fail if the
    // first and third run parallel.
    if (!tjx::get_face_axis(path[i], origin, axis) || !tjx::is_PlanarFace(path[i + 1]) ||
        std::ranges::any_of(axes, isParallel))
      return false;
    axes.push_back(axis);
  }
  // The first edge is compared with the first bend and the second edge with the last. An edge that
  // runs along its bend's axis fails the path.
  return !axes.front().isParallelTo(tjx::edge_mid_direction(first), kResolution) &&
         !axes.back().isParallelTo(tjx::edge_mid_direction(second), kResolution);
}

void FreeValue(void* cell)
{
  std::default_delete<std::uint32_t>()(static_cast<std::uint32_t*>(cell));
}

}  // namespace

std::vector<TJxFACE> PKxCornerUtil::GetSmoothNeighbourFaces(TJxFACE const& face)
{
  std::vector<TJxFACE> neighbours;
  for (TJxEDGE const& edge : tjx::get_all_edges(face)) {
    if (tjx::is_blend_smooth(edge))
      AddOnce(neighbours, tjx::get_adjacent_face(edge, face));
  }
  return neighbours;
}

std::vector<TJxFACE> PKxCornerUtil::GetPlanarFacesAcrossBends(TJxFACE const& face)
{
  std::vector<TJxFACE> plates;
  for (TJxFACE const& bend : GetSmoothNeighbourFaces(face)) {
    for (TJxFACE const& beyond : GetSmoothNeighbourFaces(bend)) {
      // Each bend also leads back to the face the search began from, which is no plate across it.
      if (beyond != face && tjx::is_PlanarFace(beyond))
        AddOnce(plates, beyond);
    }
  }
  return plates;
}

std::vector<TJxFACE> PKxCornerUtil::GetBendFacesAndNeighbours(TJxFACE const& face, TJxFACE const& other)
{
  std::vector<TJxFACE> bends = GetSmoothNeighbourFaces(face);
  // A bend has to touch both faces smoothly; a plate between them that does so is dropped.
  std::erase_if(bends, [&](TJxFACE const& bend) {
    return tjx::is_PlanarFace(bend) || !ContainsFace(GetSmoothNeighbourFaces(bend), other);
  });
  return bends;
}

std::vector<TJxEDGE> PKxCornerUtil::GetEdgesSharedWithFace(TJxFACE const& face, TJxFACE const& other)
{
  return tjx::find_common_edges(face, other);
}

std::vector<TJxFACE> PKxCornerUtil::CollectPathFaces(TJxGenericGraph const& graph, TJxFACE const& start,
                                                     TJxFACE const& target)
{
  std::vector<TJxFACE> found;
  // Each round takes all faces found so far out of the original graph, so the next path must run
  // through others. The loop ends when a path yields no more faces.
  for (TJxGenericGraph rest = graph;;
       rest = tjx::subtract_graph(rest, tjx::generate_graph_from_faces(found))) {
    std::vector<TJxFACE> const next =
        tjx::get_faces_of_graph_order(tjx::find_shortest_path(rest, start, target), 1);
    if (next.empty())
      return found;
    found.insert(found.end(), next.begin(), next.end());
  }
}

bool PKxCornerUtil::IsTwoBendPath(std::vector<TJxFACE> const& path, TJxEDGE const& first,
                                  TJxEDGE const& second)
{
  return IsPathOverBends(2, path, first, second);
}

bool PKxCornerUtil::IsThreeBendPath(std::vector<TJxFACE> const& path, TJxEDGE const& first,
                                    TJxEDGE const& second)
{
  return IsPathOverBends(3, path, first, second);
}

bool PKxCornerUtil::ContainsFace(std::vector<TJxFACE> const& faces, TJxFACE const& face)
{
  return std::ranges::find(faces, face) != faces.end();
}

// The value never changes, so copies and pieces may share one cell.
void PKxCornerUtil::SetTrackingValue(TJxENTITY const& entity, std::uint32_t value)
{
  // The attribute holds an untyped pointer. FreeValue and HasEdgeTrackValue cast it back to
  // std::uint32_t, so all three must change together.
  tjx::set_tracking_attrib(std::make_unique<std::uint32_t>(value).release(), entity, nullptr, nullptr,
                           FreeValue, nullptr);
}

bool PKxCornerUtil::HasEdgeTrackValue(TJxENTITY const& entity, std::uint32_t value)
{
  void const* const cell =
      tjx::get_qt_attrib_data(tjx::get_attrib(entity, tjx::get_ATTRIB_TJX_EdgeTrack_TYPE()));
  // An entity without a cell matches no value, not even 0.
  return cell && *static_cast<std::uint32_t const*>(cell) == value;
}
