#include "host/tjx/occ/entities/Topology.h"

#include <BRepTools_WireExplorer.hxx>
#include <BRep_Builder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <cmath>

#include "host/tjx/occ/queries/Integrals.h"

namespace tjx::occ {
namespace {

template <class List>
int SizeAsIndex(List const& list)
{
  return static_cast<int>(list.size());
}

// An edge as a loop or wire runs along it.
struct Use {
  int edge;
  bool reversed;
};

class TopologyBuilder {
public:
  explicit TopologyBuilder(Topology& topology) : m_topology(topology) { m_builder.MakeCompound(m_root); }

  void Enter(Shapes const& faces, Shapes const& edges, Shapes const& vertices);
  void AddLoops(int face);
  void AddLumps(TopoDS_Shape const& shape);
  void AddWires(TopoDS_Shape const& shape);
  void AddLoneVertices();
  TopoDS_Shape const& Root() const { return m_root; }

private:
  int StartOf(Use use) const
  {
    return use.reversed ? m_topology.edges[use.edge].end : m_topology.edges[use.edge].start;
  }
  int EndOf(Use use) const { return StartOf({use.edge, !use.reversed}); }
  void Append(std::vector<Use>& uses, TopoDS_Shape const& edge) const;
  std::vector<Use> UsesOf(TopoDS_Wire const& wire, TopoDS_Face const& face) const;
  std::vector<Use> TakeLoop(std::vector<Use>& uses) const;
  std::vector<int> AddCoedges(std::vector<Use> const& run, bool closed, Topology::Coedge const& owner);
  Topology::Lump SheetAround(int face, std::vector<bool>& taken);
  std::vector<int> FreeEdgesAt(int vertex) const;
  std::vector<int> WireAround(int edge, std::vector<bool>& taken) const;
  std::vector<Use> RunFrom(Use first) const;
  void AddWire(std::vector<int> const& edges, std::vector<bool> const& reversed);

  Topology& m_topology;
  BRep_Builder m_builder;
  TopoDS_Compound m_root;
};

void TopologyBuilder::Enter(Shapes const& faces, Shapes const& edges, Shapes const& vertices)
{
  m_topology.indices.ReSize(SizeAsIndex(faces) + SizeAsIndex(edges) + SizeAsIndex(vertices) + 1);
  m_topology.vertices.reserve(vertices.size());
  m_topology.edges.reserve(edges.size());
  m_topology.coedges.reserve(2 * edges.size());
  m_topology.faces.reserve(faces.size());

  for (TopoDS_Shape const& vertex : vertices) {
    m_topology.indices.Bind(vertex, SizeAsIndex(m_topology.vertices));
    m_topology.vertices.push_back({TopoDS::Vertex(vertex)});
  }
  for (TopoDS_Shape const& shape : edges) {
    Topology::Edge edge{TopoDS::Edge(shape.Oriented(TopAbs_FORWARD))};
    TopoDS_Vertex start, end;
    TopExp::Vertices(edge.shape, start, end);
    edge.start = m_topology.indices.Find(start);
    edge.end = m_topology.indices.Find(end);
    int const index = SizeAsIndex(m_topology.edges);
    m_topology.vertices[edge.start].edges.push_back(index);
    if (edge.end != edge.start)
      m_topology.vertices[edge.end].edges.push_back(index);
    m_topology.indices.Bind(shape, index);
    m_topology.edges.push_back(std::move(edge));
  }
  for (TopoDS_Shape const& face : faces) {
    m_topology.indices.Bind(face, SizeAsIndex(m_topology.faces));
    m_topology.faces.push_back({TopoDS::Face(face)});
  }
}

void TopologyBuilder::Append(std::vector<Use>& uses, TopoDS_Shape const& edge) const
{
  TopAbs_Orientation const sense = edge.Orientation();
  int const index = m_topology.IndexOf(edge);
  if (index != kNone && (sense == TopAbs_FORWARD || sense == TopAbs_REVERSED))
    uses.push_back({index, sense == TopAbs_REVERSED});
}

// The vertices alone tell the running order, unless the wire passes one twice. Only then is the library's
// walk, which looks at the geometry, worth its time.
std::vector<Use> TopologyBuilder::UsesOf(TopoDS_Wire const& wire, TopoDS_Face const& face) const
{
  std::vector<Use> uses;
  for (TopoDS_Iterator edge(wire); edge.More(); edge.Next())
    Append(uses, edge.Value());

  std::vector<int> starts;
  starts.reserve(uses.size());
  for (Use const use : uses)
    starts.push_back(StartOf(use));
  std::sort(starts.begin(), starts.end());
  if (std::adjacent_find(starts.begin(), starts.end()) == starts.end())
    return uses;

  std::vector<Use> walked;
  for (BRepTools_WireExplorer edge(wire, face); edge.More(); edge.Next())
    Append(walked, edge.Current());
  return walked.size() == uses.size() ? walked : uses;
}

// Without its seam a wire may fall into several loops.
std::vector<Use> TopologyBuilder::TakeLoop(std::vector<Use>& uses) const
{
  auto rest = uses.begin() + 1;
  while (rest != uses.end()) {
    int const reached = EndOf(rest[-1]);
    auto const next = std::find_if(rest, uses.end(), [&](Use use) { return StartOf(use) == reached; });
    if (next == uses.end())
      break;
    std::rotate(rest++, next, next + 1);
  }
  std::vector<Use> loop(uses.begin(), rest);
  uses.erase(uses.begin(), rest);
  std::rotate(loop.begin(),
              std::min_element(loop.begin(), loop.end(), [](Use a, Use b) { return a.edge < b.edge; }),
              loop.end());
  return loop;
}

std::vector<int> TopologyBuilder::AddCoedges(std::vector<Use> const& run, bool closed,
                                             Topology::Coedge const& owner)
{
  int const first = SizeAsIndex(m_topology.coedges);
  int const last = first + SizeAsIndex(run) - 1;
  std::vector<int> added;
  added.reserve(run.size());
  for (Use const use : run) {
    int const index = SizeAsIndex(m_topology.coedges);
    Topology::Edge& edge = m_topology.edges[use.edge];
    Topology::Coedge& coedge = m_topology.coedges.emplace_back(owner);
    coedge.shape = edge.shape;
    if (use.reversed)
      coedge.shape.Reverse();
    coedge.edge = use.edge;
    coedge.reversed = use.reversed;
    coedge.start = StartOf(use);
    coedge.end = EndOf(use);
    coedge.next = index < last ? index + 1 : closed ? first : kNone;
    coedge.previous = index > first ? index - 1 : closed ? last : kNone;
    edge.coedges.push_back(index);
    added.push_back(index);
  }
  return added;
}

void TopologyBuilder::AddLoops(int index)
{
  Topology::Face& face = m_topology.faces[index];
  TopoDS_Shape const outer = face.shape.NbChildren() > 1 ? OuterWireOf(face.shape) : TopoDS_Shape();
  for (TopoDS_Iterator wire(face.shape); wire.More(); wire.Next()) {
    if (wire.Value().ShapeType() != TopAbs_WIRE)
      continue;
    bool const isOuter = outer.IsNull() || outer.IsSame(wire.Value());
    for (std::vector<Use> uses = UsesOf(TopoDS::Wire(wire.Value()), face.shape); !uses.empty();) {
      int const loop = SizeAsIndex(m_topology.loops);
      m_topology.loops.push_back(
          {index, isOuter, AddCoedges(TakeLoop(uses), true, {.face = index, .loop = loop})});
      face.loops.push_back(loop);
    }
  }
  auto const rank = [&](int loop) {
    Topology::Loop const& entry = m_topology.loops[loop];
    return std::pair(!entry.outer, m_topology.coedges[entry.coedges.front()].edge);
  };
  std::sort(face.loops.begin(), face.loops.end(), [&](int a, int b) { return rank(a) < rank(b); });
}

Topology::Lump TopologyBuilder::SheetAround(int first, std::vector<bool>& taken)
{
  std::vector<int> faces{first};
  taken[first] = true;
  auto const reachAcross = [&](int coedge) {
    for (int const partner : m_topology.edges[m_topology.coedges[coedge].edge].coedges) {
      int const neighbour = m_topology.coedges[partner].face;
      if (!taken[neighbour])
        faces.push_back(neighbour);
      taken[neighbour] = true;
    }
  };
  for (std::size_t i = 0; i < faces.size(); ++i) {
    for (int const loop : m_topology.faces[faces[i]].loops)
      std::ranges::for_each(m_topology.loops[loop].coedges, reachAcross);
  }

  TopoDS_Shell shell;
  m_builder.MakeShell(shell);
  std::sort(faces.begin(), faces.end());
  for (int const face : faces)
    m_builder.Add(shell, m_topology.faces[face].shape);
  return {shell, std::move(faces)};
}

void TopologyBuilder::AddLumps(TopoDS_Shape const& shape)
{
  std::vector<Topology::Lump>& lumps = m_topology.lumps;
  std::vector<bool> taken(m_topology.faces.size());
  for (TopExp_Explorer solid(shape, TopAbs_SOLID); solid.More(); solid.Next()) {
    Topology::Lump lump{solid.Current()};
    for (TopExp_Explorer face(solid.Current(), TopAbs_FACE); face.More(); face.Next()) {
      if (int const index = m_topology.IndexOf(face.Current()); index != kNone && !taken[index]) {
        lump.faces.push_back(index);
        taken[index] = true;
      }
    }
    std::sort(lump.faces.begin(), lump.faces.end());
    if (!lump.faces.empty())
      lumps.push_back(std::move(lump));
  }
  for (int face = 0; face < SizeAsIndex(taken); ++face) {
    if (!taken[face])
      lumps.push_back(SheetAround(face, taken));
  }

  std::ranges::sort(lumps, {}, [](Topology::Lump const& lump) { return lump.faces.front(); });
  for (int lump = 0; lump < SizeAsIndex(lumps); ++lump) {
    m_builder.Add(m_root, lumps[lump].shape);
    for (int const face : lumps[lump].faces)
      m_topology.faces[face].lump = lump;
  }
}

// A closed edge is listed for both its ends.
std::vector<int> TopologyBuilder::FreeEdgesAt(int vertex) const
{
  std::vector<int> found;
  for (int const index : m_topology.vertices[vertex].edges) {
    Topology::Edge const& edge = m_topology.edges[index];
    if (edge.coedges.empty())
      found.insert(found.end(), edge.start == edge.end ? 2 : 1, index);
  }
  return found;
}

std::vector<int> TopologyBuilder::WireAround(int first, std::vector<bool>& taken) const
{
  std::vector<int> edges{first};
  taken[first] = true;
  auto const reachThrough = [&](int vertex) {
    for (int const neighbour : FreeEdgesAt(vertex)) {
      if (!taken[neighbour])
        edges.push_back(neighbour);
      taken[neighbour] = true;
    }
  };
  for (std::size_t i = 0; i < edges.size(); ++i) {
    reachThrough(m_topology.edges[edges[i]].start);
    reachThrough(m_topology.edges[edges[i]].end);
  }
  std::sort(edges.begin(), edges.end());
  return edges;
}

// Along a wire without branches, to its end or once round.
std::vector<Use> TopologyBuilder::RunFrom(Use first) const
{
  std::vector<Use> run{first};
  for (int vertex = EndOf(first); vertex != StartOf(first); vertex = EndOf(run.back())) {
    std::vector<int> const edges = FreeEdgesAt(vertex);
    if (edges.size() < 2)
      break;
    int const next = edges[0] == run.back().edge ? edges[1] : edges[0];
    run.push_back({next, m_topology.edges[next].start != vertex});
  }
  return run;
}

// The oldest edge says which way the wire runs.
void TopologyBuilder::AddWire(std::vector<int> const& edges, std::vector<bool> const& reversed)
{
  Topology::Wire wire;
  wire.branched = std::ranges::any_of(edges, [&](int edge) {
    return FreeEdgesAt(m_topology.edges[edge].start).size() > 2 ||
           FreeEdgesAt(m_topology.edges[edge].end).size() > 2;
  });

  std::vector<Use> run;
  if (wire.branched) {
    for (int const edge : edges)
      run.push_back({edge, reversed[edge]});
  } else {
    Use const oldest{edges.front(), reversed[edges.front()]};
    run = RunFrom(oldest);
    wire.closed = EndOf(run.back()) == StartOf(oldest);
    if (run.size() < edges.size()) {
      Use const first = RunFrom({oldest.edge, !oldest.reversed}).back();
      run = RunFrom({first.edge, !first.reversed});
    }
  }

  wire.coedges = AddCoedges(run, wire.closed, {.wire = SizeAsIndex(m_topology.wires)});
  m_builder.MakeWire(wire.shape);
  for (int const coedge : wire.coedges)
    m_builder.Add(wire.shape, m_topology.coedges[coedge].shape);
  wire.shape.Closed(wire.closed);
  m_builder.Add(m_root, wire.shape);
  m_topology.wires.push_back(std::move(wire));
}

void TopologyBuilder::AddWires(TopoDS_Shape const& shape)
{
  std::vector<bool> reversed(m_topology.edges.size());
  for (TopExp_Explorer edge(shape, TopAbs_EDGE, TopAbs_FACE); edge.More(); edge.Next()) {
    if (int const index = m_topology.IndexOf(edge.Current()); index != kNone)
      reversed[index] = edge.Current().Orientation() == TopAbs_REVERSED;
  }
  std::vector<bool> taken(m_topology.edges.size());
  for (int edge = 0; edge < SizeAsIndex(taken); ++edge) {
    if (m_topology.edges[edge].coedges.empty())
      AddWire(WireAround(edge, taken), reversed);
  }
}

void TopologyBuilder::AddLoneVertices()
{
  for (Topology::Vertex const& vertex : m_topology.vertices) {
    if (vertex.edges.empty())
      m_builder.Add(m_root, vertex.shape);
  }
}

// A motion and its inverse leave the geometry bit for bit.
TopLoc_Location LocationOf(gp_Trsf const& motion)
{
  constexpr double kRoundOff = 1e-12;
  for (int row = 1; row <= 3; ++row) {
    for (int column = 1; column <= 4; ++column) {
      if (std::abs(motion.Value(row, column) - (row == column ? 1 : 0)) > kRoundOff)
        return {motion};
    }
  }
  return {};
}

}  // namespace

int Topology::IndexOf(TopoDS_Shape const& part) const
{
  int const* const found = indices.Seek(part);
  return found ? *found : kNone;
}

int Topology::Count(EntityKind kind) const
{
  switch (kind) {
    case EntityKind::Lump:
      return SizeAsIndex(lumps);
    case EntityKind::Face:
      return SizeAsIndex(faces);
    case EntityKind::Loop:
      return SizeAsIndex(loops);
    case EntityKind::Coedge:
      return SizeAsIndex(coedges);
    case EntityKind::Edge:
      return SizeAsIndex(edges);
    case EntityKind::Vertex:
      return SizeAsIndex(vertices);
    case EntityKind::Wire:
      return SizeAsIndex(wires);
    case EntityKind::Body:
      break;
  }
  return 1;
}

int Topology::FaceBeyond(int coedge) const
{
  std::vector<int> const& both = edges[coedges[coedge].edge].coedges;
  return coedges[both[0] == coedge ? both[1] : both[0]].face;
}

bool Topology::HasOnlySolidsWithoutVoids() const
{
  return shape.NbChildren() == std::ssize(lumps) && std::ranges::all_of(lumps, [](Lump const& lump) {
           return lump.IsSolid() && lump.shape.NbChildren() == 1;
         });
}

TopoDS_Shape Topology::ShapeAt(EntityKind kind, int index) const
{
  switch (kind) {
    case EntityKind::Lump:
      return lumps[index].shape;
    case EntityKind::Face:
      return faces[index].shape;
    case EntityKind::Loop:
      return {};
    case EntityKind::Coedge:
      return coedges[index].shape;
    case EntityKind::Edge:
      return edges[index].shape;
    case EntityKind::Vertex:
      return vertices[index].shape;
    case EntityKind::Wire:
      return wires[index].shape;
    case EntityKind::Body:
      break;
  }
  return shape;
}

std::shared_ptr<Topology const> BuildTopology(TopoDS_Shape const& shape, Shapes const& faces,
                                              Shapes const& edges, Shapes const& vertices)
{
  auto topology = std::make_shared<Topology>();
  TopologyBuilder builder(*topology);
  builder.Enter(faces, edges, vertices);
  for (int face = 0; face < SizeAsIndex(faces); ++face)
    builder.AddLoops(face);
  builder.AddLumps(shape);
  builder.AddWires(shape);
  builder.AddLoneVertices();
  topology->shape = builder.Root();
  return topology;
}

std::shared_ptr<Topology const> MoveTopology(Topology const& topology, gp_Trsf const& motion)
{
  // The former root location cancels out of every chain, so chains do not grow with the number of moves.
  TopLoc_Location const& root = topology.shape.Location();
  TopLoc_Location const step = LocationOf(motion * root.Transformation()) * root.Inverted();

  auto moved = std::make_shared<Topology>(topology);
  moved->shape.Move(step);
  moved->indices.Clear(false);
  auto const move = [&](auto& entries) {
    for (auto& entry : entries)
      entry.shape.Move(step);
  };
  auto const moveAndIndex = [&](auto& entries) {
    move(entries);
    for (int index = 0; index < SizeAsIndex(entries); ++index)
      moved->indices.Bind(entries[index].shape, index);
  };
  move(moved->lumps);
  move(moved->wires);
  move(moved->coedges);
  moveAndIndex(moved->faces);
  moveAndIndex(moved->edges);
  moveAndIndex(moved->vertices);
  return moved;
}

}  // namespace tjx::occ
