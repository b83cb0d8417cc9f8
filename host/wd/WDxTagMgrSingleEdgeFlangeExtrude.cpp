#include "host/wd/WDxTagMgrSingleEdgeFlangeExtrude.h"

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxRecord.h"

WDxTagMgrSingleEdgeFlangeExtrude::WDxTagMgrSingleEdgeFlangeExtrude(
    TJxTaggingScope scope, WDxFeatureIdentifier const& feature, WDxBendConnectionStateData const& connection,
    WDxFeatureIdentifier const& bend)
    : WDxTagMgr(scope, feature), m_bend(bend)
{
  StandOn(connection.GetEmbeddedName());
}

WDxRecord WDxTagMgrSingleEdgeFlangeExtrude::NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const
{
  WDxRecord record = WDxTagMgr::NewRecord(made, tag);
  if (!made.Is(tjx::EntityKind::Face))
    return record;

  record.roles |= WDxRecord::kFlange;
  if (tag.Has(WDxGenTag::kLateral | WDxGenTag::kFront))
    record.roles |= WDxRecord::kFlangeFront;
  if (tag.Has(WDxGenTag::kLateral | WDxGenTag::kBack))
    record.roles |= WDxRecord::kFlangeBack;
  if (tag.Has(WDxGenTag::kNear))
    record.roles |= WDxRecord::kFlangeNear;
  if (tag.IsSMFBend()) {
    record.roles |= WDxRecord::kFlangeBend;
    record.AddModifier(m_bend.FeatureTag());
  }
  return record;
}

void WDxTagMgrSingleEdgeFlangeExtrude::GetNearFaces(TJxBODY const& body, std::vector<TJxFACE>& faces)
{
  WDxRecord::AppendFacesWithRole(body, WDxRecord::kFlangeNear, faces);
}

void WDxTagMgrSingleEdgeFlangeExtrude::GetFrontFaces(TJxBODY const& body, std::vector<TJxFACE>& faces)
{
  WDxRecord::AppendFacesWithRole(body, WDxRecord::kFlangeFront, faces);
}

std::uint32_t WDxTagMgrSingleEdgeFlangeExtrude::GetNearEdgeProfileNumber(TJxBODY const& wire)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(wire)) {
    auto const record = WDxRecord::Of(edge);
    if (record && record->tag.Has(WDxGenTag::kAcrossSheet | WDxGenTag::kNear))
      return record->tag.first;
  }
  return 0;
}

int WDxTagMgrSingleEdgeFlangeExtrude::GetFlangePlateFaceSideType(TJxFACE const& face)
{
  if (WDxRecord::HasRole(face, WDxRecord::kFlangeFront))
    return 1;
  return WDxRecord::HasRole(face, WDxRecord::kFlangeBack) ? 2 : 0;
}

bool WDxTagMgrSingleEdgeFlangeExtrude::MakeFlangeTagAttribOnSideFace(TJxFACE const& face, bool front,
                                                                     TJxFACE const& neighbour,
                                                                     WDxFeatureIdentifier const& feature)
{
  auto const beside = WDxRecord::Of(neighbour);
  if (!beside)
    return false;
  WDxGenTag tag;
  tag.SetLateralFaceTag(beside->tag.first, beside->tag.second);
  tag.flags |= WDxGenTag::kBendEnd | (front ? WDxGenTag::kFront : WDxGenTag::kBack);
  WDxRecord record(feature, tag);
  record.place = beside->place;
  record.AttachTo(face);
  return true;
}
