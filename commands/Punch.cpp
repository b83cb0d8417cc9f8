// The nodes of a punch:
//
//   points, angle -> transform map -> original transform ------------------------------> punch
//                                            '-> copy of the tool's plan -> its wire -----^

#include "commands/Punch.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "Plekt/PunchTool/PKxPunchToolAcrossBendsBuilder.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/Centres.h"
#include "commands/FeatureParts.h"
#include "commands/Meanings.h"
#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/gy/sketches/GYxArc2.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeNew.h"
#include "host/wd/WDxFeatureId.h"

namespace commands {
namespace {

void RequireComplete(PunchTool const& tool)
{
  if (!tool.Plan() || !GYxLocatorOf(*tool.Plan()))
    throw Refusal(BLxError(code::kToolWithoutLocator));
  if (GYxBrowserUtil::GetTopLevelBrowserNodes(tool.Template()->GetFragment()).empty())
    throw Refusal(BLxError(kTemplateWithoutFeatures));
}

// Its locator, lines and arcs.
OzeRef<GYxPlanarSketch> CopyOfPlan(SheetMetalPart const& part, GYxPlanarSketch const& plan,
                                   OzeRef<GYxTransform> const& placement)
{
  auto const copy = part.New<GYxPlanarSketch>(placement);
  auto const copyOf = [&](OzeRef<GYxPoint2> const& point) {
    return GYxSketchUtil::AddPoint(copy, point->GetPosition());
  };
  copyOf(GYxLocatorOf(plan))->SetGeomFlags(GYxGeometry2::kLocator, true);
  for (OzeRef<GYxGeometry2> const& geometry : plan.GetGeometries()) {
    auto const curve = OzeCast<GYxCurve2>(geometry);
    auto const arc = OzeCast<GYxArc2>(geometry);
    if (arc && !arc->GetStartPoint()) {
      GYxSketchUtil::AddCircle(copy, arc->GetArc().center(), arc->GetRadius());
    } else if (curve) {
      OzeRef<GYxPoint2> const start = copyOf(curve->GetStartPoint()), end = copyOf(curve->GetEndPoint());
      if (arc)
        GYxSketchUtil::AddArc(copy, arc->GetArc().center(), start, end);
      else
        GYxSketchUtil::AddLine(copy, start, end);
    }
  }
  return copy;
}

OzeRef<GYxWire3d> NewPlanWire(SheetMetalPart const& part, OzeRef<GYxPlanarSketch> const& plan,
                              GYxFeature const& punch)
{
  auto const wire = part.New<GYxWire3d>();
  OzeNew<GYxAltRepWireAttribute>(wire, wire, WDxFeatureTag{punch.GetNodeId()});
  part.New<GYxAltRepWireBuilder>(plan, wire);
  return wire;
}

void Override(PKGYxPunchToolFeature& punch, PKxPunchRepType::Value shownAs)
{
  bool const both = shownAs == PKxPunchRepType::kSketchAndCentreMark;
  punch.SetFPRepOverrides(shownAs == PKxPunchRepType::kFormed, both || shownAs == PKxPunchRepType::kSketch,
                          both || shownAs == PKxPunchRepType::kCentreMark);
}

OzeRef<GYxPunchToolTransformMap> MapOf(PKGYxPunchToolFeature const& punch)
{
  return Alive(punch.GetTransformMap());
}

}  // namespace

Punch::Punch(OzeRef<GYxNode> const& entry) : m_feature(OzeCast<PKGYxPunchToolFeature>(Alive(entry)))
{
  if (!m_feature)
    throw Refusal(BLxError(code::kOfAnotherKind, {}, {entry->GetBrowserLabel()}));
}

OzeRef<GYxReal> Punch::Angle() const
{
  return MapOf(*Node())->GetAngle();
}

OzeRef<GYxReal> Punch::Depth() const
{
  return Node()->GetDepth();
}

BLxResult Punch::AddPoint(SheetMetalPart& part, GYxSketchOccGeom const& point)
{
  part.RequireOwn(m_feature);
  part.RequireOwn(point.GetGeometry());
  for (OzeRef<GYxRigidSetInstance2> const& instance : point.GetSketchOccPath())
    part.RequireOwn(instance);
  if (!MapOf(*m_feature)->AddPoint(point).IsOk())
    throw Refusal(BLxError(code::kPointOfAnotherSketch));
  return part.Update();
}

BLxResult Punch::SetShownAs(SheetMetalPart& part, PKxPunchRepType::Value shownAs)
{
  part.RequireOwn(m_feature);
  Override(*m_feature, shownAs);
  return part.Update();
}

Punch AddPunch(SheetMetalPart& part, PunchOptions const& options)
{
  part.RequireOwn(options.tool.Template());
  RequireComplete(options.tool);
  std::vector<OzeRef<GYxPoint2>> const centres = CentresIn(part, options.sketch, options.points);
  OzeRef<GYxBody> const solid = SolidUnder(part, options.sketch);

  Transaction transaction(part);
  OzeRef<GYxReal> const depth =
      part.NewLength(options.depth.value_or(part.Settings()->GetThicknessRef()->GetName()), meaning::kDepth);
  auto const placement = part.New<GYxTransform>();
  OzeRef<GYxPlanarSketch> const plan = CopyOfPlan(part, *options.tool.Plan(), placement);
  auto const map =
      part.New<GYxPunchToolTransformMap>(GYxLocatorOf(*plan), part.NewAngle(options.angle), placement);
  for (OzeRef<GYxPoint2> const& centre : centres)
    Require(map->AddPoint(centre));

  auto const punch = part.New<PKGYxPunchToolFeature>(options.tool.Template());
  punch->SetState(PunchTool::kPlacement, placement);
  punch->SetState(PunchTool::kBody, NewMatchedBody(part, solid));
  punch->SetState(PunchTool::kAcrossBends, NewFlag(part, options.acrossBends));
  punch->SetState(PunchTool::kPlanWire, NewPlanWire(part, plan, *punch));
  punch->SetState(PunchTool::kThickness, ThicknessOf(solid));
  punch->SetState(PunchTool::kDepth, depth);
  punch->SetUnfoldable(options.unfoldable);
  Override(*punch, options.shownAs);
  if (options.acrossBends) {
    PKxPunchToolAcrossBendsBuilder builder(*punch, *map);
    Require(builder.FindStationaryFace());
    Require(builder.CheckBends());
    OzeNew<GYxToolBodyCacheAttribute>(punch, punch);
  }
  Finish(part, punch, transaction);
  return Punch(punch);
}

}  // namespace commands
