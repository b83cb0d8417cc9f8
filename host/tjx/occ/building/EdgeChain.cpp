#include "host/tjx/occ/building/EdgeChain.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Plane.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <functional>
#include <numbers>

#include "host/tjx/building/TJxBlends.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx::occ {
namespace {

using KyGe::FromOcc;
using KyGe::OccCurve;
using KyGe::ToOcc;

bool StartsAt(OccCurve const& piece, gp_Pnt const& point)
{
  return StartOf(piece).Distance(point) < EndOf(piece).Distance(point);
}

// The edges, each from where the one before it ends.
std::vector<OccCurve> PathAlong(std::vector<TJxEDGE> const& edges)
{
  std::vector<OccCurve> path;
  for (TJxEDGE const& edge : edges) {
    OccCurve const piece = RunningCurve(ShapeOf(edge));
    gp_Pnt const joint = !path.empty()      ? EndOf(path.back())
                         : edges.size() > 1 ? ToOcc(get_position(find_common_vertex(edge, edges[1])))
                                            : EndOf(piece);
    path.push_back(StartsAt(piece, joint) == path.empty() ? Reversed(piece) : piece);
  }
  return path;
}

bool RunsAlong(TJxCOEDGE const& coedge, OccCurve const& piece)
{
  return ToOcc(coedge_mid_direction(coedge)).Dot(TangentAt(piece, (piece.first + piece.last) / 2)) > 0;
}

ChainLink MakeLink(TJxEDGE const& edge, OccCurve const& piece, bool firstRunsAlong)
{
  TJxCOEDGE const one = get_coedge(edge), other = get_partner_coedge(one);
  bool const isFirst = RunsAlong(one, piece) == firstRunsAlong;
  return {piece, {isFirst ? one : other, isFirst ? other : one}, firstRunsAlong};
}

// The faces of the two edges run on smoothly, as the edges do.
bool RunsOn(ChainLink const& link, ChainLink const& next)
{
  gp_Pnt const joint = StartOf(next.piece);
  auto const turns = [&](TJxCOEDGE const& side, TJxCOEDGE const& nextSide) {
    KyGePoint3d const at = FromOcc(joint);
    return face_normal(get_face(side), at).angleTo(face_normal(get_face(nextSide), at)) > get_resabs();
  };
  return EndOf(link.piece).Distance(joint) <= kGap &&
         TangentAt(link.piece, link.piece.last).Angle(TangentAt(next.piece, next.piece.first)) <
             get_resabs() &&
         !turns(link.sides[0], next.sides[0]) && !turns(link.sides[1], next.sides[1]);
}

// Empty when the one doesn't run on smoothly into the other.
TJxEDGE BendLineBetween(TJxFACE const& a, TJxFACE const& b)
{
  for (TJxEDGE const& edge : find_common_edges(a, b))
    if (is_LinearEdge(edge) && is_blend_smooth(edge))
      return edge;
  return {};
}

// From the line, square to it.
gp_Vec IntoFace(TJxFACE const& face, TJxEDGE const& border, gp_Pnt const& place)
{
  return ToOcc(
      face_normal(face, FromOcc(place)).crossProduct(coedge_mid_direction(find_coedge(border, face))));
}

}  // namespace

gp_Vec TangentAt(OccCurve const& piece, double parameter)
{
  return piece.curve->DN(parameter, 1).Normalized();
}

double ChainLink::ParametersOf(double length) const
{
  Handle(Geom_Circle) const circle = Handle(Geom_Circle)::DownCast(piece.curve);
  return circle ? std::min(length / circle->Radius(), (2 * std::numbers::pi - piece.last + piece.first) / 3)
                : length;
}

bool IsRing(EdgeChain const& chain)
{
  return RunsOn(chain.back(), chain.front());
}

EdgeChain ChainAlong(TJxEDGE const& edge, TJxFACE const& first)
{
  std::vector<TJxEDGE> const edges = find_smooth_edge_seq(edge);
  std::vector<OccCurve> const path = PathAlong(edges);
  std::size_t own = std::ranges::find(edges, edge) - edges.begin();
  bool const firstRunsAlong = RunsAlong(find_coedge(edge, first), path[own]);
  EdgeChain chain;
  for (std::size_t i = 0; i < path.size(); ++i)
    chain.push_back(MakeLink(edges[i], path[i], firstRunsAlong));

  if (IsRing(chain)) {
    auto const end = std::ranges::adjacent_find(chain, std::not_fn(RunsOn));
    if (end == chain.end())
      return chain;
    std::ranges::rotate(chain, end + 1);
    own = std::ranges::find(chain, edge, [](ChainLink const& link) { return get_edge(link.sides[0]); }) -
          chain.begin();
  }
  std::size_t from = own, to = own + 1;
  while (from > 0 && RunsOn(chain[from - 1], chain[from]))
    --from;
  while (to < chain.size() && RunsOn(chain[to - 1], chain[to]))
    ++to;
  return {chain.begin() + from, chain.begin() + to};
}

gp_Vec IntoFace(ChainLink const& link, std::size_t side, double parameter)
{
  gp_Vec const way = TangentAt(link.piece, parameter);
  KyGePoint3d const place = FromOcc(link.piece.curve->Value(parameter));
  bool const runsAlong = link.firstRunsAlong == (side == 0);
  return ToOcc(face_normal(get_face(link.sides[side]), place)).Crossed(runsAlong ? way : -way);
}

ChainEnd::ChainEnd(ChainLink const& link, double parameter) : way(TangentAt(link.piece, parameter))
{
  gp_Pnt const place = link.piece.curve->Value(parameter);
  vertex = get_start_vertex(link.sides[0]);
  if (ToOcc(get_position(vertex)).Distance(place) > kGap)
    vertex = get_end_vertex(link.sides[0]);
  for (std::size_t i : {0, 1}) {
    TJxCOEDGE const border = get_adjacent_coedge(link.sides[i], vertex);
    sides[i] = get_face(link.sides[i]);
    into[i] = IntoFace(link, i, parameter);
    borders[i] = get_edge(border);
    across[i] = get_face(get_partner_coedge(border));
  }
  for (std::size_t i : {0, 1})
    if (is_blend_smooth(borders[i]))
      across[i] = across[1 - i];
  Require(across[0] == across[1] || BendLineBetween(across[0], across[1]), code::kCrowdedCorner);
}

gp_Vec ChainEnd::DirectionOf(std::size_t border) const
{
  TJxEDGE const& edge = borders[border];
  return ToOcc(get_start_vertex(edge) == vertex ? edge_start_direction(edge) : -edge_end_direction(edge));
}

bool ChainEnd::BendLineRunsBetweenBorders() const
{
  if (across[0] == across[1])
    return true;
  gp_Vec const line = ToOcc(edge_mid_direction(BendLineBetween(across[0], across[1])));
  return line.Crossed(DirectionOf(0)).Dot(line.Crossed(DirectionOf(1))) < get_resnor();
}

TJxFACE ChainEnd::SkinAt(std::size_t border, double distance) const
{
  if (!RunsInto(border))
    return across[border];
  TJxCOEDGE at = find_coedge(borders[border], sides[border]);
  TJxVERTEX from = vertex;
  TJxFACE skin = across[border];
  while ((distance -= edge_length(get_edge(at))) > get_resfit()) {
    from = get_other_vertex(at, from);
    at = get_adjacent_coedge(at, from);
    TJxFACE const next = get_face(get_partner_coedge(at));
    if (next != skin && !BendLineBetween(skin, next))
      break;
    skin = next;
  }
  return skin;
}

SkinAcross::SkinAcross(ChainEnd const& end, std::array<double, 2> const& legs)
    : m_way(end.way), m_place(ToOcc(get_position(end.vertex)))
{
  for (TJxFACE const& face : {end.across[0], end.across[1], end.SkinAt(0, legs[0]), end.SkinAt(1, legs[1])})
    if (std::ranges::count(m_faces, face) == 0)
      m_faces.push_back(face);
  if (m_faces.size() == 1)
    return;
  m_bendLine = BendLineBetween(m_faces[0], m_faces[1]);
  Require(m_faces.size() == 2 && m_bendLine, code::kFilletFailed);
  OccCurve const line = RunningCurve(ShapeOf(m_bendLine));
  gp_Pnt const foot = line.curve->Value(NearestParameter({line.curve, -kEndless, kEndless}, m_place));
  gp_Vec const into = IntoFace(m_faces[0], m_bendLine, foot), toCorner(foot, m_place);
  std::array const depths{toCorner.Dot(into), (toCorner + end.into[0] * legs[0]).Dot(into),
                          (toCorner + end.into[1] * legs[1]).Dot(into)};
  bool const liesInFirst = std::ranges::max(depths) > get_resfit();
  if (liesInFirst && std::ranges::min(depths) < -get_resfit()) {
    m_place = foot;
    return;
  }
  m_faces = {m_faces[liesInFirst ? 0 : 1]};
  m_bendLine = {};
}

bool SkinAcross::IsSquare() const
{
  return std::ranges::all_of(m_faces, [&](TJxFACE const& face) {
    return is_PlanarFace(face) && plane_normal(face).isParallelTo(FromOcc(m_way));
  });
}

TJxBODY SkinAcross::MakeSheet(gp_Vec const& out, double reach) const
{
  TJxBODY const sheet = Patch(m_faces[0], out, reach);
  if (m_bendLine)
    Require(unite(Patch(m_faces[1], out, reach), sheet));
  return sheet;
}

// From a bend line, only what lies on the face's side of it.
TJxBODY SkinAcross::Patch(TJxFACE const& face, gp_Vec const& out, double reach) const
{
  Require(is_CylindricalFace(face) || is_PlanarFace(face), code::kCrowdedCorner);
  Handle(Geom_Surface) surface = SurfaceOf(ShapeOf(face));
  double before =
      is_PlanarFace(face) ? reach : std::min(reach / get_cylinder_radius(face), std::numbers::pi / 2);
  double after = before;
  gp_Pnt2d foot = FootOn(surface, m_place);
  if (m_bendLine) {
    gp_Vec const into = IntoFace(face, m_bendLine, m_place);
    if (is_PlanarFace(face)) {
      surface = new Geom_Plane(gp_Ax3(m_place, ToOcc(plane_normal(face)), into));
      foot = {0, 0};
    }
    (surface->DN(foot.X(), foot.Y(), 1, 0).Dot(into) > 0 ? before : after) = 0;
  }
  TopoDS_Face patch = BRepBuilderAPI_MakeFace(surface, foot.X() - before, foot.X() + after, foot.Y() - reach,
                                              foot.Y() + reach, get_resnor());
  if (ToOcc(NormalAt(patch, m_place)).Dot(out) < 0)
    patch.Reverse();
  return MakeBody(patch, BodyOf(face)->partition);
}

}  // namespace tjx::occ
