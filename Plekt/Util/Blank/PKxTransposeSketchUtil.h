#pragma once

#include <string>
#include <vector>

#include "host/oze/OzeRef.h"

class GYxFragment;
class GYxPart;
class GYxPlanarSketch;
class PKxFacePosConstraint;
class TJxFACE;
struct KyGeMatrix3d;
struct KyGePoint3d;

// Which sketches of the folded part could be shown on the blank. Every question takes empty arguments, and
// answers false to them.
struct PKxTransposeSketchUtil {
  using Sketch = OzeRef<GYxPlanarSketch> const&;

  // True when the sketch lies on a broad face of the sheet. The face is written whenever the sketch stands on
  // one, also on a side face. The copy that an unfold or refold has made stands on the face of its source.
  static bool GetSketchAlignerFace(Sketch sketch, TJxFACE& face);
  // It is marked to be shown, neither comatose nor rolled back, and stands on the lump of the part's solid
  // that has this face.
  static bool IsSketchCanBeTranspose(OzeRef<GYxPart> const& part, Sketch sketch, TJxFACE const& face);
  static bool IsRolledBack(Sketch sketch);

  // The middle of what is drawn, in the part. Where the sketch's face is stretched, the drawing goes with
  // that.
  static KyGePoint3d MiddleOf(Sketch sketch);
  // The web of a roll on which its points lie apart; else empty. When that is rolled or laid flat, only the
  // middle still fits.
  static TJxFACE WebUnderSpread(Sketch sketch);

  // In that of its x and y axes.
  static bool LiesInPlaneOf(TJxFACE const& face, KyGeMatrix3d const& placement);
  // The face has left the plane of the sketch, or later unfolds have moved it and no refold has brought it
  // back.
  static bool IsSketchFaceDeformed(Sketch sketch, TJxFACE const& face);
  // One unfold or refold further. `bends` are those that features of its kind have worked on between its
  // stationary face and the sketch's, `undone` those of the other kind.
  static void IsFaceAffectedByURDeformation(std::vector<TJxFACE> const& bends,
                                            std::vector<TJxFACE> const& undone, TJxFACE const& stationary,
                                            TJxFACE const& face, TJxFACE const& twin, bool& deformed);

  // Empty when it has none.
  static OzeRef<PKxFacePosConstraint> FindFacePosConstraint(Sketch sketch);
  // The label, with "_1", "_2" ... behind it when a node of the fragment has it already.
  static std::wstring FreeLabel(OzeRef<GYxFragment> const& fragment, std::wstring const& label);
};
