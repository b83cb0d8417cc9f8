#include "host/tjx/building/TJxBodies.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <algorithm>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"

namespace tjx {

using namespace occ;

namespace {

TJxBODY CopyOf(Body const& original, TJxPartition* partition)
{
  TJxBODY copy = NewBodyLike(original, partition);
  ByKind<Record*> table;
  for (EntityKind const kind : kPartKinds) {
    table[kind].reserve(original.table[kind].size());
    for (Record const* record : original.table[kind])
      CopyMarks(*record, *table[kind].emplace_back(NewRecord(kind)));
  }
  BodyOf(copy)->Install(original.topology, std::move(table));
  return copy;
}

void Mirror(TJxBODY const& body, gp_Trsf const& mirroring)
{
  BRepBuilderAPI_Transform mirror(ShapeOf(body), mirroring, true);
  Change change{mirror.Shape()};
  change.history.Then(
      [&](TopoDS_Shape const& old, Shapes& successors) { successors.push_back(mirror.ModifiedShape(old)); });
  Settle(body, change);
}

// The library's own test for a location allows less round-off than a chain of matrices gathers.
gp_Trsf WithoutScale(KyGeMatrix3d const& motion)
{
  std::optional<gp_Trsf> rigid = KyGe::ToOccRigid(motion);
  Require(rigid && std::abs(std::abs(rigid->ScaleFactor()) - 1) < get_resnor(), code::kNotRigid);
  gp_XYZ const way = rigid->TranslationPart();
  Require(std::isfinite(way.SquareModulus()), code::kNotRigid);
  rigid->SetScaleFactor(rigid->IsNegative() ? -1 : 1);
  rigid->SetTranslationPart(way);
  return *rigid;
}

}  // namespace

TJxBODY make_body(OzeRef<TJxPartition> const& partition)
{
  return NewBody(partition.Get());
}

BLxResult copy_body(TJxBODY const& body, TJxBODY& copy, OzeRef<TJxPartition> const& partition)
{
  return Produce(copy, [&] {
    RequireAlive(body);
    return CopyOf(*BodyOf(body), partition.Get());
  });
}

TJxBODY copy_body(TJxBODY const& body)
{
  TJxBODY copy;
  (void)copy_body(body, copy);
  return copy;
}

BLxResult copy_body_and_get_entity_mapping(TJxBODY const& body, TJxBODY& copy,
                                           std::map<TJxENTITY, TJxENTITY>& toCopy,
                                           std::map<TJxENTITY, TJxENTITY>& fromCopy)
{
  if (BLxResult copied = copy_body(body, copy); !copied.IsOk())
    return copied;
  auto const pair = [&](auto const& originals, auto const& copies) {
    for (std::size_t i = 0; i < originals.size(); ++i) {
      toCopy[originals[i]] = copies[i];
      fromCopy[copies[i]] = originals[i];
    }
  };
  pair(BodyOf(body)->All<TJxFACE>(), BodyOf(copy)->All<TJxFACE>());
  pair(BodyOf(body)->All<TJxEDGE>(), BodyOf(copy)->All<TJxEDGE>());
  pair(BodyOf(body)->All<TJxVERTEX>(), BodyOf(copy)->All<TJxVERTEX>());
  return {};
}

BLxResult copy_entity(TJxENTITY const& entity, TJxENTITY& copy, OzeRef<TJxPartition> const& partition)
{
  return Produce(copy, [&]() -> TJxENTITY {
    RequireAlive(entity);
    if (entity.Is(EntityKind::Body))
      return CopyOf(*BodyOf(entity), partition.Get());
    Require(entity.Is(EntityKind::Face) || entity.Is(EntityKind::Edge), code::kWrongOperand);
    TJxBODY const carrier = NewBody(partition.Get());
    Settle(carrier, {.shape = ShapeOf(entity), .donors = {BodyOf(entity)->Self()}});
    BodyOf(carrier)->loose = true;
    return BodyOf(carrier)->Find(ShapeOf(entity));
  });
}

BLxResult delete_entity(TJxENTITY const& entity)
{
  if (TJxBODY const carrier = CarrierOf(entity))
    BodyOf(carrier)->Kill();
  return {};
}

BLxResult transform_body(TJxBODY const& handle, KyGeMatrix3d const& motion)
{
  return Operate([&] {
    RequireAlive(handle);
    Body& body = *BodyOf(handle);
    if (gp_Trsf const rigid = WithoutScale(motion); rigid.IsNegative())
      Mirror(handle, rigid);
    else
      body.topology = MoveTopology(*body.topology, rigid);
    body.Touch();

    MoveMarks(handle, motion);
    for (std::vector<Record*> const& records : body.table.lists) {
      for (Record* record : records)
        MoveMarks(TJxENTITY(record), motion);
    }
  });
}

BLxResult translate_body(TJxBODY const& body, KyGeVector3d const& way)
{
  return transform_body(body, KyGeMatrix3d().setToTranslation(way));
}

BLxResult transform_entity(TJxENTITY const& entity, KyGeMatrix3d const& motion)
{
  return Operate([&] {
    RequireAlive(entity);
    TJxBODY const carrier = CarrierOf(entity);
    Require(static_cast<bool>(carrier), code::kWrongOperand);
    Require(transform_body(carrier, motion));
  });
}

BLxResult separate(TJxBODY const& body, std::vector<TJxBODY>& pieces)
{
  return Operate({body}, [&] {
    RequireAlive(body);
    std::ranges::copy(SettlePieces(body, PartsOf(ShapeOf(body))), std::back_inserter(pieces));
  });
}

BLxResult make_bodies_from_lumps(TJxBODY const& body, std::vector<TJxBODY>& pieces)
{
  return separate(body, pieces);
}

BLxResult combine_bodies(TJxBODY const& piece, TJxBODY const& into)
{
  return combine_bodies(std::vector{piece}, into);
}

BLxResult combine_bodies(std::vector<TJxBODY> const& pieces, TJxBODY const& into)
{
  return Operate({into}, [&] {
    RequireAlive(into);
    std::ranges::for_each(pieces, RequireAlive);
    Change change;
    Shapes parts{ShapeOf(into)};
    ShapeMap<bool> present;
    auto const sharesEntities = [&](TopoDS_Shape const& shape) {
      return std::ranges::count_if(SubShapes(shape, TopAbs_VERTEX), [&](TopoDS_Shape const& vertex) {
               return !present.Bind(vertex, true);
             }) > 0;
    };
    sharesEntities(parts.front());

    for (TJxBODY const& piece : pieces) {
      if (piece == into || std::ranges::find(change.tools, piece) != change.tools.end())
        continue;
      if (sharesEntities(ShapeOf(piece)))
        Unshare(piece);
      parts.push_back(ShapeOf(piece));
      change.tools.push_back(piece);
    }
    change.shape = CompoundOf(parts);
    Settle(into, change);
    BodyOf(into)->loose = false;
  });
}

BLxResult heal_make_single_body(std::vector<TJxBODY> const& pieces, TJxBODY const& into)
{
  return combine_bodies(pieces, into);
}

BLxResult remove_lump(TJxBODY const& body, TJxLUMP const& lump)
{
  return Operate([&] {
    Require(body && BodyOf(lump) == BodyOf(body), code::kNothing);
    Settle(body, {CompoundOf(PartsBeside(body, ShapeOf(lump)))});
  });
}

}  // namespace tjx
