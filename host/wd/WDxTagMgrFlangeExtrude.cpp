/*
 * Extends the base manager's records by what the tags of a flange say: NewRecord turns tag flags
 * into roles and modifiers, and the static queries read the roles back. It runs for the entities
 * that the inherited OnMade names afresh, while the constructor and SetEmbeddedName lengthen the
 * place beforehand.
 */
#include "host/wd/WDxTagMgrFlangeExtrude.h"

#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxRecord.h"

WDxTagMgrFlangeExtrude::WDxTagMgrFlangeExtrude(TJxTaggingScope scope, WDxFeatureIdentifier const& flange,
                                               WDxFeatureIdentifier const& corner,
                                               WDxFeatureIdentifier const& bend,
                                               WDxBendConnectionStateData const& connection)
    : WDxTagMgr(scope, flange), m_corner(corner), m_bend(bend)
{
  StandOn(connection.GetEmbeddedName());
}

void WDxTagMgrFlangeExtrude::SetEmbeddedName(TJxVERTEX const& vertex)
{
  // Adds to the edge's name from the constructor and doesn't replace it; a second call would add a
  // further vertex.
  StandOn(WDxNameUtil::MakeName(vertex).Id());
}

WDxRecord WDxTagMgrFlangeExtrude::NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const
{
  // The base may already have set roles from the scope's table, so those below are added to them.
  WDxRecord record = WDxTagMgr::NewRecord(made, tag);
  if (!made.Is(tjx::EntityKind::Face))
    return record;

  record.roles |= WDxRecord::kFlange;
  if (!tag.Has(WDxGenTag::kLateral))
    record.roles |= tag.IsBack() ? WDxRecord::kFlangeBack : WDxRecord::kFlangeFront;
  if (tag.Has(WDxGenTag::kNear))
    record.roles |= WDxRecord::kFlangeNear;
  if (tag.Has(WDxGenTag::kCornerRelief))
    record.roles |= WDxRecord::kCornerRelief;
  if (tag.IsSMFBend()) {
    record.roles |= WDxRecord::kFlangeBend;
    record.AddModifier(m_bend.FeatureTag());
  }
  // Has to come before kCorner is cleared below, or a side at a corner would not list the corner
  // feature.
  if (tag.Has(WDxGenTag::kCorner) || tag.Has(WDxGenTag::kCornerRelief))
    record.AddModifier(m_corner.FeatureTag(), true);

  // Where a side meets a neighbour, and how, says nothing about which side it is: a flange that stands on it
  // must not lose its edge when that neighbour comes or goes.
  record.tag.flags &= ~WDxGenTag::kCorner;
  return record;
}

void WDxTagMgrFlangeExtrude::ResetSheetMetalEnumFlags(TJxBODY const& body)
{
  // Only the role bits go: tag, place and modifiers stay in the record.
  WDxRecord::EditAll(body, [](WDxRecord& record) { record.roles &= ~WDxRecord::kAllFlangeRoles; });
}

bool WDxTagMgrFlangeExtrude::IsFlangeFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kFlange);
}

bool WDxTagMgrFlangeExtrude::IsFrontFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kFlangeFront);
}

bool WDxTagMgrFlangeExtrude::IsBackFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kFlangeBack);
}

bool WDxTagMgrFlangeExtrude::IsFlangeBendFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kFlangeBend);
}

bool WDxTagMgrFlangeExtrude::IsFlangeNearBendFace(TJxFACE const& face)
{
  // NewRecord doesn't set this role: WDxTagMgrFlangeBend gives it to the plane side faces of a
  // bend after folding.
  return WDxRecord::HasRole(face, WDxRecord::kFlangeBesideBend);
}

bool WDxTagMgrFlangeExtrude::IsCornerReliefFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kCornerRelief);
}
