#pragma once

#include <string>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureId.h"

class GYxComputeContext;
class GYxFeature;
class GYxFragment;
class GYxNode;
class GYxGeometry2;
class GYxPart;
class GYxWire3d;
class PKxBendAngleRepType;
class PKxSheetMetalUnfoldStyle;
class PKxTransformedFeatureListState;
class PKxUnfoldStyleState;
class PKxUserSettingsAttribute;
class TJxBODY;
class TJxEDGE;
class TJxFACE;
class TJxUnfold;
struct KyGeMatrix3d;
struct KyGePoint3d;
struct PKxDeselInstance;
struct PKxUnrolledRolls;
namespace tjx {
struct TJxBendLine;
}

// What the flat pattern and the features that prepare it need. Each topic has a section here and a source of
// its own.
class PKxFlatPatternUtils {
public:
  // ---- Unfold styles of single bends (PKxFlatPatternUtilsStyles.cpp)
  //
  // A feature may have an unfold style of its own. It stamps the style's names on the bend faces that it
  // makes, and whoever unfolds asks the face, not the feature. A feature that follows the part stamps that
  // too.

  // Stamps the curved faces of the feature; with an empty tag, the body. Always true.
  static bool AddLocalUnfoldSettingsAttr(TJxBODY const&, WDxFeatureTag const&,
                                         OzeRef<PKxUnfoldStyleState> const&);
  static bool AddLocalUnfoldSettingsAttr(TJxBODY const&, WDxFeatureTag const&, bool ownStyle,
                                         std::wstring const& internalName, std::wstring const& styleName);
  // False, and no stamp, unless the face is a cylinder or a cone.
  static bool AddLocalUnfoldSettingsAttr(TJxFACE const&, OzeRef<PKxUnfoldStyleState> const&);
  // `found`: the face has a style of its own, which `style` then is. The node is any of the document. Fails,
  // with the style's name, when the document has lost that style.
  static BLxResult GetLocalUnfoldSettings(OzeRef<GYxNode> const&, TJxFACE const&, bool& found,
                                          OzeRef<PKxSheetMetalUnfoldStyle>& style);
  // Gives `target` the part's unfold style, and each bend of `analysed` that has its own style that one. The
  // answer is the first failure of GetLocalUnfoldSettings; such a bend gets the part's style.
  static BLxResult SetupUnfoldDeformations(TJxUnfold const& analysed, TJxUnfold& target,
                                           OzeRef<PKxUserSettingsAttribute> const&);

  // ---- Transitions and corner reliefs of single edges (PKxFlatPatternUtilsEdges.cpp)
  //
  // The edge's own mark holds; else the feature of the folded part that shaped it is asked. False: the part's
  // settings apply.

  enum TransitionKind : std::int32_t { kNoTransition, kArcTransition, kSmoothTransition, kLineTransition };
  // Of a value of PKxBendTransitionType.
  static TransitionKind TransitionKindOf(std::int32_t transitionType);
  // The radius counts only for an arc.
  static bool GetBendDataOfEdge(GYxFragment const& folded, TJxEDGE const&, TransitionKind& kind,
                                double& radius);
  // `type` is a value of PKxReliefType; `version` the birthday of who made the corner, -1 when unknown.
  static bool GetCornerDataOfEdge(GYxFragment const& folded, TJxEDGE const&, std::int32_t& type, double& size,
                                  std::int32_t& version);
  // The newest seam, bend or fold with a transition that has changed the face. May be empty.
  static OzeRef<GYxFeature> GetTransitionModifierOfFace(TJxFACE const&, GYxFragment const& folded);

  // ---- The history (PKxFlatPatternUtilsHistory.cpp)

  // The features after this one that are entries of the browser by themselves, suppressed ones too.
  static std::vector<OzeRef<GYxFeature>> GetTopLevelNodesInComputeOrder(OzeRef<GYxFeature> const& after);
  // The motion by which the later folds that list the feature have taken it to where it is now.
  static BLxResult CollectFoldTransforms(OzeRef<GYxFeature> const& feature, KyGeMatrix3d& motion);

  // ---- Which feature is the flat pattern (PKxFlatPatternUtilsFeatures.cpp)

  static bool IsQRNFlatPatternFeature(OzeRef<GYxFeature> const& feature);
  // The extrusion of a projection flat pattern.
  static bool IsDataMFlatPatternFeature(OzeRef<GYxFeature> const& feature);
  // It is the node id of that extrusion in the part's document.
  static bool IsFlatPatternExtrusionNode(std::uint32_t nodeId, OzeRef<GYxPart> const& part);
  // The curve of its sketch that a bend wire was made of. Any other part than a flat-pattern part leaves
  // `geometry` alone. Answers whether that is set.
  static bool GetSketchGeomFromWireTag(OzeRef<GYxPart> const& flatPart, std::uint32_t wireTag,
                                       OzeRef<GYxGeometry2>& geometry);

  // ---- Features made anew on a blank (PKxFlatPatternUtilsFeatures.cpp)
  //
  // The context has a surrogate attribute. The folded part stays as it is, with its health and its history.
  // What can't be made gives the warning kFeatureNotTransferred, and the others are made all the same.

  // `blank` may come back as another body.
  static BLxResult BuildTransferredFeatureBodies(GYxComputeContext* context,
                                                 OzeRef<PKxTransformedFeatureListState> const& list,
                                                 TJxBODY& blank);
  // The feature's solid has the blank as its surrogate. A comatose feature is passed over.
  static BLxResult ComputeTransferredFeature(GYxComputeContext* context, OzeRef<GYxFeature> const& feature,
                                             KyGeMatrix3d const& transform);

  // ---- Where design elements and punches lie (PKxFlatPatternUtilsDesels.cpp)
  //
  // A *frame* holds origin and axes as its columns. The part is either of the document's. False: some link is
  // missing.

  // Of the point by which the feature's template is placed.
  static bool GetDeselCoordinates(OzeRef<GYxFeature> const& feature, KyGeMatrix3d& frame);
  // Of one centre of a punch, with the axes of its sketch. For a centre that it lacks: false, and the
  // sketch's.
  static bool GetDeselCoordinates(OzeRef<GYxFeature> const& punch, std::uint32_t instanceId,
                                  KyGeMatrix3d& frame);
  // The centre of the punch that has the edge, in the folded part.
  static bool GetDeselCoordinates(TJxEDGE const& edge, OzeRef<GYxPart> const& part, KyGePoint3d& origin);

  // Of the punch with this name in the blank of this flat-pattern part. The frame comes in with its origin
  // where the punch was made; `net` is the motion from there.
  static bool GetDeselCoordinatesFromFlatBody(std::string const& name, OzeRef<GYxPart> const& flatPart,
                                              KyGeMatrix3d& frame, KyGeMatrix3d& net);
  static bool GetDeselCoordinatesInFlatPattern(OzeRef<GYxFeature> const&, OzeRef<GYxPart> const&,
                                               KyGeMatrix3d& frame);
  // For a punch that the host knows, only the origin is written.
  static bool GetDeselCoordinatesInFlatPattern(TJxEDGE const&, OzeRef<GYxPart> const&, KyGeMatrix3d& frame);
  // `motion`: from the occurrence in the folded part into the blank.
  static bool GetDeselCoordinatesInFlatPattern(WDxFeatureTag const&, OzeRef<GYxPart> const&,
                                               KyGeMatrix3d& frame, KyGeMatrix3d& motion);
  // Appends the frames of all punches that have a place in the blank of this flat-pattern part.
  static void GetAllDeselCoordinatesInFlatPattern(OzeRef<GYxPart> const& flatPart,
                                                  std::vector<KyGeMatrix3d>& frames);

  // Who made the face, or has the owner path. `other` is the face beyond an edge of it, and may be empty.
  static bool ResolveDeselOfFace(TJxFACE const& face, TJxFACE const& other, OzeRef<GYxPart> const&,
                                 PKxDeselInstance&);
  static bool ResolveDeselOfTag(WDxFeatureTag const& tag, OzeRef<GYxPart> const&, PKxDeselInstance&);
  // What the flat pattern's list of transferred features holds for it.
  static bool GetFlatPatternTransform(OzeRef<GYxPart> const&, PKxDeselInstance const&,
                                      KyGeMatrix3d& transform);

  // ---- The wires that show punches (PKxFlatPatternUtilsFeatures.cpp)

  static constexpr std::int32_t kDisplayOfPunchWires = 1, kDisplayOfPunchCentres = 2;  // kinds of display

  // Both append all edges of the flat-pattern part's body of outlines, or of centre marks, if that is shown.
  static void GetPunchAltrepWires(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& edges);
  static void GetPunchAltrepCenters(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& edges);
  // The wire of the folded part that belongs to the punch with this path, in any occurrence; may be empty.
  static OzeRef<GYxWire3d> FindDerivedPunchWire(OzeRef<GYxPart> const& part, WDxFeatureTag const& tag);
  // Without the occurrences of patterns.
  static WDxFeatureTag ReduceFeatureTag(WDxFeatureTag const& tag);

  // ---- Bend lines (PKxFlatPatternUtilsBendLines.cpp)

  // The record on a centre line, its angle always that of the arc. False when the edge has none.
  static bool GetBendCenterLineData(TJxEDGE const& line, tjx::TJxBendLine& record);
  // The records are to hold the angle between the legs. The option may be empty.
  static bool ShowsOpenAngles(OzeRef<PKxBendAngleRepType> option, PKxUserSettingsAttribute const&);
  // Both append those of all bodies of the flat-pattern part.
  static void GetBendCenterlines(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& lines);
  static void GetBendExtentEdges(OzeRef<GYxPart> const& flatPart, std::vector<TJxEDGE>& lines);

  // ---- Contour rolls (Contour/PKxUnrolledRolls.cpp)

  // Unrolls all of the body in place; by their arcs when the preference "UseArcUnrollAPI" says so.
  static BLxResult process_contour_roll(TJxBODY const& body, double thickness, PKxUnrolledRolls& rolls);
};
