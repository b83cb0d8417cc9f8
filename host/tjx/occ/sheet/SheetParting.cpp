#include "host/tjx/occ/sheet/SheetParting.h"

#include <BOPAlgo_Splitter.hxx>
#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <IntTools_Context.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Integrals.h"

namespace tjx::occ {
namespace {

constexpr double kOnPlane = get_resabs();
// How far a splitting tool reaches out of the material: well above the resolution, well below any gap.
constexpr double kOvershoot = 5e-5;
// How far beyond its end a junction still holds what touches it. Less, lest it hold the corner that a tool's
// overshoot leaves on the wall of a cut, beyond where two bends meet.
constexpr double kEndReach = kOvershoot / 5;

int SideOf(double distance)
{
  return std::abs(distance) < kOnPlane ? 0 : distance > 0 ? 1 : -1;
}

// Close enough to each other to show on which sides of a plane the curve runs.
std::vector<double> ProbesOf(BRepAdaptor_Curve const& curve)
{
  int const steps = curve.GetType() == GeomAbs_Line ? 1 : 32;
  std::vector<double> parameters;
  for (int step = 0; step <= steps; ++step)
    parameters.push_back(
        std::lerp(curve.FirstParameter(), curve.LastParameter(), static_cast<double>(step) / steps));
  return parameters;
}

gp_XYZ PointOn(TopoDS_Shape const& edge)
{
  // Not the middle, where a symmetric curve may just touch a junction.
  constexpr double kShare = 0.37;
  BRepAdaptor_Curve const curve(TopoDS::Edge(edge));
  return curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), kShare)).XYZ();
}

bool Overlaps(Junction::Bulge const& bulge, double from, double to)
{
  return bulge.from < to + kOvershoot && bulge.to > from - kOvershoot;
}

// Of a stretch of the junction, in running order.
std::array<gp_XYZ, 4> CornersOf(Junction const& junction, double from, double to)
{
  double low = -junction.thickness / 2, high = junction.thickness / 2;
  for (Junction::Bulge const& bulge : junction.bulges)
    if (Overlaps(bulge, from, to)) {
      low = std::min(low, bulge.low);
      high = std::max(high, bulge.high);
    }
  return {junction.PointAt(from, low - kOvershoot), junction.PointAt(from, high + kOvershoot),
          junction.PointAt(to, high + kOvershoot), junction.PointAt(to, low - kOvershoot)};
}

Bnd_Box BoxOf(Junction const& junction)
{
  Bnd_Box box;
  for (gp_XYZ const& corner : CornersOf(junction, junction.from, junction.to))
    box.Add(gp_Pnt(corner));
  box.Enlarge(2 * kOvershoot);
  return box;
}

gp_Vec ChordOf(TopoDS_Edge const& edge)
{
  return {BRep_Tool::Pnt(TopExp::FirstVertex(edge)), BRep_Tool::Pnt(TopExp::LastVertex(edge))};
}

bool RunsFromSkinToSkin(TopoDS_Edge const& edge, Junction const& junction)
{
  return std::abs(ChordOf(edge).Dot(junction.through)) > junction.thickness - kOnPlane;
}

// How the edges of one face meet one junction.
struct Contact {
  bool before = false, beyond = false;  // an edge leaves it to that side
  bool pierced = false;                 // an edge passes it without a vertex
  double from = Precision::Infinite(), to = -Precision::Infinite();
  Bnd_Box points;

  void AddPoint(Junction const& junction, gp_XYZ const& point)
  {
    from = std::min(from, junction.PlaceOf(point));
    to = std::max(to, junction.PlaceOf(point));
    points.Add(gp_Pnt(point));
  }
  void Add(Contact const& other)
  {
    before |= other.before;
    beyond |= other.beyond;
    pierced |= other.pierced;
    from = std::min(from, other.from);
    to = std::max(to, other.to);
    points.Add(other.points);
  }
  // The skin of the next bend round a corner may lie on both sides, but it touches in one point only.
  bool Crosses() const
  {
    return pierced || (before && beyond && points.SquareExtent() > kOnPlane * kOnPlane);
  }
};
using Contacts = std::map<int, Contact>;  // by junction

// As the wall of a pocket does. Only its pieces tie the floor to the skins, with which that must bend.
bool EndsWithinSheet(Contact const& contact, Junction const& junction)
{
  return !junction.lines.empty() && std::sqrt(contact.points.SquareExtent()) < junction.thickness - kOnPlane;
}

// The same holds for the wall of a rib.
bool IsAtBulge(Contact const& contact, Junction const& junction)
{
  return std::ranges::any_of(junction.bulges, [&](Junction::Bulge const& bulge) {
    return Overlaps(bulge, contact.from, contact.to);
  });
}

bool StaysWhole(TopoDS_Face const& face, Contacts const& crossings, std::vector<Junction> const& junctions)
{
  BRepAdaptor_Surface const surface(face, false);
  if (surface.GetType() != GeomAbs_Plane || face.NbChildren() != 1)
    return false;
  gp_XYZ const normal = surface.Plane().Axis().Direction().XYZ();
  return std::ranges::all_of(crossings, [&](auto const& crossing) {
    auto const& [index, contact] = crossing;
    return !contact.pierced && normal.CrossMagnitude(junctions[index].along) < 1e-9 &&
           !EndsWithinSheet(contact, junctions[index]) && !IsAtBulge(contact, junctions[index]);
  });
}

bool IsPlane(TopoDS_Shape const& face)
{
  return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane;
}

// Between the skins a curved wall may bulge along the junction as far as any of its edges does.
Contact Widened(Contact contact, TopoDS_Face const& face, Junction const& junction)
{
  for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE)) {
    if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      continue;
    BRepAdaptor_Curve const curve(TopoDS::Edge(edge));
    for (double const parameter : ProbesOf(curve))
      contact.AddPoint(junction, curve.Value(parameter).XYZ());
  }
  return contact;
}

// A piece of the junction round the places where a face crosses it. It keeps clear of the junction's other
// end, where the side of the next bend may lie in the same plane.
TopoDS_Face SplittingTool(Junction const& junction, Contact const& contact)
{
  double const from = std::max(contact.from - junction.thickness / 4, junction.from - kOvershoot);
  double const to = std::min(contact.to + junction.thickness / 4, junction.to + kOvershoot);
  std::array<gp_XYZ, 4> const corners = CornersOf(junction, from, to);
  BRepBuilderAPI_MakePolygon outline(corners[0], corners[1], corners[2], corners[3], true);
  return BRepBuilderAPI_MakeFace(outline.Wire(), true);
}

// The pieces of a face, edge or vertex, turned so that they can stand in for it.
TopoDS_Shape StandInFor(TopoDS_Shape const& part, TopTools_ListOfShape const& pieces,
                        Handle(IntTools_Context) const& context)
{
  Shapes turned;
  for (TopoDS_Shape const& piece : pieces) {
    TopoDS_Shape& forward = turned.emplace_back(piece.Oriented(TopAbs_FORWARD));
    if (part.ShapeType() != TopAbs_VERTEX && BOPTools_AlgoTools::IsSplitToReverse(forward, part, context))
      forward.Reverse();
  }
  return turned.size() == 1 ? turned.front() : CompoundOf(turned);
}

TopoDS_Shape WithCorner(TopoDS_Shape const& edge, TopoDS_Shape const& old, TopoDS_Shape const& corner)
{
  TopoDS_Shape changed = edge.EmptyCopied();
  for (TopoDS_Iterator end(edge); end.More(); end.Next())
    BRep_Builder().Add(changed,
                       end.Value().IsSame(old) ? corner.Oriented(end.Value().Orientation()) : end.Value());
  changed.Closed(edge.Closed());
  return changed;
}

void ReplaceAll(Change& sheet, ShapeMap<TopoDS_Shape> const& changed)
{
  if (!changed.IsEmpty())
    Mend(sheet, [&](BRepTools_ReShape& reshaper) {
      for (ShapeMap<TopoDS_Shape>::Iterator entry(changed); entry.More(); entry.Next())
        reshaper.Replace(entry.Key().Oriented(TopAbs_FORWARD), entry.Value());
    });
}

// Gives each wall at these corners one of its own. The edges of one wall hang together by its faces.
void PartTouchingCorners(Change& sheet, Shapes const& corners)
{
  TopTools_IndexedDataMapOfShapeListOfShape edgesAt, facesAt;
  TopExp::MapShapesAndUniqueAncestors(sheet.shape, TopAbs_VERTEX, TopAbs_EDGE, edgesAt);
  TopExp::MapShapesAndUniqueAncestors(sheet.shape, TopAbs_EDGE, TopAbs_FACE, facesAt);
  ShapeMap<TopoDS_Shape> changed;
  for (TopoDS_Shape const& corner : corners) {
    if (!edgesAt.Contains(corner))
      continue;
    TopTools_ListOfShape const& found = edgesAt.FindFromKey(corner);
    Shapes const edges(found.cbegin(), found.cend());
    Groups walls(static_cast<int>(edges.size()));
    ShapeMap<int> edgeOf;
    for (int i = 0; i < std::ssize(edges); ++i)
      for (TopoDS_Shape const& face : facesAt.FindFromKey(edges[i]))
        if (int const* const known = edgeOf.Seek(face))
          walls.Join(i, *known);
        else
          edgeOf.Bind(face, i);

    std::map<int, TopoDS_Shape> ownCorners{{walls.Leader(0), corner}};
    for (int i = 0; i < std::ssize(edges); ++i) {
      TopoDS_Shape& own = ownCorners[walls.Leader(i)];
      if (own.IsNull())
        own = corner.EmptyCopied();
      if (own.IsSame(corner))
        continue;
      TopoDS_Shape const* const known = changed.Seek(edges[i]);
      TopoDS_Shape const edge = WithCorner(known ? *known : edges[i].Oriented(TopAbs_FORWARD), corner, own);
      changed.UnBind(edges[i]);
      changed.Bind(edges[i], edge);
    }
  }
  ReplaceAll(sheet, changed);
}

// Of the faces at an edge, the one that bounds the same wall there.
TopoDS_Shape PartnerAt(TopoDS_Edge const& edge, TopoDS_Face const& face, TopTools_ListOfShape const& faces)
{
  TopoDS_Edge onFace, onOther;
  BOPTools_AlgoTools::GetEdgeOnFace(edge, face, onFace);
  BOPTools_ListOfCoupleOfShape others;
  for (TopoDS_Shape const& other : faces)
    if (!other.IsSame(face) && BOPTools_AlgoTools::GetEdgeOff(onFace, TopoDS::Face(other), onOther)) {
      BOPTools_CoupleOfShape& candidate = others.Append({});
      candidate.SetShape1(onOther);
      candidate.SetShape2(other);
    }
  TopoDS_Face partner;
  BOPTools_AlgoTools::GetFaceOff(onFace, face, others, partner, new IntTools_Context);
  return partner;
}

// Two bends share an edge where a window has taken the corner of the plate between them. The second gets one
// of its own.
void PartTouchingEdges(Change& sheet)
{
  TopTools_IndexedDataMapOfShapeListOfShape facesAt;
  TopExp::MapShapesAndUniqueAncestors(sheet.shape, TopAbs_EDGE, TopAbs_FACE, facesAt);
  ShapeMap<TopoDS_Shape> changed;
  for (int i = 1; i <= facesAt.Extent(); ++i) {
    TopTools_ListOfShape const& faces = facesAt(i);
    if (faces.Extent() != 4)
      continue;
    TopoDS_Edge const edge = TopoDS::Edge(facesAt.FindKey(i).Oriented(TopAbs_FORWARD));
    TopoDS_Shape const first = faces.First(), partner = PartnerAt(edge, TopoDS::Face(first), faces);
    if (partner.IsNull())
      continue;
    TopoDS_Shape const corner = TopExp::FirstVertex(edge), own = WithCorner(edge, corner, corner);
    for (TopoDS_Shape const& face : faces) {
      if (face.IsSame(first) || face.IsSame(partner))
        continue;
      TopoDS_Shape const* const known = changed.Seek(face);
      BRepTools_ReShape reshaper;
      reshaper.Replace(edge, own);
      TopoDS_Shape const parted = reshaper.Apply(known ? *known : face.Oriented(TopAbs_FORWARD));
      changed.UnBind(face);
      changed.Bind(face, parted);
    }
  }
  ReplaceAll(sheet, changed);
}

Shapes CornersOfEdges(int least, TopoDS_Shape const& sheet)
{
  TopTools_IndexedDataMapOfShapeListOfShape edgesAt;
  TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_VERTEX, TopAbs_EDGE, edgesAt);
  Shapes corners;
  for (int i = 1; i <= edgesAt.Extent(); ++i)
    if (edgesAt(i).Extent() >= least)
      corners.push_back(edgesAt.FindKey(i));
  return corners;
}

// Cuts may leave walls that touch along an edge or in a point, where each has a corner of three edges.
void PartTouchingWalls(Change& sheet)
{
  if (CornersOfEdges(5, sheet.shape).empty())
    return;
  PartTouchingEdges(sheet);
  PartTouchingCorners(sheet, CornersOfEdges(6, sheet.shape));
}

// Where two walls only touch along a line, a union leaves that as an edge within the faces of both. It bounds
// nothing, and would hold them together.
void PartTouchingFaces(Change& sheet)
{
  Shapes contacts;
  for (TopoDS_Shape const& wire : SubShapes(sheet.shape, TopAbs_WIRE))
    if (TopoDS_Iterator const edge(wire); edge.More() && edge.Value().Orientation() == TopAbs_INTERNAL)
      contacts.push_back(wire);
  if (contacts.empty())
    return;
  Mend(sheet, [&](BRepTools_ReShape& reshaper) {
    for (TopoDS_Shape const& contact : contacts)
      reshaper.Remove(contact);
  });
  PartTouchingCorners(sheet, SubShapes(CompoundOf(contacts), TopAbs_VERTEX));
}

}  // namespace

bool IsBrokenCurvedFace(TopoDS_Shape const& face)
{
  return !IsPlane(face) && !BRepCheck_Analyzer(face).IsValid();
}

bool Junction::IsInLine(gp_XYZ const& point) const
{
  return std::abs(DistanceOf(point)) < kOnPlane && std::abs(HeightOf(point)) < thickness / 2 + kOvershoot;
}

bool Junction::Contains(gp_XYZ const& point) const
{
  double const place = PlaceOf(point), height = HeightOf(point);
  auto const holds = [&](Bulge const& part) {
    return place > part.from - kEndReach && place < part.to + kEndReach && height > part.low - kOvershoot &&
           height < part.high + kOvershoot;
  };
  return std::abs(DistanceOf(point)) < kOnPlane &&
         (holds({from, to, -thickness / 2, thickness / 2}) || std::ranges::any_of(bulges, holds));
}

void Junction::AddBulge(std::vector<gp_XYZ> const& points)
{
  double const far = Precision::Infinite();
  Bulge bulge{far, -far, far, -far};
  for (gp_XYZ const& point : points)
    bulge = {std::min(bulge.from, PlaceOf(point)), std::max(bulge.to, PlaceOf(point)),
             std::min(bulge.low, HeightOf(point)), std::max(bulge.high, HeightOf(point))};
  from = std::min(from, bulge.from);
  to = std::max(to, bulge.to);
  bulges.push_back(bulge);
}

std::vector<gp_XYZ> PassagesThrough(TopoDS_Edge const& edge, gp_XYZ const& onPlane, gp_XYZ const& normal)
{
  constexpr int kHalvings = 50;
  BRepAdaptor_Curve const curve(edge);
  auto const distance = [&](double parameter) {
    return (curve.Value(parameter).XYZ() - onPlane).Dot(normal);
  };

  std::vector<gp_XYZ> passages;
  double lastOff = 0;
  int lastSide = 0;
  for (double const parameter : ProbesOf(curve)) {
    int const side = SideOf(distance(parameter));
    if (side * lastSide < 0) {
      double low = lastOff, high = parameter;
      for (int i = 0; i < kHalvings; ++i)
        (distance((low + high) / 2) * side > 0 ? high : low) = (low + high) / 2;
      passages.push_back(curve.Value(low).XYZ());
    }
    if (side != 0) {
      lastOff = parameter;
      lastSide = side;
    }
  }
  return passages;
}

// Which edges and vertices lie on junctions, and which faces run across them.
class SheetParting::Survey {
public:
  Survey(TopoDS_Shape const& sheet, std::vector<Junction> const& junctions) : m_junctions(junctions)
  {
    TopExp::MapShapesAndAncestors(sheet, TopAbs_EDGE, TopAbs_FACE, m_facesAtEdges);
    for (int junction = 0; junction < std::ssize(junctions); ++junction)
      GoRound(junction,
              junctions[junction].lines.empty() ? SubShapes(sheet, TopAbs_EDGE) : junctions[junction].lines);
    for (TopoDS_Shape const& face : SubShapes(sheet, TopAbs_FACE))
      Judge(TopoDS::Face(face));
  }

  // Null when it lies on none.
  std::vector<int> const* JunctionsUnder(TopoDS_Shape const& part) const { return m_under.Seek(part); }
  // Of a side face that stays whole; null for all others.
  int const* JunctionSpannedBy(TopoDS_Shape const& face) const { return m_spanning.Seek(face); }

  Shapes const& FacesToSplit() const { return m_facesToSplit; }
  // Overlapping tools would only split each other, so they are joined.
  Shapes SplittingTools() const
  {
    Shapes tools;
    for (auto [junction, contacts] : m_toSplit) {
      std::ranges::sort(contacts, {}, &Contact::from);
      Contact run = contacts.front();
      for (Contact const& next : contacts) {
        if (next.from > run.to + m_junctions[junction].thickness)
          tools.push_back(SplittingTool(m_junctions[junction], std::exchange(run, next)));
        run.Add(next);
      }
      tools.push_back(SplittingTool(m_junctions[junction], run));
    }
    return tools;
  }

private:
  template <class Value>
  static Value& EntryOf(ShapeMap<Value>& map, TopoDS_Shape const& key)
  {
    Value* const known = map.ChangeSeek(key);
    return known ? *known : *map.Bound(key, {});
  }

  Bnd_Box const& BoxOfEdge(TopoDS_Shape const& edge)
  {
    Bnd_Box& box = EntryOf(m_boxes, edge);
    if (box.IsVoid())
      BRepBndLib::Add(edge, box, false);
    return box;
  }

  // Round the section of the sheet: from the edges that touch the junction to all edges of their faces.
  void GoRound(int junction, Shapes edges)
  {
    Bnd_Box const reach = BoxOf(m_junctions[junction]);
    TopTools_MapOfShape seen;
    for (std::size_t next = 0; next < edges.size(); ++next) {
      TopoDS_Edge const edge = TopoDS::Edge(edges[next]);
      if (BoxOfEdge(edge).IsOut(reach) || !seen.Add(edge) || !Meet(edge, junction))
        continue;
      for (TopoDS_Shape const& face : m_facesAtEdges.FindFromKey(edge))
        if (seen.Add(face)) {
          for (TopExp_Explorer bounds(face, TopAbs_EDGE); bounds.More(); bounds.Next())
            edges.push_back(bounds.Current());
          for (TopoDS_Shape const& wall : WallsOfHoles(face))
            if (seen.Add(wall))
              for (TopExp_Explorer bounds(wall, TopAbs_EDGE); bounds.More(); bounds.Next())
                edges.push_back(bounds.Current());
        }
    }
  }

  // A slanted hole may pass the junction between the skins, and open beside it on both.
  Shapes WallsOfHoles(TopoDS_Shape const& face) const
  {
    Shapes walls;
    if (face.NbChildren() < 2)
      return walls;
    TopoDS_Shape const outline = OuterWireOf(TopoDS::Face(face));
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
      if (!wire.Value().IsSame(outline))
        for (TopoDS_Iterator rim(wire.Value()); rim.More(); rim.Next())
          for (TopoDS_Shape const& wall : m_facesAtEdges.FindFromKey(rim.Value()))
            if (!wall.IsSame(face))
              walls.push_back(wall);
    return walls;
  }

  // Whether the edge touches the junction.
  bool Meet(TopoDS_Edge const& edge, int index)
  {
    Junction const& junction = m_junctions[index];
    for (TopoDS_Iterator ends(edge); ends.More(); ends.Next())
      if (junction.Contains(BRep_Tool::Pnt(TopoDS::Vertex(ends.Value())).XYZ()))
        EntryOf(m_under, ends.Value()).push_back(index);
    if (BRep_Tool::Degenerated(edge))
      return false;

    BRepAdaptor_Curve const curve(edge);
    std::vector<gp_XYZ> points;
    for (double const parameter : ProbesOf(curve))
      points.push_back(curve.Value(parameter).XYZ());
    if (std::ranges::all_of(points, [&](gp_XYZ const& point) { return junction.Contains(point); })) {
      EntryOf(m_under, edge).push_back(index);
      // Far from the origin, the corner where two bends meet in a plate strays from the end of either line.
      for (TopoDS_Iterator ends(edge); ends.More(); ends.Next())
        EntryOf(m_under, ends.Value()).push_back(index);
      return true;
    }

    Contact& contact = EntryOf(m_contacts, edge)[index];
    NoteDeparture(junction, points, contact);
    std::ranges::reverse(points);
    NoteDeparture(junction, points, contact);
    for (gp_XYZ const& passage :
         PassagesThrough(edge, junction.origin, junction.along.Crossed(junction.through)))
      if (junction.Contains(passage)) {
        contact.pierced = true;
        contact.AddPoint(junction, passage);
      }
    return contact.pierced || junction.Contains(points.front()) || junction.Contains(points.back());
  }

  static void NoteDeparture(Junction const& junction, std::vector<gp_XYZ> const& points, Contact& contact)
  {
    auto const sideOf = [&](gp_XYZ const& point) { return SideOf(junction.DistanceOf(point)); };
    auto const off = std::ranges::find_if(points, sideOf);
    if (off == points.end() || !junction.Contains(points.front()))
      return;
    (sideOf(*off) > 0 ? contact.beyond : contact.before) = true;
    contact.AddPoint(junction, points.front());
  }

  // The twisted end of the next bend round a corner may leave their common edge to both sides.
  bool EndsAt(TopoDS_Face const& face, int junction, Contact const& contact) const
  {
    return !contact.pierced && contact.to - contact.from < kOnPlane &&
           std::ranges::any_of(SubShapes(face, TopAbs_EDGE), [&](TopoDS_Shape const& edge) {
             std::vector<int> const* const under = JunctionsUnder(edge);
             return under && std::ranges::count(*under, junction) > 0 &&
                    (under->size() > 1 || RunsFromSkinToSkin(TopoDS::Edge(edge), m_junctions[junction]));
           });
  }

  // At an inner corner a plate goes on beyond the line on which its bend begins, but only beside the bend.
  bool IsBoundedBy(TopoDS_Face const& face, int junction, Contact const& contact) const
  {
    double const span = contact.to - contact.from;
    if (contact.pierced || span < kOnPlane || std::sqrt(contact.points.SquareExtent()) > span + kOnPlane)
      return false;
    double bounded = 0;
    for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE))
      if (std::vector<int> const* const under = JunctionsUnder(edge);
          under && std::ranges::count(*under, junction) > 0)
        bounded += std::abs(ChordOf(TopoDS::Edge(edge)).Dot(m_junctions[junction].along));
    return bounded > span - kOnPlane;
  }

  void Judge(TopoDS_Face const& face)
  {
    Contacts crossings;
    for (TopExp_Explorer edges(face, TopAbs_EDGE); edges.More(); edges.Next())
      if (Contacts const* const contacts = m_contacts.Seek(edges.Current()))
        for (auto const& [junction, contact] : *contacts)
          crossings[junction].Add(contact);
    std::erase_if(crossings, [&](auto const& entry) {
      return !entry.second.Crosses() || EndsAt(face, entry.first, entry.second) ||
             IsBoundedBy(face, entry.first, entry.second);
    });
    if (crossings.empty())
      return;

    if (StaysWhole(face, crossings, m_junctions)) {
      m_spanning.Bind(face, crossings.begin()->first);
      return;
    }
    m_facesToSplit.push_back(face);
    for (auto const& [junction, contact] : crossings)
      m_toSplit[junction].push_back(IsPlane(face) ? contact : Widened(contact, face, m_junctions[junction]));
  }

  std::vector<Junction> const& m_junctions;
  TopTools_IndexedDataMapOfShapeListOfShape m_facesAtEdges;
  ShapeMap<Bnd_Box> m_boxes;  // of edges
  ShapeMap<std::vector<int>> m_under;
  ShapeMap<Contacts> m_contacts;  // of edges
  ShapeMap<int> m_spanning;
  Shapes m_facesToSplit;
  std::map<int, std::vector<Contact>> m_toSplit;  // by junction
};

SheetParting::SheetParting(TopoDS_Shape const& sheet, std::vector<Junction> junctions)
    : m_parted{sheet}, m_junctions(std::move(junctions))
{
  PartTouchingFaces(m_parted);
  PartTouchingWalls(m_parted);
  FollowLines();
  Survey const survey(m_parted.shape, m_junctions);
  Shapes const tools = survey.SplittingTools();
  if (tools.empty()) {
    FindZones(survey);
    return;
  }
  Split(survey.FacesToSplit(), tools);
  FollowLines();
  FindZones(Survey(m_parted.shape, m_junctions));
}

void SheetParting::FollowLines()
{
  for (Junction& junction : m_junctions)
    for (TopoDS_Shape const& line : std::exchange(junction.lines, {}))
      std::ranges::copy(m_parted.history.Images(line), std::back_inserter(junction.lines));
}

SheetParting::Site SheetParting::SiteOfOriginal(TopoDS_Shape const& part) const
{
  Shapes const pieces = m_parted.history.Images(part);
  Require(!pieces.empty());
  return SiteOf(pieces.size() == 1 ? pieces.front() : std::ranges::max(pieces, {}, SizeOf));
}

// Only the faces that cross go in: the tools would leave their imprint on the bend lines as well. Where the
// splitter renews an edge or a vertex, the other faces are made to follow.
void SheetParting::Split(Shapes const& faces, Shapes const& tools)
{
  TopoDS_Shape const crossing = CompoundOf(faces);
  BOPAlgo_Splitter splitter;
  splitter.AddArgument(crossing);
  for (TopoDS_Shape const& tool : tools)
    splitter.AddTool(tool);
  splitter.SetNonDestructive(true);
  splitter.SetFuzzyValue(kOnPlane);
  splitter.Perform();
  Require(!splitter.HasErrors());

  for (TopoDS_Shape const& face : faces)
    if (TopTools_ListOfShape const& pieces = splitter.Modified(face);
        std::any_of(pieces.cbegin(), pieces.cend(), IsBrokenCurvedFace))
      m_broken.push_back(face);

  Handle(BRepTools_ReShape) const reshaper = new BRepTools_ReShape;
  for (TopAbs_ShapeEnum const type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (TopoDS_Shape const& found : SubShapes(crossing, type)) {
      TopoDS_Shape const part = found.Oriented(TopAbs_FORWARD);
      if (TopTools_ListOfShape const& pieces = splitter.Modified(part); !pieces.IsEmpty())
        reshaper->Replace(part, StandInFor(part, pieces, splitter.Context()));
    }
  m_parted.shape = reshaper->Apply(m_parted.shape);
  m_parted.history.Then([reshaper](TopoDS_Shape const& old, Shapes& successors) {
    std::ranges::copy(PartsOf(reshaper->Value(old)), std::back_inserter(successors));
  });
  m_wasSplit = true;
}

void SheetParting::FindZones(Survey const& survey)
{
  // Edges after faces: the points that they give their zones lie off the junctions, and so must be the last.
  TopTools_IndexedMapOfShape parts;
  for (TopAbs_ShapeEnum const type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    TopExp::MapShapes(m_parted.shape, type, parts);
  auto const junctionOf = [&](TopoDS_Shape const& part) {
    if (std::vector<int> const* const under = survey.JunctionsUnder(part))
      return under->front();
    int const* const spanned = survey.JunctionSpannedBy(part);
    return spanned ? *spanned : kNone;
  };

  Groups groups(parts.Extent() + 1);
  for (int i = 1; i <= parts.Extent(); ++i) {
    if (parts(i).ShapeType() == TopAbs_VERTEX || junctionOf(parts(i)) != kNone)
      continue;
    TopAbs_ShapeEnum const below = parts(i).ShapeType() == TopAbs_FACE ? TopAbs_EDGE : TopAbs_VERTEX;
    for (TopExp_Explorer bounds(parts(i), below); bounds.More(); bounds.Next())
      if (!survey.JunctionsUnder(bounds.Current()))
        groups.Join(parts.FindIndex(bounds.Current()), i);
    // Where a cut just touches a skin, the faces hold a vertex without edges.
    for (TopExp_Explorer lone(parts(i), TopAbs_VERTEX, TopAbs_EDGE); lone.More(); lone.Next())
      if (!survey.JunctionsUnder(lone.Current()))
        groups.Join(parts.FindIndex(lone.Current()), i);
  }

  std::map<int, int> zones;  // by leader
  for (int i = 1; i <= parts.Extent(); ++i) {
    Site site{kNone, junctionOf(parts(i))};
    if (site.junction == kNone)
      site.zone = zones.try_emplace(groups.Leader(i), zones.size()).first->second;
    m_sites.Bind(parts(i), site);
  }

  m_zonePoints.resize(zones.size());
  for (int i = 1; i <= parts.Extent() && parts(i).ShapeType() != TopAbs_VERTEX; ++i)
    NoteLinks(parts(i), survey);
}

void SheetParting::NoteLinks(TopoDS_Shape const& part, Survey const& survey)
{
  int const zone = SiteOf(part).zone;
  if (zone == kNone)
    return;
  if (part.ShapeType() == TopAbs_EDGE) {
    if (!BRep_Tool::Degenerated(TopoDS::Edge(part)))
      m_zonePoints[zone] = PointOn(part);
    return;
  }
  for (TopExp_Explorer edges(part, TopAbs_EDGE); edges.More(); edges.Next())
    if (std::vector<int> const* const under = survey.JunctionsUnder(edges.Current())) {
      // Where two bends meet in a corner, their end faces share an edge, but neither hangs on the other.
      if (!m_junctions[under->front()].along.Crossed(m_junctions[under->back()].along).IsEqual({}, kOnPlane))
        continue;
      m_zonePoints[zone] = PointOn(edges.Current());
      for (int const junction : *under)
        m_links.push_back({zone, junction, m_junctions[junction].Onto(m_zonePoints[zone])});
    }
}

}  // namespace tjx::occ
