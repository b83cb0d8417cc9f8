/*
 * Works in two ways: TagWireBody numbers a wire whose sweep then reports to the inherited OnMade,
 * while TagBody names the faces of a body that is already finished. Both use the place built in
 * the constructor, which holds the scope, the bend, the side mode and the model edge. The static
 * queries read back the roles in the faces' records.
 */
#include "host/wd/WDxTagMgrBend.h"

#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxRecord.h"

namespace {

// An outline's edge is numbered by its role in the relief where it has one: that outlasts clipping.
constexpr std::uint32_t kFirstRoleNumber = 700;
// Role 3 gives 703, so roles below 100 can't run into the numbers that edges without a role get
// from here on.
constexpr std::uint32_t kFirstEdgeNumber = 800;

bool IsRelief(TJxTaggingScope scope)
{
  return scope == WDxScope::kReliefBody || scope == WDxScope::kReliefEdgeBody;
}

// The reliefs at both ends of a bend are drawn alike; which one this is shows only in where it lies.
std::string EndOfBend(TJxBODY const& relief, WDxBendTaggingData const& data)
{
  BBox const box = tjx::get_entity_box(relief);
  KyGeVector3d const centre = (box.minPoint - KyGePoint3d::kOrigin) + (box.maxPoint - box.minPoint) / 2;
  // The sign is taken about the origin: a shifted centre at -2 along the first wire gives /start,
  // one at 0 or 2 gives /end.
  return (centre - data.reliefDirection).dotProduct(data.firstWireDirection) < 0 ? "/start" : "/end";
}

bool IsPlaneAlong(TJxFACE const& face, KyGeVector3d const& normal)
{
  return tjx::plane_normal(face).isCodirectionalTo(normal);
}

}  // namespace

WDxTagMgrBend::WDxTagMgrBend(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                             WDxBendConnectionStateData const& connection, WDxBendTaggingData const& data)
    : WDxTagMgr(scope, feature),
      m_data(data),
      m_body(data.taggedBody ? *data.taggedBody : TJxBODY()),
      m_edge(connection.GetEmbeddedName())
{
  // With scope 22, bend attribute 5 and side mode 1, a relief at the start gets /22.5.1/start,
  // followed by the edge's name. This assignment replaces the place, so it has to come before the
  // additions.
  m_place = "/" + std::to_string(scope) + "." + std::to_string(data.bendAttribute) + "." +
            std::to_string(data.sideMode);
  if (IsRelief(scope))
    m_place += EndOfBend(m_body, data);
  StandOn(m_edge);
}

void WDxTagMgrBend::TagWireBody()
{
  std::uint32_t nextNumber = kFirstEdgeNumber;
  for (TJxEDGE const& edge : tjx::get_all_edges(m_body)) {
    // An edge named earlier keeps its name and uses up no number.
    if (WDxRecord::Of(edge))
      continue;
    std::int32_t const role = tjx::get_bendreliefedge_attrib_data(edge);
    WDxGenTag tag;
    tag.SetProfileEdgeTag(role != 0 ? kFirstRoleNumber + role : nextNumber++);
    NewRecord(edge, tag).AttachTo(edge);
  }
}

void WDxTagMgrBend::TagBody()
{
  std::uint32_t lateralFaces = 0;
  for (TJxFACE const& face : tjx::get_all_faces(m_body)) {
    WDxGenTag tag;
    // The order counts where both bend vectors lie on one line: the face that looks along the
    // first must become the profile face before the parallel test can claim it as a back face.
    if (IsPlaneAlong(face, m_data.firstBendVector))
      tag.SetProfileFaceTag(m_data.faceTagIndex);
    else if (tjx::plane_normal(face).isParallelTo(m_data.secondBendVector))
      tag.SetBackFaceTag(m_data.faceTagIndex);
    else
      tag.SetLateralFaceTag(m_data.faceTagIndex, lateralFaces++);
    // In a bend scope this makes profile faces the first end and back faces the second, which
    // GetBendFaceSideType reports as 1 and 2.
    NewRecord(face, tag).AttachTo(face);
  }
}

void WDxTagMgrBend::SetEmbeddedName(TJxEDGE const& edge, WDxBendConnectionStateData const& connection)
{
  // The edge has to be noted first, as the name is then read from the connection.
  connection.NoteEdge(edge);
  m_edge = connection.GetEmbeddedName();
}

bool WDxTagMgrBend::IsBendReliefFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kBendRelief);
}

bool WDxTagMgrBend::IsTrimExtendFace(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kTrimExtend);
}

int WDxTagMgrBend::GetBendFaceSideType(TJxFACE const& face)
{
  if (WDxRecord::HasRole(face, WDxRecord::kBendFirstEnd))
    return 1;
  return WDxRecord::HasRole(face, WDxRecord::kBendSecondEnd) ? 2 : 0;
}

WDxTagMgrSingleEdgeFlangeBend::WDxTagMgrSingleEdgeFlangeBend(TJxTaggingScope scope,
                                                             WDxFeatureIdentifier const& feature,
                                                             WDxBendConnectionStateData const& connection,
                                                             std::uint32_t flangeTag)
    : WDxTagMgr(scope, feature)
{
  // Scope 30 and flange tag 7 give /30.7, before the edge's name.
  m_place = "/" + std::to_string(scope) + "." + std::to_string(flangeTag);
  StandOn(connection.GetEmbeddedName());
}

void WDxTagMgrSingleEdgeFlangeBend::CopyBendTagAttrib(TJxFACE const& from, TJxFACE const& to)
{
  WDxNameUtil::CopyNameTagAttribute(from, to);
}
