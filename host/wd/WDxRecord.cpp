#include "host/wd/WDxRecord.h"

#include "host/oze/OzeFields.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxName.h"

#include <algorithm>
#include <charconv>

namespace {

TJxAttribData::Ptr LoadRecord(OzeStream& stream)
{
  auto record = std::make_shared<WDxRecord>();
  stream.Read(*record);
  return record;
}

// The kind must be known before the first document is loaded.
[[maybe_unused]] TJxAttribType const kRegistered = WDxRecord::Type();

std::string TextOf(WDxFeatureTag const& feature)
{
  std::string text;
  for (WDxFeatureId const& id : feature) {
    if (id.NodeId() == WDxFeatureId::kFlatPatternCopy)
      continue;
    text += (text.empty() ? "" : "/") + std::to_string(id.NodeId());
    if (id.ArrayElemId() != WDxFeatureId::kNoElement)
      text += "[" + std::to_string(id.ArrayElemId()) + "]";
  }
  return text;
}

}  // namespace

WDxRecord::WDxRecord(WDxFeatureIdentifier const& feature, WDxGenTag const& genTag) : tag(genTag)
{
  SetMaker(feature.FeatureTag());
}

TJxAttribType WDxRecord::Type()
{
  static TJxAttribType const type =
      tjx::register_attrib({.name = "Name", .isName = true, .load = LoadRecord});
  return type;
}

std::shared_ptr<WDxRecord const> WDxRecord::Of(TJxENTITY const& entity)
{
  return std::static_pointer_cast<WDxRecord const>(tjx::get_attrib(entity, Type()).Data());
}

std::string WDxRecord::KeyOf(TJxENTITY const& entity)
{
  auto const record = Of(entity);
  return record ? record->Key() : "?";
}

bool WDxRecord::HasRole(TJxENTITY const& entity, Role role)
{
  auto const record = Of(entity);
  return record && (record->roles & role) != 0;
}

void WDxRecord::AppendFacesWithRole(TJxBODY const& body, Role role, std::vector<TJxFACE>& faces)
{
  for (TJxFACE const& face : tjx::get_all_faces(body))
    if (HasRole(face, role))
      faces.push_back(face);
}

void WDxRecord::Edit(TJxENTITY const& entity, std::function<void(WDxRecord&)> const& change)
{
  auto const before = Of(entity);
  if (!before)
    return;
  WDxRecord record = *before;
  change(record);
  record.AttachTo(entity);
}

void WDxRecord::EditAll(TJxBODY const& body, std::function<void(WDxRecord&)> const& change)
{
  for (TJxFACE const& face : tjx::get_all_faces(body))
    Edit(face, change);
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    Edit(edge, change);
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(body))
    Edit(vertex, change);
}

void WDxRecord::AttachTo(TJxENTITY const& entity) const
{
  auto attached = std::make_shared<WDxRecord>(*this);
  attached->m_key = m_makerText + ":" + tag.Text() + place;
  tjx::set_attrib(entity, Type(), std::move(attached));
}

void WDxRecord::SetMaker(WDxFeatureTag const& feature)
{
  maker = feature;
  m_makerText = TextOf(feature);
}

void WDxRecord::PrependMaker(WDxFeatureTag const& patterns)
{
  for (std::string& key : mergedKeys)
    key.insert(0, TextOf(patterns) + "/");
  WDxFeatureTag copied = patterns;
  copied.insert(copied.end(), maker.begin(), maker.end());
  SetMaker(copied);
}

void WDxRecord::AddModifier(WDxFeatureTag const& feature, bool isCorner)
{
  // A flange that lacks a bend or corner child passes an entry with id 0 in its place.
  if (feature.empty() || feature.back().NodeId() == 0 || feature == maker)
    return;
  Modifier const modifier{feature, isCorner};
  if (std::ranges::find(modifiers, modifier) == modifiers.end())
    modifiers.push_back(modifier);
}

std::set<std::string> WDxRecord::AllKeysOf(TJxENTITY const& entity)
{
  std::set<std::string> keys;
  if (auto const record = Of(entity)) {
    keys = {record->mergedKeys.begin(), record->mergedKeys.end()};
    keys.insert(record->m_key);
  }
  return keys;
}

bool WDxRecord::AnswersToAny(TJxENTITY const& entity, std::vector<std::string> const& keys)
{
  auto const record = Of(entity);
  return record && std::ranges::any_of(keys, [&](auto const& key) { return record->AnswersTo(key); });
}

bool WDxRecord::AnswersTo(std::string const& key) const
{
  return key == m_key || std::ranges::find(mergedKeys, key) != mergedKeys.end();
}

TJxAttribData::Ptr WDxRecord::Merged(TJxAttribData const& loser) const
{
  auto const& other = static_cast<WDxRecord const&>(loser);
  if (&other == this)
    return {};

  auto merged = std::make_shared<WDxRecord>(*this);
  merged->roles |= other.roles;
  // What a cut has taken from its punch is the next one's.
  if (punchCentre == 0 && other.punchCentre != 0 && !maker.empty() &&
      maker.back().ArrayElemId() != WDxFeatureId::kNoElement) {
    merged->maker = other.maker;
    merged->punchCentre = other.punchCentre;
  }
  merged->AddModifier(other.maker);
  for (Modifier const& modifier : other.modifiers)
    merged->AddModifier(modifier.feature, modifier.isCorner);

  if (!AnswersTo(other.m_key))
    merged->mergedKeys.push_back(other.m_key);
  for (std::string const& key : other.mergedKeys)
    if (!merged->AnswersTo(key))
      merged->mergedKeys.push_back(key);
  return merged;
}

void WDxRecord::Save(OzeStream& stream) const
{
  stream.Write(*this);
}

void WDxRecord::Fields(OzeFields& f)
{
  f(maker, tag, place, roles, modifiers, mergedKeys, punchCentre, holeCentre, robustId, m_makerText, m_key);
}

void WDxRecord::Modifier::Fields(OzeFields& f)
{
  f(feature, isCorner);
}

std::string WDxPlaceOf(WDxEmbeddedName name)
{
  if (name.cookie == 0)
    return {};
  char digits[8];
  return "@" + std::string(digits, std::to_chars(digits, digits + sizeof digits, name.cookie, 16).ptr);
}

std::string WDxPlaceIn(std::string const& key)
{
  return key.substr(std::min(key.find('@'), key.size()));
}

WDxEmbeddedName WDxNameInPlace(std::string const& place)
{
  WDxEmbeddedName name;
  char const* const end = place.data() + place.size();
  if (!place.starts_with('@') || std::from_chars(place.data() + 1, end, name.cookie, 16).ptr != end)
    return {};
  return name;
}
