/*
 * Decides whether and how bend, relief and trim extension bodies get names, and has them built
 * with that decision in hand. Each CreateTagged function checks the record's birthday against a
 * Naming constant and gives the host class a tag manager or null. Except for the contour flange,
 * the wire's edges are tagged before the sweep and lose their roles after it, and that order must
 * stay. The Tag functions at the end take bodies that already exist, check no birthday and number
 * each body from a counter that the caller keeps.
 */
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/tjx/building/TJxToolBodies.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/wd/WDxTagMgrBend.h"
#include "host/wd/WDxVersions.h"

namespace {

// The birthdays for which a kind of tool body is named; from `withEdge` on, after the edge that it stands on.
struct Naming {
  TJxTaggingScope scope;
  // All three bounds are inclusive. With 5, 7, 9 a birthday of 4 or 10 gives no names, 5 and 6
  // give names without the edge, and 7 to 9 allow the edge.
  std::int32_t first, withEdge, last;
  // While this holds, a record without flangeChild still gets names, but not after the edge.
  bool edgeOnlyInFlanges = true;

  bool Names(PKxBendTagRecord const& record) const
  {
    return first <= record.birthday && record.birthday <= last;
  }
  bool NamesAfterEdge(PKxBendTagRecord const& record) const
  {
    // withEdge is only a lower bound, so Names has to be asked too; without it a birthday of 10
    // would pass for a range that ends at 9.
    return Names(record) && record.birthday >= withEdge && (record.flangeChild || !edgeOnlyInFlanges);
  }
};

constexpr Naming kBendBody{WDxScope::kBendBody, 5, 7, 9};
constexpr Naming kContourFlangeBend{WDxScope::kContourFlangeBend, 5, 7, 9, false};
constexpr Naming kReliefBody{WDxScope::kReliefBody, 2, 3, 4};
constexpr Naming kReliefEdgeBody{WDxScope::kReliefEdgeBody, 2, 3, 4};
constexpr Naming kTrimExtension{WDxScope::kTrimExtension, 5, 6, 9};

// From this birthday on the sides of a bend stay faces of their own.
constexpr std::int32_t kKeepsBendSidesApart = 9;

std::uint32_t SideMode(bool firstPlate)
{
  return firstPlate ? WDxBendTaggingData::kFirstPlate : WDxBendTaggingData::kSecondPlate;
}

// Null for a body that stays without names.
std::unique_ptr<WDxTagMgrBend> MakeTagManager(Naming const& naming, TJxBODY wire, WDxBendTaggingData tagging,
                                              WDxBendConnectionStateData const& data,
                                              PKxBendTagRecord const& record)
{
  // Callers pass the result on through get(), so a birthday out of range reaches the host class as
  // a null manager and the body is still requested.
  if (!naming.Names(record))
    return nullptr;
  tagging.taggedBody = &wire;
  // The scope is the same with or without the edge; only the connection data gives way to a
  // default one. A flange child's relief of birthday 2 gets the default, one of birthday 3 the
  // caller's data.
  return std::make_unique<WDxTagMgrBend>(naming.scope, record.feature,
                                         naming.NamesAfterEdge(record) ? data : WDxBendConnectionStateData(),
                                         tagging);
}

// The same, with the wire's edges tagged so that the sweep can name the faces after them.
std::unique_ptr<WDxTagMgrBend> TagWire(Naming const& naming, TJxBODY const& wire, WDxBendTaggingData tagging,
                                       WDxBendConnectionStateData const& data, PKxBendTagRecord const& record)
{
  // Goes into the by-value copy, so the caller's tagging stays as it was. The contour flange bend
  // does not pass through here and gets no bend attribute.
  tagging.bendAttribute = record.bendAttribute;
  auto manager = MakeTagManager(naming, wire, tagging, data, record);
  if (manager)
    manager->TagWireBody();
  return manager;
}

// The roles of a wire's edges have served once the wire is a solid.
void StripEdgeRoles(TJxBODY const& body, TJxAttribType role)
{
  tjx::strip_attribs(body, role);
}

BLxResult CreateRelief(Naming const& naming, TJxBODY const& wire, KyGeVector3d const& alongBend,
                       KyGeVector3d const& direction, double length, bool firstPlate,
                       KyGePoint3d const& bendMiddle, WDxBendConnectionStateData const& data,
                       PKxBendTagRecord const& record)
{
  // The middle of the bend travels as a vector from the origin: the point (3, 4, 0) becomes the
  // vector (3, 4, 0). The sweep direction is separate and goes to TJxBendRelief alone.
  WDxBendTaggingData const tagging{.sideMode = SideMode(firstPlate),
                                   .firstWireDirection = alongBend,
                                   .reliefDirection = bendMiddle - KyGePoint3d::kOrigin};
  auto const manager = TagWire(naming, wire, tagging, data, record);
  BLxResult result = TJxBendRelief(manager.get(), wire, direction, length).CreateToolBody();
  // Runs whatever the result says, so a failed relief has its wire stripped too. Reliefs have
  // their own role type; the bend and the trim extension strip a different one.
  StripEdgeRoles(wire, tjx::get_ATTRIB_TJX_BendReliefWireEdge_TYPE());
  return result;
}

void TagFinishedBody(TJxTaggingScope scope, TJxBODY body, WDxFeatureIdentifier const& feature,
                     WDxBendTaggingData tagging, int& faceTagIndex)
{
  tagging.taggedBody = &body;
  // The index is used before it goes up: with 4 coming in, this body gets 4 and the caller holds 5
  // for the next one.
  tagging.faceTagIndex = faceTagIndex++;
  WDxTagMgrBend(scope, feature, {}, tagging).TagBody();
}

}  // namespace

PKxBendTagRecord& PKxNameUtil::InitBendTagRecord(PKxBendTagRecord& record,
                                                 WDxFeatureIdentifier const& feature,
                                                 std::uint32_t bendAttribute, std::int32_t birthday,
                                                 bool mitered, bool flangeChild,
                                                 KyGeVector3d const& direction)
{
  // The record is replaced as a whole, so nothing of an earlier bend stays in it. The values must
  // keep the order in which the record takes them.
  return record = {feature, bendAttribute, birthday, mitered, flangeChild, direction};
}

BLxResult PKxNameUtil::CreateTaggedBendBody(TJxBODY const& wire, KyGeVector3d const& firstWireDirection,
                                            KyGeVector3d const& secondWireDirection, KyGeVector3d const& axis,
                                            KyGePoint3d const& onAxis, double angle,
                                            WDxBendConnectionStateData const& data, std::uint32_t flangeTag,
                                            PKxBendTagRecord const& record)
{
  WDxBendTaggingData const tagging{.firstWireDirection = firstWireDirection,
                                   .secondWireDirection = secondWireDirection,
                                   .flangeDirection = record.direction};
  // Needed even when the manager is exchanged below, because it has tagged the wire's edges by
  // then.
  std::unique_ptr<WDxTagMgr> manager = TagWire(kBendBody, wire, tagging, data, record);
  // A flange child of birthday 7 to 9 goes to the single edge manager, which also takes the flange
  // tag. With birthday 7 and no flangeChild the first manager stays, holding default connection
  // data.
  if (kBendBody.NamesAfterEdge(record))
    manager = std::make_unique<WDxTagMgrSingleEdgeFlangeBend>(WDxScope::kSingleEdgeFlangeBend, record.feature,
                                                              data, flangeTag);

  BLxResult result = TJxBendBody(manager.get(), wire, axis, onAxis, angle).CreateToolBody();
  StripEdgeRoles(wire, tjx::get_ATTRIB_TJX_SMWireEdge_TYPE());
  // Tests the birthday alone and not the naming range, so a birthday of 10 gives a bend without
  // names whose sides still stay apart.
  if (record.birthday >= kKeepsBendSidesApart)
    PKxUtil::SetNoCombineOnBendEdges(wire, axis);
  return result;
}

BLxResult PKxNameUtil::CreateTaggedCFlangeBendBody(TJxBODY const& section, TJxBODY const& path,
                                                   WDxBendConnectionStateData const& data,
                                                   PKxBendTagRecord const& record)
{
  // The section's edges are not tagged here, which is why no roles are stripped afterwards. No
  // firstPlate comes in, so the side is fixed.
  auto const manager = MakeTagManager(kContourFlangeBend, section,
                                      {.sideMode = WDxBendTaggingData::kSecondPlate}, data, record);
  return TJxCFlangeBendBody(manager.get(), section, path).CreateToolBody();
}

BLxResult PKxNameUtil::CreateTaggedBendReliefBody(TJxBODY const& wire, KyGeVector3d const& alongBend,
                                                  KyGeVector3d const& direction, double length,
                                                  bool firstPlate, KyGePoint3d const& bendMiddle,
                                                  WDxBendConnectionStateData const& data,
                                                  PKxBendTagRecord const& record)
{
  return CreateRelief(kReliefBody, wire, alongBend, direction, length, firstPlate, bendMiddle, data, record);
}

BLxResult PKxNameUtil::CreateTaggedBendReliefEdgeBody(TJxBODY const& wire, KyGeVector3d const& alongBend,
                                                      KyGeVector3d const& direction, double length,
                                                      bool firstPlate, KyGePoint3d const& bendMiddle,
                                                      WDxBendConnectionStateData const& data,
                                                      PKxBendTagRecord const& record)
{
  return CreateRelief(kReliefEdgeBody, wire, alongBend, direction, length, firstPlate, bendMiddle, data,
                      record);
}

BLxResult PKxNameUtil::CreateTaggedBendTrimExtensionBody(
    TJxBODY const& wire, KyGeVector3d const& firstWireDirection, KyGeVector3d const& secondWireDirection,
    KyGeVector3d const& direction, double length, bool firstPlate, std::uint32_t wireKind,
    WDxBendConnectionStateData const& data, PKxBendTagRecord const& record)
{
  WDxBendTaggingData const tagging{.wireKind = wireKind,
                                   .sideMode = SideMode(firstPlate),
                                   .firstWireDirection = firstWireDirection,
                                   .secondWireDirection = secondWireDirection};
  auto const manager = TagWire(kTrimExtension, wire, tagging, data, record);
  BLxResult result = TJxBendTrimExtension(manager.get(), wire, direction, length).CreateToolBody();
  // Must name the role type of the bend body's wire, not that of the reliefs, or the roles would
  // stay on the solid.
  StripEdgeRoles(wire, tjx::get_ATTRIB_TJX_SMWireEdge_TYPE());
  return result;
}

void PKxNameUtil::TagTrimExtendBody(TJxBODY const& tool, bool cuts, WDxFeatureIdentifier const& feature,
                                    KyGeVector3d const& normal, std::optional<KyGePoint3d> const& point,
                                    int& faceTagIndex)
{
  // A point takes precedence, and cuts is then ignored. Without one, cuts shows only in the scope,
  // and the manager gets no vectors.
  if (point) {
    TagFinishedBody(WDxScope::kTrimAtPoint, tool, feature,
                    {.firstBendVector = normal, .secondBendVector = -normal, .connectionPoint = *point},
                    faceTagIndex);
  } else {
    TagFinishedBody(cuts ? WDxScope::kTrimWithWaste : WDxScope::kPlainBend, tool, feature, {}, faceTagIndex);
  }
}

void PKxNameUtil::TagBendBody(TJxBODY const& body, WDxFeatureIdentifier const& feature,
                              KyGeVector3d const& firstBendVector, KyGeVector3d const& secondBendVector,
                              int& faceTagIndex)
{
  // TagTrimExtendBody uses this scope too when it has no point and does not cut. Handing both the
  // same counter keeps their indices apart.
  TagFinishedBody(WDxScope::kPlainBend, body, feature,
                  {.firstBendVector = firstBendVector, .secondBendVector = secondBendVector}, faceTagIndex);
}

void PKxNameUtil::TagBendConnectionBody(TJxBODY const& body, WDxFeatureIdentifier const& feature,
                                        KyGeVector3d const& firstBendVector,
                                        KyGeVector3d const& secondBendVector,
                                        KyGeVector3d const& connectionVector1,
                                        KyGeVector3d const& connectionVector2,
                                        KyGePoint3d const& connectionPoint, int& faceTagIndex,
                                        int transitionType, double transitionRadius)
{
  // hasConnectionGeometry is set here alone. A trim at a point also fills connectionPoint but
  // leaves the flag at its default.
  WDxBendTaggingData const tagging{.firstBendVector = firstBendVector,
                                   .secondBendVector = secondBendVector,
                                   .transitionType = transitionType,
                                   .transitionRadius = transitionRadius,
                                   .connectionPoint = connectionPoint,
                                   .connectionVector1 = connectionVector1,
                                   .connectionVector2 = connectionVector2,
                                   .hasConnectionGeometry = true};
  TagFinishedBody(WDxScope::kBendBody, body, feature, tagging, faceTagIndex);
}
