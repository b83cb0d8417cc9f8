#include "Plekt/Styles/PKxStyleLibrary.h"

#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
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

QHxStylesFactory const kRuleStyles(QHxStylesManager::c_SheetMetalRulesCollection, PKxSheetMetalRuleStyle::CreateStyle,
                                   CurrentVersion<PKxSheetMetalRuleStyle>, LibraryFormat);
QHxStylesFactory const kUnfoldStyles(PKxSheetMetalUnfoldStyle::m_sSheetMetalUnfoldCollectionName,
                                     PKxSheetMetalUnfoldStyle::CreateStyle, CurrentVersion<PKxSheetMetalUnfoldStyle>,
                                     LibraryFormat);

}  // namespace

void PKxStyleLibrary::AddDefaultStyles()
{
  JZxStylesCollection* const styles =
      QHxGlobalStylesManager::GetInstance()->GetStylesCollection(kUnfoldStyles.Collection());
  std::wstring const name = BLx::LoadBLxMessage(PKxStyleCodes::kDefaultUnfoldStyleName);
  if (styles->GetStyleByName(name))
    return;
  OzeRef<JZxStyle> const style = PKxSheetMetalUnfoldStyle::CreateStyle(styles->GetSegment(), name, 0);
  styles->Add(style);
  styles->SetDefaultStyle(style);
}
