#include "host/wd/WDxTagMgrUnfolder.h"

#include <set>

#include "host/tjx/entities/TJxMarks.h"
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
std::shared_ptr<WDxRecord const> LeastRecordOf(std::vector<TJxFACE> const& faces)
{
  std::shared_ptr<WDxRecord const> least;
  for (TJxFACE const& face : faces)
    if (auto const record = WDxRecord::Of(face); record && (!least || record->Key() < least->Key()))
      least = record;
  return least;
}

std::string PlaceAt(std::vector<TJxFACE> const& faces)
{
  auto const least = LeastRecordOf(faces);
  return least ? WDxPlaceOf(WDxName({WDxName::Face, {least->Key()}}).Id()) : "";
}

std::string RobustIdOfLine(WDxFeatureIdentifier const& maker, std::uint32_t number, bool near)
{
  std::uint32_t const node = maker.IsNull() ? 0 : maker.FeatureTag().back().NodeId();
  return std::string(near ? "line,near:" : "line,far:") + std::to_string(node) + "," + std::to_string(number);
}

// A bend that no feature has made is known by its number alone.
std::string RobustIdOfBend(WDxFeatureIdentifier const& unfolder, TJxEDGE const& line,
                           std::vector<TJxFACE> const& bend)
{
  if (auto const least = LeastRecordOf(bend); least && !least->maker.empty())
    return "bend:0,0," + std::to_string(least->maker.back().NodeId()) + "," + PlaceAt(bend);
  tjx::TJxBendLine data;
  tjx::get_bend_centerline_data(line, data);
  return RobustIdOfLine(unfolder, data.number, true);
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
    record.robustId.clear();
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

std::string PlaceOn(WDxGenTag const& sketchedLine, bool near)
{
  return (near ? "/near." : "/far.") + std::to_string(sketchedLine.first);
}

void AttachWithEnds(WDxRecord const& record, WDxTagMgrUnfoldBendLine::SketchedLine const& sketched,
                    TJxEDGE const& line)
{
  record.AttachTo(line);
  for (auto const& [vertex, point] : {std::pair(tjx::get_start_vertex(line), sketched.start),
                                      std::pair(tjx::get_end_vertex(line), sketched.end)}) {
    WDxRecord end = record;
    end.place += "." + std::to_string(point.first);
    BendLine{line}.AttachEnd(end, vertex, {});
  }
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
  WDxRecord record = LineRecord(m_feature, kCenterline, PlaceAt(bend));
  record.robustId = RobustIdOfBend(m_feature, line, bend);
  BendLine{line, start, end, atStart, atEnd}.Attach(record);
}

void WDxTagMgrUnfoldBendLine::TagCosmeticCenterline(SketchedLine const& sketched, TJxEDGE const& line,
                                                    bool near)
{
  WDxRecord record = LineRecord(m_feature, kCenterline, PlaceOn(sketched.curve, near));
  record.robustId = RobustIdOfLine(m_feature, sketched.curve.first, near);
  AttachWithEnds(record, sketched, line);
}

void WDxTagMgrUnfoldBendLine::TagCosmeticExtent(SketchedLine const& sketched, TJxEDGE const& line, bool near,
                                                bool plusSide)
{
  AttachWithEnds(LineRecord(m_feature, kExtent, PlaceOn(sketched.curve, near) + (plusSide ? "+" : "-")),
                 sketched, line);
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
