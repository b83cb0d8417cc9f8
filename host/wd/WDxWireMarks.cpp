// What wires carry beside their names: where they came from.

#include "host/oze/OzeFields.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/wd/WDxNameUtil.h"

namespace {

template <class Value>
struct Mark : TJxAttribData {
  void Save(OzeStream& stream) const override { stream.Write(value); }

  static Ptr Load(OzeStream& stream)
  {
    auto mark = std::make_shared<Mark>();
    stream.Read(mark->value);
    return mark;
  }
  static void Set(TJxENTITY const& entity, TJxAttribType type, Value const& given)
  {
    auto mark = std::make_shared<Mark>();
    mark->value = given;
    tjx::set_attrib(entity, type, std::move(mark));
  }
  static Value Get(TJxENTITY const& entity, TJxAttribType type)
  {
    auto const mark = std::static_pointer_cast<Mark const>(tjx::get_attrib(entity, type).Data());
    return mark ? mark->value : Value();
  }

  Value value{};
};

using NamePair = std::pair<WDxName, WDxName>;

TJxAttribType const kWireTag = tjx::register_attrib({.name = "WireTag", .load = Mark<std::uint32_t>::Load});
TJxAttribType const kProgenitor =
    tjx::register_attrib({.name = "WireProgenitor", .load = Mark<WDxName>::Load});
TJxAttribType const kEdgeCurve = tjx::register_attrib({.name = "EdgeCurve", .load = Mark<NamePair>::Load});

}  // namespace

void WDxNameUtil::SetWireTag(TJxEDGE const& edge, std::uint32_t tag)
{
  Mark<std::uint32_t>::Set(edge, kWireTag, tag);
}

std::uint32_t WDxNameUtil::GetWireTag(TJxEDGE const& edge)
{
  return Mark<std::uint32_t>::Get(edge, kWireTag);
}

void WDxNameUtil::MakeWireProgenitorEntityAttribute(TJxBODY const& wire, TJxENTITY const& progenitor)
{
  Mark<WDxName>::Set(wire, kProgenitor, MakeName(progenitor));
}

WDxName WDxNameUtil::GetWireProgenitor(TJxBODY const& wire)
{
  return Mark<WDxName>::Get(wire, kProgenitor);
}

void WDxNameUtil::MakeEdgeCurveAttrib(TJxEDGE const& edge, WDxName const& first, WDxName const& second)
{
  Mark<NamePair>::Set(edge, kEdgeCurve, {first, second});
}
