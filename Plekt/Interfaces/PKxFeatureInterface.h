/*
 * Declares the base that turns a kind's constants into answers to the host. Each object is bound
 * to one kind when it is made and holds nothing about a particular feature; the feature comes in
 * with each call. The numbered yes-or-no queries mostly go through SaysYesTo, and a derived class
 * overrides those that need a look at the feature.
 */
#pragma once

#include <cstdint>
#include <string>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/oze/OzeRef.h"

class GYxFragment;
class OzeMetaType;

// The feature interface of a sheet-metal kind, as far as its answers are constants of the kind. Kinds that
// work some out derive from it.
class PKxFeatureInterface : public GYxFeatExtLib::GYxFeatureInterface {
public:
  // The id picks both the kind's record and its row of answers, and neither can be changed
  // afterwards.
  explicit PKxFeatureInterface(PKxFeatureKind::Id id);

  PKxFeatureKind const& Kind() const { return m_kind; }

  std::int32_t GetFeatureTypeId() override { return m_kind.id; }
  std::int32_t GetFeatureObjectType() override { return m_kind.objectType; }
  std::wstring GetFeatureDisplayName() override;
  std::uint8_t GetLegacyFeatureTypeId() override { return m_kind.legacyTypeId; }
  GYxFeatExtLib::MigrationFunction GetMultiBodyMigrationFunction() override;
  void RegisterForMigration(Feature feature, OzeMetaType const* stored, std::uint32_t storedVersion) override;

  IFxFeatExtLibUtil::ComputeStrategy GetComputeStrategy(Feature, bool optimized) override;
  bool FindInputsOutsidePattern(Feature feature, GYxNodes const& patterned, void*,
                                GYxFeatExtLib::OutsideInputs& outside) override;
  IFxFeatExtLibUtil::OperationEnum GetOperation(Feature feature) override;
  // Leaves the fragment and the flag as the caller passed them, so they mean nothing after a
  // false.
  bool GetDefinitionFragment(Feature, OzeRef<GYxFragment>&, bool&) override { return false; }
  bool CanFeatureDisplayInBrowserUnderBodyNode(Feature) override;
  IFxFeatExtLibUtil::TypeOfBody TypeOfOutputBody(Feature) override;

  // By the arguments of the kind: PKxFeatureBodies.cpp, PKxFeatureParameters.cpp.
  void GetTargetBodies(Feature feature, GYxFeatExtLib::Bodies& bodies) override;
  void GetInputBodies(Feature feature, GYxFeatExtLib::Bodies& bodies) override;
  void GetConsumedBodies(Feature feature, GYxFeatExtLib::Bodies& bodies) override;
  void GetFeatureInputParameters(Feature feature, GYxNodeSet& parameters) override;

  bool FeatureQuery07(Feature) override { return SaysYesTo(7); }
  // Replaces whatever the caller's list held with an empty one.
  void FeatureList08(GYxNodes& cleared, void*, Feature) override { cleared = GYxNodes(); }
  bool FeatureQuery09() override { return false; }
  bool FeatureQuery13(Feature) override { return SaysYesTo(13); }
  void FeatureNotify14(Feature) override {}
  void FeatureNotify15(Feature) override {}
  bool FeatureQuery16(Feature) override { return SaysYesTo(16); }
  bool FeatureQuery17(Feature) override { return SaysYesTo(17); }
  bool FeatureQuery20(Feature) override { return SaysYesTo(20); }
  bool FeatureQuery21(Feature) override { return SaysYesTo(21); }
  bool FeatureQuery22() override { return false; }
  bool FeatureQuery24(Feature) override { return SaysYesTo(24); }
  bool FeatureQuery25(Feature) override { return SaysYesTo(25); }
  bool FeatureQuery26(Feature) override { return SaysYesTo(26); }
  // The assignment is intended: it sets the caller's flag to false and returns the same false.
  bool FeatureQuery27(Feature, bool, bool& out) override { return out = false; }
  bool FeatureQuery29() override { return SaysYesTo(29); }
  int FeatureQuery30() override { return 14; }
  bool FeatureQuery31(Feature) override { return true; }

  // Public because the table in the source file names this type from outside the class. The
  // definition stays there, so changing a row doesn't touch this header.
  struct Answers;

private:
  bool SaysYesTo(int question) const;

  PKxFeatureKind const& m_kind;
  // Refers to a row of a constant table, which outlives the object. The reference members also
  // rule out assigning one interface to another.
  Answers const& m_answers;
};
