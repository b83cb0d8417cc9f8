#include "host/tjx/occ/sheet/SideFace.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Precision.hxx>
#include <ShapeFix_Edge.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <numbers>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

namespace tjx::occ {
namespace {

TopoDS_Edge Leaving(TopoDS_Shape const& edge, TopoDS_Vertex const& vertex)
{
  TopoDS_Edge const forward = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  return TopExp::FirstVertex(forward).IsSame(vertex) ? forward : TopoDS::Edge(forward.Reversed());
}

// One side face, built anew as a panel under each of its edges on the skin. All runs as the face's loop does:
//
//     a ---- top ----> b
//     ^                |      seen from outside
//     a' <-- bottom -- b'
class Side {
public:
  Side(TopoDS_Shape const& face, gp_Vec const& through)
      : m_face(face),
        m_edges(SubShapes(face, TopAbs_EDGE)),
        m_vertices(SubShapes(face, TopAbs_VERTEX)),
        m_through(through)
  {
    BRep_Builder().MakeShell(m_panels);
  }

  void KeepStraight(TopoDS_Edge const& top)
  {
    Require(BRepAdaptor_Curve(top).GetType() == GeomAbs_Line, code::kReplacementFailed);
    AddPanel(top, Between(Under(TopExp::FirstVertex(top, true)), Under(TopExp::LastVertex(top, true))), {});
  }

  // The curves are given as the skin's loop runs, which is against the side's.
  void Redraw(TopoDS_Edge const& top, CurveChain const& curves)
  {
    TopoDS_Vertex from = TopExp::FirstVertex(top, true);
    TopoDS_Vertex const last = TopExp::LastVertex(top, true);
    TopoDS_Edge const bottom = Between(Under(from), Under(last));
    for (auto curve = curves.rbegin(); curve != curves.rend(); ++curve) {
      std::unique_ptr<KyGeCurve3d> const backwards((*curve)->copy());
      KyGe::OccCurve const upper = KyGe::ToOcc(backwards->reverseParam());
      auto const lower = Handle(Geom_Curve)::DownCast(upper.curve->Translated(m_through));
      TopoDS_Vertex const to = curve + 1 == curves.rend() ? last : NewCorner(upper.curve->Value(upper.last));

      TopoDS_Edge const newTop = BRepBuilderAPI_MakeEdge(upper.curve, from, to, upper.first, upper.last);
      TopoDS_Edge const newBottom =
          BRepBuilderAPI_MakeEdge(lower, Under(from), Under(to), upper.first, upper.last);
      Succeed(top, newTop);
      Succeed(bottom, newBottom);
      AddPanel(newTop, newBottom, upper.curve);
      from = to;
    }
  }

  void Install(TJxBODY const& body)
  {
    m_successors.emplace_back(m_face, m_panels);
    Change change{ShapeOf(body)};
    Mend(change, [&](BRepTools_ReShape& reshaper) {
      for (auto const& [old, pieces] : m_successors)
        reshaper.Replace(old, pieces);
    });
    Settle(body, change);
  }

private:
  void Succeed(TopoDS_Edge const& old, TopoDS_Edge const& piece)
  {
    auto entry =
        std::ranges::find_if(m_successors, [&](auto const& known) { return known.first.IsSame(old); });
    if (entry == m_successors.end()) {
      TopoDS_Wire pieces;
      BRep_Builder().MakeWire(pieces);
      entry = m_successors.emplace(entry, old, pieces);
    }
    BRep_Builder().Add(entry->second, piece);
  }

  TopoDS_Vertex NewCorner(gp_Pnt const& place)
  {
    m_vertices.push_back(BRepBuilderAPI_MakeVertex(place.Translated(m_through)));
    return BRepBuilderAPI_MakeVertex(place);
  }

  TopoDS_Vertex Under(TopoDS_Vertex const& vertex) const
  {
    gp_Pnt const place = BRep_Tool::Pnt(vertex).Translated(m_through);
    for (TopoDS_Shape const& other : m_vertices)
      if (BRep_Tool::Pnt(TopoDS::Vertex(other)).IsEqual(place, get_resabs()))
        return TopoDS::Vertex(other);
    Fail(code::kReplacementFailed);
  }

  // A straight one is made where there is none.
  TopoDS_Edge Between(TopoDS_Vertex const& from, TopoDS_Vertex const& to)
  {
    for (TopoDS_Shape const& edge : m_edges) {
      TopoDS_Edge const leaving = Leaving(edge, from);
      if (TopExp::FirstVertex(leaving, true).IsSame(from) && TopExp::LastVertex(leaving, true).IsSame(to))
        return leaving;
    }
    return TopoDS::Edge(m_edges.emplace_back(BRepBuilderAPI_MakeEdge(from, to).Edge()));
  }

  // A panel writes its curves into its edges, and other bodies may share an old one: that is copied first.
  TopoDS_Edge Upright(TopoDS_Vertex const& from, TopoDS_Vertex const& to)
  {
    TopoDS_Shape const edge = Between(from, to).Oriented(TopAbs_FORWARD);
    auto const isIt = [&](TopoDS_Shape const& other) { return other.IsSame(edge); };
    if (std::ranges::any_of(SubShapes(m_face, TopAbs_EDGE), isIt))
      std::ranges::replace_if(m_edges, isIt, m_successors.emplace_back(edge, WritableCopyOf(edge)).second);
    return Between(from, to);
  }

  // With its normal out of the sheet; a null curve is straight.
  Handle(Geom_Surface) SurfaceUnder(Handle(Geom_Curve) const& curve, gp_Pnt const& a, gp_Pnt const& b) const
  {
    if (curve.IsNull() || curve->IsKind(STANDARD_TYPE(Geom_Line)))
      return new Geom_Plane(a, gp_Vec(a, b).Crossed(m_through));
    if (auto const circle = Handle(Geom_Circle)::DownCast(curve)) {
      // Turned so that its seam lies opposite the arc.
      gp_Ax3 axes(circle->Position());
      axes.Rotate(axes.Axis(), std::numbers::pi);
      if (gp_Vec(axes.Direction()).Dot(m_through) < 0)
        axes.ZReverse();
      return new Geom_CylindricalSurface(axes, circle->Radius());
    }
    return new Geom_SurfaceOfLinearExtrusion(curve, m_through);
  }

  void AddPanel(TopoDS_Edge const& top, TopoDS_Edge const& bottom, Handle(Geom_Curve) const& curve)
  {
    TopoDS_Vertex const a = TopExp::FirstVertex(top, true), b = TopExp::LastVertex(top, true);
    Shapes const loop{top, Upright(b, Under(b)), bottom.Reversed(), Upright(Under(a), a)};

    BRep_Builder const builder;
    TopoDS_Face face;
    builder.MakeFace(face, SurfaceUnder(curve, BRep_Tool::Pnt(a), BRep_Tool::Pnt(b)), Precision::Confusion());
    for (TopoDS_Shape const& edge : loop)
      ShapeFix_Edge().FixAddPCurve(TopoDS::Edge(edge), face, false, Precision::Confusion());
    builder.Add(face, MakeLoop(loop));
    builder.Add(m_panels, face);
  }

  TopoDS_Shape m_face;
  Shapes m_edges;
  Shapes m_vertices;
  gp_Vec m_through;
  TopoDS_Shell m_panels;
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> m_successors;
};

}  // namespace

void RedrawSide(TJxCOEDGE const& stretch, CurveChain const& curves, KyGeVector3d const& through)
{
  TJxBODY const body = get_body(stretch);
  TJxFACE const skin = get_face(stretch), sideFace = get_face(get_partner_coedge(stretch));
  Side side(ShapeOf(sideFace), KyGe::ToOcc(through));
  for (TJxCOEDGE const& coedge : get_all_coedges(sideFace)) {
    TJxCOEDGE const onSkin = get_partner_coedge(coedge);
    if (onSkin == stretch)
      side.Redraw(ShapeOf(coedge), curves);
    else if (plane_normal(get_face(onSkin)).isCodirectionalTo(-through))
      side.KeepStraight(ShapeOf(coedge));
  }
  side.Install(body);

  std::vector<TJxENTITY> faulty;
  Require(check_entity(skin, faulty).IsOk() && faulty.empty(), code::kReplacementFailed);
}

}  // namespace tjx::occ
