#include "host/tjx/entities/TJxMarks.h"

#include <algorithm>
#include <tuple>

#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/entities/ValueMark.h"

namespace tjx {
namespace {

using occ::KeyedMark;
using occ::ValueMark;

struct Relief {
  std::int32_t type = -1;
  double size = 0;
  std::int32_t version = 0;
  void Fields(OzeFields& fields) { fields(type, size, version); }
};

// Sources by number: handles would keep each other's bodies alive.
struct Progenitors {
  bool side = false;
  std::vector<std::uint64_t> sources;
  void Fields(OzeFields& fields) { fields(side); }
  void TakeIn(Progenitors const& other)
  {
    for (std::uint64_t const source : other.sources) {
      if (std::ranges::find(sources, source) == sources.end())
        sources.push_back(source);
    }
  }
};

struct ExtentPlane {
  bool flag = false;
  std::uint32_t count = 0;
  double value = 0;
  void Fields(OzeFields& fields) { fields(flag, count, value); }
};

struct CentreLine : TJxBendLine {
  void Fields(OzeFields& fields)
  {
    fields(up, radius, angle, number, farFace, hasK, kFactor, arcAngle, kind, plate, order);
  }
};

struct TagIds {
  std::vector<std::uint32_t> ids;
  void Fields(OzeFields& fields) { fields(ids); }
  void TakeIn(TagIds const& other) { ids.insert(ids.end(), other.ids.begin(), other.ids.end()); }
};

struct Refold {
  bool front = false;
  double radius = 0, angle = 0, kFactor = 0;
  std::uint32_t number = 0;
  void Fields(OzeFields& fields) { fields(front, radius, angle, kFactor, number); }
};

struct UnfoldStyle {
  bool flag = false;
  std::wstring internalName, styleName;
  void Fields(OzeFields& fields) { fields(flag, internalName, styleName); }
};

TJxAttribType const kSheetMetalLump = register_attrib({"SheetMetalLump"});
TJxAttribType const kSheetMetalPlateBody = register_attrib({"SheetMetalPlateBody"});
TJxAttribType const kBendPrimarySide = register_attrib({"BendPrimarySide"});
TJxAttribType const kNoBendRelief = register_attrib({"NoBendRelief"});
TJxAttribType const kNoBendReliefFace = register_attrib({"NoBendReliefFace"});
TJxAttribType const kFoldedRelief = register_attrib({"FoldedRelief"});
TJxAttribType const kNoCenterline = register_attrib({"NoCenterline"});
TJxAttribType const kTrimEdge = register_attrib({"TrimEdge"});
TJxAttribType const kLoftedFlangeNotch = register_attrib({"LoftedFlangeNotch"});
TJxAttribType const kUnfoldedBend = register_attrib({"UnfoldedBend"});
TJxAttribType const kRefoldedPunchFace = register_attrib({"RefoldedPunchFace"});
TJxAttribType const kReplaceEdge = register_attrib({"UF_ReplaceEdge"});
TJxAttribType const kNoCombine = register_attrib({"NoCombine"});
TJxAttribType const kNoMerge = register_attrib({"NoMerge"});
TJxAttribType const kDetailEdge = register_attrib({"DetailEdge"});

ValueMark<std::uint32_t> const kBend("Bend");
ValueMark<Relief> const kCornerEdge("CornerEdge");
ValueMark<Relief> const kOmbrelCornerEdge("OmbrelCornerEdge");
ValueMark<Relief> const kSmoothBendEdge("SmoothBendEdge");
ValueMark<std::int32_t> const kSMWireEdge("SMWireEdge");
ValueMark<std::int32_t> const kBendReliefWireEdge("BendReliefWireEdge");
ValueMark<Progenitors> const kProgenitors("CornerProgenitor");
ValueMark<std::pair<std::uint32_t, std::uint32_t>> const kCutAcrossBend("CutXBend");
ValueMark<ExtentPlane> const kBendExtentPlane("BendExtentPlane");
ValueMark<CentreLine> const kCentreLine("BendCenterline");
ValueMark<bool> const kUnfoldedBendExtent("UnfoldedBendExtentEdge");
ValueMark<bool> const kBendExtent("BendExtentEdge");
ValueMark<TagIds> const kBendExtentProgenitors("BendExtentProgenitor");
ValueMark<Refold> const kRefold("RefoldInfo");
ValueMark<std::pair<std::int32_t, bool>> const kVisibility("FlatPatternVis");
ValueMark<UnfoldStyle> const kUnfoldStyle("UnfoldInfo");
ValueMark<std::uint32_t> const kASide("ASideFace");
ValueMark<std::vector<std::uint32_t>> const kPunchFeatures("PunchFeatures");
KeyedMark<std::string, std::int32_t> const kNamed("GenericInfo");

bool Has(TJxENTITY const& entity, TJxAttribType type)
{
  return static_cast<bool>(get_attrib(entity, type));
}

bool ReadRelief(std::optional<Relief> const& relief, std::int32_t& type, double& size, std::int32_t& version)
{
  if (relief)
    std::tie(type, size, version) = std::tie(relief->type, relief->size, relief->version);
  return relief.has_value();
}

}  // namespace

TJxAttribType get_ATTRIB_TJX_SheetMetalLump_TYPE()
{
  return kSheetMetalLump;
}

TJxAttribType get_ATTRIB_TJX_SheetMetalPlateBody_TYPE()
{
  return kSheetMetalPlateBody;
}

TJxAttribType get_ATTRIB_TJX_BendPrimarySide_TYPE()
{
  return kBendPrimarySide;
}

TJxAttribType get_ATTRIB_TJX_NoBendRelief_TYPE()
{
  return kNoBendRelief;
}

TJxAttribType get_ATTRIB_TJX_NoBendReliefFace_TYPE()
{
  return kNoBendReliefFace;
}

TJxAttribType get_ATTRIB_TJX_FoldedRelief_TYPE()
{
  return kFoldedRelief;
}

TJxAttribType get_ATTRIB_TJX_NoCenterline_TYPE()
{
  return kNoCenterline;
}

TJxAttribType get_ATTRIB_TJX_TrimEdge_TYPE()
{
  return kTrimEdge;
}

TJxAttribType get_ATTRIB_TJX_LoftedFlangeNotch_TYPE()
{
  return kLoftedFlangeNotch;
}

TJxAttribType get_ATTRIB_TJX_UnfoldedBend_TYPE()
{
  return kUnfoldedBend;
}

TJxAttribType get_ATTRIB_TJX_RefoldedPunchFace_TYPE()
{
  return kRefoldedPunchFace;
}

TJxAttribType get_ATTRIB_TJX_UF_ReplaceEdge_TYPE()
{
  return kReplaceEdge;
}

TJxAttribType get_ATTRIB_TJX_BendGroupID_TYPE()
{
  return kBend.Type();
}

TJxAttribType get_ATTRIB_TJX_CornerEdge_TYPE()
{
  return kCornerEdge.Type();
}

TJxAttribType get_ATTRIB_TJX_OmbrelCornerEdge_TYPE()
{
  return kOmbrelCornerEdge.Type();
}

TJxAttribType get_ATTRIB_TJX_SmoothBendEdge_TYPE()
{
  return kSmoothBendEdge.Type();
}

TJxAttribType get_ATTRIB_TJX_SMWireEdge_TYPE()
{
  return kSMWireEdge.Type();
}

TJxAttribType get_ATTRIB_TJX_BendReliefWireEdge_TYPE()
{
  return kBendReliefWireEdge.Type();
}

TJxAttribType get_ATTRIB_TJX_BendExtentPlane_TYPE()
{
  return kBendExtentPlane.Type();
}

// ---- Merging

void set_no_combine_attrib(TJxENTITY const& face)
{
  set_attrib(face, kNoCombine);
}

void set_no_combine_attrib(std::vector<TJxFACE> const& faces)
{
  for (TJxFACE const& face : faces)
    set_no_combine_attrib(face);
}

void remove_no_combine_attrib(TJxFACE const& face)
{
  lose_entity({face, kNoCombine});
}

TJxATTRIB_TJX find_no_combine_attrib(TJxENTITY const& face)
{
  return get_attrib(face, kNoCombine);
}

void add_no_merge_attribute(TJxEDGE const& edge)
{
  set_attrib(edge, kNoMerge);
}

void remove_no_merge_attribute(TJxEDGE const& edge)
{
  lose_entity({edge, kNoMerge});
}

bool is_no_merge_entity(TJxEDGE const& edge)
{
  return Has(edge, kNoMerge);
}

void set_detailedgeinfo_attrib(TJxEDGE const& edge)
{
  set_attrib(edge, kDetailEdge);
}

bool is_detail_edge_entity(TJxENTITY const& edge)
{
  return Has(edge, kDetailEdge);
}

// ---- Bends, reliefs, corners

void set_bend_attrib(TJxEDGE const& edge, std::uint32_t bend)
{
  kBend.Set(edge, bend);
}

std::uint32_t get_bend_attrib_data(TJxEDGE const& edge)
{
  return kBend.GetOrDefault(edge);
}

void set_corner_attrib(TJxEDGE const& edge, std::int32_t type, double size, std::int32_t version)
{
  kCornerEdge.Set(edge, {type, size, version});
}

bool get_corner_attrib_data(TJxENTITY const& edge, std::int32_t& type, double& size, std::int32_t& version)
{
  return ReadRelief(kCornerEdge.Get(edge), type, size, version);
}

void set_ombrelcorner_attrib(TJxEDGE const& edge, std::int32_t type, double size, std::int32_t version)
{
  kOmbrelCornerEdge.Set(edge, {type, size, version});
}

bool get_ombrelcorner_attrib_data(TJxENTITY const& edge, std::int32_t& type, double& size,
                                  std::int32_t& version)
{
  return ReadRelief(kOmbrelCornerEdge.Get(edge), type, size, version);
}

void set_smoothbendedge_attrib(TJxEDGE const& edge, std::int32_t type, double size)
{
  kSmoothBendEdge.Set(edge, {type, size});
}

bool get_smoothbendedge_attrib_data(TJxEDGE const& edge, std::int32_t& type, double& size)
{
  std::int32_t version = 0;
  return ReadRelief(kSmoothBendEdge.Get(edge), type, size, version);
}

bool has_corner_repl_attribs(TJxEDGE const& edge)
{
  return kCornerEdge.IsOn(edge) || kOmbrelCornerEdge.IsOn(edge) || kSmoothBendEdge.IsOn(edge);
}

void set_SMwire_edge_attrib(TJxEDGE const& edge, std::int32_t role)
{
  kSMWireEdge.Set(edge, role);
}

void set_bendreliefedge_attrib(TJxEDGE const& edge, std::int32_t role)
{
  kBendReliefWireEdge.Set(edge, role);
}

std::int32_t get_bendreliefedge_attrib_data(TJxEDGE const& edge)
{
  return kBendReliefWireEdge.GetOrDefault(edge);
}

void set_progenitor_attrib(TJxENTITY const& entity, bool side, TJxFACE const& source)
{
  kProgenitors.Set(entity, {side, {source.Id()}});
}

bool get_progenitor_attrib_data(TJxENTITY const& entity, bool& side, std::vector<TJxFACE>& sources)
{
  Progenitors found;
  if (!kProgenitors.Read(entity, found))
    return false;
  side = found.side;
  for (std::uint64_t const id : found.sources) {
    if (TJxFACE const source{TJxENTITY::FromId(id)})
      sources.push_back(source);
  }
  return true;
}

void set_cutxBend_attrib(TJxEDGE const& edge, std::uint32_t first, std::uint32_t second)
{
  kCutAcrossBend.Set(edge, {first, second});
}

bool get_cutxBend_attrib_data(TJxEDGE const& edge, std::uint32_t& first, std::uint32_t& second)
{
  auto const found = kCutAcrossBend.Get(edge);
  if (found)
    std::tie(first, second) = *found;
  return found.has_value();
}

void remove_cutxBend_attrib(TJxEDGE const& edge)
{
  kCutAcrossBend.Remove(edge);
}

void set_bendextentplane_attrib(TJxCOEDGE const& coedge, bool flag, std::uint32_t count, double value)
{
  kBendExtentPlane.Set(coedge, {flag, count, value});
}

bool get_bendextentplane_attrib_data(TJxCOEDGE const& coedge, bool& flag, std::uint32_t& count, double& value)
{
  auto const found = kBendExtentPlane.Get(coedge);
  if (found)
    std::tie(flag, count, value) = std::tie(found->flag, found->count, found->value);
  return found.has_value();
}

// ---- Bend lines and the flat state

bool set_bend_centerline_data(TJxEDGE const& edge, TJxBendLine const& line)
{
  kCentreLine.Set(edge, {line});
  return static_cast<bool>(edge);
}

bool get_bend_centerline_data(TJxEDGE const& edge, TJxBendLine& line)
{
  auto const found = kCentreLine.Get(edge);
  if (found)
    line = *found;
  return found.has_value();
}

void UpdateBendOrder(TJxEDGE const& centreLine, std::uint32_t order)
{
  if (auto line = kCentreLine.Get(centreLine)) {
    line->order = order;
    kCentreLine.Set(centreLine, *line);
  }
}

void attribute_bend_extent_edge(TJxEDGE const& edge, bool far)
{
  kUnfoldedBendExtent.Set(edge, far);
}

bool get_unfoldedbendextentedge_attrib_data(TJxEDGE const& edge, bool& far)
{
  return kUnfoldedBendExtent.Read(edge, far);
}

bool is_unfolded_BendExtent_Edge(TJxEDGE const& edge)
{
  return kUnfoldedBendExtent.IsOn(edge);
}

void remove_unfoldedbendextentedge_attrib(TJxEDGE const& edge)
{
  kUnfoldedBendExtent.Remove(edge);
}

void set_bendextentedge_attrib(TJxEDGE const& edge, bool far)
{
  kBendExtent.Set(edge, far);
}

bool get_bendextentedge_attrib_data(TJxEDGE const& edge, bool& far)
{
  return kBendExtent.Read(edge, far);
}

void set_bendextent_progenitor_tagid_attrib(TJxEDGE const& edge, std::vector<std::uint32_t> const& ids)
{
  kBendExtentProgenitors.Set(edge, {ids});
}

bool get_bendextent_progenitor_tagids(TJxEDGE const& edge, std::vector<std::uint32_t>& ids)
{
  auto const found = kBendExtentProgenitors.Get(edge);
  if (found)
    ids.insert(ids.end(), found->ids.begin(), found->ids.end());
  return found.has_value();
}

void set_refoldinfo_attrib(TJxFACE const& face, bool front, double radius, double angle, double kFactor,
                           std::uint32_t number)
{
  kRefold.Set(face, {front, radius, angle, kFactor, number});
}

bool get_refoldinfo_attrib_data(TJxFACE const& face, bool& front, double& radius, double& angle,
                                double& kFactor, std::uint32_t& number)
{
  auto const found = kRefold.Get(face);
  if (found)
    std::tie(front, radius, angle, kFactor, number) =
        std::tie(found->front, found->radius, found->angle, found->kFactor, found->number);
  return found.has_value();
}

void remove_refoldinfo_attrib(TJxFACE const& face)
{
  kRefold.Remove(face);
}

void set_FlatPatternVis_attrib(TJxENTITY const& entity, std::int32_t kind, bool visible)
{
  kVisibility.Set(entity, {kind, visible});
}

bool Get_FlatPatternVis(TJxENTITY const& entity, std::int32_t& kind, bool& visible)
{
  auto const found = kVisibility.Get(entity);
  if (found)
    std::tie(kind, visible) = *found;
  return found.has_value();
}

void set_unfoldinfo_attrib(TJxENTITY const& entity, bool flag, std::wstring const& internalName,
                           std::wstring const& styleName)
{
  kUnfoldStyle.Set(entity, {flag, internalName, styleName});
}

bool get_unfoldinfo_attrib_data(TJxENTITY const& entity, bool& flag, std::wstring& internalName,
                                std::wstring& styleName)
{
  auto const found = kUnfoldStyle.Get(entity);
  if (found)
    std::tie(flag, internalName, styleName) = std::tie(found->flag, found->internalName, found->styleName);
  return found.has_value();
}

void set_A_Side_Face(TJxFACE const& face, std::uint32_t node)
{
  kASide.Set(face, node);
}

bool is_A_Side_Face(TJxFACE const& face, std::uint32_t& node)
{
  return kASide.Read(face, node);
}

// ---- Named marks

void set_generic_info_attrib(TJxENTITY const& entity, std::string const& name, std::int32_t value)
{
  kNamed.Put(entity, name, value);
}

bool get_generic_info_attrib(TJxENTITY const& entity, std::string const& name, std::int32_t* value)
{
  auto const found = kNamed.Find(entity, name);
  if (found && value)
    *value = *found;
  return found.has_value();
}

void remove_generic_info_attrib(TJxENTITY const& entity, std::string const& name)
{
  kNamed.Erase(entity, name);
}

// ---- Punches

bool get_refoldedpunchface_attrib(TJxFACE const& face)
{
  return Has(face, kRefoldedPunchFace);
}

void prepend_features_ids_to_punch_id(TJxFACE const& face, std::vector<std::uint32_t> const& ids)
{
  std::vector<std::uint32_t> path = kPunchFeatures.GetOrDefault(face);
  path.insert(path.begin(), ids.begin(), ids.end());
  kPunchFeatures.Set(face, std::move(path));
}

std::vector<std::uint32_t> get_punch_feature_ids(TJxFACE const& face)
{
  return kPunchFeatures.GetOrDefault(face);
}

}  // namespace tjx

TJxEntityTag::TJxEntityTag(TJxENTITY const& entity)
{
  tjx::occ::Place const at = tjx::occ::PlaceOf(entity);
  if (!at || at.kind == tjx::EntityKind::Body)
    return;
  int number = at.index + 1;
  for (tjx::EntityKind const kind : tjx::occ::kPartKinds)
    number += kind < at.kind ? at.topology->Count(kind) : 0;
  id = static_cast<std::uint32_t>(number);
}
