#include "host/tjx/occ/entities/Record.h"

#include <TopoDS.hxx>
#include <algorithm>
#include <utility>

namespace tjx {
namespace {

// Plain values, so that handles in static objects may outlive everything else.
constinit std::uint64_t lastNumber = 0;
constinit std::uint64_t lastStamp = 0;
constinit std::size_t recordCount = 0;
constinit occ::Body* newestBody = nullptr;

}  // namespace

std::size_t count_records()
{
  return recordCount;
}

}  // namespace tjx

namespace tjx::occ {
namespace {

void MoveToBody(Record& record, Body* body)
{
  if (record.handles > 0 && record.body)
    --record.body->held;
  if (record.handles > 0 && body)
    ++body->held;
  record.body = body;
}

void KillEntity(Record* record)
{
  MoveToBody(*record, nullptr);
  record->index = kNone;
  if (record->handles == 0)
    delete record;
  else
    record->marks.clear();
}

std::shared_ptr<Topology const> const& EmptyTopology()
{
  static auto const* const empty = new std::shared_ptr(BuildTopology({}, {}, {}, {}));
  return *empty;
}

}  // namespace

Record::Record(EntityKind entityKind) : kind(entityKind), number(++lastNumber), lineage(number)
{
  ++recordCount;
}

Record::~Record()
{
  --recordCount;
}

Mark const* Record::FindMark(TJxAttribType type) const
{
  for (Mark const& mark : marks) {
    if (mark.type == type)
      return &mark;
  }
  return nullptr;
}

Body::Body() : Record(EntityKind::Body), topology(EmptyTopology()), older(std::exchange(newestBody, this))
{
  body = this;
  if (older)
    older->newer = this;
  Touch();
}

Body::~Body()
{
  if (older)
    older->newer = newer;
  (newer ? newer->older : newestBody) = older;
  Kill();
}

TJxENTITY Body::Find(TopoDS_Shape const& shape) const
{
  int const at = topology->IndexOf(shape);
  if (at == kNone)
    return {};
  if (shape.ShapeType() == TopAbs_FACE)
    return At<TJxFACE>(at);
  if (shape.ShapeType() == TopAbs_EDGE)
    return At<TJxEDGE>(at);
  return At<TJxVERTEX>(at);
}

void Body::Touch()
{
  stamp = ++lastStamp;
  lastKept.reset();
}

void Body::Install(std::shared_ptr<Topology const> newTopology, ByKind<Record*> newTable)
{
  ByKind<Record*> const former = std::exchange(table, std::move(newTable));
  topology = std::move(newTopology);
  for (EntityKind const part : kPartKinds) {
    std::vector<Record*> const& records = table[part];
    int at = 0;
    for (Record* record : records) {
      MoveToBody(*record, this);
      record->index = at++;
    }
    for (Record* record : former[part]) {
      auto const place = static_cast<std::size_t>(record->index);
      if (record->body == this && (place >= records.size() || records[place] != record))
        KillEntity(record);
    }
  }
  Touch();
}

void Body::Kill()
{
  Install(EmptyTopology(), {});
  body = nullptr;
  marks.clear();
}

void LastHandleGone(Record* record)
{
  Body* const body = record->body;
  if (!body) {
    delete record;
    return;
  }
  if (record != body)
    --body->held;
  if (body->held == 0 && body->handles == 0)
    delete body;
}

Place PlaceOf(TJxENTITY const& entity)
{
  Record const* const record = RecordOf(entity);
  return record ? Place{record->body, record->body->topology.get(), record->kind, record->index} : Place{};
}

Record* RecordOf(TJxENTITY const& entity)
{
  return entity ? entity.GetRecord() : nullptr;
}

Body* BodyOf(TJxENTITY const& entity)
{
  return entity ? entity.GetRecord()->body : nullptr;
}

TJxBODY CarrierOf(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  if (!at)
    return {};
  bool const isEdge = at.kind == EntityKind::Edge || at.kind == EntityKind::Coedge;
  bool const isFreeEdge = isEdge && at.topology->faces.empty() && at.topology->edges.size() == 1;
  bool const isFreeFace = at.kind == EntityKind::Face && at.body->loose;
  return at.kind == EntityKind::Body || isFreeEdge || isFreeFace ? at.body->Self() : TJxBODY();
}

TopoDS_Shape ShapeOf(TJxENTITY const& entity)
{
  Place const at = PlaceOf(entity);
  return at ? at.topology->ShapeAt(at.kind, at.index) : TopoDS_Shape();
}

TopoDS_Face ShapeOf(TJxFACE const& face)
{
  return TopoDS::Face(ShapeOf(static_cast<TJxENTITY const&>(face)));
}

TopoDS_Edge ShapeOf(TJxEDGE const& edge)
{
  return TopoDS::Edge(ShapeOf(static_cast<TJxENTITY const&>(edge)));
}

TopoDS_Edge ShapeOf(TJxCOEDGE const& coedge)
{
  return TopoDS::Edge(ShapeOf(static_cast<TJxENTITY const&>(coedge)));
}

TopoDS_Vertex ShapeOf(TJxVERTEX const& vertex)
{
  return TopoDS::Vertex(ShapeOf(static_cast<TJxENTITY const&>(vertex)));
}

Record* NewRecord(EntityKind kind)
{
  return new Record(kind);
}

TJxBODY NewBody(TJxPartition* partition)
{
  auto* const body = new Body;
  body->partition = partition ? partition : ActivePartition();
  return body->Self();
}

TJxBODY NewBodyLike(Body const& model, TJxPartition* partition)
{
  TJxBODY made = NewBody(partition);
  BodyOf(made)->twoSided = model.twoSided;
  CopyMarks(model, *BodyOf(made));
  return made;
}

std::vector<Body*> AllBodies()
{
  std::vector<Body*> bodies;
  for (Body* body = newestBody; body; body = body->older) {
    if (body->body)
      bodies.push_back(body);
  }
  std::ranges::reverse(bodies);
  return bodies;
}

TJxPartition*& ActivePartition()
{
  static constinit TJxPartition* active = nullptr;
  return active;
}

void ForgetPartition(TJxPartition const* partition)
{
  for (Body* body = newestBody; body; body = body->older) {
    if (body->partition == partition)
      body->partition = nullptr;
  }
  if (ActivePartition() == partition)
    ActivePartition() = nullptr;
}

}  // namespace tjx::occ
