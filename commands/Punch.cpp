// The nodes of a punch:
//
//   points, angle -> transform map -> original transform ------------------------------> punch
//                                            '-> copy of the tool's plan -> its wire -----^

#include "commands/Punch.h"

#include <algorithm>
#include <map>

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
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/gy/units/GYxUnitManager.h"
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

// The tool's plan for one punch: its locator, lines and arcs, and the dimensions that hold them.
class PlanCopy {
public:
  // `parameters`: from those of the tool to the punch's own.
  PlanCopy(SheetMetalPart const& part, OzeRef<GYxTransform> const& placement,
           std::map<OzeRef<GYxReal>, OzeRef<GYxReal>> parameters)
      : m_part(part), m_copy(part.New<GYxPlanarSketch>(placement)), m_parameters(std::move(parameters))
  {
  }

  OzeRef<GYxPlanarSketch> Of(GYxPlanarSketch const& plan)
  {
    NewPoint(GYxLocatorOf(plan))->SetGeomFlags(GYxGeometry2::kLocator, true);
    for (OzeRef<GYxGeometry2> const& geometry : plan.GetGeometries())
      if (auto const curve = OzeCast<GYxCurve2>(geometry))
        Add(curve);
    for (OzeRef<GYxConstraint> const& constraint : plan.GetConstraints())
      if (auto const dimension = OzeCast<GYxDimension2>(constraint);
          dimension && !dimension->GetMoved().empty())
        Add(*dimension);
    return m_copy;
  }

private:
  // Curves that share a point get one each, in the same place.
  OzeRef<GYxPoint2> NewPoint(OzeRef<GYxPoint2> const& point)
  {
    return m_points[point].emplace_back(GYxSketchUtil::AddPoint(m_copy, point->GetPosition()));
  }

  void Add(OzeRef<GYxCurve2> const& curve)
  {
    auto const arc = OzeCast<GYxArc2>(curve);
    if (arc && !arc->GetStartPoint()) {
      auto const circle = GYxSketchUtil::AddCircle(m_copy, arc->GetArc().center(), arc->GetRadius());
      m_points[arc->GetCenter()].push_back(circle->GetCenter());
      return;
    }
    OzeRef<GYxPoint2> const start = NewPoint(curve->GetStartPoint()), end = NewPoint(curve->GetEndPoint());
    if (arc)
      m_points[arc->GetCenter()].push_back(
          GYxSketchUtil::AddArc(m_copy, arc->GetArc().center(), start, end)->GetCenter());
    else
      GYxSketchUtil::AddLine(m_copy, start, end);
  }

  void Add(GYxDimension2 const& dimension)
  {
    if (m_points[dimension.GetFrom()].empty())
      NewPoint(dimension.GetFrom());
    std::vector<OzeRef<GYxPoint2>> moved;
    for (OzeRef<GYxPoint2> const& point : dimension.GetMoved())
      std::ranges::copy(m_points[point], std::back_inserter(moved));
    if (moved.empty())
      return;
    m_copy->AddConstraint(m_part.New<GYxDimension2>(
        dimension.GetAxis(), m_points[dimension.GetFrom()].front(), moved.front(),
        std::vector(moved.begin() + 1, moved.end()), CopyOf(dimension.GetDistance())));
  }

  OzeRef<GYxReal> CopyOf(OzeRef<GYxReal> const& length)
  {
    if (auto const known = m_parameters.find(length); known != m_parameters.end())
      return known->second;
    Value text = length->GetValue() / m_part.CentimetresPerUnit();
    if (GYxExprTree const* const expression = length->GetRoot()) {
      GYxReals references = expression->GetReferences();
      for (OzeRef<GYxReal>& reference : references)
        reference = CopyOf(reference);
      text =
          GYxExprTree(expression->GetText(), references, {}, GYxUnitManager::Of(m_part.Document())).GetText();
    }
    return m_parameters[length] = m_part.NewLength(text, meaning::kSketchDistance);
  }

  SheetMetalPart const& m_part;
  OzeRef<GYxPlanarSketch> m_copy;
  std::map<OzeRef<GYxReal>, OzeRef<GYxReal>> m_parameters;
  std::map<OzeRef<GYxPoint2>, std::vector<OzeRef<GYxPoint2>>> m_points;  // from the plan's to the copy's
};

OzeRef<GYxReal> ParameterOf(PunchTool const& tool, PunchTool::Argument position)
{
  return OzeCast<GYxReal>(tool.Template()->GetArgs()[position]->GetParameter());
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
  OzeRef<GYxPlanarSketch> const plan =
      PlanCopy(part, placement,
               {{ParameterOf(options.tool, PunchTool::kThickness), ThicknessOf(solid)},
                {ParameterOf(options.tool, PunchTool::kDepth), depth}})
          .Of(*options.tool.Plan());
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
  }
  Finish(part, punch, transaction);
  return Punch(punch);
}

}  // namespace commands
