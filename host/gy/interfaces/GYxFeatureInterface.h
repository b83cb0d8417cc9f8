#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class GYxBrepId;
class GYxFeature;
class GYxFragment;
class OzeAuxData;
class OzeMetaType;

namespace GYxFeatExtLib {

using Bodies = std::vector<OzeRef<GYxBody>>;

// Gives a feature from an older document today's arguments; true when it got other ones. `storedVersion` is
// that of GYxFeature in the document.
using MigrationFunction = bool (*)(GYxFeature* feature, std::uint32_t storedVersion,
                                   IFxFeatExtLibUtil::PostMigrateAction* action);

// A feature, and picked entities of it that a pattern would not bring along.
struct OutsideInputs {
  OzeRef<GYxFeature> feature;
  std::vector<OzeRef<GYxBrepId>> ids;
};

// One object per feature kind, which answers what the host does not know about it. The numbered questions are
// those that the commands of an application ask before they copy, mirror or pattern a feature; the host
// itself gives them no meaning. Lists are appended to.
class GYxFeatureInterface {
public:
  using Feature = OzeRef<GYxFeature> const&;

  virtual ~GYxFeatureInterface() = default;

  virtual std::int32_t GetFeatureTypeId() = 0;
  virtual std::int32_t GetFeatureObjectType() = 0;
  virtual std::wstring GetFeatureDisplayName() = 0;
  virtual std::uint8_t GetLegacyFeatureTypeId() = 0;
  // The host calls the function when all objects of an older document are restored.
  virtual MigrationFunction GetMultiBodyMigrationFunction() = 0;
  // Hands a feature from an older document, with the arguments as stored, to the migrators that it needs.
  virtual void RegisterForMigration(Feature feature, OzeMetaType const* stored,
                                    std::uint32_t storedVersion) = 0;
  virtual bool FeatureQuery07(Feature feature) = 0;
  virtual void FeatureList08(GYxNodes& cleared, void*, Feature feature) = 0;
  virtual bool FeatureQuery09() = 0;
  // Whether it has any; they go into the set, when there is one.
  virtual bool HasInputBodies(Feature feature, GYxNodeSet* bodies);
  // `position`: that of the first body set among its in-out arguments.
  virtual bool HasOutputBodySet(Feature feature, std::int32_t& position);
  // For data that an application keeps beside its features. This host has none.
  virtual void FeaturePostRestoreMigrateAuxData(Feature, OzeAuxData*) {}
  virtual bool FeatureQuery13(Feature feature) = 0;
  virtual void FeatureNotify14(Feature feature) = 0;
  virtual void FeatureNotify15(Feature feature) = 0;
  virtual bool FeatureQuery16(Feature feature) = 0;
  virtual bool FeatureQuery17(Feature feature) = 0;
  virtual IFxFeatExtLibUtil::ComputeStrategy GetComputeStrategy(Feature feature, bool optimized) = 0;
  // True, with the first of them, when the feature stands on something that none of `patterned` made.
  virtual bool FindInputsOutsidePattern(Feature feature, GYxNodes const& patterned, void*,
                                        OutsideInputs& outside) = 0;
  virtual bool FeatureQuery20(Feature feature) = 0;
  virtual bool FeatureQuery21(Feature feature) = 0;
  virtual bool FeatureQuery22() = 0;
  virtual IFxFeatExtLibUtil::OperationEnum GetOperation(Feature feature) = 0;
  virtual bool FeatureQuery24(Feature feature) = 0;
  virtual bool FeatureQuery25(Feature feature) = 0;
  virtual bool FeatureQuery26(Feature feature) = 0;
  virtual bool FeatureQuery27(Feature feature, bool flag, bool& out) = 0;
  // The fragment in which the feature is defined, for kinds that have one.
  virtual bool GetDefinitionFragment(Feature feature, OzeRef<GYxFragment>& fragment, bool& isTemplate) = 0;
  virtual bool FeatureQuery29() = 0;
  virtual int FeatureQuery30() = 0;
  virtual bool FeatureQuery31(Feature feature) = 0;
  // What it reads and writes besides its states.
  virtual void GetExtraDependencies(Feature, GYxDependencies*) {}
  virtual void GetExtraDependents(Feature, GYxDependencies*) {}
  virtual bool IsFeatureValidInSheetMetalEnvironment(Feature) { return true; }
  virtual bool CanFeatureDisplayInBrowserUnderBodyNode(Feature) { return true; }
  // Nodes that are rolled back with it.
  virtual void GetAdditionalNodesForStopNode(Feature, GYxNodeSet&) {}
  // The bodies that it reads: by default those that it changes.
  virtual void GetInputBodies(Feature feature, Bodies& bodies) { GetTargetBodies(feature, bodies); }
  // The bodies that it changes: by default all in its in-out arguments.
  virtual void GetTargetBodies(Feature feature, Bodies& bodies);
  virtual void GetConsumedBodies(Feature, Bodies&) {}
  virtual IFxFeatExtLibUtil::TypeOfBody TypeOfOutputBody(Feature) { return IFxFeatExtLibUtil::kDefaultBody; }
  // The position of its first body argument, or -1.
  virtual std::int32_t GetBodyIndex(Feature feature);
  virtual bool MultipleBodiesAllowed(Feature feature);
  virtual void GetFeatureInputBodies(Feature feature, Bodies& bodies) { GetInputBodies(feature, bodies); }
  // By default every real among its input arguments.
  virtual void GetFeatureInputParameters(Feature feature, GYxNodeSet& parameters);
};

struct FeatureInterfaceInfo {
  std::wstring name;
  BLxGUID guid;  // of the kind's template
  GYxFeatureInterface* interface = nullptr;
};

// The interfaces stay their makers' and must outlive their registration.
struct GYxFeatureInterfaceMap {
  // A record takes the place of an earlier one with its GUID.
  static void RegisterFeatures(std::vector<FeatureInterfaceInfo> const& records);
  // By GUID alone.
  static void RemoveFeatures(std::vector<FeatureInterfaceInfo> const& records);
  // Null for an unknown kind.
  static GYxFeatureInterface* Find(BLxGUID const& templateGuid);
  // In order of registration.
  static std::vector<FeatureInterfaceInfo> const& All();
};

IFxFeatExtLibUtil::OperationEnum ConvertOperationEnumValue(std::uint32_t operation);
// The identifiers upstream of the feature, up to the next feature; false when there are none.
bool GetPredecessorBrepIds(OzeRef<GYxFeature> const& feature, GYxNodeSet& ids);
// The features that made what the identifier names.
void GetPredecessorFeatures(OzeRef<GYxBrepId> const& id, GYxNodes& features);

}  // namespace GYxFeatExtLib
