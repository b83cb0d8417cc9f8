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
class KyGePlanarEnt;
class PKxSheetMetalFace;
class TJxBODY;
class TJxEDGE;
class TJxFACE;
class TJxPartition;
struct KyGePoint3d;
struct KyGeVector3d;

namespace tjx {
enum Bool_type : std::int32_t;
}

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

  // ---- Connection edges, outlines and merge marks (PKxUtilConnections.cpp)
  //
  // Lists are appended to. The two sides of a joint come as edges, each with the piece of side face that runs
  // along it; edges that are curved, repeated or without a side face are passed over.

  // Sorts the edges onto the two plates of a joint, by the way their side faces look.
  static void GetSeparateEdgeSets(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness,
                                  std::vector<PKxSheetMetalFace>& facesA,
                                  std::vector<PKxSheetMetalFace>& facesB, std::vector<TJxEDGE>& edgesA,
                                  std::vector<TJxEDGE>& edgesB);
  // Pairs each edge with the nearest one that overlaps it. An edge that is left over is paired with all that
  // overlap it, so it can come several times.
  static void GetMatchingConnectionEdges(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness,
                                         std::vector<PKxSheetMetalFace>& facesA,
                                         std::vector<PKxSheetMetalFace>& facesB, std::vector<TJxEDGE>& edgesA,
                                         std::vector<TJxEDGE>& edgesB);
  // One more edge set, unless it would be empty: the straight edges of the plate's broad faces that lie on
  // the closed wire, in the order of the wire's tags.
  static BLxResult CollectPlateEdgesAlongWire(TJxBODY const& plate, TJxBODY const& wire,
                                              KyGePlanarEnt const& plane, double thickness,
                                              std::vector<std::vector<TJxEDGE>>& edgeSets);
  // A boolean of the areas within two closed wires of one plane; the tool is used up. The blank is a sheet
  // afterwards, or with `uncover` a wire again. An intersection or difference that has no area, or all that
  // of the larger operand, is of no use: then the blank is empty.
  static BLxResult BooleanWireWire(TJxBODY const& tool, TJxBODY& blank, tjx::Bool_type kind, bool uncover);
  // The closed outline of a bend relief from `origin`, in the plane of the unit vectors u and w. Rectangular:
  // `length` along u, `depth` along w. Else half an ellipse over `width` along u, bulging by `depth` against
  // w; a quarter when the length exceeds the width; none (a status) unless the width exceeds the depth.
  // `markEdges` gives the sides of a rectangle their roles.
  static BLxResult BuildBendReliefEdgeWire(KyGeVector3d const& u, KyGeVector3d const& w,
                                           KyGePoint3d const& origin, double width, double depth,
                                           double length, bool rectangular, TJxBODY& wire,
                                           OzeRef<TJxPartition> const& partition, bool markEdges);
  // A copy of the face's outer loop and, with `allLoops`, of its holes.
  static BLxResult MakeOuterLoopWire(TJxFACE const& face, TJxBODY& wire, bool allLoops);
  // Both keep the side faces at the ends of bends from merging with those of the plates: of all bends of a
  // sheet of this thickness, or of all cylinders along the axis.
  static void SetNoCombineOnCommonEdges(TJxBODY const& body, double thickness);
  static void SetNoCombineOnBendEdges(TJxBODY const& body, KyGeVector3d const& axis);
};
