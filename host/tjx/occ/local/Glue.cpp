#include "host/tjx/occ/local/Glue.h"

#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/entities/Groups.h"
#include "host/tjx/occ/local/Excerpt.h"
#include "host/tjx/occ/queries/Survey.h"

namespace tjx::occ {
namespace {

struct Lump {
  Topology const* body;
  int index;
  Bnd_Box reach;
  std::vector<int> joints{};  // its faces that others touch

  Survey& Its() const { return Survey::Of(*body); }
  std::vector<int> const& Faces() const { return body->lumps[index].faces; }
  std::vector<int> const& Outline(int face) const { return body->OutlineOf(face); }
  KyGePoint3d Start(int coedge) const { return Its().Position(body->coedges[coedge].start); }
  KyGePoint3d End(int coedge) const { return Its().Position(body->coedges[coedge].end); }
  KyGeCurve3d const& CurveOf(int coedge) const { return Its().Curve(body->coedges[coedge].edge); }
  template <class Condition>
  bool HasOnlyCoedges(Condition const& holds) const
  {
    return std::ranges::all_of(body->coedges, [&](Topology::Coedge const& coedge) {
      return coedge.face == kNone || body->faces[coedge.face].lump != index ||
             holds(static_cast<int>(&coedge - body->coedges.data()));
    });
  }
};

// Where two faces lie against each other. The outline of the first stays, and stands for both.
struct Joint {
  Lump const *one, *other;
  int face;
  std::vector<std::pair<int, int>> sides{};  // coedges of the two that run against each other
};

class Gluing {
public:
  Gluing(Topology const& tool, Topology const& blank);

  bool FindJoints();
  Change Result() const;

private:
  bool Join(Lump& one, Lump& two);
  bool Touch(Lump const& one, int face, Lump const& two, int other);
  static bool AreParted(Joint const& joint);

  std::vector<Lump> m_lumps;
  std::vector<Joint> m_joints;
  Groups m_groups;
};

Gluing::Gluing(Topology const& tool, Topology const& blank)
{
  for (Topology const* const body : {&blank, &tool})
    for (int lump = 0; lump < std::ssize(body->lumps); ++lump) {
      m_lumps.push_back({body, lump});
      m_groups.Add();
      for (int const face : body->lumps[lump].faces)
        m_lumps.back().reach.Add(Survey::Of(*body).FaceReach(face));
    }
}

bool Gluing::FindJoints()
{
  for (int a = 0; a < std::ssize(m_lumps); ++a)
    for (int b = a + 1; b < std::ssize(m_lumps); ++b) {
      if (m_lumps[a].reach.IsOut(m_lumps[b].reach))
        continue;
      if (!Join(m_lumps[a], m_lumps[b]))
        return false;
      m_groups.Join(a, b);
    }
  return std::ranges::all_of(m_joints, AreParted);
}

bool Gluing::Join(Lump& one, Lump& two)
{
  bool touch = false;
  for (int const face : one.Faces())
    for (int const other : two.Faces())
      if (Touch(one, face, two, other)) {
        one.joints.push_back(face);
        two.joints.push_back(other);
        touch = true;
      }
  return touch;
}

// Flat faces with straight sides and the same corners.
bool Gluing::Touch(Lump const& one, int face, Lump const& two, int other)
{
  auto const isFlat = [](Lump const& lump, int its) {
    return lump.Its().Surface(its).GetType() == GeomAbs_Plane &&
           lump.body->faces[its].shape.NbChildren() == 1;
  };
  if (one.Its().FaceReach(face).IsOut(two.Its().FaceReach(other)) || !isFlat(one, face) ||
      !isFlat(two, other) || one.Outline(face).size() != two.Outline(other).size())
    return false;
  Joint joint{&one, &two, face};
  for (int const mine : one.Outline(face))
    for (int const its : two.Outline(other))
      if (one.Start(mine).distanceTo(two.End(its)) < get_resabs() &&
          one.End(mine).distanceTo(two.Start(its)) < get_resabs() &&
          one.CurveOf(mine).isKindOf(KyGe::kLinearEnt3d) && two.CurveOf(its).isKindOf(KyGe::kLinearEnt3d))
        joint.sides.emplace_back(mine, its);
  if (joint.sides.size() != one.Outline(face).size())
    return false;
  m_joints.push_back(std::move(joint));
  return true;
}

// By the plane of the joint. The first comes up to it in its joints alone.
bool Gluing::AreParted(Joint const& joint)
{
  Lump const &below = *joint.one, &above = *joint.other;
  KyGePoint3d const onPlane = below.Start(below.Outline(joint.face).front());
  KyGeVector3d const up = below.Its().Normal(joint.face, onPlane);
  auto const isCorner = [&](KyGePoint3d const& point) {
    return std::ranges::any_of(below.joints, [&](int face) {
      return std::ranges::any_of(below.Outline(face), [&](int coedge) {
        return below.Start(coedge).distanceTo(point) < get_resabs();
      });
    });
  };
  return below.HasOnlyCoedges([&](int coedge) {
    KyGePoint3d const top = FarthestOn(below.CurveOf(coedge), up);
    double const height = (top - onPlane).dotProduct(up);
    return height < -get_resfit() || (height < get_resabs() && isCorner(top));
  }) && above.HasOnlyCoedges([&](int coedge) {
    return (FarthestOn(above.CurveOf(coedge), -up) - onPlane).dotProduct(up) > -get_resabs();
  });
}

// The kept edge takes the place of the other, also in the parameters of the curved face beyond that.
void TakeOver(TopoDS_Edge const& kept, TopoDS_Edge const& replaced, bool isReversed,
              TopoDS_Face const& beyond)
{
  if (!IsCurved(beyond))
    return;
  double from = 0, to = 0, first = 0, last = 0;
  Handle(Geom2d_Curve) const trace = BRep_Tool::CurveOnSurface(replaced, beyond, from, to);
  BRep_Tool::Range(kept, first, last);
  if (isReversed)
    std::swap(from, to);
  BRep_Builder().UpdateEdge(
      kept,
      FitCurve2d(
          [&](double at) { return trace->Value(std::lerp(from, to, (at - first) / (last - first))).XY(); },
          {first, last}),
      beyond, 0);
  AdaptTolerances(kept, beyond);
}

Change Gluing::Result() const
{
  Shapes all;
  for (Lump const& lump : m_lumps)
    all.push_back(lump.body->lumps[lump.index].shape);
  Change change{CompoundOf(all)};
  Unshare(change);
  auto const imageOf = [&, history = change.history](TopoDS_Shape const& part) {
    return history.Images(part).front().Oriented(TopAbs_FORWARD);
  };
  Mend(change, [&](BRepTools_ReShape& reshaper) {
    for (auto const& [one, other, face, sides] : m_joints)
      for (auto const& [kept, replaced] : sides) {
        Topology const& its = *other->body;
        Topology::Coedge const &stays = one->body->coedges[kept], &goes = its.coedges[replaced];
        TopoDS_Edge const edge = TopoDS::Edge(imageOf(stays.shape)), old = TopoDS::Edge(imageOf(goes.shape));
        bool const isReversed = stays.reversed == goes.reversed;
        TakeOver(edge, old, isReversed, TopoDS::Face(imageOf(its.faces[its.FaceBeyond(replaced)].shape)));
        reshaper.Replace(imageOf(its.vertices[goes.start].shape),
                         imageOf(one->body->vertices[stays.end].shape));
        reshaper.Replace(old, edge.Oriented(isReversed ? TopAbs_REVERSED : TopAbs_FORWARD));
      }
  });

  Groups groups = m_groups;
  std::vector<Shapes> skins(m_lumps.size());
  for (int index = 0; index < std::ssize(m_lumps); ++index) {
    Lump const& lump = m_lumps[index];
    for (int const face : lump.Faces())
      if (TopoDS_Shape const& shape = lump.body->faces[face].shape;
          std::ranges::find(lump.joints, face) == lump.joints.end())
        skins[groups.Leader(index)].push_back(
            change.history.Images(shape).front().Oriented(shape.Orientation()));
  }
  Shapes solids;
  for (Shapes const& skin : skins)
    if (!skin.empty())
      solids.push_back(MakeSolid(skin));
  change.shape = CompoundOf(solids);
  return change;
}

}  // namespace

std::optional<Change> Glue(Topology const& tool, Topology const& blank)
{
  if (!tool.HasOnlySolidsWithoutVoids() || !blank.HasOnlySolidsWithoutVoids())
    return {};
  Gluing gluing(tool, blank);
  return gluing.FindJoints() ? std::optional(gluing.Result()) : std::nullopt;
}

}  // namespace tjx::occ
