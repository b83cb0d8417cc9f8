/*
 * Recognises two skins that meet in one whole flat face and nowhere else, and works out which
 * parts of the blank give way to parts of the tool. Match pairs the corners and sides of two
 * faces; FindAbutment keeps the first pair that fits, then has LiesBelow and StandsOn check that
 * nothing else comes to the plane of the joint. Only then do the tool's edges and vertices go into
 * a mended copy of the blank, from which the answer is read part by part. A test that fails ends
 * in an empty answer, and the caller can still cut the skins with the library.
 */
#include "host/tjx/occ/local/Abutment.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/occ/queries/Survey.h"

namespace tjx::occ {
namespace {

// By part of the blank's face, the tool's.
using Matches = ShapeMap<TopoDS_Shape>;

// All its extreme points lie on its edges.
bool IsFlatOrRound(TopoDS_Shape const& face)
{
  GeomAbs_SurfaceType const type = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
  return type == GeomAbs_Plane || type == GeomAbs_Cylinder;
}

bool IsStraight(TopoDS_Shape const& edge)
{
  return CurveOf(TopoDS::Edge(edge)).curve->IsKind(STANDARD_TYPE(Geom_Line));
}

bool HasOnlyStraightSides(TopoDS_Shape const& face)
{
  // A single wire means no holes. Match compares corners and straight sides only, so it could not
  // tell an arc from its chord, nor a bulging face from a flat one with the same border.
  return face.NbChildren() == 1 && !IsCurved(face) &&
         std::ranges::all_of(SubShapes(face, TopAbs_EDGE), IsStraight);
}

// Empty unless both have the same corners and sides.
Matches Match(TopoDS_Shape const& face, TopoDS_Shape const& other)
{
  Shapes const corners = SubShapes(face, TopAbs_VERTEX), others = SubShapes(other, TopAbs_VERTEX);
  // Each corner below looks for a partner but none looks back, so the counts must agree first: a
  // rectangle would otherwise fit a face that has its four corners and a fifth.
  if (corners.size() != others.size())
    return {};
  Matches matches;
  for (TopoDS_Shape const& corner : corners) {
    gp_Pnt const point = BRep_Tool::Pnt(TopoDS::Vertex(corner));
    auto const match = std::ranges::find_if(others, [&](TopoDS_Shape const& its) {
      return BRep_Tool::Pnt(TopoDS::Vertex(its)).IsEqual(point, Precision::Confusion());
    });
    if (match == others.end())
      return {};
    matches.Bind(corner, *match);
  }
  if (!HasOnlyStraightSides(face) || !HasOnlyStraightSides(other))
    return {};
  for (TopoDS_Shape const& side : SubShapes(face, TopAbs_EDGE)) {
    TopoDS_Edge const edge = TopoDS::Edge(side.Oriented(TopAbs_FORWARD));
    // Both were bound by the loop above. The references outlast the Bind calls below, as the map
    // keeps its entries in nodes that do not move.
    TopoDS_Shape const &start = matches(TopExp::FirstVertex(edge)), &end = matches(TopExp::LastVertex(edge));
    for (TopoDS_Shape const& its : SubShapes(other, TopAbs_EDGE)) {
      TopoDS_Edge const match = TopoDS::Edge(its.Oriented(TopAbs_FORWARD));
      TopoDS_Vertex const first = TopExp::FirstVertex(match), last = TopExp::LastVertex(match);
      // Both edges are taken FORWARD, so the orientation of the bound value tells how they run to
      // each other: A to B against A to B keeps FORWARD, A to B against B to A gives REVERSED. The
      // replacement in FindAbutment relies on this.
      if (first.IsSame(start) && last.IsSame(end))
        matches.Bind(edge, match);
      else if (first.IsSame(end) && last.IsSame(start))
        matches.Bind(edge, match.Reversed());
    }
    if (!matches.IsBound(edge))
      return {};
  }
  return matches;
}

// No edge rises above the plane of the joint.
bool LiesBelow(TopoDS_Shape const& skin, KyGePoint3d const& onPlane, KyGeVector3d const& up)
{
  return std::ranges::all_of(SubShapes(skin, TopAbs_EDGE), [&](TopoDS_Shape const& edge) {
    KyGe::OccCurve const piece = CurveOf(TopoDS::Edge(edge));
    KyGePoint3d const top = FarthestOn(*KyGe::FromOcc(piece.curve, piece.first, piece.last), up);
    // Edges of the joint itself have height 0 and pass; one that ends 1 mm above the plane fails.
    return (top - onPlane).dotProduct(up) < Precision::Confusion();
  });
}

// No edge but those of the joint comes down to its plane, unless in a corner of the joint.
bool StandsOn(TopoDS_Shape const& joint, TopoDS_Shape const& skin, KyGePoint3d const& onPlane,
              KyGeVector3d const& up)
{
  Shapes const sides = SubShapes(joint, TopAbs_EDGE), corners = SubShapes(joint, TopAbs_VERTEX);
  auto const isClear = [&](KyGePoint3d const& point) {
    return (point - onPlane).dotProduct(up) > get_resfit() ||
           std::ranges::any_of(corners, [&](TopoDS_Shape const& corner) {
             return KyGe::FromOcc(BRep_Tool::Pnt(TopoDS::Vertex(corner))).distanceTo(point) < get_resabs();
           });
  };
  return std::ranges::all_of(SubShapes(skin, TopAbs_EDGE), [&](TopoDS_Shape const& edge) {
    KyGe::OccCurve const piece = CurveOf(TopoDS::Edge(edge));
    auto const at = [&](double parameter) { return KyGe::FromOcc(piece.curve->Value(parameter)); };
    // The lowest point alone is not enough. An edge that lies in the plane and leaves from a
    // corner of the joint is equally low all along, and the point found may be that corner, which
    // is clear; its other end then gives it away.
    return std::ranges::any_of(sides, [&](TopoDS_Shape const& side) { return side.IsSame(edge); }) ||
           (isClear(at(piece.first)) && isClear(at(piece.last)) &&
            isClear(FarthestOn(*KyGe::FromOcc(piece.curve, piece.first, piece.last), -up)));
  });
}

}  // namespace

std::optional<ShapeMap<TopoDS_Shape>> FindAbutment(TopoDS_Shape const& blank, TopoDS_Shape const& tool)
{
  Shapes const blankFaces = SubShapes(blank, TopAbs_FACE), toolFaces = SubShapes(tool, TopAbs_FACE);
  Matches matches;
  TopoDS_Shape end, foot;
  for (TopoDS_Shape const& face : blankFaces)
    for (TopoDS_Shape const& other : toolFaces)
      if (matches.IsEmpty() && !(matches = Match(face, other)).IsEmpty()) {
        end = face;
        foot = other;
      }
  // The height tests below look at edges only. A face that bulges between its edges, as a sphere
  // does, could cross the plane unnoticed, so one such face on either side rules the abutment out.
  if (matches.IsEmpty() || !std::ranges::all_of(blankFaces, IsFlatOrRound) ||
      !std::ranges::all_of(toolFaces, IsFlatOrRound))
    return {};
  gp_Pnt const corner = BRep_Tool::Pnt(TopoDS::Vertex(SubShapes(foot, TopAbs_VERTEX).front()));
  KyGePoint3d const onPlane = KyGe::FromOcc(corner);
  KyGeVector3d const up = NormalAt(TopoDS::Face(end), corner);
  // The two faces must look against each other. Normals to the same side would mean that both
  // skins have their material on one side of the joint.
  if (NormalAt(TopoDS::Face(foot), corner).dotProduct(up) > 0 || !LiesBelow(blank, onPlane, up) ||
      !StandsOn(foot, tool, onPlane, up))
    return {};

  Change change{blank};
  Mend(change, [&](BRepTools_ReShape& reshaper) {
    // Keys go in FORWARD, so an edge's value carries the turn that Match found. A vertex has no
    // such turn, and its value is made FORWARD too.
    for (Matches::Iterator match(matches); match.More(); match.Next())
      reshaper.Replace(match.Key().Oriented(TopAbs_FORWARD), match.Key().ShapeType() == TopAbs_VERTEX
                                                                 ? match.Value().Oriented(TopAbs_FORWARD)
                                                                 : match.Value());
  });
  Matches replaced;
  for (TopAbs_ShapeEnum const type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (TopoDS_Shape const& part : SubShapes(blank, type))
      if (TopoDS_Shape const image = change.history.Images(part).front(); !image.IsSame(part)) {
        // A curved face would need the course of the new edges in its parameters.
        if (type == TopAbs_FACE && IsCurved(part))
          return {};
        replaced.Bind(part, type == TopAbs_FACE ? image.Oriented(part.Orientation()) : image);
      }
  *replaced.ChangeSeek(end) = foot.Reversed();
  return replaced;
}

}  // namespace tjx::occ
