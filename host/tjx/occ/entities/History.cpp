// Histories, and the small things that every operation does with shapes.
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepGProp.hxx>
#include <BRep_Builder.hxx>
#include <GProp_GProps.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Integrals.h"

namespace tjx::occ {

void History::Then(Step step)
{
  m_steps.push_back(std::move(step));
}

void History::Then(Handle(BRepTools_History) const& history)
{
  if (history.IsNull())
    return;
  Then([history](TopoDS_Shape const& old, Shapes& successors) {
    TopTools_ListOfShape const& modified = history->Modified(old);
    successors.insert(successors.end(), modified.begin(), modified.end());
  });
}

void History::Then(ShapeMap<TopoDS_Shape> oneToOne)
{
  auto const map = std::make_shared<ShapeMap<TopoDS_Shape>>();
  map->Exchange(oneToOne);
  Then([map](TopoDS_Shape const& old, Shapes& successors) {
    if (TopoDS_Shape const* const successor = map->Seek(old))
      successors.push_back(*successor);
  });
}

void History::Then(History const& later)
{
  m_steps.insert(m_steps.end(), later.m_steps.begin(), later.m_steps.end());
}

Shapes History::Images(TopoDS_Shape const& old) const
{
  Shapes images = Successors(old);
  if (images.empty())
    images.push_back(old);
  return images;
}

Shapes History::Successors(TopoDS_Shape const& old) const
{
  Shapes images;
  for (Step const& step : m_steps) {
    if (images.empty()) {
      step(old, images);
      continue;
    }
    Shapes next;
    for (TopoDS_Shape const& image : images) {
      std::size_t const before = next.size();
      step(image, next);
      if (next.size() == before)
        next.push_back(image);
    }
    images = std::move(next);
  }
  return images;
}

namespace {

void Copy(Change& change, bool geometryToo)
{
  BRepBuilderAPI_Copy copy(change.shape, geometryToo);
  ShapeMap<TopoDS_Shape> copies;
  for (TopAbs_ShapeEnum const type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX}) {
    for (TopoDS_Shape const& part : SubShapes(change.shape, type))
      copies.Bind(part, copy.ModifiedShape(part));
  }
  change.shape = copy.Shape();
  change.history.Then(std::move(copies));
}

}  // namespace

void Unshare(Change& change)
{
  Copy(change, false);
}

void Unshare(TJxBODY const& body)
{
  Change change{ShapeOf(body)};
  Unshare(change);
  Settle(body, change);
}

void UnshareGeometry(TJxBODY const& body)
{
  Change change{ShapeOf(body)};
  Copy(change, true);
  Settle(body, change);
}

TopoDS_Shape WritableCopyOf(TopoDS_Shape const& edge)
{
  TopoDS_Shape const forward = edge.Oriented(TopAbs_FORWARD);
  TopoDS_Shape copy = forward.EmptyCopied();
  for (TopoDS_Iterator vertex(forward); vertex.More(); vertex.Next())
    BRep_Builder().Add(copy, vertex.Value());
  copy.Closed(edge.Closed());
  return copy.Oriented(edge.Orientation());
}

TopoDS_Shape CompoundOf(Shapes const& parts)
{
  BRep_Builder const builder;
  TopoDS_Compound compound;
  builder.MakeCompound(compound);
  for (TopoDS_Shape const& part : parts)
    builder.Add(compound, part);
  return compound;
}

Shapes PartsOf(TopoDS_Shape const& shape)
{
  if (shape.IsNull())
    return {};
  if (shape.ShapeType() != TopAbs_COMPOUND)
    return {shape};
  Shapes parts;
  for (TopoDS_Iterator child(shape); child.More(); child.Next()) {
    Shapes const below = PartsOf(child.Value());
    parts.insert(parts.end(), below.begin(), below.end());
  }
  return parts;
}

Shapes SubShapes(TopoDS_Shape const& shape, TopAbs_ShapeEnum type)
{
  TopTools_IndexedMapOfShape found;
  if (!shape.IsNull())
    TopExp::MapShapes(shape, type, found);
  return {found.cbegin(), found.cend()};
}

double SizeOf(TopoDS_Shape const& shape)
{
  constexpr double kToCompare = 1e-8;  // seconds less for a drill's wall that has been laid flat
  double size = 0;
  for (TopoDS_Shape const& part : PartsOf(shape)) {
    if (part.ShapeType() <= TopAbs_SOLID) {
      size += VolumeOf(part);
    } else if (part.ShapeType() <= TopAbs_FACE) {
      for (TopExp_Explorer face(part, TopAbs_FACE); face.More(); face.Next())
        size += AreaOf(TopoDS::Face(face.Current()), kToCompare);
    } else {
      GProp_GProps properties;
      BRepGProp::LinearProperties(part, properties);
      size += properties.Mass();
    }
  }
  return size;
}

}  // namespace tjx::occ
