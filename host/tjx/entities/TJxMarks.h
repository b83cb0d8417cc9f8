// The marks that the kernel itself knows. Setters pass over empty handles; getters answer false, and leave
// their outputs alone, when the mark is absent.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

// ---- Marks without value, for set_attrib, get_attrib and strip_attribs

TJxAttribType get_ATTRIB_TJX_SheetMetalLump_TYPE();       ///< on lumps that belong to the part
TJxAttribType get_ATTRIB_TJX_SheetMetalPlateBody_TYPE();  ///< on the lumps of a new plate
TJxAttribType get_ATTRIB_TJX_BendPrimarySide_TYPE();      ///< on the edges of a bend's first plate
TJxAttribType get_ATTRIB_TJX_NoBendRelief_TYPE();  ///< on the edges of reliefs that the flat pattern closes
TJxAttribType get_ATTRIB_TJX_NoBendReliefFace_TYPE();  ///< on their faces
/// Beside a corner's mark: the folded part has that relief, so it lies flat by itself.
TJxAttribType get_ATTRIB_TJX_FoldedRelief_TYPE();
TJxAttribType get_ATTRIB_TJX_NoCenterline_TYPE();  ///< on die-formed flanges
TJxAttribType get_ATTRIB_TJX_TrimEdge_TYPE();      ///< on the edge of a tool that follows the model's edge
TJxAttribType get_ATTRIB_TJX_LoftedFlangeNotch_TYPE();
TJxAttribType get_ATTRIB_TJX_UnfoldedBend_TYPE();       ///< on the faces of a bend that lies flat
TJxAttribType get_ATTRIB_TJX_RefoldedPunchFace_TYPE();  ///< on the faces of a punch that was bent along
// Only the unfolder sets these.
TJxAttribType get_ATTRIB_TJX_UF_ReplaceEdge_TYPE();

// ---- The kinds of marks with values below

TJxAttribType get_ATTRIB_TJX_BendGroupID_TYPE();  ///< of `set_bend_attrib`
TJxAttribType get_ATTRIB_TJX_CornerEdge_TYPE();
TJxAttribType get_ATTRIB_TJX_OmbrelCornerEdge_TYPE();
TJxAttribType get_ATTRIB_TJX_SmoothBendEdge_TYPE();
TJxAttribType get_ATTRIB_TJX_SMWireEdge_TYPE();
TJxAttribType get_ATTRIB_TJX_BendReliefWireEdge_TYPE();
TJxAttribType get_ATTRIB_TJX_BendExtentPlane_TYPE();

// ---- Merging

/// The face grows together with no neighbour.
void set_no_combine_attrib(TJxENTITY const& face);
void set_no_combine_attrib(std::vector<TJxFACE> const& faces);
void remove_no_combine_attrib(TJxFACE const& face);
TJxATTRIB_TJX find_no_combine_attrib(TJxENTITY const& face);

/// The edge stays, with its ends.
void add_no_merge_attribute(TJxEDGE const& edge);
void remove_no_merge_attribute(TJxEDGE const& edge);
bool is_no_merge_entity(TJxEDGE const& edge);
void set_detailedgeinfo_attrib(TJxEDGE const& edge);
bool is_detail_edge_entity(TJxENTITY const& edge);

// ---- Bends, reliefs, corners

void set_bend_attrib(TJxEDGE const& edge, std::uint32_t bend);
/// 0: none.
std::uint32_t get_bend_attrib_data(TJxEDGE const& edge);

/// What the flat pattern redraws: the relief of a corner of two bends, of three bends, and the transition of
/// a bend. Type −1, as for a mark that was set without value: the part's settings.
void set_corner_attrib(TJxEDGE const& edge, std::int32_t type, double size, std::int32_t version);
bool get_corner_attrib_data(TJxENTITY const& edge, std::int32_t& type, double& size, std::int32_t& version);
void set_ombrelcorner_attrib(TJxEDGE const& edge, std::int32_t type, double size, std::int32_t version);
bool get_ombrelcorner_attrib_data(TJxENTITY const& edge, std::int32_t& type, double& size,
                                  std::int32_t& version);
void set_smoothbendedge_attrib(TJxEDGE const& edge, std::int32_t type, double size);
bool get_smoothbendedge_attrib_data(TJxEDGE const& edge, std::int32_t& type, double& size);
/// Any of these three.
bool has_corner_repl_attribs(TJxEDGE const& edge);

/// The role of an edge in the outline of a tool; tag managers name faces by it. 0: none.
void set_SMwire_edge_attrib(TJxEDGE const& edge, std::int32_t role);
void set_bendreliefedge_attrib(TJxEDGE const& edge, std::int32_t role);
std::int32_t get_bendreliefedge_attrib_data(TJxEDGE const& edge);

/// The faces that an entity of a corner comes from; an entity grown from several has the sources of all.
/// Sources that have died are left out.
void set_progenitor_attrib(TJxENTITY const& entity, bool side, TJxFACE const& source);
bool get_progenitor_attrib_data(TJxENTITY const& entity, bool& side, std::vector<TJxFACE>& sources);

/// The two words of a rim's tag, read back as they were given.
void set_cutxBend_attrib(TJxEDGE const& edge, std::uint32_t first, std::uint32_t second);
bool get_cutxBend_attrib_data(TJxEDGE const& edge, std::uint32_t& first, std::uint32_t& second);
void remove_cutxBend_attrib(TJxEDGE const& edge);

/// `count`: the bends flattened against this edge.
void set_bendextentplane_attrib(TJxCOEDGE const& coedge, bool flag, std::uint32_t count, double value);
bool get_bendextentplane_attrib_data(TJxCOEDGE const& coedge, bool& flag, std::uint32_t& count,
                                     double& value);

// ---- Bend lines and the flat state

/// The record on a centre line. −1.0: not given.
struct TJxBendLine {
  bool up = false;
  double radius = -1.0, angle = -1.0;
  std::uint32_t number = 0xFFFFFFFF;  ///< tells the bends of a blank apart; all ones: none
  bool farFace = false;               ///< the line lies on the skin away from z = 0
  bool hasK = false;
  double kFactor = -1.0;
  bool arcAngle = true;   ///< `angle` is that of the arc, not π minus it
  std::int32_t kind = 0;  ///< 0 where a bend is modelled
  std::uint64_t plate = ~std::uint64_t(0);
  std::uint32_t order = 0xFFFFFFFF;  ///< the step in which it is bent; all ones: none
};
/// Answers whether the edge took it.
bool set_bend_centerline_data(TJxEDGE const& edge, TJxBendLine const& line);
bool get_bend_centerline_data(TJxEDGE const& edge, TJxBendLine& line);
void UpdateBendOrder(TJxEDGE const& centreLine, std::uint32_t order);

/// Where a bend that lies flat meets a plate; the unfolder sets it. `far` as in the record of a centre line.
void attribute_bend_extent_edge(TJxEDGE const& edge, bool far);
bool get_unfoldedbendextentedge_attrib_data(TJxEDGE const& edge, bool& far);
bool is_unfolded_BendExtent_Edge(TJxEDGE const& edge);
void remove_unfoldedbendextentedge_attrib(TJxEDGE const& edge);
/// The same, for good, on a finished flat pattern.
void set_bendextentedge_attrib(TJxEDGE const& edge, bool far);
bool get_bendextentedge_attrib_data(TJxEDGE const& edge, bool& far);
/// The `TJxEntityTag`s of the plate edges that a bend-extent wire came from.
void set_bendextent_progenitor_tagid_attrib(TJxEDGE const& edge, std::vector<std::uint32_t> const& ids);
bool get_bendextent_progenitor_tagids(TJxEDGE const& edge, std::vector<std::uint32_t>& ids);

/// How a bend that lies flat folds again; the unfolder sets it.
void set_refoldinfo_attrib(TJxFACE const& face, bool front, double radius, double angle, double kFactor,
                           std::uint32_t number);
bool get_refoldinfo_attrib_data(TJxFACE const& face, bool& front, double& radius, double& angle,
                                double& kFactor, std::uint32_t& number);
void remove_refoldinfo_attrib(TJxFACE const& face);

/// Kinds: 1 punch wires, 2 punch centres, 4 centre lines and 5 extents of contour rolls.
void set_FlatPatternVis_attrib(TJxENTITY const& entity, std::int32_t kind, bool visible);
bool Get_FlatPatternVis(TJxENTITY const& entity, std::int32_t& kind, bool& visible);

/// The unfold style of a face or a body.
void set_unfoldinfo_attrib(TJxENTITY const& entity, bool flag, std::wstring const& internalName,
                           std::wstring const& styleName);
bool get_unfoldinfo_attrib_data(TJxENTITY const& entity, bool& flag, std::wstring& internalName,
                                std::wstring& styleName);

void set_A_Side_Face(TJxFACE const& face, std::uint32_t node);
bool is_A_Side_Face(TJxFACE const& face, std::uint32_t& node);

// ---- Named marks: any number of them on one entity

void set_generic_info_attrib(TJxENTITY const& entity, std::string const& name, std::int32_t value = 0);
bool get_generic_info_attrib(TJxENTITY const& entity, std::string const& name, std::int32_t* value = nullptr);
void remove_generic_info_attrib(TJxENTITY const& entity, std::string const& name);

// ---- Punches

/// The ids of the punches whose faces are under robust position tracking.
std::set<std::string> get_robust_punch_ids(TJxENTITY const& entity);
bool get_refoldedpunchface_attrib(TJxFACE const& face);
/// Tell the punches of a flat body from those of the folded one: the feature ids of a punch's face, and the
/// ids of the body's robust tracking, get something in front.
void prepend_features_ids_to_punch_id(TJxFACE const& face, std::vector<std::uint32_t> const& ids);
std::vector<std::uint32_t> get_punch_feature_ids(TJxFACE const& face);
void PrependStringToRobustIds(TJxBODY const& body, std::string const& prefix);

}  // namespace tjx

/// The number of a face, edge or vertex within its body, from 1; the same in a copy and after saving and
/// loading.
struct TJxEntityTag {
  explicit TJxEntityTag(TJxENTITY const& entity);
  std::uint32_t id = 0;
};
