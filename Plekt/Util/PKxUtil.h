#pragma once

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

class GYxBody;
class GYxComputeContext;
class GYxFeature;
class GYxFragment;
class GYxNode;
class GYxNodeSet;
class GYxPart;
class GYxReal;
class GYxScalar;
class PKxBaseFlangeFeature;
class PKxFeatureParameterCCAttribute;
class PKxSheetMetalRuleStyle;
class PKxSheetMetalRuleStyleState;
class PKxUserSettingsAttribute;

// What every sheet-metal feature needs. Each topic has a section here and a source of its own.
class PKxUtil {
public:
  // ---- Settings, rule styles and parameters (PKxUtilSettings.cpp)
  //
  // Empty references are valid arguments. What can't be found is answered as empty, false or 0.

  // Of the part; a flat pattern answers with those of its folded part.
  static OzeRef<PKxUserSettingsAttribute> GetMetalBendSettings(OzeRef<GYxNode> const&);
  static OzeRef<PKxUserSettingsAttribute> GetMetalBendSettings(OzeRef<GYxFragment> const&);
  static OzeRef<PKxUserSettingsAttribute> GetMetalBendSettings(OzeRef<GYxPart> const&);

  // The state that governs a body; of a feature that of its first body; of a flange that of its plate.
  static OzeRef<PKxSheetMetalRuleStyleState> GetSheetMetalRuleState(OzeRef<GYxBody> const&);
  static OzeRef<PKxSheetMetalRuleStyleState> GetSheetMetalRuleState(OzeRef<GYxFeature> const&);
  static OzeRef<PKxSheetMetalRuleStyleState> GetSheetMetalRuleState(OzeRef<PKxBaseFlangeFeature> const&);

  // The body's own rule style; empty when it follows the part.
  static OzeRef<PKxSheetMetalRuleStyle> GetBodySheetMetalStyleOverride(OzeRef<GYxBody> const&);
  static OzeRef<PKxSheetMetalRuleStyle> GetBodySheetMetalStyleOverride(OzeRef<GYxFeature> const&);
  // Gives the body a rule style of its own, or with an empty one lets it follow the part. A body without rule
  // style state gets one; the answer holds the states made. With `onlyWhenNew` one that exists is left alone.
  static std::vector<OzeRef<PKxSheetMetalRuleStyleState>> SetBodySheetMetalStyleOverride(
      OzeRef<GYxBody> const&, OzeRef<PKxSheetMetalRuleStyle> const&, bool onlyWhenNew);
  static std::vector<OzeRef<PKxSheetMetalRuleStyleState>> SetBodySheetMetalStyleOverride(
      OzeRef<GYxFeature> const&, OzeRef<PKxSheetMetalRuleStyle> const&);
  // In force for the body: its own, else the part's.
  static OzeRef<PKxSheetMetalRuleStyle> GetBodySheetMetalStyle(OzeRef<GYxBody> const&);
  static double GetBodyThickness(OzeRef<GYxBody> const&);
  // All have the same style of their own, or none has one.
  static bool CheckBodiesForMatchingStyles(std::vector<OzeRef<GYxBody>> const&);
  // The style whose expression a parameter of a private fragment carries.
  static OzeRef<PKxSheetMetalRuleStyle> GetPrivateParameterStyle(OzeRefConst<GYxScalar> const&);
  // It is the thickness of a rule style state.
  static bool IsThicknessReferenceParameter(OzeRef<GYxReal> const&);

  // No length of a feature is taken as smaller than this, in centimetres.
  static constexpr double kMinimumLength = 0.0001;
  // The value, kMinimumLength at least; the kernel's resolution for a missing real.
  static double GetClampedRealValue(OzeRef<GYxReal> const&);
  static double GetBendRadius(double radius);

  // Appends them in order of creation: with a body only those that work on it, without `all` only those that
  // are active in the history.
  static void GetAllSheetMetalFeatures(OzeRef<GYxFragment> const&, OzeRef<GYxBody> const&,
                                       std::vector<OzeRef<GYxFeature>>& features, bool all);
  // Adds to each body's set the parameters of its features, and the thickness of its rule style state.
  // Without `anyBody` only bodies with a style of their own get those of features; `all` is as above.
  static void MakeBodyParamsMap(OzeRef<GYxFragment> const&, std::map<OzeRef<GYxBody> const, GYxNodeSet>&,
                                bool anyBody, bool all);
  // The first body of the first active feature that takes the parameter. An empty fragment: the parameter's.
  static OzeRef<GYxBody> GetParameterBody(OzeRef<GYxScalar> const&, OzeRef<GYxFragment> const&);
  // The part's closed solids; `ids` may be null.
  static int NumNonEmptySolids(OzeRef<GYxPart> const&, std::set<std::uint32_t>* ids);
  // Appends the bodies that were joined into this one, each once, depth first.
  static void GetConsumedBodiesRecursively(OzeRef<GYxBody> const&, std::vector<OzeRef<GYxBody>>& consumed);
  static bool IsNonEditableElement(OzeRef<GYxNode> const&);
  // The context's, made when it has none; null for a flat pattern.
  static PKxFeatureParameterCCAttribute* GetParameterComputeAttribute(GYxComputeContext*,
                                                                      OzeRef<GYxPart> const&);
};
