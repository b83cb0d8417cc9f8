#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeRef.h"

namespace {

template <class T>
OzeRef<T> Before(OzeRef<GYxNode> const& node)
{
  return node && node->GetFragment() ? node->GetFragment()->ImmediatePredecessor<T>(node) : nullptr;
}

OzeRef<GYxWire> ProfileWireOf(OzeRef<GYxFeature> const& plate)
{
  return plate && plate->GetTemplateGUID() == PKxPlate::g_guid ? plate->GetState<GYxWire>(PKxPlate::kProfile)
                                                               : nullptr;
}

}  // namespace

OzeRef<GYxPlanarSketch> PKxUtil::FindWireProfileSketch(OzeRef<GYxNode> const& wire)
{
  auto const extractor = Before<GYxBoundaryExtractor>(wire);
  auto const profile = extractor ? Before<GYxProfile>(extractor->GetWireSet()) : nullptr;
  return profile ? profile->GetPlanarSketch() : nullptr;
}

OzeRef<GYxPlanarSketch> PKxUtil::GetFeatureProfileSketch(OzeRef<GYxFeature> const& plate)
{
  return FindWireProfileSketch(ProfileWireOf(plate));
}

OzeRef<PKxFlangeProfile> PKxUtil::GetWireFlangeProfile(OzeRef<GYxNode> const& wire)
{
  if (auto const direct = Before<PKxFlangeProfile>(wire))
    return direct;
  OzeRef<GYxPlanarSketch> const sketch = FindWireProfileSketch(wire);
  auto const aligner = sketch ? OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(sketch)) : nullptr;
  return aligner ? Before<PKxFlangeProfile>(aligner->PlaneInput()) : nullptr;
}

OzeRef<PKxFlangeProfile> PKxUtil::GetPlateFlangeProfile(OzeRef<GYxFeature> const& plate)
{
  return GetWireFlangeProfile(ProfileWireOf(plate));
}

OzeRef<PKxContourFlangeProfile> PKxUtil::GetPlateContourProfile(OzeRef<GYxFeature> const& plate)
{
  return Before<PKxContourFlangeProfile>(ProfileWireOf(plate));
}

OzeRef<GYxFeature> PKxUtil::FindPlateOfFlangeProfile(OzeRef<PKxFlangeProfile> const& profile)
{
  if (!profile || !profile->GetFragment())
    return {};
  OzeRef<GYxWire3d> wire = profile->GetWire();
  if (!wire && profile->GetWireSet())
    wire = profile->GetFragment()->FirstSuccessor<GYxWire3d>(profile->GetWireSet());
  GYxNodeSet readers;
  profile->GetFragment()->GetImmediateDependents(wire, readers);
  for (OzeRef<GYxNode> const& reader : readers) {
    auto const feature = OzeCast<GYxFeature>(reader);
    if (feature && feature->GetTemplateGUID() == PKxPlate::g_guid)
      return feature;
  }
  return {};
}
