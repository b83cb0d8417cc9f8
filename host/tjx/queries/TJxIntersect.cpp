#include "host/tjx/queries/TJxIntersect.h"

#include <BOPAlgo_CheckerSI.hxx>
#include <BOPDS_DS.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <GeomConvert.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <set>

#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {
namespace {

using Curve = std::unique_ptr<KyGeCurve3d>;

// One curve for both, when `next` goes on from the end of `curve` on the same line, circle or ellipse.
Curve Continued(KyGeCurve3d const& curve, KyGeCurve3d const& next)
{
  if (curve.type() != next.type() || curve.isKindOf(KyGe::kSplineEnt3d) ||
      !curve.evalShare(1).isEqualTo(next.evalShare(0), KyGeTol()))
    return nullptr;
  double const start = curve.interval().lowerBound();
  double const joint = curve.interval().upperBound();
  double const more = curve.type() == KyGe::kLineSeg3d
                          ? next.length(next.interval()) / curve.length(curve.interval())
                          : next.interval().upperBound() - next.interval().lowerBound();
  for (double const share : {0.5, 1.0})
    if (!curve.evalPoint(joint + share * more).isEqualTo(next.evalShare(share), KyGeTol()))
      return nullptr;
  KyGe::OccCurve const piece = KyGe::ToOcc(curve);
  return KyGe::FromOcc(piece.curve, piece.first,
                       piece.last + (piece.last - piece.first) * more / (joint - start));
}

// Both turn round on the way, and are left as they were.
Curve Joined(KyGeCurve3d& a, KyGeCurve3d& b)
{
  Curve joined;
  for (int turn = 0; turn < 4; ++turn) {
    if (!joined)
      joined = Continued(a, b);
    (turn % 2 == 0 ? b : a).reverseParam();
  }
  return joined;
}

// The library parts a circle or ellipse where its parameter starts anew.
void JoinPieces(std::vector<Curve>& curves)
{
  for (std::size_t i = 0; i < curves.size(); ++i)
    for (std::size_t j = i + 1; j < curves.size(); ++j)
      if (Curve joined = Joined(*curves[i], *curves[j])) {
        curves[i] = std::move(joined);
        curves.erase(curves.begin() + static_cast<std::ptrdiff_t>(j));
        j = i;
      }
}

std::vector<Curve> SectionOf(TJxENTITY const& a, TJxENTITY const& b)
{
  if (!a || !b || !occ::BoxesMeet(get_entity_box(a), get_entity_box(b), get_resfit()))
    return {};
  BRepAlgoAPI_Section section(occ::ShapeOf(a), occ::ShapeOf(b), false);
  section.Approximation(true);
  section.SetNonDestructive(true);
  section.SetFuzzyValue(get_resabs());
  section.Build();
  occ::Require(section.IsDone());

  std::vector<Curve> curves;
  for (TopoDS_Shape const& edge : occ::SubShapes(section.Shape(), TopAbs_EDGE))
    if (KyGe::OccCurve const piece = occ::CurveOf(TopoDS::Edge(edge)); !piece.curve.IsNull())
      curves.push_back(KyGe::FromOcc(piece.curve, piece.first, piece.last));
  JoinPieces(curves);
  return curves;
}

TopoDS_Shape WiresOf(std::vector<Curve> const& curves)
{
  Handle(TopTools_HSequenceOfShape) edges = new TopTools_HSequenceOfShape;
  for (Curve const& curve : curves)
    if (KyGe::OccCurve const piece = KyGe::ToOcc(*curve); !piece.curve.IsNull())
      edges->Append(BRepBuilderAPI_MakeEdge(piece.curve, piece.first, piece.last).Edge());
  Handle(TopTools_HSequenceOfShape) wires;
  ShapeAnalysis_FreeBounds::ConnectEdgesToWires(edges, get_resabs(), false, wires);
  return occ::CompoundOf({wires->begin(), wires->end()});
}

Curve AsSpline(KyGeCurve3d const& curve)
{
  KyGe::OccCurve const piece = KyGe::ToOcc(curve);
  Handle(Geom_Curve) const spline =
      GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(piece.curve, piece.first, piece.last));
  return KyGe::FromOcc(spline, spline->FirstParameter(), spline->LastParameter());
}

}  // namespace

BLxResult intersect_Face_Face(TJxFACE const& a, TJxFACE const& b, TJxBODY& wire, bool clash)
{
  wire = {};
  return occ::Attempt([&] {
    std::vector<Curve> curves = SectionOf(a, b);
    if (clash)
      std::erase_if(curves, [&](Curve const& curve) {
        KyGePoint3d const middle = curve->evalShare(0.5);
        return point_in_face(middle, a) != kPointInside && point_in_face(middle, b) != kPointInside;
      });
    if (curves.empty())
      occ::RequireAlive(wire);
    wire = occ::MakeBody(WiresOf(curves), occ::BodyOf(a)->partition);
  });
}

std::vector<Curve> find_intersection_curves(TJxBODY const& a, TJxBODY const& b)
{
  std::vector<Curve> found;
  (void)occ::Attempt([&] {
    std::vector<Curve> curves = SectionOf(a, b);
    for (Curve& curve : curves)
      if (curve->interval().lowerBound() >= 0.5 || curve->interval().upperBound() <= 0.5)
        curve = AsSpline(*curve);
    found = std::move(curves);
  });
  return found;
}

bool is_body_intersecting_body(TJxBODY const& a, TJxBODY const& b)
{
  BBox const first = get_entity_box(a);
  BBox const second = get_entity_box(b);
  return !first.isEmpty() && !second.isEmpty() && occ::BoxesMeet(first, second, get_resabs()) &&
         find_distance_between(a, b) <= get_resabs();
}

BLxResult check_entity(TJxENTITY const& entity, std::vector<TJxENTITY>& faulty)
{
  faulty.clear();
  return occ::Attempt([&] {
    occ::RequireAlive(entity);
    TopoDS_Shape const shape = occ::ShapeOf(entity);
    BRepCheck_Analyzer const analyzer(shape);
    if (analyzer.IsValid())
      return;
    for (TopAbs_ShapeEnum const kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (TopoDS_Shape const& part : occ::SubShapes(shape, kind))
        if (TJxENTITY const found = occ::BodyOf(entity)->Find(part); found && !analyzer.IsValid(part))
          faulty.push_back(found);
    occ::Require(!faulty.empty(), code::kDamagedBody);
  });
}

BLxResult check_entity_with_options(TJxBODY const& body, std::vector<TJxENTITY>& faulty)
{
  if (BLxResult checked = check_entity(body, faulty); !checked.IsOk() || !faulty.empty())
    return checked;
  return occ::Attempt([&] {
    BOPAlgo_CheckerSI checker;
    checker.AddArgument(occ::ShapeOf(body));
    checker.SetNonDestructive(true);
    checker.Perform();
    occ::Require(!checker.HasErrors());

    std::set<TJxENTITY> clashing;
    for (BOPDS_MapOfPair::Iterator pair(checker.DS().Interferences()); pair.More(); pair.Next()) {
      int first = 0;
      int second = 0;
      pair.Value().Indices(first, second);
      if (!checker.DS().IsNewShape(first) && !checker.DS().IsNewShape(second))
        clashing.insert({occ::BodyOf(body)->Find(checker.DS().Shape(first)),
                         occ::BodyOf(body)->Find(checker.DS().Shape(second))});
    }
    std::ranges::copy_if(clashing, std::back_inserter(faulty),
                         [](TJxENTITY const& found) { return bool(found); });
    occ::Require(clashing.empty() || !faulty.empty(), code::kDamagedBody);
  });
}

}  // namespace tjx
