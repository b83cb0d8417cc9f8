// A cut across bends: its outline runs on round each bend as it would lie in the blank.
//
// The outline is drawn on one plate. A walk goes from there over the whole skin, from face to face across
// smooth edges, and carries the outline along: at each bend back by the bend's flat length and round by its
// angle. What falls on a plate is swept into the sheet. What falls on the strip of a bend is swept in the
// flat too, and then wrapped. All pieces together are the tool.
//
//                                    | |
//      plate      strip    wall      |#|   wall
//     ------#####:#####:####---      |#|
//                :     :        ->  /#/    strip
//                             --####.'
//
//   PKxCutXBendUtil cut(birthday, feature, thickness, depth);
//   cut.SetProfiles(wires);
//   cut.SetStartFace(face);
//   cut.SetRuleData(&rules);
//   BLxResult const result = cut.Compute(tool);
//
// The part is only read. Each loop is cut by itself, so an island goes too. A face that is neither a plane
// nor the skin of a cylindrical bend is neither cut nor crossed.
#pragma once

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "Plekt/Util/Cut/PKxBendCrossing.h"
#include "Plekt/Util/Cut/PKxCutOutline.h"
#include "Plekt/Util/Cut/PKxSheetPatch.h"
#include "host/kyge/KyGeCurve2d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxNameIndex.h"

class SheetMetalVariableData;

// A face that the walk has reached.
struct PKxCutXBendFaceInfo {
  TJxFACE face;
  TJxEDGE entry{};       // empty for the first
  KyGeMatrix3d carry{};  // takes the outline into the plane that touches the skin there
  double depth = 0;      // of a pocket's floor under that skin
};

class PKxCutXBendUtil {
public:
  using Curves = std::vector<std::unique_ptr<KyGeCurve3d>>;

  // The birthdays from which a cut behaves as it does today.
  static constexpr std::int32_t kWrapsExactly = 19;
  static constexpr std::int32_t kHasDepth = 29;
  static constexpr std::int32_t kEntersHolesOfMissedPlates = 36;
  static constexpr std::int32_t kPartsWallsAtBends = 41;

  // Of birthday 0, for nobody in particular: it posts no diagnosis.
  PKxCutXBendUtil() = default;
  PKxCutXBendUtil(std::int32_t birthday, WDxFeatureIdentifier feature, double thickness, double cutDepth);

  // Closed planar wires, which stay as they are.
  void SetProfiles(std::vector<TJxBODY> profiles) { m_profiles = std::move(profiles); }
  void SetStartFace(TJxFACE const& face) { m_startFace = face; }
  void SetThickness(double thickness) { m_thickness = thickness; }
  void SetCutDepth(double depth) { m_cutDepth = depth; }
  // Its part says how long the bends are in the flat. It must outlive the computing.
  void SetRuleData(SheetMetalVariableData const* rules);
  // Whether the tool's faces get names; they do unless told otherwise.
  void SetTagging(bool tagging) { m_tagging = tagging; }

  // The tool is empty when the outlines miss the sheet, and when one is tilted against the start face.
  BLxResult Compute(TJxBODY& tool);
  // How the outlines have come to lie on each plate that they have reached.
  std::map<TJxFACE, KyGeMatrix3d> const& GetPlates() const { return m_plates; }

  // Where the cut will run: its rim on the skin and at its depth, as polygons on bends, and on plates the
  // lines between the two. After a failure the list holds those up to there; without a profile it stays as it
  // is.
  BLxResult GetPreviewCurves(std::vector<KyGeCurve3d const*> const& profileCurves, Curves& previewCurves);

  // ---- Between a bend and the flat (PKxCutXBendWrapping.cpp)

  // Rolls a point of the plane that touches a cylinder in `flatLine` onto that cylinder. `radial` leads from
  // the axis to where it lands. A status for a point off the plane. Lines that are not parallel give the
  // identity and leave the other two alone.
  static BLxResult WrapPointOnBend(KyGeLinearEnt3d const& flatLine, KyGeLinearEnt3d const& axis,
                                   KyGePoint3d const& point, KyGePoint3d& wrappedPoint, KyGeVector3d& radial,
                                   KyGeMatrix3d& rotation);
  // The wall through the points that is square to the axis everywhere: a sheet of one face, from half the
  // radius to twice the radius and five thicknesses, or with `orderRowsOutward` from a point that lies nearer
  // still. A plane where it is one. If both are given and the test point lies on it, it looks the wanted way
  // there.
  static BLxResult FitSheetThroughPointGrid(KyArray<KyGePoint3d> const& points, KyGeCurve3d const& axis,
                                            double radius, double thickness, KyGePoint3d const* testPoint,
                                            KyGeVector3d const* wantedNormal, TJxFACE& face,
                                            bool orderRowsOutward = false);
  // A curve in the parameters of `plane`, in those of both skins of a bend. The plane touches `face` along
  // the segment, with its normal and its first axis along that. `midPoint` is the curve's middle on the face,
  // and `direction`, given in the flat, is wrapped from there.
  static BLxResult MapProfileOntoBendFaces(TJxFACE const& face, TJxFACE const& otherFace,
                                           KyGeLineSeg3d const& segment, double thickness,
                                           double neutralRadius, KyGeNurbCurve2d const& profile,
                                           KyGePlanarEnt const& plane, KyGeNurbCurve2d& curveOnFace,
                                           KyGeNurbCurve2d& curveOnOtherFace, KyGePoint3d& midPoint,
                                           KyGeVector3d& direction);

private:
  // Over which loops of a face the walk goes on.
  struct Onward {
    bool inner = true, outer = true;
    auto operator<=>(Onward const&) const = default;
  };
  // `bend` is null on a plate.
  using Step = std::function<BLxResult(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend, Onward&)>;

  // ---- The walk. What it learns of the sheet serves all outlines, each with a rectangle around it.
  BLxResult Walk(std::array<KyGePoint3d, 4> const& outline, Step const& step);
  BLxResult FindBend(PKxCutXBendFaceInfo const& at, PKxBendCrossing*& bend);
  // Their carries are those from this face.
  BLxResult FindNeighbours(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend, Onward onward,
                           std::vector<PKxCutXBendFaceInfo> const*& neighbours);
  // Older cuts know a face alone, and end at a groove.
  PKxSheetPatch const& PatchAt(PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend);
  BLxResult FlatLength(PKxBendCrossing const& bend, double turn, double& length) const;

  // ---- Openings that repeat an earlier one (PKxCutXBendRepeats.cpp)
  struct Visit {
    TJxFACE face;
    TJxEDGE entry;
    Onward onward;
  };
  struct Opening {
    PKxCutOutline outline;
    std::vector<TJxBODY> pieces{};
    std::vector<Visit> visits{};
    bool isPlain = true;  // met no pocket, and no bend with holes or slanted ends
    // Of one that repeats another.
    Opening const* original = nullptr;
    KyGeVector3d way{};
  };
  bool MeetsPlainSheet(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at,
                       PKxBendCrossing const* bend) const;
  bool Repeats(Opening const& opening, Opening const& former, KyGeVector3d const& way);
  void FindOriginal(Opening& opening, std::deque<Opening> const& former);
  static BLxResult UniteOpenings(std::deque<Opening>& openings, TJxBODY& tool);

  // ---- The tool
  BLxResult CutFace(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at, Onward& onward);
  BLxResult CutBend(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at, PKxBendCrossing const& bend);
  BLxResult Sweep(TJxFACE const& region, TJxFACE const& under, KyGeVector3d const& normal, double depth,
                  TJxBODY& piece) const;
  BLxResult MapStripOntoBend(TJxBODY const& strip, PKxBendCrossing const& bend, bool isPlain);
  bool MeetsFloor(PKxCutXBendFaceInfo const& at, BBox const& outline) const;
  // The zone is the material of a plate or bend, up to its bend lines.
  BLxResult CopyZone(TJxFACE const& face, TJxBODY& zone);
  BLxResult KeepWithinZone(TJxFACE const& face, TJxBODY const& piece);

  // ---- Before kWrapsExactly (PKxCutXBendLegacy.cpp)
  BLxResult SweepLegacy(TJxBODY const& region, TJxFACE const& plate);
  BLxResult MapStripOntoBendLegacy(TJxBODY const& strip, PKxBendCrossing const& bend);

  // ---- PKxCutXBendPreview.cpp
  BLxResult CollectFacePreviewCurves(TJxBODY const& area, PKxSheetPatch::Piece const& piece,
                                     KyGeMatrix3d const& carry, PKxBendCrossing const* bend,
                                     Curves& preview) const;

  std::int32_t m_birthday = 0;
  WDxFeatureIdentifier m_feature;
  double m_thickness = 0, m_cutDepth = 0;
  std::vector<TJxBODY> m_profiles;
  TJxFACE m_startFace;
  SheetMetalVariableData const* m_rules = nullptr;
  OzeRef<PKxUserSettingsAttribute> m_settings;
  bool m_tagging = true;
  bool m_isPreview = false;  // of a cut to be made today

  struct Known {
    std::map<std::pair<TJxFACE, TJxEDGE>, std::optional<PKxBendCrossing>> bends;
    std::map<std::tuple<TJxFACE, TJxEDGE, Onward>, std::vector<PKxCutXBendFaceInfo>> neighbours;
    std::map<TJxFACE, TJxBODY> zones;
    std::map<TJxFACE, PKxSheetPatch> patches;
    std::optional<WDxNameIndex> names;
  } m_known;
  std::vector<TJxBODY> m_pieces;
  std::map<TJxFACE, KyGeMatrix3d> m_plates;
  std::uint32_t m_tagIndex = 0;
};
