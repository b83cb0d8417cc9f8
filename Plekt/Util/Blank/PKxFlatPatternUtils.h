#pragma once

#include <string>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureId.h"

class GYxFeature;
class GYxFragment;
class GYxNode;
class GYxPart;
class PKxBendAngleRepType;
class PKxSheetMetalUnfoldStyle;
class PKxUnfoldStyleState;
class PKxUserSettingsAttribute;
class TJxBODY;
class TJxEDGE;
class TJxFACE;
class TJxUnfold;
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
