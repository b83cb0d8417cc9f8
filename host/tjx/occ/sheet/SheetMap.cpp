/*
 * Moves a parted sheet into another layout. `LayOut` walks the links between zones and junctions
 * from the fixed site outwards and gives each one reached a motion, with a wrap where the zone
 * bends. `MapSheet` rebuilds the parted shape by these placements, keeps the history from the old
 * shape to the new, and merges again what the parting had split. `SettleSheet` then moves the
 * marks on the faces and puts the change into the body. They have to run in this order and with
 * the same parting, because sites are indices into the layout.
 */
#include "host/tjx/occ/sheet/SheetMap.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_Line.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <queue>
#include <set>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/WrapGeometry.h"

namespace tjx::occ {
namespace {

// --- The layout

bool MoveAlike(gp_Trsf const& a, gp_Trsf const& b, Junction const& junction)
{
  // Motions without mirroring that agree on three points not in one line are the same, so the
  // origin and one step along each of the junction's two directions decide it.
  auto const agree = [&](gp_XYZ const& offset) {
    gp_Pnt const point(junction.origin + offset);
    return point.Transformed(a).IsEqual(point.Transformed(b), 10 * get_resabs());
  };
  return agree({}) && agree(junction.along) && agree(junction.through);
}

// A breadth-first walk in which zones and junctions alternate. Each is placed once, by whichever
// way gets there first; a junction reached again only has its motion compared. The sources and the
// queue stay filled afterwards, so a walk serves for one layout.
class LayoutWalk {
public:
  LayoutWalk(SheetParting const& parting, WrapOfZone const& wrapOf)
      : m_parting(parting),
        m_wrapOf(wrapOf),
        m_linksOfZone(parting.ZoneCount()),
        m_linksOfJunction(parting.Junctions().size())
  {
    // Zones and junctions that the walk doesn't reach keep the placement they get here.
    m_layout.zones.resize(m_linksOfZone.size());
    m_layout.junctions.resize(m_linksOfJunction.size());
    for (Link const& link : parting.Links()) {
      m_linksOfZone[link.zone].push_back(&link);
      m_linksOfJunction[link.junction].push_back(&link);
    }
  }

  SheetLayout From(SheetParting::Site const& fixed, std::optional<gp_XYZ> const& held)
  {
    if (fixed.zone != kNone)
      ReachZone(fixed.zone, held.value_or(m_parting.PointOf(fixed.zone)), gp_Trsf(), kNone);
    else
      ReachJunction(fixed.junction, gp_Trsf(), kNone);
    // The first ring ends the walk, so a layout with a `ring` may be only partly filled in. The
    // links of a zone include the one by which it was reached; that one brings back the same
    // motion and passes the comparison.
    for (; !m_open.empty() && m_layout.ring.empty(); m_open.pop())
      for (Link const* link : m_linksOfZone[m_open.front()])
        ReachJunction(link->junction, MotionAt(link->point, m_layout.zones[link->zone]), link->zone);
    return m_layout;
  }

private:
  using Link = SheetParting::Link;

  // What is a hair off the end of a bend moves like the end.
  static gp_Trsf MotionAt(gp_XYZ const& point, Placement const& placement)
  {
    if (!placement.wrap || placement.wrap->ruled)
      return placement.MotionAt(point);
    // With a length of 10, a point a hair before 10 is moved as if at 10, while one at 4 keeps its
    // own place. Otherwise such a hair would add a small turn to the plate beyond.
    double const x = placement.wrap->Local(point).X(), length = placement.wrap->FlatLength();
    double const end = x < length / 2 ? 0 : length;
    return placement.motion * placement.wrap->MotionAt(std::abs(x - end) < get_resabs() ? end : x);
  }

  void ReachZone(int zone, gp_XYZ const& entry, gp_Trsf const& motionThere, int fromZone)
  {
    // A second arrival can be ignored here, since differing motions show at the junctions.
    if (!m_zoneSources.try_emplace(zone, fromZone).second)
      return;
    Placement& placement = m_layout.zones[zone];
    // The wrap has to be set before the next line, which reads it through `MotionAt`. The
    // placement's motion is still the identity there, so what comes back is the wrap's own motion
    // at the entry. Undoing it makes the zone move at its entry exactly by `motionThere`, wherever
    // the wrap begins.
    placement.wrap = m_wrapOf(zone, entry);
    placement.motion = motionThere * MotionAt(entry, placement).Inverted();
    m_open.push(zone);
  }

  void ReachJunction(int junction, gp_Trsf const& motion, int fromZone)
  {
    auto const [source, isNew] = m_junctionSources.try_emplace(junction, fromZone);
    if (!isNew) {
      // Two ways round have led to this junction. If they agree, the sheet closes on itself
      // without strain; if not, no layout satisfies both and the zones between are noted.
      if (!MoveAlike(m_layout.junctions[junction].motion, motion, m_parting.Junctions()[junction]))
        NoteRing(source->second, fromZone);
      return;
    }
    m_layout.junctions[junction].motion = motion;
    // The zone that led here is among these links too, but is already known and so is skipped.
    for (Link const* link : m_linksOfJunction[junction])
      ReachZone(link->zone, link->point, motion, fromZone);
  }

  // The two ways from the fixed side, without the stretch that they share.
  void NoteRing(int oneWay, int otherWay)
  {
    // Both ways are followed back to the fixed side, and a zone met twice is taken out again. The
    // ways 4, 2, 1 and 5, 3, 1 leave 2, 3, 4 and 5.
    std::set<int> ring;
    for (int zone : {oneWay, otherWay})
      for (; zone != kNone; zone = m_zoneSources[zone])
        if (!ring.insert(zone).second)
          ring.erase(zone);
    // If both ways come through the same zone they cancel completely, and an empty ring would mean
    // that there is none. This keeps at least that zone.
    ring.insert(otherWay);
    m_layout.ring.assign(ring.begin(), ring.end());
  }

  SheetParting const& m_parting;
  WrapOfZone const& m_wrapOf;
  std::vector<std::vector<Link const*>> m_linksOfZone, m_linksOfJunction;
  std::map<int, int> m_zoneSources, m_junctionSources;  // the zone from which each was reached
  std::queue<int> m_open;
  SheetLayout m_layout;
};

// --- The new shape

// The edge's image in the parameters of the face's image.
Handle(Geom2d_Curve) TraceOf(TopoDS_Edge const& edge, TopoDS_Face const& face, TopoDS_Edge const& newEdge,
                             SurfaceImage const& image)
{
  double first = 0, last = 0;
  Handle(Geom_Curve) const curve = BRep_Tool::Curve(newEdge, first, last);
  // The new surface has other parameters than the old one, so the trace is fitted from points of
  // the new curve.
  if (image.parametersOf)
    return FitCurve2d([&](double at) { return image.parametersOf(curve->Value(at).XYZ()); },
                      BreaksOf(curve, first, last));

  double oldFirst = 0, oldLast = 0;
  Handle(Geom2d_Curve) const trace = BRep_Tool::CurveOnSurface(edge, face, oldFirst, oldLast);
  // Here the parameters of the surface still hold, and the old trace can serve as long as the
  // edge's range is unchanged. An edge without a curve has no new range to fit.
  if (!curve || (first == oldFirst && last == oldLast))
    return Handle(Geom2d_Curve)::DownCast(trace->Copy());
  auto const evenly = [&](double at) {
    // Brings the trace to the new range. If that went from 0 to 10 and is now 0 to 5, the place
    // 2.5 reads the old trace at 5.
    return trace->Value(std::lerp(oldFirst, oldLast, (at - first) / (last - first))).XY();
  };
  return FitCurve2d(evenly, {first, last});
}

// Rebuilds a shape from the top down, with each vertex, edge and face placed by its own site. The
// images are kept, and they also extend the history in `MapSheet`.
class SheetMapper {
public:
  SheetMapper(SheetParting const& parting, SheetLayout const& layout) : m_parting(parting), m_layout(layout)
  {
  }

  // Oriented as the shape is.
  TopoDS_Shape Map(TopoDS_Shape const& shape)
  {
    // Each part is made once, facing forward, and found again by whatever else uses it. Two faces
    // with a common edge thus get the same new edge, and the sheet stays joined.
    TopoDS_Shape const* known = m_images.Seek(shape);
    if (!known)
      known = m_images.Bound(shape, Make(shape.Oriented(TopAbs_FORWARD)));
    return known->Composed(shape.Orientation());
  }

  ShapeMap<TopoDS_Shape> const& Images() const { return m_images; }

private:
  Placement const& PlacementOf(TopoDS_Shape const& part) const { return m_layout.Of(m_parting.SiteOf(part)); }

  TopoDS_Shape Make(TopoDS_Shape const& shape)
  {
    switch (shape.ShapeType()) {
      case TopAbs_VERTEX:
        return MakeVertex(TopoDS::Vertex(shape));
      case TopAbs_EDGE:
        return MakeEdge(TopoDS::Edge(shape));
      case TopAbs_FACE:
        return MakeFace(TopoDS::Face(shape));
      default:
        // Points and curves are read with the locations above them included. The container drops
        // its own, or it would be applied twice.
        TopoDS_Shape container = shape.EmptyCopied().Located({});
        AddParts(shape, container);
        container.Closed(shape.Closed());
        return container;
    }
  }

  void AddParts(TopoDS_Shape const& shape, TopoDS_Shape& image)
  {
    for (TopoDS_Iterator parts(shape); parts.More(); parts.Next())
      m_builder.Add(image, Map(parts.Value()));
  }

  TopoDS_Vertex MakeVertex(TopoDS_Vertex const& vertex) const
  {
    TopoDS_Vertex image;
    m_builder.MakeVertex(image, PlacementOf(vertex).Map(BRep_Tool::Pnt(vertex).XYZ()),
                         BRep_Tool::Tolerance(vertex));
    return image;
  }

  TopoDS_Edge MakeEdge(TopoDS_Edge const& edge)
  {
    TopoDS_Edge image;
    CurveImage placed;
    placed.curve = BRep_Tool::Curve(edge, placed.first, placed.last);
    if (placed.curve) {
      placed = PlaceCurve(placed.curve, placed.first, placed.last, PlacementOf(edge));
      // Only edges on a junction are looked at, as they moved rigidly and were not opened with the
      // bend.
      if (m_parting.SiteOf(edge).junction != kNone)
        StraightenHair(placed);
      m_builder.MakeEdge(image, placed.curve, BRep_Tool::Tolerance(edge));
      m_builder.Range(image, placed.first, placed.last);
    } else {
      // An edge without a curve, such as that at the tip of a cone. `AddTrace` gives it a range
      // later.
      m_builder.MakeEdge(image);
      m_builder.Degenerated(image, true);
    }
    AddParts(edge, image);
    return image;
  }

  // What reaches into a sharp bend by a hair counts as lying on its junction, and so does not open with it.
  // In the flat it would be an arc that stands on its face, with which the library can do nothing.
  static void StraightenHair(CurveImage& placed)
  {
    auto const at = [&](double share) {
      return placed.curve->Value(std::lerp(placed.first, placed.last, share)).XYZ();
    };
    gp_XYZ const start = at(0), way = at(1) - start;
    double const length = way.Modulus();
    // The second test keeps closed curves out: a full circle has no distance between its ends, but
    // its middle is a diameter away. It also fails at length 0, for which a line would have no
    // direction. The line's range is 0 to `length`, because its direction is a unit vector.
    if (length < 10 * get_resabs() && (at(0.5) - start).Modulus() < length)
      placed = {new Geom_Line(start, way), 0, length};
  }

  // Where the new surface is flipped the face is reversed, and the builder turns its wires with it.
  TopoDS_Face MakeFace(TopoDS_Face const& face)
  {
    Placement const& placement = PlacementOf(face);
    SurfaceImage const placed = PlaceSurface(face, placement);
    TopoDS_Face image;
    m_builder.MakeFace(image, placed.surface, BRep_Tool::Tolerance(face));
    if (placed.flipped)
      image.Reverse();
    // Has to come before the loop below, which looks up the images of the edges made here.
    AddParts(face, image);

    // The library works out traces on planes whenever it needs them.
    bool const needsTraces = GeomAdaptor_Surface(placed.surface).GetType() != GeomAbs_Plane;
    for (TopExp_Explorer edges(face, TopAbs_EDGE); edges.More(); edges.Next()) {
      TopoDS_Edge const& edge = TopoDS::Edge(edges.Current());
      if (needsTraces)
        AddTrace(edge, face, image, placed);
      // A face and an edge under one rigid motion fit as well as before. Only a wrapped face, or
      // an edge that touches another site, can have come away from its surface.
      if (placement.wrap || !MovesWith(face, edge))
        AdaptTolerances(TopoDS::Edge(m_images(edge)), image);
    }
    return image;
  }

  // A plate that hangs on several junctions goes with the first. The others, beyond tongues of a bend that
  // differ by a hair, may part from it by as much.
  bool MovesWith(TopoDS_Face const& face, TopoDS_Edge const& edge) const
  {
    SheetParting::Site const site = m_parting.SiteOf(face);
    // The ends are asked too, since an edge of the plate may finish on a junction that has moved
    // otherwise.
    return m_parting.SiteOf(edge) == site && m_parting.SiteOf(TopExp::FirstVertex(edge)) == site &&
           m_parting.SiteOf(TopExp::LastVertex(edge)) == site;
  }

  void AddTrace(TopoDS_Edge const& edge, TopoDS_Face const& face, TopoDS_Face const& newFace,
                SurfaceImage const& placed)
  {
    TopoDS_Edge const newEdge = TopoDS::Edge(m_images(edge));
    auto const trace = [&](TopAbs_Orientation sense) {
      return TraceOf(TopoDS::Edge(edge.Oriented(sense)), face, newEdge, placed);
    };
    // A seam bounds its face on both sides and has a trace for each; the orientation selects which
    // one is read.
    if (IsSeamOf(edge, face))
      m_builder.UpdateEdge(newEdge, trace(TopAbs_FORWARD), trace(TopAbs_REVERSED), newFace, 0.0);
    else
      m_builder.UpdateEdge(newEdge, trace(edge.Orientation()), newFace, 0.0);

    // Without a curve in space such an edge takes its range from its trace on the old face.
    if (BRep_Tool::Degenerated(edge)) {
      double first = 0, last = 0;
      BRep_Tool::Range(edge, face, first, last);
      m_builder.Range(newEdge, first, last);
    }
  }

  SheetParting const& m_parting;
  SheetLayout const& m_layout;
  BRep_Builder m_builder;
  ShapeMap<TopoDS_Shape> m_images;
};

// Only the faces that are new: a check of all costs more than the map.
bool AreMergedFacesSound(TopoDS_Shape const& before, TopoDS_Shape const& after)
{
  // A face that the merge left alone is still the same shape and is found here.
  TopTools_MapOfShape old;
  for (TopoDS_Shape const& face : SubShapes(before, TopAbs_FACE))
    old.Add(face);
  return std::ranges::all_of(SubShapes(after, TopAbs_FACE), [&](TopoDS_Shape const& face) {
    return old.Contains(face) || !IsBrokenCurvedFace(face);
  });
}

// A strip moves like its middle section. So folding it from one end and unfolding it from the other add up to
// its true motion.
gp_Trsf MotionOfMarks(SheetLayout const& layout, SheetParting::Site const& site)
{
  Placement const& placement = layout.Of(site);
  // With `wrapsHaveOwnStart`, `SettleSheet` bends the marks place by place and needs here only the
  // motion that goes with the whole strip.
  if (!placement.wrap || placement.wrap->ruled || layout.wrapsHaveOwnStart)
    return placement.motion;
  return placement.motion * placement.wrap->MotionAt(placement.wrap->FlatLength() / 2);
}

// Only what the parting added may go again.
void RejoinPieces(TJxBODY const& body, Change& change)
{
  Shapes kept;
  // The body still holds the shape from before the parting, so this has to run before the change
  // is settled. The images of its own edges and vertices are kept, which leaves only the cuts of
  // the parting to merge.
  for (TopAbs_ShapeEnum const type : {TopAbs_EDGE, TopAbs_VERTEX})
    for (TopoDS_Shape const& old : SubShapes(ShapeOf(body), type))
      std::ranges::copy(change.history.Images(old), std::back_inserter(kept));
  MergeWhereSound(body, change, kept);
}

}  // namespace

Placement const& SheetLayout::Of(SheetParting::Site const& site) const
{
  // A site names a zone or a junction; the zone is asked first, and the junction counts only when
  // there is none.
  return site.zone != kNone ? zones[site.zone] : junctions[site.junction];
}

SheetLayout LayOut(SheetParting const& parting, SheetParting::Site const& fixed, WrapOfZone const& wrapOf,
                   std::optional<gp_XYZ> const& held)
{
  return LayoutWalk(parting, wrapOf).From(fixed, held);
}

bool LieWithinEnds(SheetParting const& parting, std::set<int> const& zones, Wrap const& wrap)
{
  return std::ranges::all_of(
      SubShapes(parting.Parted().shape, TopAbs_VERTEX), [&](TopoDS_Shape const& vertex) {
        // A vertex on a junction has no zone and so passes, like those in other zones.
        if (!zones.contains(parting.SiteOf(vertex).zone))
          return true;
        return wrap.Beyond(BRep_Tool::Pnt(TopoDS::Vertex(vertex)).XYZ()) < get_resfit();
      });
}

Change MapSheet(TJxBODY const& body, SheetParting const& parting, SheetLayout const& layout)
{
  SheetMapper mapper(parting, layout);
  Change change = parting.Parted();
  change.shape = mapper.Map(change.shape);
  // The parting's history leads from the body's shape to the parted one, and this step takes it on
  // to the images. `RejoinPieces` relies on the complete chain to find what to keep.
  change.history.Then(mapper.Images());
  if (parting.WasSplit())
    RejoinPieces(body, change);
  return change;
}

void MergeWhereSound(TJxBODY const& body, Change& change, Shapes const& alsoKept)
{
  (void)Attempt([&] {
    // The merge works on a copy that takes the place of `change` only at the end. If it fails or
    // yields a broken curved face, the unmerged sheet stays.
    Change merged = change;
    MergeNeighbours(body, merged, alsoKept);
    if (AreMergedFacesSound(change.shape, merged.shape))
      change = std::move(merged);
  });
}

void SettleSheet(TJxBODY const& body, SheetParting const& parting, SheetLayout const& layout,
                 Change const& change, TJxTagManager* tags)
{
  std::vector<std::pair<TJxFACE, Shapes>> successors;
  for (TJxFACE const& face : BodyOf(body)->All<TJxFACE>()) {
    SheetParting::Site const site = parting.SiteOfOriginal(ShapeOf(face));
    KyGeMatrix3d const motion = KyGe::FromOcc(MotionOfMarks(layout, site));
    // A strip that keeps its own start has no single motion that suits all its marks, so each
    // place is moved by the motion that the wrap has there.
    if (Placement const& placement = layout.Of(site); placement.wrap && layout.wrapsHaveOwnStart)
      BendMarks(face, motion, [&](KyGePoint3d const& place) {
        return KyGe::FromOcc(placement.MotionAt(KyGe::ToOcc(place).XYZ()));
      });
    else
      MoveMarks(face, motion);
    // Noted before `Settle`, because the history is asked for the old shape of the face, which the
    // body gives up then.
    if (tags && parting.WasSplit())
      successors.emplace_back(face, change.history.Images(ShapeOf(face)));
  }
  // The marks are moved before this, while the faces can still be found by their old shapes in the
  // parting.
  Settle(body, change);
  for (auto const& [face, pieces] : successors)
    for (TopoDS_Shape const& piece : pieces)
      if (TJxENTITY const made = BodyOf(body)->Find(piece); made && made != face)
        tags->OnMade(made, face, TJxTagManager::Successor);
}

}  // namespace tjx::occ
