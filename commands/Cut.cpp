/*
 * Builds a cut feature from a sketch, or finds an existing one by its label, and wraps either in a
 * Cut handle. AddCut settles the openings, the solid and the kind of termination first, then makes
 * the feature inside a transaction and leaves it to Finish to show, commit and update it. The
 * handle keeps only the feature node and reads the distance from its states.
 */
#include "commands/Cut.h"

#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/Centres.h"
#include "commands/FeatureParts.h"
#include "commands/Meanings.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWireSet.h"

namespace commands {
namespace {

constexpr GYxMeaning kCutDistance{meaning::kDistance.nameId, GYxMeaning::kPositive};

OzeRef<GYxReal> NewDistance(SheetMetalPart const& part, CutOptions const& options)
{
  // The thickness goes in by its name, so the new parameter's expression refers to it and follows
  // later changes. With throughAll a given distance is passed over: 5 with throughAll still yields
  // the thickness.
  Value const thickness = part.Settings()->GetThicknessRef()->GetName();
  return part.NewLength(options.throughAll ? thickness : options.distance.value_or(thickness), kCutDistance);
}

}  // namespace

Cut::Cut(SheetMetalPart const& part, std::wstring const& label)
    : m_feature(FeatureOfKind(part.Entry(label), PKxCut::g_guid))
{
}

OzeRef<GYxReal> Cut::Distance() const
{
  return StateOf<GYxReal>(m_feature, GYxExtrusionUtil::kDistance);
}

Cut AddCut(SheetMetalPart& part, Sketch const& sketch, CutOptions const& options)
{
  using Extrusion = GYxExtrusionUtil;
  part.RequireOwn(sketch.Node());
  OzeRef<GYxWireSet> const openings = sketch.Openings();
  OzeRef<GYxBody> const solid = SolidUnder(part, sketch);
  auto const end = options.throughAll ? GYxTerminationEnum::kThroughAll : GYxTerminationEnum::kDistance;

  Transaction transaction(part);
  // The host's flag is the inverse of the option: reversed = false sets kReverse to true, which
  // turns the cut against the sketch's normal.
  OzeRef<GYxFeature> const cut =
      NewPrimitive(part, PKxCut::g_guid,
                   {
                       {Extrusion::kOperation, part.New<GYxOperationEnum>(kCut)},
                       {Extrusion::kProfile, openings},
                       {Extrusion::kDirection, sketch.Node()->GetNormal()},
                       {Extrusion::kReverse, NewFlag(part, !options.reversed)},
                       {Extrusion::kDistance, NewDistance(part, options)},
                       {Extrusion::kTermination, part.New<GYxTerminationEnum>(end)},
                       {Extrusion::kBodies, NewBodySet(part, solid)},
                       {PKxCut::kAcrossBends, NewFlag(part, options.acrossBends)},
                       {PKxCut::kNormal, NewFlag(part, options.normalToSheet)},
                   },
                   options.birthday);
  // An empty release leaves the cut without the attribute.
  if (options.release)
    OzeNew<GYxVersionAttribute>(cut, cut, *options.release);
  Finish(part, cut, transaction);
  return Cut(cut);
}

}  // namespace commands
