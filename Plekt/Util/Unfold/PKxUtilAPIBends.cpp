// What applications ask about the bends of a body.

#include <algorithm>
#include <set>

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "Plekt/Util/Unfold/PKxUnbendUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

namespace {

using Faces = std::vector<TJxFACE>;

// A solid with a rule style of its own has its own thickness. The part has settings.
double ThicknessOf(OzeRef<GYxPart> const& part, TJxBODY const& body)
{
  double const own = PKxUtil::GetBodyThickness(part->GetBody(body));
  return own > 0 ? own : PKxUtil::GetMetalBendSettings(part)->GetThickness();
}

TJxFACE DefaultFaceOf(OzeRef<GYxPart> const& part, TJxBODY const& body)
{
  return PKxQRNFlatPattern::SelectDefaultFace(body, part->GetFragment(), part, ThicknessOf(part, body), true);
}

TJxFACE OppositeOf(TJxFACE const& face, double thickness)
{
  return PKxUtil::FindOpposingSheetMetalFace(face, thickness, 2 * tjx::get_resabs());
}

// Also for a face that says nothing about it.
bool WasConcave(TJxFACE const& face)
{
  bool inside = true;
  double radius = 0, angle = 0, kFactor = 0;
  std::uint32_t number = 0;
  tjx::get_refoldinfo_attrib_data(face, inside, radius, angle, kFactor, number);
  return inside;
}

// Appends the flat bend of each face that is a plane with another behind it, once.
void AppendFlatBends(Faces const& faces, double thickness, std::vector<PKxAPIBend>& bends)
{
  std::set<TJxFACE> taken;
  for (TJxFACE const& face : faces) {
    TJxFACE const opposite =
        !taken.contains(face) && tjx::is_PlanarFace(face) ? OppositeOf(face, thickness) : TJxFACE();
    if (!opposite || taken.contains(opposite))
      continue;
    PKxAPIBend bend{{face}, {opposite}, true};
    if (!WasConcave(face))
      std::swap(bend.frontFaces, bend.backFaces);
    for (Faces* const skin : {&bend.frontFaces, &bend.backFaces}) {
      bool touchesPlate = false;
      (void)PKxUtil::GetRefoldTogetherFaces(TJxFACE(skin->front()), *skin, touchesPlate, -1);
      taken.insert(skin->begin(), skin->end());
    }
    bends.push_back(bend);
  }
}

// False unless it is a feature of that kind, with its set of faces.
bool FindChosenFaces(OzeRef<GYxFeature> const& feature, PKxFeatureKind::Id kind, TJxBODY const& body,
                     Faces& faces)
{
  if (!feature || IFxFeatExtLibUtil::Get().GetFeatureType(feature) != kind)
    return false;
  auto const chosen = feature->GetState<GYxFaceSet>(PKxURArguments::kBends);
  if (!chosen)
    return false;
  for (OzeRef<GYxFace> const& face : chosen->GetFaces())
    if (face)
      face->GetFaceForPreview(body, faces);
  return true;
}

bool Holds(PKxAPIBend const& bend, TJxFACE const& face)
{
  return std::ranges::count(bend.frontFaces, face) > 0 || std::ranges::count(bend.backFaces, face) > 0;
}

bool HasBendPlane(TJxCOEDGE const& coedge)
{
  return bool(tjx::get_attrib(coedge, tjx::get_ATTRIB_TJX_BendExtentPlane_TYPE()));
}

// A preview with the rules of the body.
struct Preview : PKxUnbendUtil {
  Preview(OzeRef<GYxPart> const& part, TJxBODY const& body, TJxFACE const& stationary)
      : rules(part, PKxUtil::GetSheetMetalRuleState(part->GetBody(body)))
  {
    SetRuleData(&rules);
    SetThickness(ThicknessOf(part, body));
    SetBody(body);
    SetStationaryFace(stationary);
  }

  SheetMetalVariableData const rules;
};

}  // namespace

bool PKxUtil::GetAllUnfoldableAPIBends(OzeRef<GYxPart> const& part, TJxBODY const& body,
                                       std::vector<PKxAPIBend>& bends)
{
  auto const settings = GetMetalBendSettings(part);
  TJxFACE const stationary = settings && body ? DefaultFaceOf(part, body) : TJxFACE();
  if (!stationary)
    return false;
  std::ranges::copy(PKxPartialUnfold{stationary, {}, ThicknessOf(part, body), settings}.ListBends(),
                    std::back_inserter(bends));
  return true;
}

bool PKxUtil::GetAllRefoldableAPIBends(OzeRef<GYxPart> const& part, TJxBODY const& body,
                                       std::vector<PKxAPIBend>& bends)
{
  if (!GetMetalBendSettings(part) || !body)
    return false;
  Faces flat = tjx::get_all_faces(body);
  std::erase_if(flat, std::not_fn(PKxRefolder::IsFlatBend));
  AppendFlatBends(flat, ThicknessOf(part, body), bends);
  return true;
}

bool PKxUtil::GetAPIBendsFromUnfoldFeature(OzeRef<GYxPart> const& part, TJxBODY const& body,
                                           OzeRef<GYxFeature> const& feature, std::vector<PKxAPIBend>& bends)
{
  Faces chosen;
  if (!GetMetalBendSettings(part) || !FindChosenFaces(feature, PKxFeatureKind::kUnfold, body, chosen))
    return false;
  AppendFlatBends(chosen, ThicknessOf(part, body), bends);
  return true;
}

bool PKxUtil::GetAPIBendsFromRefoldFeature(OzeRef<GYxPart> const& part, TJxBODY const& body,
                                           OzeRef<GYxFeature> const& feature, std::vector<PKxAPIBend>& bends)
{
  auto const settings = GetMetalBendSettings(part);
  Faces chosen, stationary;
  if (!settings || !FindChosenFaces(feature, PKxFeatureKind::kRefold, body, chosen))
    return false;
  auto const face = feature->GetState<GYxFace>(PKxRefold::kStationaryFace);
  if (!face || !face->GetFaceForPreview(body, stationary))
    return false;

  std::vector<PKxAPIBend> folded =
      PKxPartialUnfold{stationary.front(), {}, ThicknessOf(part, body), settings}.ListBends();
  for (TJxFACE const& ofBend : chosen)
    if (PKxAPIBend bend; GetAPIBendFromFace(ofBend, folded, bend)) {
      bends.push_back(bend);
      std::erase_if(folded, [&](PKxAPIBend const& taken) { return Holds(taken, ofBend); });
    }
  return true;
}

bool PKxUtil::GetAPIBendFromFace(TJxFACE const& face, std::vector<PKxAPIBend> const& bends, PKxAPIBend& found)
{
  auto const first = std::ranges::find_if(bends, [&](PKxAPIBend const& bend) { return Holds(bend, face); });
  if (first != bends.end())
    found = *first;
  return first != bends.end();
}

void PKxUtil::GetAllFacesFromAPIBends(std::vector<PKxAPIBend> const& bends, std::vector<TJxENTITY>& faces)
{
  for (PKxAPIBend const& bend : bends) {
    faces.insert(faces.end(), bend.frontFaces.begin(), bend.frontFaces.end());
    faces.insert(faces.end(), bend.backFaces.begin(), bend.backFaces.end());
  }
}

bool PKxUtil::BodyHasBendPlaneAttribute(TJxBODY const& body)
{
  return std::ranges::any_of(tjx::get_all_coedges(body), HasBendPlane);
}

bool PKxUtil::BodyHasContourRolls(TJxBODY const& body, bool onlyRolled)
{
  return std::ranges::any_of(tjx::get_all_faces(body), [&](TJxFACE const& face) {
    return tjx::has_contour_roll_data(face) && !(onlyRolled && tjx::is_unrolled_entity(face));
  });
}

bool PKxUtil::BodyHasRefoldAttribute(TJxBODY const& body)
{
  return std::ranges::any_of(tjx::get_all_faces(body), [](TJxFACE const& face) {
    return PKxRefolder::IsFlatBend(face) || tjx::is_unrolled_entity(face);
  });
}

bool PKxUtil::IsBendOnlyBody(TJxBODY const& body, double thickness)
{
  return std::ranges::none_of(tjx::get_all_faces(body), [&](TJxFACE const& face) {
    return tjx::is_PlanarFace(face) && OppositeOf(face, thickness);
  });
}

bool PKxUtil::GetStandAloneBendData(OzeRef<GYxPart> const& part, TJxBODY const& body, TJxFACE const& face,
                                    bool useUnfold, TJxEDGE& edge, TJxEDGE& otherEdge, TJxFACE& otherFace)
{
  if (!body || !face)
    return false;
  std::vector<TJxCOEDGE> ends;
  if (useUnfold) {
    TJxFACE const stationary = GetMetalBendSettings(part) ? DefaultFaceOf(part, body) : TJxFACE();
    std::vector<KyGePoint3d> middles;
    if (!stationary || !Preview(part, body, stationary).GetBendCoEdges(ends, middles))
      return false;
  } else {
    std::ranges::copy_if(tjx::get_all_coedges(body), std::back_inserter(ends), HasBendPlane);
  }

  for (TJxCOEDGE const& end : ends) {
    bool const isAtFace = tjx::get_face(tjx::get_partner_coedge(end)) == face;
    (isAtFace ? edge : otherEdge) = tjx::get_edge(end);
    if (isAtFace)
      otherFace = tjx::get_face(end);
  }
  return bool(edge);
}

bool PKxUtil::IsValidSketches(OzeRef<GYxPart> const& part, TJxBODY const& body, TJxFACE const& stationary,
                              TJxEDGE const& edge, std::vector<TJxENTITY> const& bends,
                              std::vector<OzeRef<GYxPlanarSketch>> const& sketches)
{
  if (!GetMetalBendSettings(part) || !body || !stationary)
    return false;
  Preview preview(part, body, stationary);
  preview.SetStationaryEdge(edge);
  preview.SetBendsToUnbend(Faces(bends.begin(), bends.end()));
  if (TJxBODY flat; !preview.GetPreviewBody(flat).IsOk())
    return false;

  std::set<TJxFACE> used;
  return std::ranges::all_of(sketches, [&](OzeRef<GYxPlanarSketch> const& sketch) {
    KyGeMatrix3d motion;
    auto const aligner = sketch ? OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch)) : nullptr;
    return aligner && preview.GetSketchTransform(sketch, motion) &&
           used.insert(aligner->KernelFaceInput()).second;
  });
}
