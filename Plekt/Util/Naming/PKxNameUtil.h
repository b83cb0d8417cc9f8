#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxBendConnectionStateData.h"
#include "host/wd/WDxFeatureIdentifier.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class WDxTagMgrCutXBend;
class GYxBody;
class GYxCurve2Traversal;
class GYxFeature;
class GYxFragment;
class GYxNode;
class KyGePlanarEnt;
class WDiSketchTagTable;

using PKxFeatureTagEntry = WDxFeatureId;

// Who asks for a tool body, and so how its faces are named.
struct PKxBendTagRecord {
  WDxFeatureIdentifier feature;
  std::uint32_t bendAttribute = 0;  // the kernel's number of the bend, or 0
  std::int32_t birthday = 0;        // of the connection or relief constraint
  bool mitered = false;
  bool flangeChild = false;  // see PKxNameUtil::HasFlangeParentFeature
  KyGeVector3d direction;
};

// From a face back to the feature that made it, and the tags by which the faces that the module makes are
// found again after a recompute. What can't be found is answered as empty or 0, or skipped; only the kernel's
// operators can fail.
class PKxNameUtil {
public:
  // The naming data that a feature passes down to all that builds for it.
  struct PKxTagBuilderData : WDxBendConnectionStateData {
    static constexpr std::uint32_t kNoValue = 0xFFFFFFFF;

    PKxTagBuilderData() = default;
    PKxTagBuilderData(OzeRef<GYxNode> ownerNode, std::uint32_t tagValue)
        : owner(std::move(ownerNode)), value(tagValue)
    {
    }

    OzeRef<GYxNode> owner;  // the feature being computed
    std::uint32_t value = 0;
  };

  // ---- From faces to features (PKxNameUtilFeatures.cpp)

  // The smallest node id in the face's owner path; the feature of the largest.
  static std::uint32_t GetFeatureNodeIdFromFace(TJxFACE const& face);
  static OzeRef<GYxFeature> GetOwnerFeatureNode(OzeRef<GYxFragment> const& fragment, TJxFACE const& face);
  // The browser's entries behind the faces, and what it calls them: "Flange1, Flange2".
  static GYxNodeSet GetMakers(OzeRef<GYxFragment> const& fragment, std::vector<TJxFACE> const& faces);
  static std::wstring GetLabels(GYxNodeSet const& entries);
  // The children of the face or flange that the feature belongs to. Those that it lacks keep their values.
  static void GetFlangeSubFeatures(OzeRef<GYxFeature> const& feature, PKxFeatureTagEntry& plate,
                                   PKxFeatureTagEntry& bend, PKxFeatureTagEntry& corner);
  static void GetFlangeSubFeatureNodeIds(PKxFeatureTagEntry feature, OzeRef<GYxFragment> const& fragment,
                                         PKxFeatureTagEntry& plate, PKxFeatureTagEntry& bend,
                                         PKxFeatureTagEntry& corner);
  // The plate or the bend of a flange or contour flange; not those of a face.
  static bool IsFlangeSubFeature(OzeRef<GYxFeature> const& feature);
  static bool HasFlangeParentFeature(PKxTagBuilderData const* data);
  // The tag number of a sketch point or curve.
  static std::uint32_t GetReferencedNodeId(OzeRef<GYxNode> const& geometry);
  static std::uint32_t GetNearEdgeProfileNumber(OzeRef<GYxBody> const& wire);
  // The face swept from the profile's edge between its vertices 1 and 2: where a hem meets its sheet.
  static TJxFACE FindProfileVertexEdge(TJxBODY const& body);

  // ---- Orders that are the same after every recompute (PKxNameUtilFeatures.cpp)

  // By their lower ends along `reference`, in the sense of the plane's normal × direction. Of edges with
  // exactly the same lower end only the first is kept.
  static void OrderEdgesAlongEdge(TJxEDGE const& reference, KyGePlanarEnt const& plane,
                                  KyGeVector3d const& direction, std::vector<TJxEDGE>& edges);
  // By the first number of their tags; an entity without one counts as its position.
  static void OrderEntitiesByGenTag(std::vector<TJxENTITY>& entities);

  // ---- Finished tool bodies (PKxNameUtilBodies.cpp)
  //
  // The plane face whose normal has `profileDirection` is the profile face, one parallel to `backDirection`
  // the back face, all others are lateral. `counter` keeps a feature's bodies apart and grows by one a call.

  static void TagExtrudedBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                              KyGeVector3d const& profileDirection, KyGeVector3d const& backDirection,
                              std::uint32_t& counter);
  // A piece of a cut across bends, swept against `direction` from a region that lies on the reference face.
  // Its walls go by the `cutxBend` marks of that region's edges, which are taken off.
  static void TagCutAcrossBendFaces(WDxTagMgrCutXBend const& tagManager, TJxFACE const& referenceFace,
                                    TJxBODY const& body, KyGeVector3d const& direction);
  // Also the vertices of those two faces. `markSmoothBendEdges`: free-form edges are bend transitions.
  static void TagCornerToolBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                                KyGeVector3d const& profileDirection, KyGeVector3d const& backDirection,
                                std::uint32_t& counter, bool markSmoothBendEdges);
  // `setCornerAttributes`: its curved edges tell the flat pattern which relief to draw in their place.
  static void TagCornerReliefToolBody(WDxFeatureIdentifier const& feature, TJxBODY const& body,
                                      KyGeVector3d const& profileDirection, KyGeVector3d const& backDirection,
                                      std::uint32_t& counter, bool markSmoothBendEdges,
                                      bool setCornerAttributes, std::int32_t cornerType, double cornerValue,
                                      std::int32_t cornerCode);
  // The bodies at the corners of a contour flange, each with the tag number of its sketch point and a flag
  // for a concave corner. `radius` tells the inner bend face from the outer.
  static void TagCFlangeLateralFaces(WDxFeatureIdentifier const& feature, std::vector<TJxBODY> const& bodies,
                                     std::vector<std::uint32_t> const& ids,
                                     std::vector<std::uint32_t> const& flags, double radius);
  static void TagCFlangePlanarFaces(WDxFeatureIdentifier const& feature, std::vector<TJxBODY> const& bodies,
                                    std::vector<std::uint32_t> const& ids,
                                    std::vector<std::uint32_t> const& flags);

  // ---- Profile wires (PKxNameUtilWires.cpp)
  //
  // A section is the closed outline of a thickened profile, as tjx::offset_wire makes it: the profile from
  // `start` on, its offset through `offsetPoints`, and two end edges. `version` is the feature's birthday.

  // Carries the tags of the profile to both sides of the section, as front and back, and tags its ends as
  // near and far. With `updateExisting` entities keep their makers, and end edges their tags.
  static void TagProfileWireEdges(WDxFeatureIdentifier const& feature, KyGePoint3d const& start,
                                  std::vector<KyGePoint3d> const& offsetPoints, TJxBODY const& profileWire,
                                  TJxBODY const& sectionWire, OzeRef<WDiSketchTagTable> const& tagTable,
                                  bool swapFrontBack, bool nearAtStart, bool updateExisting);
  // Tags a section straight from the sketch's curves.
  static void TagContourFlangeProfileWire(WDxFeatureIdentifier const& feature, KyGePoint3d const& start,
                                          std::vector<OzeRef<GYxCurve2Traversal>> const& curves,
                                          std::vector<KyGePoint3d> const& offsetPoints,
                                          TJxBODY const& sectionWire,
                                          OzeRef<WDiSketchTagTable> const& tagTable, std::int32_t version);
  // Tags a wire that runs along the sketch's curves.
  static void TagProfileWireFromSketch(WDxFeatureIdentifier const& feature,
                                       std::vector<OzeRef<GYxCurve2Traversal>> const& curves,
                                       TJxBODY const& wire, OzeRef<WDiSketchTagTable> const& tagTable,
                                       std::int32_t version);

  // ---- Contour rolls (PKxNameUtilRolls.cpp)

  // Parts the two ends of a roll wherever a leg of its section meets a bend, and names the pieces after them.
  static BLxResult TagContourRollFaces(TJxBODY const& body, double thickness);

  // ---- Bend bodies, reliefs and trims (PKxNameUtilBends.cpp)
  //
  // Each Create... turns the closed wire behind the handle into a named solid and answers the kernel's
  // result. A birthday outside the range that an operation knows gives a body without names.

  static PKxBendTagRecord& InitBendTagRecord(PKxBendTagRecord& record, WDxFeatureIdentifier const& feature,
                                             std::uint32_t bendAttribute, std::int32_t birthday, bool mitered,
                                             bool flangeChild, KyGeVector3d const& direction);

  // Turns the section by `angle` about the axis. Named for birthdays 5 to 9.
  static BLxResult CreateTaggedBendBody(TJxBODY const& wire, KyGeVector3d const& firstWireDirection,
                                        KyGeVector3d const& secondWireDirection, KyGeVector3d const& axis,
                                        KyGePoint3d const& onAxis, double angle,
                                        WDxBendConnectionStateData const& data, std::uint32_t flangeTag,
                                        PKxBendTagRecord const& record);
  // Leads the section along the path. 5 to 9.
  static BLxResult CreateTaggedCFlangeBendBody(TJxBODY const& section, TJxBODY const& path,
                                               WDxBendConnectionStateData const& data,
                                               PKxBendTagRecord const& record);
  // Sweep the outline `length` along `direction`. `bendMiddle` and `alongBend` tell the reliefs at the two
  // ends of a bend apart. 2 to 4.
  static BLxResult CreateTaggedBendReliefBody(TJxBODY const& wire, KyGeVector3d const& alongBend,
                                              KyGeVector3d const& direction, double length, bool firstPlate,
                                              KyGePoint3d const& bendMiddle,
                                              WDxBendConnectionStateData const& data,
                                              PKxBendTagRecord const& record);
  static BLxResult CreateTaggedBendReliefEdgeBody(TJxBODY const& wire, KyGeVector3d const& alongBend,
                                                  KyGeVector3d const& direction, double length,
                                                  bool firstPlate, KyGePoint3d const& bendMiddle,
                                                  WDxBendConnectionStateData const& data,
                                                  PKxBendTagRecord const& record);
  // Likewise; `wireKind` as in WDxBendTaggingData. 5 to 9.
  static BLxResult CreateTaggedBendTrimExtensionBody(
      TJxBODY const& wire, KyGeVector3d const& firstWireDirection, KyGeVector3d const& secondWireDirection,
      KyGeVector3d const& direction, double length, bool firstPlate, std::uint32_t wireKind,
      WDxBendConnectionStateData const& data, PKxBendTagRecord const& record);

  // Names a finished tool that moves the end of a plate along `normal`: by that and a point of the end or,
  // without a point, by whether it cuts. `faceTagIndex` grows by one.
  static void TagTrimExtendBody(TJxBODY const& tool, bool cuts, WDxFeatureIdentifier const& feature,
                                KyGeVector3d const& normal, std::optional<KyGePoint3d> const& point,
                                int& faceTagIndex);
  // Name a finished bend body whose ends face along the two vectors; `faceTagIndex` grows by one.
  static void TagBendBody(TJxBODY const& body, WDxFeatureIdentifier const& feature,
                          KyGeVector3d const& firstBendVector, KyGeVector3d const& secondBendVector,
                          int& faceTagIndex);
  static void TagBendConnectionBody(TJxBODY const& body, WDxFeatureIdentifier const& feature,
                                    KyGeVector3d const& firstBendVector, KyGeVector3d const& secondBendVector,
                                    KyGeVector3d const& connectionVector1,
                                    KyGeVector3d const& connectionVector2, KyGePoint3d const& connectionPoint,
                                    int& faceTagIndex, int transitionType, double transitionRadius);
};
