#include "Plekt/Main/Migration/PKxThicknessDimension.h"

#include <optional>

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

struct Place {
  KyGePoint3d start, end;
  KyGeMatrix3d frame;
};

bool StartsBody(GYxFeature const& feature, std::size_t operationArgument)
{
  auto const operation = feature.GetState<GYxOperationEnum>(operationArgument);
  return operation && operation->GetValue() == kNewBody;
}

TJxBODY WireOf(GYxFeature const& feature, std::size_t argument)
{
  auto const wire = feature.GetState<GYxWire>(argument);
  return wire ? wire->GetModelerBody() : TJxBODY();
}

// Across the sheet, along `d`. The face of a contour flange has its profile across the sheet: there `d` runs
// along the bends.
std::optional<Place> PlaceOnPlate(GYxFeature const& plate, double thickness)
{
  TJxBODY const profile = WireOf(plate, PKxPlate::kProfile);
  auto const direction = plate.GetState<GYxVector3>(PKxPlate::kDirection);
  KyGePoint3d first, second;
  if (!StartsBody(plate, PKxPlate::kOperation) || !direction ||
      !tjx::find_point_on_wirebody(profile, first, 0))
    return {};
  KyGeVector3d const d = direction->GetVector();
  auto const across = [&](KyGeVector3d const& sheet, double startInThicknesses) {
    KyGeVector3d const through = sheet * thickness;
    KyGePoint3d const start = first + through * startInThicknesses;
    return Place{start, start + through, GYxFrameOf(KyGePlane(first, sheet.perpVector()))};
  };

  if (plate.FindAttribute<GYxBrowserCFlangeChildAttribute>())
    return tjx::find_point_on_wirebody(profile, second, 1)
               ? std::optional(across((first - second).normal().crossProduct(d.normal()), 0))
               : std::nullopt;

  constexpr std::array kStartByOffsetDirection{0.0, -1.0, -0.5};  // along, reversed, symmetric
  auto const side = plate.GetState<GYxEnum>(PKxPlate::kOffsetDirection);
  return side && side->GetValue() < kStartByOffsetDirection.size()
             ? std::optional(across(d, kStartByOffsetDirection.at(side->GetValue())))
             : std::nullopt;
}

// The section is the outline of the sheet: an edge at one of its ends runs across.
std::optional<Place> PlaceOnRoll(GYxFeature const& roll)
{
  auto const normal = roll.GetState<GYxVector3>(PKxContourRoll::kProfileNormal);
  if (!StartsBody(roll, PKxContourRoll::kOperation) || !normal)
    return {};
  std::vector<TJxEDGE> edges = tjx::get_all_edges(tjx::get_wire(WireOf(roll, PKxContourRoll::kSection)));
  std::erase_if(edges, [](TJxEDGE const& edge) {
    return !WDxNameUtil::GetGenTag(WDxNameUtil::FindLeafGenTagAttrib(edge))
                .Has(WDxGenTag::kSheetMetal | WDxGenTag::kAcrossSheet);
  });
  if (edges.empty())
    return {};
  KyGePoint3d const start = tjx::edge_start_position(edges.back());
  return Place{start, tjx::edge_end_position(edges.back()),
               GYxFrameOf(KyGePlane(start, normal->GetVector()))};
}

// In the sketch of the first section, from its start.
std::optional<Place> PlaceOnLoft(GYxFeature const& loft, double thickness)
{
  auto const section = loft.GetState<GYxWire>(PKxLoftedFlange::kFirstSection);
  auto const path = section ? section->GetFragment()->ImmediatePredecessor<GYxPath>(section) : nullptr;
  OzeRef<GYxPlanarSketch> const sketch = path ? path->GetPlanarSketch() : nullptr;
  if (!StartsBody(loft, PKxLoftedFlange::kOperation) || !sketch)
    return {};
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(section->GetModelerBody());
  if (edges.empty())
    return {};
  KyGeMatrix3d const placement = sketch->GetTransform()->GetTransform();
  KyGePoint3d const start = tjx::edge_start_position(edges.front());
  return Place{start, start + placement * KyGeVector3d::kXAxis * thickness, placement};
}

void Show(OzeRef<GYxFeature> const& feature, std::size_t argument, std::optional<Place> const& place,
          OzeRef<GYxReal> const& thickness)
{
  auto const dimensions = feature->GetState<GYxFeatureDimInfoState>(argument);
  if (!dimensions || !place)
    return;
  auto const shown = OzeNew<GYxFeatureDimInfo>(feature, std::vector{place->start, place->end}, place->frame,
                                               GYxFeatureDimInfo::kLinear, thickness);
  dimensions->AddFeatureDimInfo(shown);
  if (auto* const application =
          Oze::InterfaceSet(feature)->Find<IFxDimensionUtil>(BLxGuidForIFxDimensionUtil()))
    application->DimensionAdded(
        dimensions, shown, static_cast<std::uint32_t>(dimensions->GetFeatureDimInfos().size() - 1), feature);
}

}  // namespace

void PKxAddThicknessDimension(OzeRef<GYxFeature> const& feature, OzeRef<GYxReal> const& thickness)
{
  if (!feature || !thickness)
    return;
  BLxGUID const kind = feature->GetTemplateGUID();
  if (kind == PKxPlate::g_guid)
    Show(feature, PKxPlate::kDimensions, PlaceOnPlate(*feature, thickness->GetValue()), thickness);
  else if (kind == PKxContourRoll::g_guid)
    Show(feature, PKxContourRoll::kDimensions, PlaceOnRoll(*feature), thickness);
  else if (kind == PKxLoftedFlange::g_guid)
    Show(feature, PKxLoftedFlange::kDimensions, PlaceOnLoft(*feature, thickness->GetValue()), thickness);
}
