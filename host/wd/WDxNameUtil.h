#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxGenTag.h"
#include "host/wd/WDxName.h"
#include "host/wd/WDxTagAttribCurrency.h"
#include "host/wd/WDxVersions.h"

#include <set>

class WDxFaceMergeRegister;
class WDxFaceOrderOperator;
class WDxFeatureOrderOperator;

// Topological naming. Every recompute builds the bodies anew, yet a flange must stand on "the same" edge.
// So each face, edge and vertex carries one small record of who made it and what it is there, which the
// kernel takes along through booleans, splits, copies and unfolds. Names are worked out from the records when
// somebody asks. Empty handles and entities without a record are legal everywhere and answer "none".
struct WDxNameUtil {
  // ---- The generation tag

  // Gives the entity a new record in place of the one it had.
  static void MakeGenTagAttrib(TJxENTITY const& entity, WDxFeatureIdentifier const& maker,
                               WDxGenTag const& tag);
  // An entity has one record, so these three answer the same.
  static WDxNameTagAttribCurrency FindNameTagAttrib(TJxENTITY const& entity);
  static WDxNameTagAttribCurrency FindLeafGenTagAttrib(TJxENTITY const& entity);
  static WDxNameTagAttribCurrency FindLeafSweepGenTagAttrib(TJxENTITY const& entity);
  static WDxGenTag GetGenTag(WDxTagAttribCurrency const& attribute);
  // Exchanges the tag and keeps the rest of the record.
  static void SetGenTag(WDxTagAttribCurrency const& attribute, WDxGenTag const& tag);

  // ---- Makers and modifiers

  // The feature that made the face. On the flat pattern's copy WDxFeatureId::kFlatPatternCopy stands in
  // front.
  static WDxFeatureTag GetOwnerFeature(TJxFACE const& face);
  // Features that had a hand in it: the bend and corner of a flange, the makers of faces merged into it.
  static std::vector<WDxFeatureTag> GetLocalModifierFeatures(TJxFACE const& face);
  // Walk the maker, then the modifiers; the handle is empty after the last.
  static WDxTagAttribCurrency FindTagAttrib(TJxENTITY const& entity);
  static WDxTagAttribCurrency FindNextTagAttrib(WDxTagAttribCurrency const& attribute);
  static WDxFeatureTag GetFeatureTag(WDxTagAttribCurrency const& attribute);
  // How many of the modifiers are corners.
  static int HasLocalCornerModifier(WDxTagAttribCurrency const& attribute);
  // Node ids, each once, appended. An edge depends on what its faces depend on.
  static void GetFaceFeatureDependencies(TJxFACE const& face, std::vector<std::uint32_t>& makers,
                                         std::vector<std::uint32_t>& modifiers);
  // Of what the name stands for and of the faces beside it: node ids, those of patterns too.
  static std::set<std::uint32_t> GetMakers(WDxName const& name);

  // Makes all named entities of the body those of another feature, with new names.
  static void ReplaceFeatureTag(TJxBODY const& body, WDxFeatureTag const& maker);
  // The same with the patterns that repeat it in front of each maker.
  static void PrependFeatureTag(TJxBODY const& body, WDxFeatureTag const& patterns);
  // Exchanges the beginning of the makers that begin so. No name changes.
  static void ChangeStartOfFeatureTag(TJxBODY const& body, WDxFeatureTag const& oldStart,
                                      WDxFeatureTag const& newStart);
  // For the tools of several features that will all get one maker: their names go on telling them apart.
  static void KeepMakersInNames(TJxBODY const& body);
  // Notes the fold as a modifier on every face of a piece that it has turned. No name changes.
  static void TagFoldedLump(TJxBODY const& piece, WDxFeatureIdentifier const& fold);
  static void CopyNameTagAttribute(TJxENTITY const& from, TJxENTITY const& to);
  // Takes all records off; the kernel's own marks stay.
  static void StripAttribs(TJxBODY const& body);
  // Forgets makers and modifiers; names still match.
  static void StripFeatureTagAttrib(TJxBODY const& body);

  // ---- Roles

  // The start caps of plates swept from a sketch, and their end caps. Lists are appended to.
  static TJxFACE GetFrontFace(TJxBODY const& body);
  static void GetFrontFace(TJxBODY const& body, std::vector<TJxFACE>& faces);
  static void GetBackFace(TJxBODY const& body, std::vector<TJxFACE>& faces);
  // All its faces are named; an edge of a wire is named itself.
  static bool IsNamable(TJxEDGE const& edge);
  // Of a side face of a thickened sheet.
  static bool IsThickenTagAttrib(WDxTagAttribCurrency const& attribute);
  static bool IsBendCenterlineEdge(TJxEDGE const& edge);
  static bool IsBendExtentEdge(TJxEDGE const& edge);
  // What the bend of a centre line is known by in every later blank. False for any other edge.
  //
  //   "bend:0,0,N,@3f2a81c0"   N made the bend, in the folded part
  //   "line,near:N,7"          N made the line, in the flat-pattern part; the far line differs before the
  //   colon
  static bool GetBendEdgeRobustId(TJxEDGE const& edge, std::string& id);

  // ---- Wires (WDxWireMarks.cpp)

  // A number of the wire's maker's choice. 0: none, as on every edge of a solid.
  static void SetWireTag(TJxEDGE const& edge, std::uint32_t tag);
  static std::uint32_t GetWireTag(TJxEDGE const& edge);
  // The wire stands for this face or edge, whose name it keeps.
  static void MakeWireProgenitorEntityAttribute(TJxBODY const& wire, TJxENTITY const& progenitor);
  static WDxName GetWireProgenitor(TJxBODY const& wire);
  // The edge was drawn after the one between the faces of these names.
  static void MakeEdgeCurveAttrib(TJxEDGE const& edge, WDxName const& first, WDxName const& second);

  // ---- Merging. One operator and one register are in force for the process; who installs one puts the
  // former back on every path. Without an operator the older face keeps its name.

  static WDxFaceOrderOperator* GetFaceMergeFaceOrderOperator();
  static void SetFaceMergeFaceOrderOperator(WDxFaceOrderOperator* order);
  static void SetFaceMergeRegister(WDxFaceMergeRegister* merges);

  // ---- Names. Neighbours are read from the whole body: name an entity before its body is taken apart.

  static WDxName MakeName(TJxENTITY const& faceEdgeOrVertex);
  // For what a user has picked: see WDxNameIndex::NameOfPick.
  static WDxName MakeNameOfPick(TJxENTITY const& faceEdgeOrVertex);
  // For an edge that was picked under an older name: what stands on it keeps its names.
  static WDxName RenewNameOfPick(TJxEDGE const& edge, WDxName const& older);
  static WDxName MakeFaceName(TJxFACE const& face);
  // The entity's name, then those of the faces that were merged into it. Empty when it has no record.
  static std::vector<WDxName> GetAllEntityNames(TJxENTITY const& entity);
};
