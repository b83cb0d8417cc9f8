/*
 * Records on the faces of a sheet which unfold style applies to them, and reads it back when the
 * sheet is flattened. A feature's style state is turned into a stamp, which is set on its
 * non-planar faces or on the body. GetLocalUnfoldSettings reads the stamp of a face, finds the
 * style in the document's library and reports a style that is gone. SetupUnfoldDeformations asks
 * it for the faces of each bend and gives the unfolder a local deformation where a style is found;
 * the default, from the part's settings, is set beforehand.
 */
#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/oze/OzeDatabase.h"
#include "host/qh/JZxStylesCollection.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Style = OzeRef<PKxSheetMetalUnfoldStyle>;

// Documents up to this release have no stamps.
constexpr BLxVersionInfo kLastReleaseWithoutStamps{12, 153};

// With ownStyle false the names mean nothing and the part's style applies. That is also the state
// of a stamp that has not been read.
struct Stamp {
  bool ownStyle = false;
  std::wstring internalName;
  std::wstring styleName;

  bool ReadFrom(TJxENTITY const& entity)
  {
    return tjx::get_unfoldinfo_attrib_data(entity, ownStyle, internalName, styleName);
  }
};

// Not only cylinders and cones: most bends of a die-formed flange are oblique.
bool MayBeBend(TJxFACE const& face)
{
  return face && !tjx::is_PlanarFace(face);
}

Stamp StampOf(OzeRef<PKxUnfoldStyleState> const& state)
{
  if (!state || state->GetUnfoldStyleOverrideType() == PKxUnfoldStyleState::kPartStyle)
    return {};
  // The part's style stands in for a lost one, but the flat pattern must learn of the loss.
  if (std::wstring name; state->HasLostItsStyle(name))
    return {true, name, name};
  // A state that names no style gives the same stamp as one that follows the part.
  Style const style = state->GetUnfoldStyle();
  return style ? Stamp{true, style->GetInternalName(), style->GetStyleName()} : Stamp{};
}

// The internal name finds a style that has been renamed since it was stamped.
Style StampedStyle(Stamp const& stamp, JZxStylesCollection const& styles)
{
  std::vector<std::wstring> candidates{stamp.styleName};
  styles.GetAllStylesByInternalName(candidates, stamp.internalName);
  // The first name that leads to an unfold style wins. A name that finds nothing, or a style of
  // another class, is passed over.
  for (std::wstring const& name : candidates) {
    if (Style style = OzeCast<PKxSheetMetalUnfoldStyle>(styles.GetStyleByName(name)))
      return style;
  }
  return {};
}

bool IsFromBeforeStamps(OzeRef<GYxNode> const& node)
{
  OzeDatabase const* const document = Oze::DatabaseOf(node);
  return document && node->GetFragment() &&
         (document->GetVersion().majorRelease <= kLastReleaseWithoutStamps.majorRelease ||
          document->GetVersion().minorRelease <= kLastReleaseWithoutStamps.minorRelease);
}

// Patterns are stepped over, to the feature that they copy.
OzeRef<GYxFeature> MakerOf(TJxFACE const& face, GYxFragment const& fragment)
{
  // The walk goes from the outside in and stops at the first node that is no pattern. An id whose
  // node no longer exists leaves the maker as it was: at the start of the path this ends the walk
  // with no maker, below a pattern it goes on.
  OzeRef<GYxFeature> maker;
  for (WDxFeatureId const& id : WDxNameUtil::GetOwnerFeature(face)) {
    if (id.NodeId() == WDxFeatureId::kFlatPatternCopy)
      continue;
    if (OzeRef<GYxNode> const node = fragment.GetNode(id.NodeId()))
      maker = OzeCast<GYxFeature>(node);
    if (!OzeCast<GYxPattern>(maker))
      break;
  }
  return maker;
}

void AskMakerOfOldFace(TJxFACE const& face, GYxFragment const& fragment, bool& found, Style& style)
{
  OzeRef<GYxFeature> const maker = MakerOf(face, fragment);
  if (!maker)
    return;
  for (OzeRef<GYxState> const& argument : maker->GetStates()) {
    if (auto const state = OzeCast<PKxUnfoldStyleState>(argument)) {
      // The style is handed out even when the state follows the part, so callers must look at
      // found before they use it.
      style = state->GetUnfoldStyle();
      found = state->GetUnfoldStyleOverrideType() == PKxUnfoldStyleState::kOwnStyle;
    }
  }
}

}  // namespace

bool PKxFlatPatternUtils::AddLocalUnfoldSettingsAttr(TJxBODY const& body, WDxFeatureTag const& feature,
                                                     OzeRef<PKxUnfoldStyleState> const& state)
{
  Stamp const stamp = StampOf(state);
  return AddLocalUnfoldSettingsAttr(body, feature, stamp.ownStyle, stamp.internalName, stamp.styleName);
}

bool PKxFlatPatternUtils::AddLocalUnfoldSettingsAttr(TJxBODY const& body, WDxFeatureTag const& feature,
                                                     bool ownStyle, std::wstring const& internalName,
                                                     std::wstring const& styleName)
{
  // An empty tag names no feature, so the stamp goes on the body and not on single faces.
  if (feature.empty()) {
    tjx::set_unfoldinfo_attrib(body, ownStyle, internalName, styleName);
    return true;
  }
  std::vector<TJxFACE> faces;
  GYxFeatureUtil::GetFeatureFaces(body, feature, faces);
  for (TJxFACE const& face : faces) {
    if (!tjx::is_PlanarFace(face))
      tjx::set_unfoldinfo_attrib(face, ownStyle, internalName, styleName);
  }
  return true;
}

bool PKxFlatPatternUtils::AddLocalUnfoldSettingsAttr(TJxFACE const& face,
                                                     OzeRef<PKxUnfoldStyleState> const& state)
{
  if (!MayBeBend(face))
    return false;
  Stamp const stamp = StampOf(state);
  tjx::set_unfoldinfo_attrib(face, stamp.ownStyle, stamp.internalName, stamp.styleName);
  return true;
}

// found is the answer to go by: it is false, with an OK result, for a planar face, a face that
// follows the part, or a node without a style library. An error comes only when a stamp names a
// style that can't be found, and found is then false as well.
BLxResult PKxFlatPatternUtils::GetLocalUnfoldSettings(OzeRef<GYxNode> const& node, TJxFACE const& face,
                                                      bool& found, Style& style)
{
  found = false;
  if (!MayBeBend(face))
    return {};

  Stamp stamp;
  if (!stamp.ReadFrom(face)) {
    // IsFromBeforeStamps must be asked first, because it also makes sure that the node has a
    // fragment, which is dereferenced for the maker.
    if (IsFromBeforeStamps(node) && !stamp.ReadFrom(tjx::get_body(face)))
      AskMakerOfOldFace(face, *node->GetFragment(), found, style);
    return {};
  }
  JZxStylesCollection const* const styles = PKxStyleLibrary::UnfoldStylesOf(node);
  if (!stamp.ownStyle || !styles)
    return {};

  Style const stamped = StampedStyle(stamp, *styles);
  if (!stamped) {
    // The display name is reported if there is one, since the internal name would mean less to the
    // user.
    return BLxError(PKxStyleCodes::kUnfoldStyleNotFound, "Util/FlatPatternUtil",
                    {stamp.styleName.empty() ? stamp.internalName : stamp.styleName});
  }
  found = true;
  style = stamped;
  return {};
}

BLxResult PKxFlatPatternUtils::SetupUnfoldDeformations(TJxUnfold const& analysed, TJxUnfold& target,
                                                       OzeRef<PKxUserSettingsAttribute> const& settings)
{
  auto const deformationOf = [&settings](Style const& style) {
    return std::make_shared<PKxDeformation>(style, settings->GetFragment(), settings->GetUnitManager());
  };
  target.set_default_deformation_method(deformationOf(settings->GetSheetMetalUnfoldStyle()));

  std::vector<TJxBend> bends;
  analysed.get_Bends(bends);
  BLxResult result;
  for (TJxBend const& bend : bends) {
    bool found = false;
    Style style;
    // A bend can consist of several faces; the first with a style of its own settles it for the
    // whole bend. A face whose style is lost does not end the search. If no other face helps, the
    // bend keeps the default deformation and the first error is returned after the remaining bends
    // are done.
    for (auto face = bend.front.begin(); face != bend.front.end() && !found; ++face)
      result.KeepFirst(GetLocalUnfoldSettings(settings->GetThicknessRef(), *face, found, style));
    if (found)
      target.add_local_deformation(bend.front, deformationOf(style));
  }
  return result;
}
