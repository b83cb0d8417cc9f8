#include "host/tjx/occ/local/Opening.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <algorithm>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/local/Excerpt.h"
#include "host/tjx/occ/queries/Survey.h"

namespace tjx::occ {
namespace {

class Finder {
public:
  Finder(Topology const& tool, Topology const& blank, int lump);

  bool Find();
  Opening Result() const { return m_opening; }

private:
  bool FindEnds();
  std::vector<int> FacesNear(int skin) const;
  bool IsFlush(int face, int skin) const;
  bool FindGaps();
  bool AddGap(int edge, int skin, int otherSkin);
  bool EndsKeepWithinTheirSkins() const;
  bool KeepsWithin(int end, int skin, int edge) const;
  bool FindSquareWalls();
  bool IsSquare(int wall, int skin) const;
  bool IsRadial(int wall, gp_Ax1 const& axis) const;
  bool WallsHangTogether() const;

  Topology const &m_tool, &m_blank;
  Survey &m_ofTool, &m_ofBlank;
  std::vector<int> const& m_faces;
  Bnd_Box m_reach;
  double m_size;
  std::vector<int> m_nearEdges;  // of the skins
  Opening m_opening;
};

Finder::Finder(Topology const& tool, Topology const& blank, int lump)
    : m_tool(tool),
      m_blank(blank),
      m_ofTool(Survey::Of(tool)),
      m_ofBlank(Survey::Of(blank)),
      m_faces(tool.lumps[lump].faces)
{
  for (int const face : m_faces)
    m_reach.Add(m_ofTool.FaceReach(face));
  m_size = std::sqrt(m_reach.SquareExtent());
}

bool Finder::Find()
{
  return FindEnds() && FindGaps() && EndsKeepWithinTheirSkins() && FindSquareWalls() && WallsHangTogether();
}

// ---- Where it comes out

bool Finder::FindEnds()
{
  std::vector<int> skins;
  for (int skin = 0; skin < std::ssize(m_blank.faces); ++skin) {
    std::vector<int> const near = FacesNear(skin);
    if (near.empty())
      continue;
    std::size_t const before = m_opening.ends.size();
    for (int const face : near)
      if (IsFlush(face, skin))
        m_opening.ends.emplace(face, skin);
    if (m_opening.ends.size() == before)
      return false;
    skins.push_back(skin);
  }
  for (int const skin : skins)
    for (int const loop : m_blank.faces[skin].loops)
      for (int const coedge : m_blank.loops[loop].coedges)
        if (int const edge = m_blank.coedges[coedge].edge; !m_ofBlank.EdgeReach(edge).IsOut(m_reach))
          m_nearEdges.push_back(edge);
  return skins.size() > 1 && std::ranges::all_of(m_opening.ends, [&](auto const& end) {
           Topology::Face const& face = m_tool.faces[end.first];
           return face.shape.NbChildren() == 1 && face.loops.size() == 1;
         });
}

std::vector<int> Finder::FacesNear(int skin) const
{
  Bnd_Box const& reach = m_ofBlank.FaceReach(skin);
  std::vector<int> near;
  if (!reach.IsOut(m_reach))
    std::ranges::copy_if(m_faces, std::back_inserter(near),
                         [&](int face) { return !m_ofTool.FaceReach(face).IsOut(reach); });
  return near;
}

// Both are planes or cylinders, and look the same way.
bool Finder::IsFlush(int face, int skin) const
{
  GeomAdaptor_Surface const &mine = m_ofTool.Surface(face), &its = m_ofBlank.Surface(skin);
  if (mine.GetType() != its.GetType() || m_tool.faces[face].loops.empty())
    return false;
  KyGePoint3d const corner = m_ofTool.Position(m_tool.coedges[m_tool.OutlineOf(face).front()].start);
  KyGePoint3d const foot = m_ofBlank.Foot(skin, corner);
  KyGeVector3d const normal = m_ofTool.Normal(face, corner), up = m_ofBlank.Normal(skin, foot);
  double gap = corner.distanceTo(foot) + normal.crossProduct(up).length() * m_size;
  if (mine.GetType() == GeomAbs_Cylinder)
    gap += std::abs(mine.Cylinder().Radius() - its.Cylinder().Radius()) +
           mine.Cylinder().Axis().Direction().XYZ().CrossMagnitude(its.Cylinder().Axis().Direction().XYZ()) *
               m_size;
  else if (mine.GetType() != GeomAbs_Plane)
    return false;
  return normal.dotProduct(up) > 0 && gap < Precision::Confusion();
}

// ---- Where it crosses bend lines

bool Finder::FindGaps()
{
  for (auto const& [end, skin] : m_opening.ends)
    for (int const coedge : m_tool.OutlineOf(end))
      if (auto const next = m_opening.ends.find(m_tool.FaceBeyond(coedge));
          next != m_opening.ends.end() && end < next->first &&
          !AddGap(m_tool.coedges[coedge].edge, skin, next->second))
        return false;
  return true;
}

bool Finder::AddGap(int edge, int skin, int otherSkin)
{
  for (int const line : m_nearEdges) {
    Topology::Edge const& its = m_blank.edges[line];
    int const one = m_blank.coedges[its.coedges[0]].face, other = m_blank.coedges[its.coedges[1]].face;
    KyGe::OccCurve const piece = CurveOf(its.shape);
    GeomAdaptor_Curve const curve(piece.curve);
    if (std::minmax({one, other}) != std::minmax({skin, otherSkin}) || curve.GetType() != GeomAbs_Line)
      continue;
    Opening::Gap gap{line, 0, 0, m_tool.vertices[m_tool.edges[edge].start].shape,
                     m_tool.vertices[m_tool.edges[edge].end].shape};
    gp_Pnt const start = BRep_Tool::Pnt(gap.start), end = BRep_Tool::Pnt(gap.end);
    gap.from = ElCLib::Parameter(curve.Line(), start);
    gap.to = ElCLib::Parameter(curve.Line(), end);
    if (gap.from > gap.to) {
      std::swap(gap.from, gap.to);
      std::swap(gap.start, gap.end);
    }
    if (std::max(curve.Line().Distance(start), curve.Line().Distance(end)) < Precision::Confusion() &&
        gap.from > piece.first + get_resfit() && gap.to < piece.last - get_resfit()) {
      m_opening.gaps.push_back(gap);
      return true;
    }
  }
  return false;
}

bool Finder::EndsKeepWithinTheirSkins() const
{
  return std::ranges::all_of(m_opening.ends, [&](auto const& its) {
    auto const& [end, skin] = its;
    std::vector<int> const& outline = m_tool.OutlineOf(end);
    bool const crosses = std::ranges::any_of(
        outline, [&](int coedge) { return m_opening.ends.contains(m_tool.FaceBeyond(coedge)); });
    KyGePoint3d const corner = m_ofTool.Position(m_tool.coedges[outline.front()].start);
    return (crosses || m_ofBlank.Classify(skin, corner) == kPointInside) &&
           std::ranges::all_of(m_nearEdges, [&](int edge) { return KeepsWithin(end, skin, edge); });
  });
}

// It comes up to an edge of the skin only where it goes on beyond.
bool Finder::KeepsWithin(int end, int skin, int edge) const
{
  std::vector<int> const &sides = m_blank.edges[edge].coedges, &outline = m_tool.OutlineOf(end);
  auto const side = std::ranges::find_if(sides, [&](int its) { return m_blank.coedges[its].face == skin; });
  if (side == sides.end())
    return true;
  std::vector<KyGePoint3d> crossings;
  for (Opening::Gap const& gap : m_opening.gaps)
    if (gap.edge == edge)
      for (TopoDS_Vertex const& at : {gap.start, gap.end})
        crossings.push_back(KyGe::FromOcc(BRep_Tool::Pnt(at)));
  if (crossings.empty())
    return std::ranges::all_of(outline, [&](int coedge) {
      return m_ofTool.EdgeReach(m_tool.coedges[coedge].edge).IsOut(m_ofBlank.EdgeReach(edge));
    });

  KyGePoint3d const start = m_ofBlank.Position(m_blank.coedges[*side].start);
  KyGeVector3d const inward =
      m_ofBlank.Normal(skin, start).crossProduct(m_ofBlank.CoedgeDirection(*side, start));
  return std::ranges::all_of(outline, [&](int coedge) {
    KyGePoint3d const outermost = FarthestOn(m_ofTool.Curve(m_tool.coedges[coedge].edge), -inward);
    double const depth = (outermost - start).dotProduct(inward);
    return depth > get_resfit() ||
           (depth > -get_resabs() && std::ranges::any_of(crossings, [&](KyGePoint3d const& crossing) {
              return outermost.distanceTo(crossing) < get_resabs();
            }));
  });
}

// ---- What is between its ends

bool Finder::FindSquareWalls()
{
  for (int const face : m_faces) {
    if (m_opening.ends.contains(face))
      continue;
    bool stands = false;
    for (int const loop : m_tool.faces[face].loops)
      for (int const coedge : m_tool.loops[loop].coedges)
        if (auto const end = m_opening.ends.find(m_tool.FaceBeyond(coedge)); end != m_opening.ends.end()) {
          stands = true;
          if (!IsSquare(face, end->second))
            return false;
        }
    if (!stands)
      return false;
    m_opening.walls.push_back(face);
  }
  return true;
}

bool Finder::IsSquare(int wall, int skin) const
{
  GeomAdaptor_Surface const &surface = m_ofTool.Surface(wall), &under = m_ofBlank.Surface(skin);
  if (under.GetType() == GeomAbs_Cylinder)
    return IsRadial(wall, under.Cylinder().Axis());
  gp_Dir const way = under.Plane().Axis().Direction();
  switch (surface.GetType()) {
    case GeomAbs_Plane:
      return surface.Plane().Axis().Direction().IsNormal(way, get_resnor());
    case GeomAbs_Cylinder:
      return surface.Cylinder().Axis().Direction().IsParallel(way, get_resnor());
    case GeomAbs_SurfaceOfExtrusion:
      return surface.Direction().IsParallel(way, get_resnor());
    default:
      return false;
  }
}

// Made of lines that lead away from the axis.
bool Finder::IsRadial(int wall, gp_Ax1 const& axis) const
{
  constexpr int kSamples = 9;
  constexpr double kSlant = 1e-3;  // of a fitted surface
  GeomAdaptor_Surface const& surface = m_ofTool.Surface(wall);
  double left = 0, right = 0, bottom = 0, top = 0;
  BRepTools::UVBounds(m_tool.faces[wall].shape, left, right, bottom, top);
  for (int i = 0; i < kSamples * kSamples; ++i) {
    gp_Pnt point;
    gp_Vec u, v;
    surface.D1(std::lerp(left, right, (i % kSamples + 0.5) / kSamples),
               std::lerp(bottom, top, (i / kSamples + 0.5) / kSamples), point, u, v);
    gp_XYZ const along = axis.Direction().XYZ(), way = point.XYZ() - axis.Location().XYZ();
    gp_XYZ const radial = way - along * way.Dot(along), normal = u.Crossed(v).XYZ();
    if (std::abs(normal.Dot(radial)) > kSlant * normal.Modulus() * radial.Modulus())
      return false;
  }
  return true;
}

// Else it is a ring, and cuts the blank in two.
bool Finder::WallsHangTogether() const
{
  std::vector<int> const& walls = m_opening.walls;
  Groups groups(static_cast<int>(m_tool.faces.size()));
  for (int const wall : walls)
    for (int const loop : m_tool.faces[wall].loops)
      for (int const coedge : m_tool.loops[loop].coedges)
        if (int const next = m_tool.FaceBeyond(coedge); !m_opening.ends.contains(next))
          groups.Join(wall, next);
  return std::ranges::all_of(walls,
                             [&](int wall) { return groups.Leader(wall) == groups.Leader(walls.front()); });
}

// ---- All lumps

bool IsPlain(Topology const& topology)
{
  auto const faceAt = [&](int coedge) { return topology.coedges[coedge].face; };
  return topology.HasOnlySolidsWithoutVoids() &&
         std::ranges::all_of(topology.edges, [&](Topology::Edge const& edge) {
           return edge.coedges.size() == 2 && faceAt(edge.coedges[0]) != faceAt(edge.coedges[1]);
         });
}

// One that lies within another has its ends within those of that.
bool AreApart(Topology const& topology, int lump, int other)
{
  Survey& survey = Survey::Of(topology);
  return std::ranges::all_of(topology.lumps[lump].faces, [&](int face) {
    return std::ranges::all_of(topology.lumps[other].faces,
                               [&](int its) { return survey.FaceReach(face).IsOut(survey.FaceReach(its)); });
  });
}

}  // namespace

std::vector<std::optional<Opening>> FindOpenings(Topology const& tool, Topology const& blank)
{
  int const count = static_cast<int>(tool.lumps.size());
  std::vector<std::optional<Opening>> openings(count);
  // Of several lumps one may hold the other.
  if (!IsPlain(tool) || !IsPlain(blank) || blank.lumps.size() != 1)
    return openings;
  Boxes reaches(count);
  std::vector<bool> isAlone(count, true);
  for (int lump = 0; lump < count; ++lump) {
    for (int const face : tool.lumps[lump].faces)
      reaches[lump].Add(Survey::Of(tool).FaceReach(face));
    for (int other = 0; other < lump; ++other)
      if (!reaches[lump].IsOut(reaches[other]) && !AreApart(tool, lump, other))
        isAlone[lump] = isAlone[other] = false;
  }
  for (int lump = 0; lump < count; ++lump)
    if (Finder finder(tool, blank, lump); isAlone[lump] && finder.Find())
      openings[lump] = finder.Result();
  return openings;
}

}  // namespace tjx::occ
