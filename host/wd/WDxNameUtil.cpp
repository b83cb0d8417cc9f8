#include "host/wd/WDxNameUtil.h"

#include "host/tjx/entities/TJxTagManager.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxFaceMergeRegister.h"
#include "host/wd/WDxFaceOrderOperator.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxRecord.h"

#include <algorithm>
#include <charconv>
#include <ranges>
#include <utility>

namespace {

// Puts the kernel's questions about merges to the operator in force.
class MergeReferee : public TJxMergeListener {
public:
  MergeReferee() : m_former(tjx::set_merge_listener(this)) {}
  ~MergeReferee() override { tjx::set_merge_listener(m_former); }

  bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const override
  {
    return order && order->ComputesPriorTo(a, b);
  }

  void OnMerged(TJxFACE const& stays, TJxFACE const& goes) override
  {
    if (order)
      order->MergeAuxiliaryAttributes(stays, goes);
    auto const survivor = WDxRecord::Of(stays);
    auto const loser = WDxRecord::Of(goes);
    if (merges && survivor && loser)
      merges->merged.emplace_back(survivor->Key(), loser->Key());
  }

  WDxFaceOrderOperator* order = nullptr;
  WDxFaceMergeRegister* merges = nullptr;

private:
  TJxMergeListener* m_former;
};

MergeReferee g_referee;

std::shared_ptr<WDxRecord const> RecordOf(WDxTagAttribCurrency const& attribute)
{
  return WDxRecord::Of(attribute.Owner());
}

void AppendNodeIds(WDxFeatureTag const& feature, std::vector<std::uint32_t>& ids)
{
  for (WDxFeatureId const& id : feature)
    if (id.NodeId() != WDxFeatureId::kFlatPatternCopy && std::ranges::find(ids, id.NodeId()) == ids.end())
      ids.push_back(id.NodeId());
}

void AppendDependencies(TJxENTITY const& carrier, std::vector<std::uint32_t>& makers,
                        std::vector<std::uint32_t>& modifiers)
{
  auto const record = WDxRecord::Of(carrier);
  if (!record)
    return;
  AppendNodeIds(record->maker, makers);
  for (WDxRecord::Modifier const& modifier : record->modifiers)
    AppendNodeIds(modifier.feature, modifiers);
}

bool IsNamed(TJxENTITY const& entity)
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(entity);
  if (faces.empty())
    return WDxRecord::Of(entity) != nullptr;
  return std::ranges::all_of(faces, [](TJxFACE const& face) { return WDxRecord::Of(face) != nullptr; });
}

}  // namespace

void WDxNameUtil::MakeGenTagAttrib(TJxENTITY const& entity, WDxFeatureIdentifier const& maker,
                                   WDxGenTag const& tag)
{
  WDxRecord(maker, tag).AttachTo(entity);
}

WDxNameTagAttribCurrency WDxNameUtil::FindNameTagAttrib(TJxENTITY const& entity)
{
  return tjx::get_attrib(entity, WDxRecord::Type());
}

WDxNameTagAttribCurrency WDxNameUtil::FindLeafGenTagAttrib(TJxENTITY const& entity)
{
  return FindNameTagAttrib(entity);
}

WDxNameTagAttribCurrency WDxNameUtil::FindLeafSweepGenTagAttrib(TJxENTITY const& entity)
{
  return FindNameTagAttrib(entity);
}

WDxGenTag WDxNameUtil::GetGenTag(WDxTagAttribCurrency const& attribute)
{
  auto const record = RecordOf(attribute);
  return record ? record->tag : WDxGenTag();
}

void WDxNameUtil::SetGenTag(WDxTagAttribCurrency const& attribute, WDxGenTag const& tag)
{
  WDxRecord::Edit(attribute.Owner(), [&](WDxRecord& record) { record.tag = tag; });
}

WDxFeatureTag WDxNameUtil::GetOwnerFeature(TJxFACE const& face)
{
  return GetFeatureTag(FindTagAttrib(face));
}

std::vector<WDxFeatureTag> WDxNameUtil::GetLocalModifierFeatures(TJxFACE const& face)
{
  std::vector<WDxFeatureTag> features;
  if (auto const record = WDxRecord::Of(face))
    for (WDxRecord::Modifier const& modifier : record->modifiers)
      features.push_back(modifier.feature);
  return features;
}

WDxTagAttribCurrency WDxNameUtil::FindTagAttrib(TJxENTITY const& entity)
{
  return FindNameTagAttrib(entity);
}

WDxTagAttribCurrency WDxNameUtil::FindNextTagAttrib(WDxTagAttribCurrency const& attribute)
{
  auto const record = RecordOf(attribute);
  if (!record || attribute.Place() >= record->modifiers.size())
    return {};
  return {attribute, attribute.Place() + 1};
}

WDxFeatureTag WDxNameUtil::GetFeatureTag(WDxTagAttribCurrency const& attribute)
{
  auto const record = RecordOf(attribute);
  if (!record || attribute.Place() > record->modifiers.size())
    return {};
  return attribute.Place() == 0 ? record->maker : record->modifiers[attribute.Place() - 1].feature;
}

int WDxNameUtil::HasLocalCornerModifier(WDxTagAttribCurrency const& attribute)
{
  auto const record = RecordOf(attribute);
  return record ? int(std::ranges::count(record->modifiers, true, &WDxRecord::Modifier::isCorner)) : 0;
}

void WDxNameUtil::GetFaceFeatureDependencies(TJxFACE const& face, std::vector<std::uint32_t>& makers,
                                             std::vector<std::uint32_t>& modifiers)
{
  AppendDependencies(face, makers, modifiers);
}

// A key begins with its maker: "12[3]/17:face,…" was made by feature 17 and repeated by pattern 12.
std::set<std::uint32_t> WDxNameUtil::GetMakers(WDxName const& name)
{
  std::set<std::uint32_t> makers;
  for (std::vector<std::string> const& keys : {name.GetContent().keys, name.GetContent().neighbours})
    for (std::string const& key : keys)
      for (auto const part : std::views::split(std::string_view(key).substr(0, key.find(':')), '/')) {
        std::uint32_t id = 0;
        std::from_chars(part.data(), part.data() + part.size(), id);
        makers.insert(id);
      }
  return makers;
}

void WDxNameUtil::ReplaceFeatureTag(TJxBODY const& body, WDxFeatureTag const& maker)
{
  WDxRecord::EditAll(body, [&](WDxRecord& record) {
    record.SetMaker(maker);
    record.mergedKeys.clear();
  });
}

void WDxNameUtil::PrependFeatureTag(TJxBODY const& body, WDxFeatureTag const& patterns)
{
  WDxRecord::EditAll(body, [&](WDxRecord& record) { record.PrependMaker(patterns); });
}

void WDxNameUtil::ChangeStartOfFeatureTag(TJxBODY const& body, WDxFeatureTag const& oldStart,
                                          WDxFeatureTag const& newStart)
{
  WDxRecord::EditAll(body, [&](WDxRecord& record) {
    auto const [unmatched, rest] = std::ranges::mismatch(oldStart, record.maker);
    if (unmatched == oldStart.end())
      record.maker.insert(record.maker.erase(record.maker.begin(), rest), newStart.begin(), newStart.end());
  });
}

void WDxNameUtil::KeepMakersInNames(TJxBODY const& body)
{
  WDxRecord::EditAll(body, [](WDxRecord& record) {
    for (WDxFeatureId const& id : record.maker)
      record.place += "/of" + std::to_string(id.NodeId());
  });
}

void WDxNameUtil::TagFoldedLump(TJxBODY const& piece, WDxFeatureIdentifier const& fold)
{
  for (TJxFACE const& face : tjx::get_all_faces(piece))
    WDxRecord::Edit(face, [&](WDxRecord& record) { record.AddModifier(fold.FeatureTag()); });
}

void WDxNameUtil::CopyNameTagAttribute(TJxENTITY const& from, TJxENTITY const& to)
{
  if (auto const record = WDxRecord::Of(from))
    tjx::set_attrib(to, WDxRecord::Type(), record);
}

void WDxNameUtil::StripAttribs(TJxBODY const& body)
{
  tjx::strip_attribs(body, WDxRecord::Type());
}

void WDxNameUtil::StripFeatureTagAttrib(TJxBODY const& body)
{
  WDxRecord::EditAll(body, [](WDxRecord& record) {
    record.maker.clear();
    record.modifiers.clear();
  });
}

TJxFACE WDxNameUtil::GetFrontFace(TJxBODY const& body)
{
  std::vector<TJxFACE> faces;
  GetFrontFace(body, faces);
  return faces.empty() ? TJxFACE() : faces.front();
}

void WDxNameUtil::GetFrontFace(TJxBODY const& body, std::vector<TJxFACE>& faces)
{
  WDxRecord::AppendFacesWithRole(body, WDxRecord::kFrontCap, faces);
}

void WDxNameUtil::GetBackFace(TJxBODY const& body, std::vector<TJxFACE>& faces)
{
  WDxRecord::AppendFacesWithRole(body, WDxRecord::kBackCap, faces);
}

bool WDxNameUtil::IsNamable(TJxEDGE const& edge)
{
  return IsNamed(edge);
}

bool WDxNameUtil::IsBendCenterlineEdge(TJxEDGE const& edge)
{
  return WDxRecord::HasRole(edge, WDxRecord::kBendCenterline);
}

bool WDxNameUtil::GetBendEdgeRobustId(TJxEDGE const& edge, std::string& id)
{
  auto const record = WDxRecord::Of(edge);
  if (!record || record->robustId.empty())
    return false;
  id = record->robustId;
  return true;
}

bool WDxNameUtil::IsBendExtentEdge(TJxEDGE const& edge)
{
  return WDxRecord::HasRole(edge, WDxRecord::kBendExtent);
}

WDxFaceOrderOperator* WDxNameUtil::GetFaceMergeFaceOrderOperator()
{
  return g_referee.order;
}

void WDxNameUtil::SetFaceMergeFaceOrderOperator(WDxFaceOrderOperator* order)
{
  g_referee.order = order;
}

void WDxNameUtil::SetFaceMergeRegister(WDxFaceMergeRegister* merges)
{
  g_referee.merges = merges;
}

WDxName WDxNameUtil::MakeName(TJxENTITY const& faceEdgeOrVertex)
{
  return WDxNameIndex(tjx::get_body(faceEdgeOrVertex)).NameOf(faceEdgeOrVertex);
}

WDxName WDxNameUtil::MakeNameOfPick(TJxENTITY const& faceEdgeOrVertex)
{
  return WDxNameIndex(tjx::get_body(faceEdgeOrVertex)).NameOfPick(faceEdgeOrVertex);
}

WDxName WDxNameUtil::RenewNameOfPick(TJxEDGE const& edge, WDxName const& older)
{
  WDxName::Content name = MakeNameOfPick(edge).GetContent();
  if (!name.piece)
    return older;
  std::optional<WDxName::Piece> const& piece = older.GetContent().piece;
  name.piece->firstKeys = piece ? piece->firstKeys : older.GetContent().keys;
  std::vector<std::vector<std::string>> const keysAlong = std::exchange(name.mergedKeys, {});
  for (std::string const& key : name.piece->firstKeys)
    for (std::vector<std::string> const& keys : keysAlong)
      if (std::ranges::count(keys, key) > 0)
        name.mergedKeys.push_back(keys);
  return name.mergedKeys.size() == keysAlong.size() ? WDxName(std::move(name)) : older;
}

WDxName WDxNameUtil::MakeFaceName(TJxFACE const& face)
{
  return MakeName(face);
}

std::vector<WDxName> WDxNameUtil::GetAllEntityNames(TJxENTITY const& entity)
{
  if (!IsNamed(entity))
    return {};
  std::vector<WDxName> names = {MakeName(entity)};
  if (names.front().Kind() == WDxName::Face)
    for (std::string const& key : WDxRecord::Of(entity)->mergedKeys)
      names.emplace_back(WDxName::Content{WDxName::Face, {key}});
  return names;
}
