#include <cstdint>

#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxPlateUtil.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeRef.h"
#include "host/oze/OzeStaticInterface.h"

namespace {

using Feature = OzeRef<GYxFeature>;
using Attribute = OzeRef<GYxAttribute>;

bool IsPlate(Feature const& feature)
{
  return feature && feature->GetTemplateGUID() == PKxPlate::g_guid;
}

template <class State>
OzeRef<State> PlateArgument(Feature const& feature, PKxPlate::Argument position)
{
  return IsPlate(feature) ? feature->GetState<State>(position) : nullptr;
}

// What the getter answers, when the attribute is of its class.
template <class Extent, class Answer>
Answer Read(Attribute const& attribute, Answer (Extent::*getter)() const)
{
  OzeRef<Extent> const extent = OzeCast<Extent>(attribute);
  return extent ? (extent.Get()->*getter)() : Answer();
}

// The oldest flanges did not place their sketch: they only shared its first distance.
OzeRef<PKxFlangeProfile> ProfileSharingDistanceWith(OzeRef<GYxPlanarSketch> const& sketch)
{
  if (!sketch)
    return {};
  for (OzeRef<GYxConstraint> const& constraint : sketch->GetConstraints()) {
    if (auto const dimension = OzeCast<GYxDistance2>(constraint))
      return sketch->GetFragment()->ImmediateSuccessor<PKxFlangeProfile>(dimension->GetDistance());
  }
  return {};
}

class PKGYxIFxPlateUtil final : public OzeStatic<IFxPlateUtil> {
public:
  PKGYxIFxPlateUtil() : OzeStatic(BLxGuidForIFxPlateUtil()) {}

  // ---- Plates

  bool IsPlateFeature(Feature feature) override { return IsPlate(feature); }
  bool IsLegacyPlateFeature(Feature feature) override
  {
    return IsPlate(feature) && feature->GetBirthday() < PKxPlate::kFirstVersionWithFlangeCore;
  }
  bool HasFlangeEdgeSets(Feature feature) override
  {
    auto const flanges = PlateArgument<PKxEdgeSetFlangeSet>(feature, PKxPlate::kFlangeEdges);
    return flanges && !flanges->IsNull();
  }
  bool IsFlangeProfile(OzeRef<GYxNode> node) override { return OzeCast<PKxFlangeProfile>(node).HasTarget(); }

  OzeRef<GYxEdgeSet> GetPlateEdgeSet(Feature feature) override
  {
    return PlateArgument<GYxEdgeSet>(feature, PKxPlate::kEdges);
  }
  OzeRef<GYxVector3> GetPlateDirection(Feature feature) override
  {
    return PlateArgument<GYxVector3>(feature, PKxPlate::kDirection);
  }
  OzeRef<PKxOffsetDirectionType> GetPlateOffsetDirection(Feature feature) override
  {
    return PlateArgument<PKxOffsetDirectionType>(feature, PKxPlate::kOffsetDirection);
  }
  OzeRef<GYxReal> GetPlateThickness(Feature feature) override
  {
    return PlateArgument<GYxReal>(feature, PKxPlate::kThickness);
  }
  OzeRef<GYxWire> GetPlateProfileWire(Feature feature) override
  {
    return PlateArgument<GYxWire>(feature, PKxPlate::kProfile);
  }

  OzeRef<GYxBody> GetPlateBody(Feature feature) override
  {
    if (auto const single = PlateArgument<GYxBody>(feature, PKxPlate::kBody))
      return single;
    auto const set = PlateArgument<GYxBodyStateSet>(feature, PKxPlate::kBodies);
    return set && !set->GetBodies().empty() ? set->GetBodies().front() : nullptr;
  }

  OzeRef<GYxEdge> GetFirstFlangeEdge(Feature feature) override
  {
    auto const flanges = PlateArgument<PKxEdgeSetFlangeSet>(feature, PKxPlate::kFlangeEdges);
    if (!flanges || flanges->GetEdgeSetFlangeVec().empty() || !flanges->GetEdgeSetFlangeVec().front())
      return {};
    OzeRef<GYxEdgeSet> const edges = flanges->GetEdgeSetFlangeVec().front()->GetEdgeSet();
    return edges && !edges->GetEdges().empty() ? edges->GetEdges().front() : nullptr;
  }

  void FindFlangeProfile(OzeRef<GYxNode> wire, OzeRef<PKxFlangeProfile>& profile) override
  {
    profile = PKxUtil::GetWireFlangeProfile(wire);
    if (!profile)
      profile = ProfileSharingDistanceWith(PKxUtil::FindWireProfileSketch(wire));
  }

  void GetPlaneDefinition(Feature feature, bool side, KyGeVector3d& normal, KyGePoint3d& origin) override
  {
    OzeRef<PKxFlangeProfile> profile;
    FindFlangeProfile(GetPlateProfileWire(feature), profile);
    if (profile)
      profile->GetPlaneDefinition(side, normal, origin);
  }

  // ---- Extents

  using Whole = GYxFlangeExtentAttribute;
  using Width = GYxFlangeWidthExtentAttribute;
  using Offset = GYxFlangeOffsetExtentAttribute;
  using Distance = GYxFlangeDistanceExtentAttribute;

  OzeRef<Whole> GetFlangeExtentAttribute(OzeRef<GYxObject> owner) override
  {
    return owner ? owner->FindAttribute<Whole>() : nullptr;
  }
  std::int32_t GetFlangeExtentKind(Attribute extent) override { return Read(extent, &Whole::GetKind); }
  OzeRef<GYxEdge> GetFlangeExtentEdge(Attribute extent) override { return Read(extent, &Whole::GetEdge); }
  OzeRef<GYxVector3> GetFlangeExtentDirection(Attribute extent) override
  {
    return Read(extent, &Whole::GetExtentDir);
  }
  OzeRef<GYxPoint3> GetWidthExtentRefPoint(Attribute extent) override
  {
    return Read(extent, &Width::GetRefPoint);
  }
  OzeRef<GYxReal> GetWidthExtentOffset(Attribute extent) override { return Read(extent, &Width::GetOffset); }
  OzeRef<GYxReal> GetWidthExtentWidth(Attribute extent) override { return Read(extent, &Width::GetWidth); }
  OzeRef<GYxBool> GetWidthExtentReverseDirection(Attribute extent) override
  {
    return Read(extent, &Width::GetReverseDir);
  }
  OzeRef<GYxPoint3> GetOffsetExtentStart(Attribute extent) override
  {
    return Read(extent, &Offset::GetStartRef);
  }
  OzeRef<GYxReal> GetOffsetExtentStartOffset(Attribute extent) override
  {
    return Read(extent, &Offset::GetStartOffsetRef);
  }
  OzeRef<GYxPoint3> GetOffsetExtentEnd(Attribute extent) override { return Read(extent, &Offset::GetEndRef); }
  OzeRef<GYxReal> GetOffsetExtentEndOffset(Attribute extent) override
  {
    return Read(extent, &Offset::GetEndOffsetRef);
  }
  OzeRef<GYxReal> GetDistanceExtentDistance(Attribute extent) override
  {
    return Read(extent, &Distance::GetDistance);
  }
};

PKGYxIFxPlateUtil g_plateUtil;

}  // namespace
