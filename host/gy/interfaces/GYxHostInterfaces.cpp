/*
 * Implements the interfaces that the host offers and makes them available through static objects
 * at the end. Three are single objects for the whole process; the other three are created through
 * makers and reach their part through the database of their document. Questions about a feature go
 * from its template GUID to the registered feature interface, which gives the answer. An
 * unregistered kind is no error: it yields 0, kRecompute or nothing appended.
 */
#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeInterface.h"
#include "host/oze/OzeRef.h"
#include "host/oze/OzeRoots.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/wd/WDxFeatureId.h"

// The interfaces that the host itself offers.

namespace {

using GYxFeatExtLib::GYxFeatureInterface;
using GYxFeatExtLib::GYxFeatureInterfaceMap;

// Null both for an empty feature and for a kind that nobody registered, so callers need one test
// for the two cases.
GYxFeatureInterface* InterfaceOf(OzeRef<GYxFeature> const& feature)
{
  return feature ? GYxFeatureInterfaceMap::Find(feature->GetTemplateGUID()) : nullptr;
}

OzeRef<GYxPart> PartAt(OzeDatabase const* document, std::uint32_t root)
{
  return OzeCast<GYxPart>(document->GetMainSegment()->GetRoot(root));
}

class FeatExtLibUtil final : public OzeStatic<IFxFeatExtLibUtil> {
public:
  FeatExtLibUtil() : OzeStatic(BLxGuidForIFxFeatExtLibUtil()) {}

  std::uint16_t GetFeatureType(OzeRef<GYxFeature> feature) override
  {
    GYxFeatureInterface* const kind = InterfaceOf(feature);
    // The kind's 32-bit id is cut to 16 bits, so an id must lie between 1 and 65535 to come back
    // unchanged and distinct from the 0 for unknown.
    return kind ? static_cast<std::uint16_t>(kind->GetFeatureTypeId()) : 0;
  }

  std::uint16_t GetFeatureType(std::wstring const& displayName) override
  {
    // Compares the name in the record, not the one the interface reports. When two records share a
    // name, the one registered first wins.
    for (auto const& record : GYxFeatureInterfaceMap::All()) {
      if (record.interface && record.name == displayName)
        return static_cast<std::uint16_t>(record.interface->GetFeatureTypeId());
    }
    return 0;
  }

  bool IsFeatureOfType(std::wstring const& displayName, OzeRef<GYxFeature> feature) override
  {
    // Asks the template and not the registry, so it also works for a kind without a feature
    // interface. An empty name matches nothing.
    return !displayName.empty() && feature && feature->GetTemplate() &&
           feature->GetTemplate()->GetDisplayName() == displayName;
  }

  bool HasHolePlacement(OzeRef<GYxFeature> feature) override
  {
    return feature && feature->GetTemplateGUID() == GYxHole::g_guid;
  }

  ComputeStrategy GetComputeStrategy(OzeRef<GYxFeature> feature, bool optimized) override
  {
    GYxFeatureInterface* const kind = InterfaceOf(feature);
    return kind ? kind->GetComputeStrategy(feature, optimized) : kRecompute;
  }

  void GetBodies(OzeRef<GYxFeature> feature, std::vector<OzeRef<GYxBody>>& bodies) override
  {
    GYxFeatureInterface* const kind = InterfaceOf(feature);
    if (!kind)
      return;
    // The list may arrive filled, so growth is measured instead of emptiness. With 2 bodies on
    // entry, a size still 2 after the targets brings in the input bodies; a size of 3 does not.
    std::size_t const before = bodies.size();
    kind->GetTargetBodies(feature, bodies);
    if (bodies.size() == before)
      kind->GetInputBodies(feature, bodies);
  }

  void GetInputParameters(OzeRef<GYxFeature> feature, GYxNodeSet& parameters) override
  {
    if (GYxFeatureInterface* const kind = InterfaceOf(feature))
      kind->GetFeatureInputParameters(feature, parameters);
  }

  void GetFeatureNodes(OzeRef<GYxFeature> feature, GYxNodeSet& nodes) override
  {
    // Goes in before the kind is looked up, so a feature of an unregistered kind still yields
    // itself.
    nodes.insert(feature);
    GetInputParameters(feature, nodes);
  }
};

class UnitUtil final : public OzeStatic<IFxUnitUtil> {
public:
  UnitUtil() : OzeStatic(BLxGuidForIFxUnitUtil()) {}

  OzeRef<GYxUnitManager> GetUnitManager(OzeRef<GYxPart> part) override
  {
    return GYxUnitManager::LookupUnitManager(part);
  }
};

class BodyManagerUtil final : public OzeStatic<IFxBodyManagerUtil> {
public:
  BodyManagerUtil() : OzeStatic(BLxGuidForIFxBodyManagerUtil()) {}

  void GetBodies(OzeRef<GYxPart> part, std::vector<std::uint32_t>& ids) override
  {
    // The part is used without a test, here and in IsExcluded, so callers must pass one that is
    // not empty.
    for (OzeRef<GYxBody> const& solid : part->GetSolidBodies())
      ids.push_back(solid->GetNodeId());
  }

  bool IsExcluded(OzeRef<GYxPart> part, std::uint32_t id) override
  {
    OzeRef<GYxBody> const body = part->GetBody(id);
    // True in two cases: the part has no body with this id, or it has one without a modeler body.
    return !body || !body->GetModelerBody();
  }
};

class PartOfDocument final : public OzePerDocument<IFxPart> {
public:
  PartOfDocument() : OzePerDocument(BLxGuidForIFxPart()) {}

  // Both parts are roots of the document's main segment and are looked up anew on each call, so a
  // flat pattern created later is found without any notice to this object.
  OzeRef<GYxPart> GetPart() override { return PartAt(GetDatabase(), OzeRoots::kPart); }
  OzeRef<GYxPart> GetFlatPatternPart() override { return PartAt(GetDatabase(), OzeRoots::kFlatPatternPart); }
};

class BodyOfDocument final : public OzePerDocument<IFxBody> {
public:
  BodyOfDocument() : OzePerDocument(BLxGuidForIFxBody()) {}

  TJxBrepComponent* GetBrepComponent() override
  {
    return GYxFeatureTypeUtil::GetBrepComponent(PartAt(GetDatabase(), OzeRoots::kPart));
  }
};

class FeatureTypesOfDocument final : public OzePerDocument<IFxFeatureType> {
public:
  FeatureTypesOfDocument() : OzePerDocument(BLxGuidForIFxFeatureType()) {}

  std::uint16_t GetFeatureType(WDxFeatureTag const& ownerPath) override
  {
    OzeRef<GYxPart> const part = PartAt(GetDatabase(), OzeRoots::kPart);
    // The path is resolved in the part's fragment. If that gives an empty feature, GetFeatureType
    // turns it into 0, the same answer as for a document without a part.
    return part ? IFxFeatExtLibUtil::Get().GetFeatureType(
                      GYxFeatureUtil::GetFeature(ownerPath, part->GetFragment()))
                : 0;
  }
};

// Constructed during static initialization, in this order. Static objects of other files must not
// count on Get() in their constructors, since the order between files is not fixed.
FeatExtLibUtil g_featExtLibUtil;
UnitUtil g_unitUtil;
BodyManagerUtil g_bodyManagerUtil;
// Makers stand here in place of objects because these classes depend on GetDatabase(), which
// differs from document to document.
OzeInterfaceMaker<PartOfDocument> g_partMaker;
OzeInterfaceMaker<BodyOfDocument> g_bodyMaker;
OzeInterfaceMaker<FeatureTypesOfDocument> g_featureTypesMaker;

}  // namespace

IFxFeatExtLibUtil& IFxFeatExtLibUtil::Get()
{
  return g_featExtLibUtil;
}
