// The first step of a connection: the new plate.

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Feature/PKxStateConstraint.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Flange/PKxFlangeSettings.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char const* kFile = "Main/PKxConnectionState";

// Older plates are swept and named without regard to their edge, and keep clear of the sheet at its ends.
constexpr std::int32_t kFirstBirthdayOnEdge = 7;
// From this birthday on, both extruding methods ask ExtrudePlateFromWire for prepared faces. A
// state of birthday 8 is thus treated as on its edge but without them.
constexpr std::int32_t kFirstBirthdayWithPreparedFaces = 9;

// A missing edge gives a null one, so callers need not test the sets first.
TJxEDGE FirstEdge(PKxConnectionState::EdgeSets const& edges)
{
  return edges.empty() || edges.front().empty() ? TJxEDGE() : edges.front().front();
}

// Where the plate starts and ends along the edge: by its override, else by the feature's extent.
BLxResult FindStretch(TJxEDGE const& edge, PKxBendConnectionState::ExtentOverrides const& overrides,
                      OzeRef<PKxFlangeExtent> const& extent, FlangeExtentOverride& stretch)
{
  // An override is taken as it stands, and the extent isn't even needed then.
  if (auto const own = overrides.find(edge); own != overrides.end()) {
    stretch = own->second;
    return {};
  }
  if (!extent)
    return BLxError(PKxCode::kNoProfileOrExtent, kFile);
  PKxFlangeExtent::Points ends;
  if (!extent->ComputeExtents(edge, ends).IsOk() || ends.size() != 2)
    return BLxError(PKxCode::kExtentNotTwoPoints, kFile);
  // The order of the points matters: the first becomes the start and the second the end, which
  // sets the sense of the extrusion.
  stretch = {extent->GetType(), ends[0], ends[1]};
  return {};
}

// Pulls in each end of the stretch at which the sheet goes on.
void KeepClearOfSheet(FlangeExtentOverride& stretch, TJxEDGE const& edge, double thickness, double clearance)
{
  // Worked out once, before either end moves. For a stretch from (0,0,0) to (100,0,0) and a
  // clearance of 2 the step is (2,0,0): a concave or bend corner at the start moves it to 2, one
  // at the end moves that to 98.
  KyGeVector3d const step = (stretch.endPoint - stretch.startPoint).normal() * clearance;
  for (TJxVERTEX const& vertex : {tjx::get_start_vertex(edge), tjx::get_end_vertex(edge)}) {
    PKxQueryUtil::SheetCorner const corner = PKxQueryUtil::ClassifySheetEdge(vertex, edge, thickness, false);
    if (corner != PKxQueryUtil::kConcaveCorner && corner != PKxQueryUtil::kBendCorner)
      continue;
    // A corner that isn't at the start point is taken to be at the end, so this relies on a
    // stretch that spans the whole edge.
    if (stretch.startPoint.isEqualTo(tjx::get_position(vertex)))
      stretch.startPoint = stretch.startPoint + step;
    else
      stretch.endPoint = stretch.endPoint - step;
  }
}

// A builder that makes no plate leaves one message in place of all that it posted.
template <class Builder>
BLxResult BuildPlate(TJxBODY const& plate, Builder const& build)
{
  // Must exist before the builder runs, so that what the builder posts lands here and can be
  // aborted.
  BLxResultMessageParent messages;
  BLxResult result = build();
  // The plate is the same object that the builder writes through its capture, so this sees the
  // outcome. It has to be null on entry for the test to mean anything.
  if (!plate) {
    messages.AbortMessages();
    // Only the message is replaced. The caller still gets the builder's own result, so kNothing
    // comes back as kNothing while the user reads kPlateNotBuilt.
    messages.AdoptMessages(result == tjx::code::kNothing ? BLxError(PKxCode::kPlateNotBuilt, kFile) : result);
  }
  return result;
}

WDxBendConnectionStateData NamingOf(PKxConnectionState::TagData const* tagData)
{
  return tagData ? *tagData : PKxConnectionState::TagData();
}

}  // namespace

// Makes the plate in one of two ways. A wire from a boundary extractor is swept through the
// thickness, with edges, overrides and tag data unused; other wires are extruded along the first
// edge's stretch.
BLxResult PKxBendConnectionState::CreatePlate(WDxFeatureIdentifier const& feature, OzeSegment* segment,
                                              OzeRef<GYxWire> const& wire,
                                              OzeRef<GYxVector3> const& direction, EdgeSets const& edges,
                                              bool reverse, TagData const* tagData, TJxBODY& plate,
                                              ExtentOverrides const& overrides)
{
  double const thickness = m_thickness->GetValue();
  if (auto const sketch = PKxConstraintOf<GYxBoundaryExtractor>(*wire)) {
    // Clearing the flag lets ComputeType work out the joint for the new plate instead of returning
    // at once.
    SetPrivateFlag(false);
    // The depth equals the thickness only for a direction of unit length. With (0,0,1), a
    // thickness of 2 and reverse set, the sweep is (0,0,-2).
    KyGeVector3d const sweep = direction->GetVector() * (reverse ? -thickness : thickness);
    return BuildPlate(plate, [&] {
      return PKxUtil::SweepPlateFromWire(segment, feature, sketch->GetWireSet(), sweep, plate);
    });
  }

  TJxEDGE const edge = FirstEdge(edges);
  // The flange profile is reached through the direction. Without one there is no extent, and
  // FindStretch fails unless the edge has an override.
  auto const profile = PKxConstraintOf<PKxFlangeProfile>(*direction);
  FlangeExtentOverride stretch;
  if (BLxResult found = FindStretch(edge, overrides, profile ? profile->GetExtents() : nullptr, stretch);
      !found.IsOk())
    return found;
  // Reached only with a valid stretch; a failed one leaves the flag as it was.
  SetPrivateFlag(false);
  return BuildPlate(plate, [&] {
    return PKxUtil::ExtrudePlateFromWire(segment, feature, wire, stretch.startPoint, stretch.endPoint,
                                         GetBirthday() >= kFirstBirthdayOnEdge, NamingOf(tagData), thickness,
                                         GetBirthday() >= kFirstBirthdayWithPreparedFaces,
                                         /*withFaceTracking=*/false, plate);
  });
}

// What the plates of a contour flange and of a hem are made from.
struct PKxCFlangeConnectionState::Extrusion {
  // Held by reference, so an Extrusion must not outlive the call that builds it. Both CreatePlate
  // methods fill the fields by position, so a new or moved field means changing both lists.
  WDxFeatureIdentifier const& feature;
  OzeSegment* segment;
  OzeRef<GYxWire> profile;
  OzeRef<GYxVector3> direction;
  TJxEDGE edge;
  ExtentOverrides overrides;
  TagData const* tagData;
  bool isHem;
};

// Shared by contour flanges and hems. A hem is extruded without regard to its edge whatever its
// birthday, and without face tracking.
BLxResult PKxCFlangeConnectionState::ExtrudeProfile(Extrusion const& from, TJxBODY& plate)
{
  FlangeExtentOverride stretch;
  if (BLxResult found =
          FindStretch(from.edge, from.overrides, PKxConstraintOf<PKxFlangeExtent>(*from.direction), stretch);
      !found.IsOk())
    return found;

  double const thickness = m_thickness->GetValue();
  bool const onEdge = GetBirthday() >= kFirstBirthdayOnEdge;
  // Applies below birthday 7 and only to a stretch over the whole edge. Without a relief width the
  // clearance is 0 and the ends stay put.
  if (!onEdge && stretch.extentType == PKxFlangeExtent::kEdgeExtent)
    KeepClearOfSheet(stretch, from.edge, thickness, GetReliefWidth() ? GetReliefWidth()->GetValue() : 0.0);
  // Stored after the ends were pulled in, so start and span describe the plate as extruded and not
  // the full edge.
  m_plateStart = stretch.startPoint;
  m_plateSpan = stretch.endPoint - stretch.startPoint;

  BLxResult result = BuildPlate(plate, [&] {
    return PKxUtil::ExtrudePlateFromWire(from.segment, from.feature, from.profile, stretch.startPoint,
                                         stretch.endPoint, onEdge && !from.isHem, NamingOf(from.tagData),
                                         thickness, GetBirthday() >= kFirstBirthdayWithPreparedFaces,
                                         /*withFaceTracking=*/!from.isHem, plate);
  });
  PKxLumps::MarkAsPlate(plate);
  SetPrivateFlag(false);
  // States read from version 0 records are marked legacy and get no corner edges.
  if (!m_legacy)
    CollectProfileCornerEdges(from.profile, plate);
  return result;
}

BLxResult PKxCFlangeConnectionState::CreatePlate(WDxFeatureIdentifier const& feature, OzeSegment* segment,
                                                 OzeRef<GYxWire> const& wire,
                                                 OzeRef<GYxVector3> const& direction, EdgeSets const& edges,
                                                 bool /*reverse*/, TagData const* tagData, TJxBODY& plate,
                                                 ExtentOverrides const& overrides)
{
  return ExtrudeProfile(
      {feature, segment, wire, direction, FirstEdge(edges), overrides, tagData, /*isHem=*/false}, plate);
}

// Takes no overrides and passes an empty map, so the stretch of a hem comes from its extent alone.
BLxResult PKxHemConnectionState::CreatePlate(WDxFeatureIdentifier const& feature, OzeSegment* segment,
                                             OzeRef<GYxWire> const& wire, OzeRef<GYxVector3> const& direction,
                                             EdgeSets const& edges, bool /*reverse*/, TagData const* tagData,
                                             TJxBODY& plate)
{
  return ExtrudeProfile({feature, segment, wire, direction, FirstEdge(edges), {}, tagData, /*isHem=*/true},
                        plate);
}
