/*
 * Turns a kernel operator's reports of new entities into naming records. OnMade decides whether an
 * entity gets one, TagFor derives its tag from the source entity, and NewRecord joins feature,
 * tag, place and roles. The place and the cap number are read as they stand at that moment, so a
 * derived class has to complete them before the operator runs.
 */
#include "host/wd/WDxTagMgr.h"

#include "host/tjx/queries/TJxKinds.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxRecord.h"

namespace {

// Above the numbers of sketch geometry, which have 16 bits.
constexpr std::uint32_t kFirstUntaggedNumber = 0x10000;

// The roles that a scope gives to all its faces, to its caps and to its curved faces.
struct ScopeRoles {
  TJxTaggingScope scope;
  std::uint32_t all = 0, startCap = 0, endCap = 0, curved = 0;
};

constexpr ScopeRoles BendRoles(TJxTaggingScope scope)
{
  return {scope, 0, WDxRecord::kBendFirstEnd, WDxRecord::kBendSecondEnd, WDxRecord::kFlangeBend};
}

constexpr ScopeRoles kScopeRoles[] = {
    {WDxScope::kSweep, 0, WDxRecord::kFrontCap, WDxRecord::kBackCap},
    BendRoles(WDxScope::kBendBody),
    BendRoles(WDxScope::kPlainBend),
    BendRoles(WDxScope::kContourFlangeBend),
    BendRoles(WDxScope::kSingleEdgeFlangeBend),
    {WDxScope::kTrimWithWaste, WDxRecord::kTrimExtend},
    {WDxScope::kTrimAtPoint, WDxRecord::kTrimExtend},
    {WDxScope::kTrimExtension, WDxRecord::kTrimExtend},
    {WDxScope::kReliefBody, WDxRecord::kBendRelief},
    {WDxScope::kReliefEdgeBody, WDxRecord::kBendRelief},
    {WDxScope::kFlatBendRelief, WDxRecord::kBendRelief},
    {WDxScope::kFlatCornerRelief, WDxRecord::kCornerRelief},
};

std::uint32_t RolesOf(TJxENTITY const& face, WDxGenTag const& tag, TJxTaggingScope scope)
{
  // A scope that the table lacks, such as kFlange, gives no roles here; a derived manager may add
  // its own.
  auto const roles = std::ranges::find(kScopeRoles, scope, &ScopeRoles::scope);
  if (roles == std::end(kScopeRoles))
    return 0;
  // A face without the lateral flag is a cap. With kPlainBend a back cap gets kBendSecondEnd, a
  // curved side kFlangeBend and a plane side nothing.
  if (!tag.Has(WDxGenTag::kLateral))
    return roles->all | (tag.IsBack() ? roles->endCap : roles->startCap);
  return roles->all | (tjx::is_PlanarFace(face) ? 0 : roles->curved);
}

WDxGenTag CapTag(TJxTagManager::EMade how, std::uint32_t number)
{
  WDxGenTag tag;
  if (how == TJxTagManager::StartCap)
    tag.SetProfileFaceTag(number);
  else
    tag.SetBackFaceTag(number);
  return tag;
}

// A flange's start, end, near and far edges share their numbers: only their flags tell the faces apart.
WDxGenTag SideFaceTag(WDxGenTag const& edge)
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(edge.second, edge.first);
  // The source's kind must not pass to a face, so those two flags are masked out; its other marks
  // join those of the side face.
  tag.flags |= edge.flags & ~(WDxGenTag::kEdge | WDxGenTag::kVertex);
  return tag;
}

}  // namespace

WDxTagMgr::WDxTagMgr(TJxTaggingScope scope, WDxFeatureIdentifier const& feature)
    : m_scope(scope), m_feature(feature)
{
}

void WDxTagMgr::OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how)
{
  bool const isFace = made.Is(tjx::EntityKind::Face);
  if (how == Successor) {
    // The replaced entity may have had no record to copy. A face then falls through and gets a new
    // name; an edge or vertex stays without one.
    if (!WDxRecord::Of(made))
      WDxNameUtil::CopyNameTagAttribute(from, made);
    if (WDxRecord::Of(made))
      return;
  }
  // The edges and vertices of a solid are named by their faces: a tag on them is only a courtesy.
  if (isFace || WDxRecord::Of(from))
    NewRecord(made, TagFor(made, from, how)).AttachTo(made);
}

WDxGenTag WDxTagMgr::TagFor(TJxENTITY const& made, TJxENTITY const& from, EMade how)
{
  bool const isFace = made.Is(tjx::EntityKind::Face);
  if (isFace && (how == StartCap || how == EndCap))
    return CapTag(how, m_capNumber);

  auto const source = WDxRecord::Of(from);
  // Untagged sources are numbered in the order of the reports, from 65536: the third one gets
  // 65538.
  WDxGenTag tag = source ? source->tag : WDxGenTag{kFirstUntaggedNumber + m_untaggedSources++};
  // An offset face lands here too: it keeps its source's tag and adds the back mark instead of
  // becoming a side face.
  if (how == EndCap || how == Offset)
    tag.flags |= WDxGenTag::kBack;
  else if (isFace)
    tag = SideFaceTag(tag);
  else if (how == Lateral)
    tag.flags |= WDxGenTag::kLateral;
  return tag;
}

WDxRecord WDxTagMgr::NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const
{
  WDxRecord record(m_feature, tag);
  record.place = m_place;
  if (made.Is(tjx::EntityKind::Face))
    record.roles = RolesOf(made, tag, m_scope);
  return record;
}

void WDxTagMgr::StandOn(WDxEmbeddedName name)
{
  m_place += WDxPlaceOf(name);
}
