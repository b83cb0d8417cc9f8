#include <algorithm>
#include <limits>

#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace {

constexpr double kResabs = tjx::get_resabs();

bool AppendShortestChain(TJxFACE const& from, TJxFACE const& to, bool plainGraph, std::vector<TJxFACE>& chain)
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(tjx::get_body(from));
  TJxGenericGraph const path = tjx::find_shortest_path(
      plainGraph ? tjx::generate_graph_from_faces(faces) : tjx::generate_sheet_metal_graph_from_faces(faces),
      from, to);
  tjx::get_graph_faces(path, false, chain);
  return bool(path);
}

// Beside the coedge's middle, in its face.
KyGePoint3d InsideOf(TJxCOEDGE const& coedge, double inset)
{
  KyGeVector3d const inward = tjx::coedge_mid_normal(coedge).crossProduct(tjx::coedge_mid_direction(coedge));
  return tjx::coedge_mid_position(coedge) + inward * inset;
}

bool HaveCommonNeighbour(TJxFACE const& a, TJxFACE const& b)
{
  std::vector<TJxFACE> const ofA = tjx::get_all_adjacent_faces(a);
  std::set<TJxFACE> const known(ofA.begin(), ofA.end());
  return std::ranges::any_of(tjx::get_all_adjacent_faces(b),
                             [&](TJxFACE const& face) { return known.contains(face); });
}

// A point just inside one of the face's outer edges has the other face behind it.
bool ReachesOver(TJxFACE const& face, TJxFACE const& other)
{
  constexpr double kInset = 4 * kResabs;
  return std::ranges::any_of(tjx::get_all_coedges(tjx::get_outer_loop(face)), [&](TJxCOEDGE const& coedge) {
    return tjx::point_in_face(InsideOf(coedge, kInset), other) == tjx::kPointInside;
  });
}

// Where a ray from the border of a face, and within its plane, leaves the face. It may enter that again
// beyond a notch.
TJxRayHit ExitFrom(TJxFACE const& face, KyGePoint3d const& start, KyGeVector3d const& direction)
{
  std::vector<TJxRayHit> const hits = tjx::ray_test_entity(start, direction, kResabs, 2, face);
  if (hits.size() < 2)
    return hits.empty() ? TJxRayHit() : hits.front();
  KyGePoint3d const between = start + direction.normal() * ((hits[0].distance + hits[1].distance) / 2);
  return tjx::point_in_face(between, face) == tjx::kPointInside ? hits[1] : hits[0];
}

// Looks from a face straight through the solid.
class ThicknessProbe {
public:
  ThicknessProbe(TJxFACE const& face, double thickness) : m_face(face), m_thickness(thickness) {}

  // Of a face that lies there one thickness away.
  TJxFACE FaceBehind(KyGePoint3d const& point, KyGeVector3d const& normal)
  {
    KyGePoint3d const start = point - normal * (2 * kResabs);
    TJxENTITY hit;
    double const depth = tjx::ray_test_entity(start, -normal, kResabs, tjx::get_body(m_face), hit);
    m_isThicker = m_isThicker || depth >= m_thickness + 3 * kResabs;
    TJxFACE const behind(hit);
    return behind && std::abs(depth - m_thickness) < 3 * kResabs &&
                   tjx::face_normal(behind, start - normal * depth).isCodirectionalTo(-normal, kResolution)
               ? behind
               : TJxFACE();
  }

  // Somewhere it has met more than a sheet.
  bool IsThicker() const { return m_isThicker; }

  // Of a planar face. Pockets may lie behind the middle of each of its edges, and a step all round hides
  // every place near them.
  TJxFACE FindBesidePockets(double inset)
  {
    KyGeVector3d const normal = tjx::plane_normal(m_face);
    std::vector<KyGeLine3d> inwards;
    for (TJxCOEDGE const& coedge : tjx::get_all_coedges(tjx::get_outer_loop(m_face))) {
      PKxEdgeBounds const bound(coedge);
      for (double const share : {0.03, 0.2, 0.35, 0.65, 0.8, 0.97}) {
        if (bound.GetCurve() == nullptr)
          break;
        KyGeVector3d along;
        KyGePoint3d const onEdge = bound.GetCurve()->evalShare(share, &along);
        KyGeVector3d const inward = normal.crossProduct(along.normal());
        inwards.emplace_back(onEdge + inward * inset, inward);
      }
    }

    for (double const share : {0.0, 0.5, 0.3, 0.1})
      for (KyGeLine3d const& line : inwards) {
        double const way =
            share > 0 ? share * ExitFrom(m_face, line.pointOnLine(), line.direction()).distance : 0;
        TJxFACE const behind = FaceBehind(line.pointOnLine() + line.direction() * way, normal);
        if (m_isThicker)
          return {};
        if (behind && tjx::is_PlanarFace(behind))
          return behind;
      }
    return {};
  }

private:
  TJxFACE m_face;
  double m_thickness;
  bool m_isThicker = false;
};

// The hit edge, or at a hit vertex the first edge of the face but one.
TJxCOEDGE CoedgeAt(TJxENTITY const& hit, TJxFACE const& face, TJxEDGE const& notThis)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(hit))
    if (TJxCOEDGE coedge = tjx::find_coedge(edge, face); coedge && (edge != notThis || hit == edge))
      return coedge;
  return {};
}

bool IsPunched(TJxFACE const& face)
{
  return WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face);
}

// A pattern only repeats the punch that decides.
bool IsMadeByUnfoldableFeature(TJxFACE const& face, OzeRef<GYxFragment> const& fragment)
{
  for (WDxFeatureId const& id : WDxNameUtil::GetOwnerFeature(face)) {
    OzeRef<GYxFeature> const feature =
        fragment ? OzeCast<GYxFeature>(fragment->GetNode(id.NodeId())) : nullptr;
    if (!feature || OzeCast<GYxPattern>(feature))
      continue;
    auto const attribute = feature->FindAttribute<GYxUnfoldableFeatureAttribute>();
    return attribute && attribute->IsUnfoldable();
  }
  return false;
}

double LargestMagnitude(std::vector<double> const& values)
{
  double largest = 0;
  for (double const value : values)
    largest = std::max(largest, std::abs(value));
  return largest;
}

}  // namespace

bool PKxUtil::BuildConnectedFaceStack(TJxFACE const& from, TJxFACE const& to, std::vector<TJxFACE>& stack)
{
  return !AppendShortestChain(from, to, false, stack);
}

bool PKxUtil::BuildShortestConnectedFaceStack(TJxFACE const& from, TJxFACE const& to,
                                              std::vector<TJxFACE>& chain, bool plainGraph)
{
  return AppendShortestChain(from, to, plainGraph, chain) && chain.size() > 2;
}

TJxFACE PKxUtil::FindOpposingSheetMetalFace(TJxFACE const& face, double thickness, double inset)
{
  ThicknessProbe probe(face, thickness);
  TJxFACE curved;
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(tjx::get_outer_loop(face))) {
    TJxFACE const behind = probe.FaceBehind(InsideOf(coedge, inset), tjx::coedge_mid_normal(coedge));
    if (behind && tjx::is_PlanarFace(behind))
      return behind;
    if (behind)
      curved = behind;
  }
  return curved || probe.IsThicker() || !tjx::is_PlanarFace(face) ? curved : probe.FindBesidePockets(inset);
}

// A common neighbour alone doesn't tell the twin: the skins of a tray's floor have none, and the side face of
// a hat runs along both of its feet.
bool PKxUtil::FindOffsetFace(TJxFACE const& face, double distance, TJxFACE& twin)
{
  std::vector<TJxFACE> offsets, behind;
  for (TJxFACE const& other :
       tjx::find_faces_near(tjx::get_body(face), tjx::get_entity_box(face), distance + kResabs)) {
    if (double depth = 0; !tjx::is_offset_face(face, other, depth) || !IsSameLength(depth, distance))
      continue;
    offsets.push_back(other);
    if (ReachesOver(face, other) || ReachesOver(other, face))
      behind.push_back(other);
  }

  std::vector<TJxFACE> joined = behind.empty() ? offsets : behind;
  if (behind.size() != 1)
    std::erase_if(joined, [&](TJxFACE const& other) { return !HaveCommonNeighbour(face, other); });
  if (joined.empty() && behind.empty())
    return false;
  twin = joined.empty() ? behind.back() : joined.back();
  return true;
}

bool PKxUtil::TestCurvedFace(TJxFACE const& face, double distance, TJxFACE& twin)
{
  return !tjx::is_PlanarFace(face) && FindOffsetFace(face, distance, twin);
}

bool PKxUtil::IsBendLineEdge(TJxEDGE const& edge, double distance)
{
  std::vector<TJxFACE> twins;
  for (TJxFACE const& face : tjx::get_all_faces(edge))
    if (TJxFACE twin; FindOffsetFace(face, distance, twin))
      twins.push_back(twin);
  return twins.size() >= 2 && tjx::adjacent(twins.front(), twins.back());
}

void PKxUtil::GetBendLinePlanes(TJxFACE const& bend, TJxEDGE& first, TJxEDGE& second,
                                std::vector<KyGePlane>& planes, std::vector<KyGeVector3d>& directions,
                                double distance)
{
  for (TJxFACE const& neighbour : tjx::get_all_adjacent_faces(bend)) {
    TJxEDGE const edge = tjx::adjacent(bend, neighbour);
    if (!IsBendLineEdge(edge, distance))
      continue;
    KyGePoint3d const start = tjx::edge_start_position(edge);
    directions.push_back(tjx::edge_mid_direction(edge));
    planes.emplace_back(start, tjx::face_normal(neighbour, start).crossProduct(directions.back()));
    (first ? second : first) = edge;
    if (first && second)
      return;
  }
}

double PKxUtil::FindSideFaceAtEdge(TJxEDGE const& edge, KyGePoint3d const& start,
                                   KyGeVector3d const& direction, double thickness, PKxSheetMetalFace& beyond,
                                   TJxENTITY& hit)
{
  constexpr double kNowhere = std::numeric_limits<double>::max();
  beyond = {};
  hit = {};
  PKxSheetMetalFace broad, side;
  if (!GetSheetMetalFaces(edge, thickness, true, broad, side).IsOk() || !broad.IsValidFace())
    return kNowhere;

  TJxFACE const face = broad.GetFace();
  TJxRayHit const exit = ExitFrom(face, start, direction);
  TJxCOEDGE const crossed = CoedgeAt(exit.entity, face, edge);
  if (!tjx::is_blend_smooth(tjx::get_edge(crossed)) ||
      tjx::get_loop(crossed) != tjx::get_loop(tjx::find_coedge(edge, face)))
    return kNowhere;
  hit = exit.entity;
  beyond = PKxSheetMetalFace(tjx::get_face(tjx::get_partner_coedge(crossed)), thickness, false);
  return exit.distance;
}

bool PKxUtil::EdgeOverlap(TJxEDGE const& a, TJxEDGE const& b, bool collinear)
{
  KyGeLineSeg3d const first(tjx::edge_start_position(a), tjx::edge_end_position(a));
  KyGeLineSeg3d const second(tjx::edge_start_position(b), tjx::edge_end_position(b));
  if (!(collinear ? second.isColinearTo(first, kResolution) : second.isParallelTo(first, kResolution)))
    return false;
  auto const along = [&](KyGePoint3d const& point) {
    return first.direction().dotProduct(point - first.startPoint());
  };
  auto const [from, to] = std::minmax({along(second.startPoint()), along(second.endPoint())});
  return to > -kResabs && from <= first.length() + kResabs;
}

void PKxUtil::GetCoplanarFaces(TJxBODY const& body, double thickness, KyGePlane const& plane,
                               std::vector<TJxFACE>& faces)
{
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    KyGePlane own;
    if (tjx::plane_normal(face).isParallelTo(plane.normal()) &&
        PKxSheetMetalFace(face, thickness, true).GetPlane(own).IsOk() && plane.isCoplanarTo(own))
      faces.push_back(face);
  }
}

bool PKxUtil::GetBendExtentWireEdge(TJxEDGE const& edge, TJxBODY const& wire, TJxEDGE& found)
{
  if (!edge)
    return false;
  std::uint32_t const tag = TJxEntityTag(edge).id;
  for (TJxEDGE const& candidate : tjx::get_all_edges(wire)) {
    std::vector<std::uint32_t> progenitors;
    if (tjx::get_bendextent_progenitor_tagids(candidate, progenitors) &&
        std::ranges::count(progenitors, tag) > 0) {
      found = candidate;
      return true;
    }
  }
  return false;
}

void PKxUtil::GetPunchAffectedFaces(TJxBODY const& body, std::vector<TJxFACE>& faces)
{
  std::ranges::copy_if(tjx::get_all_faces(body), std::back_inserter(faces), IsPunched);
}

void PKxUtil::GetNonUnfoldablePunchAffectedFaces(TJxBODY const& body, std::vector<TJxFACE>& faces,
                                                 OzeRef<GYxFragment> const& fragment)
{
  std::ranges::copy_if(tjx::get_all_faces(body), std::back_inserter(faces), [&](TJxFACE const& face) {
    return IsPunched(face) && !IsMadeByUnfoldableFeature(face, fragment);
  });
}

bool PKxUtil::FindIntersectionCurves(TJxBODY const& a, TJxBODY const& b,
                                     std::vector<KyGeCurve3d*> const& expected,
                                     std::vector<double> const& firstValues,
                                     std::vector<double> const& secondValues, double firstAllowance,
                                     double secondAllowance)
{
  double const allowance = std::max(LargestMagnitude(firstValues), LargestMagnitude(secondValues)) +
                           10 * kResabs + 2 * (firstAllowance + secondAllowance);
  return std::ranges::any_of(tjx::find_intersection_curves(a, b), [&](auto const& crossing) {
    KyGePoint3d const point = crossing->evalShare(0.5);
    return std::ranges::none_of(expected, [&](KyGeCurve3d const* curve) {
      return curve != nullptr && curve->distanceTo(point) <= allowance;
    });
  });
}
