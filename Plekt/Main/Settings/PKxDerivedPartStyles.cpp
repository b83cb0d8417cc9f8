// Carries the rule styles of another part's bodies over to the bodies that are derived from them.

#include <algorithm>

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Settings/PKxFeatureParameterCCAttribute.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxCoreCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/documents/IFxPartDocUtil.h"
#include "host/gy/documents/IFxStyles.h"
#include "host/gy/features/GYxDerivedPart.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/qh/QHxStylesManager.h"
#include "host/wd/WDxBodyManager.h"

namespace {

using SourceOfBody = GYxDerivedPartCopier::SourceOfBody;

// None while the link is broken.
SourceOfBody SolidsOf(OzeRef<GYxDerivedPart> const& derived)
{
  // A null `derived` gives a null copier, so the test below covers both before the flags are read.
  OzeRef<GYxDerivedPartCopier> const copier = derived ? derived->GetDerivedPartCopier() : nullptr;
  if (!copier || (derived->Flags() & GYxDerivedPart::kLinkBroken) != 0)
    return {};
  SourceOfBody solids = copier->GetDerivedBodies();
  // Each pair is a derived solid and its source. Pairs that lack either body, and bodies that
  // aren't solids, are dropped here, so the callers can use both sides without testing them.
  std::erase_if(solids, [](auto const& pair) {
    return !pair.first || !pair.second || pair.first->GetType() != GYxBody::kSolid;
  });
  return solids;
}

// A style doesn't travel with the body: the document must have one of that name.
OzeRef<PKxSheetMetalRuleStyle> NamesakeIn(OzeRef<GYxPart> const& part,
                                          OzeRef<PKxSheetMetalRuleStyle> const& style)
{
  // The lookup goes through the part's document and its local collection; a document without the
  // styles interface has no namesake to offer.
  auto* const document = Oze::InterfaceSet(part)->Find<IFxStyles>(BLxGuidForIFxStyles());
  if (!document)
    return {};
  return OzeCast<PKxSheetMetalRuleStyle>(
      document->StylesManager()
          ->GetLocalStylesCollection(QHxStylesManager::c_SheetMetalRulesCollection)
          ->GetStyleByName(style->GetStyleName()));
}

void GiveSolidsTheStylesOfTheirSources(OzeRef<GYxPart> const& part, SourceOfBody const& solids)
{
  for (auto const& [solid, source] : solids) {
    // A source without a rule style leaves its solid untouched. Where the source has one but the
    // document has no namesake, the override is still set, with an empty style.
    if (OzeRef<PKxSheetMetalRuleStyle> const style = PKxUtil::GetBodySheetMetalStyle(source))
      PKxUtil::SetBodySheetMetalStyleOverride(solid, NamesakeIn(part, style), false);
  }
}

// The part has one derived part, and no solid but the one that this brings.
bool ConsistsOf(OzeRef<GYxPart> const& part, SourceOfBody const& solids)
{
  auto const isDerivedPart = [](OzeRef<GYxNode> const& node) {
    return OzeCast<GYxDerivedPart>(node).HasTarget();
  };
  WDxBodyManager const* const bodies = WDxPartResultUtil::GetBodyManager(Oze::DatabaseOf(part));
  // A solid counts as the part's own when it isn't among the derived ones, isn't truncated and has
  // features. One derived solid beside one extruded solid therefore makes ConsistsOf false, and
  // the part's own rules are left alone.
  auto const isOwnSolid = [&](OzeRef<GYxBody> const& body) {
    return !solids.contains(body) && !part->IsTruncated(body) && bodies->HasFeatures(body->GetNodeId());
  };
  return solids.size() == 1 && std::ranges::count_if(part->GetFragment()->GetNodes(), isDerivedPart) == 1 &&
         std::ranges::none_of(part->GetSolidBodies(), isOwnSolid);
}

// The body needs no style of its own then, and so it can have a flat pattern.
void GivePartTheRulesOfItsSource(IFxFlatPatternUtil& application, OzeRef<GYxPart> const& part,
                                 OzeRef<GYxBody> const& solid, OzeRef<GYxBody> const& source)
{
  // The override is cleared first, so that the solid is governed by the part's rules, which are
  // set next.
  PKxUtil::SetBodySheetMetalStyleOverride(solid, {}, false);
  BLxResult result;
  // Asks for the source's own override, not for the style in force as
  // GiveSolidsTheStylesOfTheirSources does. Without an override the source follows its part, and
  // so the settings are taken from that part as a whole.
  OzeRef<PKxSheetMetalRuleStyle> const ofSource = PKxUtil::GetBodySheetMetalStyleOverride(source);
  if (!ofSource)
    return application.TakeSheetMetalStyle(result, GYxPart::Of(*source), part, {}, {});

  // With the three switches on, thickness, unfold style and material come from the rule style and
  // not from values set in the part itself.
  if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(part)) {
    settings->SetUseRuleStyleThickness(true);
    settings->SetUseRuleStyleUnfoldStyle(true);
    settings->SetUseRuleStyleMaterialStyle(true);
  }
  application.TakeSheetMetalStyle(result, part, part, {},
                                  NamesakeIn(part, ofSource) ? ofSource->GetStyleName() : L"");
}

}  // namespace

void PKxFeatureParameterCCAttribute::AddDerivedPart(OzeRef<GYxDerivedPart> const& derived)
{
  // A derived part in this set is what turns on the steps below; while the set is empty, each of
  // them passes without effect.
  m_derivedParts.insert(derived);
}

BLxResult PKxFeatureParameterCCAttribute::PreNodeCompute(OzeRef<GYxNode> node)
{
  // Only the flat pattern is put off, and only while derived parts are pending. PostComputeAll
  // empties the set before its own update, so that the flat pattern isn't put off again then.
  return !m_derivedParts.empty() && OzeCast<PKxQRNFlatPattern>(node)
             ? BLxResult(BLxResultCode{GYxCoreCodes::kComputeLater})
             : BLxResult();
}

// At once, for the features that follow on these bodies.
BLxResult PKxFeatureParameterCCAttribute::PostNodeCompute(OzeRef<GYxNode> node)
{
  if (auto const copier = m_derivedParts.empty() ? nullptr : OzeCast<GYxDerivedPartCopier>(node))
    GiveSolidsTheStylesOfTheirSources(m_part, SolidsOf(copier->GetDerivedPart()));
  return {};
}

void PKxFeatureParameterCCAttribute::PostComputeAll(GYxNodeSet const&)
{
  // Emptied before anything else, even when the method returns early. The update at the end would
  // otherwise find the derived parts still pending and hold the flat pattern back once more.
  GYxNodeSet const derivedParts = std::exchange(m_derivedParts, {});
  if (derivedParts.empty())
    return;
  auto* const documents = Oze::StaticInterfaceSet()->Find<IFxPartDocUtil>(BLxGuidForIFxPartDocUtil());
  if (!documents || !documents->IsPartDocument(m_part))
    return;

  SourceOfBody solids;
  for (OzeRef<GYxNode> const& derived : derivedParts)
    solids.merge(SolidsOf(OzeCast<GYxDerivedPart>(derived)));
  auto* const application =
      Oze::StaticInterfaceSet()->Find<IFxFlatPatternUtil>(BLxGuidForIFxFlatPatternUtil());
  // ConsistsOf is true for exactly one pair only, so begin() is valid here. In all other cases the
  // styles go to the single bodies, and the part keeps its rules.
  if (application && ConsistsOf(m_part, solids))
    GivePartTheRulesOfItsSource(*application, m_part, solids.begin()->first, solids.begin()->second);
  else
    GiveSolidsTheStylesOfTheirSources(m_part, solids);

  // The flat pattern was put off in this run; it is marked before UpdateComponent so that the
  // second update computes it with the settled styles.
  if (auto const flatPattern = m_part->GetFragment()->FirstNode<PKxQRNFlatPattern>())
    flatPattern->MarkEdited();
  m_part->UpdateComponent();
}
