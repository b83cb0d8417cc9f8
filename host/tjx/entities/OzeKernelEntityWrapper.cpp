// A body in a stream: its sides; one block with the shape and the order of its faces, edges and vertices; its
// marks.
#include "host/tjx/entities/OzeKernelEntityWrapper.h"

#include <BinTools.hxx>
#include <algorithm>
#include <sstream>

#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/SavedBlock.h"
#include "host/tjx/occ/entities/Settle.h"

using tjx::EntityKind;
using namespace tjx::occ;

namespace {

constexpr std::array kStoredTypes{TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX};

// The shape; then for each of its faces, edges and vertices, in the explorer's order, its index.
std::string BlockOf(Topology const& topology)
{
  std::ostringstream block;
  BinTools::Write(topology.shape, block, false, false, BinTools_FormatVersion_CURRENT);
  for (TopAbs_ShapeEnum const type : kStoredTypes) {
    for (TopoDS_Shape const& part : SubShapes(topology.shape, type))
      BinTools::PutInteger(block, topology.IndexOf(part));
  }
  return block.str();
}

Shapes ReadOrder(std::istream& block, Shapes const& parts)
{
  Shapes ordered(parts.size());
  std::size_t shown = 0;
  for (TopoDS_Shape const& part : parts) {
    int index = kNone;
    BinTools::GetInteger(block, index);
    if (index == kNone)
      continue;
    Require(ordered.at(index).IsNull());
    ordered[index] = part;
    ++shown;
  }
  ordered.resize(shown);
  Require(std::ranges::none_of(ordered, &TopoDS_Shape::IsNull));
  return ordered;
}

std::shared_ptr<Topology const> TopologyFrom(std::string const& bytes)
{
  std::istringstream block(bytes);
  TopoDS_Shape shape;
  BinTools::Read(shape, block);
  Require(!shape.IsNull());
  std::array<Shapes, kStoredTypes.size()> parts;
  for (std::size_t i = 0; i < parts.size(); ++i)
    parts[i] = ReadOrder(block, SubShapes(shape, kStoredTypes[i]));
  return BuildTopology(shape, parts[0], parts[1], parts[2]);
}

std::vector<Record*> RecordsOf(Body& body)
{
  std::vector<Record*> records{&body};
  for (std::vector<Record*> const& list : body.table.lists)
    records.insert(records.end(), list.begin(), list.end());
  return records;
}

void SaveMarks(Marks marks, OzeStream& stream)
{
  std::erase_if(marks, [](Mark const& mark) { return !KindOf(mark.type).saved; });
  stream.WriteCount(marks.size());
  for (Mark const& mark : marks) {
    bool const hasValue = mark.data && KindOf(mark.type).load;
    stream.Write(std::string(KindOf(mark.type).name));
    stream.Write(hasValue);
    if (hasValue)
      mark.data->Save(stream);
  }
}

void LoadMarks(TJxENTITY const& entity, OzeStream& stream)
{
  for (std::uint32_t left = stream.ReadCount(); left > 0; --left) {
    std::string name;
    bool hasValue = false;
    stream.Read(name);
    stream.Read(hasValue);
    TJxAttribType const type = FindKind(name);
    if (type == 0 || (hasValue && !KindOf(type).load))
      throw OzeStreamError("a body carries a mark of an unknown kind");
    tjx::set_attrib(entity, type, hasValue ? KindOf(type).load(stream) : nullptr);
  }
}

}  // namespace

void OzeSaveData(TJxBODY const& handle, OzeStream& stream)
{
  stream.Write(static_cast<bool>(handle));
  if (!handle)
    return;
  Body& body = *BodyOf(handle);
  std::string block;
  if (!Attempt([&] { block = BlockOf(*body.topology); }).IsOk())
    throw OzeStreamError("the shape of a body cannot be written");
  stream.Write(body.twoSided);
  SaveBlock(block, stream);
  for (Record const* record : RecordsOf(body))
    SaveMarks(record->marks, stream);
}

void OzeLoadData(TJxBODY& handle, OzeStream& stream)
{
  handle = {};
  bool present = false;
  stream.Read(present);
  if (!present)
    return;

  TJxBODY const loaded = NewBody();
  Body& body = *BodyOf(loaded);
  std::string block;
  stream.Read(body.twoSided);
  std::shared_ptr<Topology const> topology;
  if (!LoadBlock(stream, block) || !Attempt([&] { topology = TopologyFrom(block); }).IsOk())
    throw OzeStreamError("the shape of a body is damaged");

  ByKind<Record*> table;
  for (EntityKind const kind : kPartKinds)
    std::generate_n(std::back_inserter(table[kind]), topology->Count(kind), [&] { return NewRecord(kind); });
  body.Install(topology, std::move(table));
  for (Record* record : RecordsOf(body))
    LoadMarks(TJxENTITY(record), stream);
  handle = loaded;
}

void OzeCloneData(TJxBODY const& from, TJxBODY& to, OzeCloneCommander&)
{
  to = {};
  if (from)
    (void)tjx::copy_body(from, to, tjx::PartitionOf(from));
}

OZE_CLASS(OzeKernelEntityWrapper, OzeIDed, 0, 0, "{6B0E52A4-31C7-4D89-9F52-7A1C0D3E8B01}")

OzeKernelEntityWrapper::OzeKernelEntityWrapper(TJxENTITY const& body, std::uint32_t number,
                                               std::uint32_t bodyType, std::uint32_t bodyUse)
    : m_body(body), m_number(number), m_bodyType(bodyType), m_bodyUse(bodyUse)
{
}

void OzeKernelEntityWrapper::Fields(OzeFields& fields)
{
  TJxSetActivePartition const own(tjx::PartitionOfOzeSegmented(this));
  fields(m_body, m_number, m_bodyType, m_bodyUse);
}

OZE_CLASS(OzeKernelEntityContainer, OzeIDed, 0, 0, "{6B0E52A4-31C7-4D89-9F52-7A1C0D3E8B02}")

void OzeKernelEntityContainer::AddWrapper(OzeRef<OzeKernelEntityWrapper> const& wrapper)
{
  if (wrapper)
    m_wrappers.push_back(wrapper);
}

void OzeKernelEntityContainer::Fields(OzeFields& fields)
{
  fields(m_wrappers);
}
