#include "host/wd/WDxTagMgrUnfolder.h"

#include <set>

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxRecord.h"

namespace {

enum BendLineNumber : std::uint32_t { kCenterline = 1, kExtent = 2, kRollCenterline = 3, kRollExtent = 4 };

std::string PlaceAt(TJxENTITY const& entity)
{
  return WDxPlaceOf(WDxNameUtil::MakeName(entity).Id());
}

// By keys alone, and by the least of them: neither a new opening through the bend nor the order of its strips
// renames its line.
std::string PlaceAt(std::vector<TJxFACE> const& faces)
{
  std::set<std::string> keys;
  for (TJxFACE const& face : faces)
    if (auto const record = WDxRecord::Of(face))
      keys.insert(record->Key());
  return keys.empty() ? "" : WDxPlaceOf(WDxName({WDxName::Face, {*keys.begin()}}).Id());
}

// Not by the edge's whole name, which would cost a pass over the blank for each line.
std::string PlaceBetweenFacesOf(TJxEDGE const& edge)
{
  std::set<std::string> skins;
  for (TJxFACE const& face : tjx::get_all_faces(edge))
    skins.insert(PlaceAt(std::vector{face}));
  std::string place;
  for (std::string const& skin : skins)
    place += skin;
  return place;
}

// A line and its two ends, which are named after the side faces that they lie on.
struct BendLine {
  TJxEDGE edge;
  TJxVERTEX start, end;
  std::vector<TJxFACE> atStart, atEnd;

  void Attach(WDxRecord const& line) const
  {
    line.AttachTo(edge);
    AttachEnd(line, start, atStart);
    AttachEnd(line, end, atEnd);
  }

  // Callers may pass vertices of the blank instead of the line's own; those keep their records.
  void AttachEnd(WDxRecord record, TJxVERTEX const& vertex, std::vector<TJxFACE> const& sides) const
  {
    if (tjx::get_body(vertex) != tjx::get_body(edge))
      return;
    record.tag.SetProfileVertexTag(record.tag.first);
    record.place += PlaceAt(sides);
    record.roles = 0;
    record.AttachTo(vertex);
  }
};

WDxRecord LineRecord(WDxFeatureIdentifier const& feature, BendLineNumber number, std::string place)
{
  WDxRecord record(feature, {});
  record.tag.SetProfileEdgeTag(number);
  record.place = std::move(place);
  if (number == kCenterline || number == kExtent)
    record.roles = number == kCenterline ? WDxRecord::kBendCenterline : WDxRecord::kBendExtent;
  return record;
}

}  // namespace

WDxTagMgrUnfolder::WDxTagMgrUnfolder(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                                     TJxBODY const& folded)
    : WDxTagMgr(scope, feature), m_folded(folded)
{
  m_place = "/flat";  // the flat pattern is a part of its own, whose node ids the folded part has too
}

void WDxTagMgrUnfolder::PreTag()
{
  WDxFeatureId const mark(WDxFeatureId::kFlatPatternCopy);
  for (TJxFACE const& face : tjx::get_all_faces(m_folded))
    WDxRecord::Edit(face, [&](WDxRecord& record) {
      if (!record.maker.empty() && record.maker.front() != mark)
        record.maker.insert(record.maker.begin(), mark);
    });
}

WDxTagMgrUnfoldGeomRepl::WDxTagMgrUnfoldGeomRepl(TJxTaggingScope scope, WDxFeatureIdentifier const& feature)
    : WDxTagMgr(scope, feature)
{
  m_place = "/flat." + std::to_string(scope);
}

void WDxTagMgrUnfoldGeomRepl::TagFaceWithProgenitors(TJxFACE const& face, TJxENTITY const& first,
                                                     TJxENTITY const& second)
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(0, 0);
  WDxRecord record = NewRecord(face, tag);
  record.place += PlaceAt(first) + PlaceAt(second);
  record.AttachTo(face);
}

WDxTagMgrUnfoldBendLine::WDxTagMgrUnfoldBendLine(TJxTaggingScope scope, WDxFeatureIdentifier const& feature)
    : WDxTagMgr(scope, feature)
{
}

void WDxTagMgrUnfoldBendLine::TagBendCenterline(TJxEDGE const& line, std::vector<TJxFACE> const& bend,
                                                TJxVERTEX const& start, TJxVERTEX const& end,
                                                std::vector<TJxFACE> const& atStart,
                                                std::vector<TJxFACE> const& atEnd)
{
  BendLine{line, start, end, atStart, atEnd}.Attach(LineRecord(m_feature, kCenterline, PlaceAt(bend)));
}

void WDxTagMgrUnfoldBendLine::TagBendExtent(TJxEDGE const& source, TJxVERTEX const& start,
                                            TJxVERTEX const& end, TJxFACE const& atStart,
                                            TJxFACE const& atEnd, TJxEDGE const& line)
{
  BendLine{line, start, end, {atStart}, {atEnd}}.Attach(
      LineRecord(m_feature, kExtent, PlaceBetweenFacesOf(source)));
}

void WDxTagMgrUnfoldBendLine::TagRollCenterline(WDxFeatureIdentifier const& roll, TJxVERTEX const& start,
                                                TJxVERTEX const& end, TJxFACE const& atStart,
                                                TJxFACE const& atEnd, TJxEDGE const& line, bool front)
{
  std::string place = front ? "/front" : "/back";
  for (WDxFeatureId const& entry : roll.FeatureTag())
    place += "." + std::to_string(entry.NodeId());
  BendLine{line, start, end, {atStart}, {atEnd}}.Attach(LineRecord(m_feature, kRollCenterline, place));
}

void WDxTagMgrUnfoldBendLine::TagRollExtent(TJxEDGE const& source, TJxVERTEX const& start,
                                            TJxVERTEX const& end, std::vector<TJxFACE> const& atStart,
                                            std::vector<TJxFACE> const& atEnd, TJxEDGE const& line)
{
  BendLine{line, start, end, atStart, atEnd}.Attach(
      LineRecord(m_feature, kRollExtent, PlaceBetweenFacesOf(source)));
}
