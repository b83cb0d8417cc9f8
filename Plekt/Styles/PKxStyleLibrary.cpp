/*
 * Registers the two style kinds with the host and finds unfold styles for the rest of the module.
 * The static factories tie each collection to its create function, version and format, and
 * kUnfoldStyles also supplies the collection name for later lookups, in the library as well as in
 * a document. Functions that take an object start from its document's own collection, which may be
 * missing; the library's collection is taken to exist.
 */
#include "Plekt/Styles/PKxStyleLibrary.h"

#include <algorithm>

#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/documents/IFxStyles.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxStylesFactory.h"
#include "host/qh/QHxStylesManager.h"

namespace {

template <class Style>
int CurrentVersion()
{
  return OzeMeta<Style>::Get()->GetVersion();
}

int LibraryFormat()
{
  return 13;
}

QHxStylesFactory const kRuleStyles(QHxStylesManager::c_SheetMetalRulesCollection,
                                   PKxSheetMetalRuleStyle::CreateStyle,
                                   CurrentVersion<PKxSheetMetalRuleStyle>, LibraryFormat);
QHxStylesFactory const kUnfoldStyles(PKxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName,
                                     PKxSheetMetalUnfoldStyle::CreateStyle,
                                     CurrentVersion<PKxSheetMetalUnfoldStyle>, LibraryFormat);

JZxStylesCollection& UnfoldStylesOfLibrary()
{
  return *QHxGlobalStylesManager::GetInstance()->GetStylesCollection(kUnfoldStyles.Collection());
}

}  // namespace

void PKxStyleLibrary::AddDefaultStyles()
{
  // A style that already bears the name is left as it is, edits included, and the library's choice
  // of default is then not touched either. A new one is made in the collection's own segment and
  // added before it becomes the default.
  JZxStylesCollection* const styles = &UnfoldStylesOfLibrary();
  std::wstring const name = BLx::LoadBLxMessage(PKxStyleCodes::kDefaultUnfoldStyleName);
  if (styles->GetStyleByName(name))
    return;
  OzeRef<JZxStyle> const style = PKxSheetMetalUnfoldStyle::CreateStyle(styles->GetSegment(), name, 0);
  styles->Add(style);
  styles->SetDefaultStyle(style);
}

JZxStylesCollection* PKxStyleLibrary::UnfoldStylesOf(OzeRefBase const& object)
{
  auto* const document = Oze::InterfaceSet(object)->Find<IFxStyles>(BLxGuidForIFxStyles());
  return document ? document->StylesManager()->GetLocalStylesCollection(kUnfoldStyles.Collection()) : nullptr;
}

OzeRef<PKxSheetMetalUnfoldStyle> PKxStyleLibrary::DefaultUnfoldStyleFor(
    OzeRefBase const& object, std::initializer_list<std::uint32_t> nameIds)
{
  JZxStylesCollection const* const own = UnfoldStylesOf(object);
  // Candidates stand in order of preference and may be empty. With two name ids, place 0 is the
  // document's default, 1 and 2 are the named styles, and the library's list starts at 3; the
  // first with a target wins.
  std::vector<OzeRef<JZxStyle>> candidates{own ? own->GetDefaultStyle() : nullptr};
  for (std::uint32_t nameId : nameIds)
    candidates.push_back(UnfoldStylesOfLibrary().GetStyleByName(BLx::LoadBLxMessage(nameId)));
  std::ranges::copy(UnfoldStylesOfLibrary().Styles(), std::back_inserter(candidates));

  auto const first = std::ranges::find_if(candidates, &OzeRefBase::HasTarget);
  return first != candidates.end() ? OzeCast<PKxSheetMetalUnfoldStyle>(*first) : nullptr;
}

void PKxStyleLibrary::AddParametersOfUnfoldStyles(OzeRef<GYxFragment> const& fragment, GYxNodeSet& parameters)
{
  JZxStylesCollection const* const styles = UnfoldStylesOf(fragment);
  if (!styles)
    return;
  // Styles not in use are skipped, so their parameters do not enter the set.
  for (OzeRef<JZxStyle> const& listed : styles->Styles()) {
    auto const style = OzeCast<PKxSheetMetalUnfoldStyle>(listed);
    if (!style || !style->IsInUse())
      continue;
    for (std::wstring const& expression : style->GetExpressions())
      for (OzeRef<GYxReal> const& named : GYxUnitUtil::GetDrivingParameters(expression, fragment))
        parameters.insert(named);
  }
}
