#include "host/gy/features/GYxExtrusionUtil.h"

#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxFaceQueries.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

using enum GYxExtrusionUtil::Argument;

constexpr char kSource[] = "gy/GYxExtrusionUtil";
constexpr char kHoleWall[] = "HoleWall";

// How far a tool that goes through all reaches beyond the last material, in centimetres.
constexpr double kOvershoot = 0.1;

OzeMetaType const* TypeAt(std::size_t position)
{
  switch (position) {
    case kOperation:
      return OzeMeta<GYxOperationEnum>::Get();
    case kProfile:
      return OzeMeta<GYxWireSet>::Get();
    case kDirection:
      return OzeMeta<GYxVector3>::Get();
    case kDistance:
    case kDraft:
      return OzeMeta<GYxReal>::Get();
    case kTermination:
      return OzeMeta<GYxTerminationEnum>::Get();
    case kBody:
      return OzeMeta<GYxBody>::Get();
    case kBodies:
      return OzeMeta<GYxBodyStateSet>::Get();
    default:
      return OzeMeta<GYxBool>::Get();
  }
}

double LengthThroughAll(GYxToolCompute::Bodies const& targets, GYxWireSet const& profile,
                        KyGeVector3d const& direction)
{
  KyGePoint3d const start = tjx::get_entity_extrema(profile.GetWires().front()->GetModelerBody(), -direction);
  double length = 0;
  for (OzeRef<GYxBody> const& target : targets) {
    if (TJxBODY const solid = target->GetModelerBody())
      length = std::max(length, (tjx::get_entity_extrema(solid, direction) - start).dotProduct(direction));
  }
  return length + kOvershoot;
}

BLxResult BuildTool(GYxToolCompute const& compute, TJxBODY& tool)
{
  auto const profile = compute.Argument<GYxWireSet>(kProfile);
  auto const normal = compute.Argument<GYxVector3>(kDirection);
  if (!profile || profile->GetWires().empty() || !normal)
    return BLxError(kSketchHasNoLoop, kSource);

  auto const termination = compute.Argument<GYxTerminationEnum>(kTermination);
  std::uint16_t const end =
      termination ? termination->GetValue() : std::uint16_t{GYxTerminationEnum::kDistance};
  auto const draft = compute.Argument<GYxReal>(kDraft);
  if (end == GYxTerminationEnum::kToFace || (draft && draft->GetValue() != 0))
    return BLxError(kExtrusionNotOffered, kSource);

  KyGeVector3d const direction = normal->GetVector().normal() * (compute.Flag(kReverse) ? -1 : 1);
  auto const distance = compute.Argument<GYxReal>(kDistance);
  double length = distance ? distance->GetValue() : 0;
  if (end == GYxTerminationEnum::kThroughAll)
    length = LengthThroughAll(compute.Targets(), *profile, direction);
  if (length <= tjx::get_resabs())
    return BLxError(kDistanceNotPositive, kSource);
  return profile->BuildToolBody({compute.Identifier(), direction * length}, tool);
}

GYxTemplateFactory const factory(GYxExtrusionUtil::g_guid, GYxExtrusionUtil::kDisplayName,
                                 [](OzeSegment* segment) {
                                   auto const extrusion = OzeNew<GYxPrimitiveTemplate>(
                                       segment, ExtrusionComputer, GYxExtrusionUtil::g_guid,
                                       GYxExtrusionUtil::kDisplayName, GYxTemplate::kBuiltIn);
                                   GYxExtrusionUtil::AddTemplateArgs(extrusion);
                                   return OzeRef<GYxTemplate>(extrusion);
                                 });

}  // namespace

void GYxExtrusionUtil::AddTemplateArgs(OzeRef<GYxTemplate> const& to)
{
  for (std::size_t position = 0; position < kArgumentCount; ++position)
    to->AddArg(TypeAt(position),
               position == kBody || position == kBodies ? HoKernel::kInOut : HoKernel::kInput);
}

void GYxExtrusionUtil::RecordHoleDataOnInterestingFaces(TJxBODY const& tool, bool cuts)
{
  for (TJxFACE const& face : tjx::get_all_faces(tool))
    if (tjx::is_CylindricalFace(face) && tjx::IsInnerCylinder(face) != cuts &&
        std::ranges::any_of(tjx::get_all_edges(face), tjx::is_ClosedCurveEdge))
      tjx::set_generic_info_attrib(face, kHoleWall);
}

bool GYxExtrusionUtil::IsHoleWall(TJxFACE const& face)
{
  return tjx::get_generic_info_attrib(face, kHoleWall);
}

BLxResult ExtrusionComputer(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute compute(*context, states);
  if (BLxResult started = compute.Start(kBodies, kBody); !started.IsOk())
    return started;

  TJxBODY tool;
  if (BLxResult built = BuildTool(compute, tool); !built.IsOk())
    return compute.Fail(built);
  auto const asked = compute.Argument<GYxOperationEnum>(kOperation);
  auto const operation = asked ? GYxOperationEnumValue(asked->GetValue()) : kCut;
  GYxExtrusionUtil::RecordHoleDataOnInterestingFaces(tool, operation == kCut);
  return compute.Apply(operation, tool);
}
