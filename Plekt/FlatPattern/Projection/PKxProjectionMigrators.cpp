// Projection flat patterns of older documents. The oldest lay in the folded part's own fragment, and until a
// part could have several, its settings held their body, wires and tags.

#include "Plekt/FlatPattern/Projection/PKxProjectionMigrators.h"

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/FlatPattern/Projection/PKxProfile.h"
#include "Plekt/FlatPattern/Projection/PKxProfileState.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Settings/PKxSettingsPackets.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeRoots.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"

namespace {

using Packet = PKxUserSettingsAttributeMigrationMultiFlatPacket;

// The node is one of the folded part or of its flat pattern.
Packet const* FindMultiFlatPacket(GYxNode const& node)
{
  return OzeMigrationPacket::Find<Packet>(PKxUtil::GetMetalBendSettings(node.GetFragment()));
}

std::vector<OzeRef<OzeKernelEntityContainer>> RootlessContainers(OzeSegment const* bodies)
{
  std::vector<OzeRef<OzeKernelEntityContainer>> containers;
  if (bodies && bodies->IsAvailable() && !bodies->GetRoot())
    for (OzeRef<OzeVMeta> const& object : bodies->Objects())
      if (auto const container = OzeCast<OzeKernelEntityContainer>(object))
        containers.push_back(container);
  return containers;
}

class PKxFlatPatternMigrator final : public PKxMigrator {
public:
  PKxFlatPatternMigrator() : PKxMigrator(L"PKxFlatPatternMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxFullFlatPatternProj> const& node : Waiting<PKxFullFlatPatternProj>(context)) {
      node->MarkEdited(false);
      if (!node->GetFlatPatternPart() && node->GetFragment()) {
        node->SetFlatPatternPart(NewPart(*node));
        MoveIntoItsPart(node);
      }
      if (OzeRef<GYxPart> const part = node->GetFlatPatternPart(); part && part->GetStoredSolidBody()) {
        part->GetStoredSolidBody()->SetFlag(GYxBody::kFlatPatternSolid);
        for (auto const& container : RootlessContainers(part->GetBRepSegment()))
          part->GetBRepSegment()->SetRoot(0, container);
      }
    }
  }

private:
  static OzeRef<GYxPart> NewPart(PKxFullFlatPatternProj const& node)
  {
    OzeDatabase& document = *node.GetSegment()->GetDatabase();
    OzeSegment* const bodies = document.MakeSegment(PKxFlatPatternPartAttribute::BREP_SegName());
    if (auto const wrapper = OzeCast<OzeKernelEntityWrapper>(bodies->GetRoot());
        wrapper || !bodies->GetRoot()) {
      auto const container = OzeNew<OzeKernelEntityContainer>(bodies);
      if (wrapper)
        container->AddWrapper(wrapper);
      bodies->SetRoot(0, container);
    }
    auto const part = OzeNew<GYxPart>(node.GetSegment(), L"", bodies);
    if (!document.GetMainSegment()->GetRoot(OzeRoots::kFlatPatternPart))
      document.GetMainSegment()->SetRoot(OzeRoots::kFlatPatternPart, part);
    return part;
  }

  static void MoveIntoItsPart(OzeRef<PKxFullFlatPatternProj> const& node)
  {
    OzeRef<GYxFeature> const extrusion = node->GetExtrusionFeature();
    OzeRef<GYxPlanarSketch> const sketch = node->GetFlatPatternSketch();
    auto const profile = node->GetFragment()->FirstPredecessor<PKxProfile>(extrusion);
    if (!profile || !sketch)
      return;

    // The extrusion goes first, while its id is free: the blank's faces are named after it.
    OzeRef<GYxFragment> const flat = node->GetFlatPatternFragment();
    GYxNodes moving{extrusion,
                    extrusion->GetState<GYxState>(PKxExtrusion::kFlip),
                    sketch->GetTransform(),
                    sketch,
                    sketch->GetNormal(),
                    node->GetProfileState(),
                    profile->GetWireSet(),
                    profile};
    std::ranges::copy(sketch->GetGeometries(), std::back_inserter(moving));
    std::ranges::copy(sketch->GetConstraints(), std::back_inserter(moving));
    if (profile->GetWireSet())
      std::ranges::copy(profile->GetWireSet()->GetWires(), std::back_inserter(moving));
    Packet const* const packet = FindMultiFlatPacket(*node);
    if (packet)
      moving.insert(moving.end(), {packet->bendWires, packet->nonProfileWires});
    for (OzeRef<GYxNode> const& each : moving)
      flat->Add(each);
    profile->UnsetSinkerFlag();
    extrusion->UnsetSinkerFlag();

    OzeRef<GYxPart> const part = node->GetFlatPatternPart();
    if (packet && packet->flatBody && packet->flatBody != node->GetBody()) {
      part->GetStoredSolidBody()->SetModelerBody(packet->flatBody->GetModelerBody());
      Oze::Delete(packet->flatBody);
    }
    auto const distance = OzeNew<GYxReal>(node, flat);
    auto const features = OzeNew<PKxTransformedFeatureListState>(node, flat);
    extrusion->SetState(PKxExtrusion::kBlank, part->GetStoredSolidBody());
    extrusion->SetState(PKxExtrusion::kDistance, distance);
    extrusion->SetState(PKxExtrusion::kTransferredFeatures, features);
    node->SetDistance(distance);
    node->SetFeatureList(features);
    node->MarkBehind();  // it gives the distance its value

    OzeNew<PKxFlatPatternPartAttribute>(node, flat, GYxPart::Of(*node), node);
    (void)part->MakeBrowserVisible(extrusion);
  }
} partMigrator;

class PKxdataMMultiFlatMigrator final : public PKxMigrator {
public:
  PKxdataMMultiFlatMigrator() : PKxMigrator(L"PKxdataMMultiFlatMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxFullFlatPatternProj> const& node : Waiting<PKxFullFlatPatternProj>(context)) {
      Packet const* const packet = FindMultiFlatPacket(*node);
      if (!packet)
        continue;
      for (auto const& [tag, geometry] : packet->bendWireTagMap)
        node->SetSketchGeomFromBendWireTag(geometry, tag);
      if (node->GetProfileState())
        node->GetProfileState()->SetFlatPattern(node);
      if (OzeRef<GYxFeature> const extrusion = node->GetExtrusionFeature()) {
        extrusion->SetState(PKxExtrusion::kBendWires, packet->bendWires);
        extrusion->SetState(PKxExtrusion::kNonProfileWires, packet->nonProfileWires);
      }
    }
  }
} wiresMigrator;

class PKxProfileMultiFlatMigrator final : public PKxMigrator {
public:
  PKxProfileMultiFlatMigrator() : PKxMigrator(L"PKxProfileMultiFlatMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxProfile> const& profile : Waiting<PKxProfile>(context))
      if (Packet const* const packet = FindMultiFlatPacket(*profile))
        profile->SetNonProfileBodySet(packet->nonProfileWires);
  }
} profileMigrator;

}  // namespace

void EnsurePartBodyContainer(GYxPart const& part)
{
  if (auto const containers = RootlessContainers(part.GetBRepSegment()); !containers.empty())
    part.GetBRepSegment()->SetRoot(0, containers.front());
}
