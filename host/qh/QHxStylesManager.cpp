/*
 * Holds styles by kind in collections, for the process-wide library or for one document, and moves
 * them between XML, library and documents. Reading builds a trial style from each record, then
 * builds them again and enters them; a style either joins its collection or gives its content to
 * its namesake. A document takes styles through Adopt, which copies one from elsewhere unless the
 * name is there already. The use counts that style holders keep decide what PurgeUnused may
 * delete.
 */
#include "host/qh/QHxStylesManager.h"

#include <algorithm>

#include "host/blx/BLxText.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeRoots.h"
#include "host/qh/QHxCodes.h"
#include "host/qh/QHxMaterialStyle.h"
#include "host/qh/QHxStylesFactory.h"
#include "host/qh/QHxXmlElement.h"
#include "host/qh/QHxXmlKeys.h"

OZE_CLASS(QHxStylesManager, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E12}")
OZE_CLASS(QHxGlobalStylesManager, QHxStylesManager, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E13}")
OZE_CLASS(QHxLocalStylesManager, QHxStylesManager, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E14}")

namespace {

using namespace QHxXmlKeys;
constexpr char kFile[] = "qh/QHxStylesManager";

// Those that name other styles come last, so that they find them.
std::vector<QHxXmlElement const*> RecordsInLoadingOrder(QHxXmlElement const& library)
{
  std::vector<QHxXmlElement const*> records;
  for (QHxXmlElement const& child : library) {
    if (child.nameIsEqual(kStyle))
      records.push_back(&child);
  }
  // Both groups keep their own order: rule A, material B, rule C are loaded as B, A, C. The
  // pointers lead into `library`, which must outlive the list.
  std::ranges::stable_partition(records, [](QHxXmlElement const* record) {
    return BLx::MakeNarrowString(record->as_str(kCollection)) !=
           QHxStylesManager::c_SheetMetalRulesCollection;
  });
  return records;
}

}  // namespace

JZxStylesCollection* QHxStylesManager::GetStylesCollection(std::string const& kind)
{
  for (OzeRef<JZxStylesCollection> const& collection : m_collections) {
    if (collection && collection->GetKind() == kind)
      return collection.Get();
  }
  // A kind asked for the first time gets an empty collection, so callers needn't test for null.
  return m_collections.emplace_back(OzeNew<JZxStylesCollection>(this, kind)).Get();
}

std::vector<OzeRef<JZxStyle>> QHxStylesManager::AllStyles() const
{
  std::vector<OzeRef<JZxStyle>> styles;
  for (OzeRef<JZxStylesCollection> const& collection : m_collections) {
    if (collection)
      std::ranges::copy(collection->Styles(), std::back_inserter(styles));
  }
  return styles;
}

std::string QHxStylesManager::WriteXml() const
{
  QHxXmlElement library(kLibrary);
  // Ends as the highest format that a kind present here needs: 0 and 3 give 3. A kind without a
  // factory is written but doesn't raise it.
  int format = 0;
  for (OzeRef<JZxStyle> const& style : AllStyles()) {
    std::string const& kind = style->GetInternalStylesCollectionName();
    if (QHxStylesFactory const* factory = QHxStylesFactory::Find(kind))
      format = std::max(format, factory->LibraryFormat());

    QHxXmlElement& record = library.push_back({kStyle});
    record.set(kCollection, BLx::MakeWideString(kind));
    record.set(kName, style->GetStyleName());
    record.set(kInternalName, style->GetInternalName());
    record.set(kEditFlag, static_cast<int>(style->GetEditFlag()));
    record.set(kVersion, style->SaveAttributes(record));
  }
  library.set(kFormat, format);
  return library.Text();
}

void QHxStylesManager::Fields(OzeFields& fields)
{
  fields(m_collections);
}

QHxGlobalStylesManager* QHxGlobalStylesManager::GetInstance()
{
  static QHxGlobalStylesManager* const library = [] {
    OzeRef<QHxGlobalStylesManager> const made = OzeNew<QHxGlobalStylesManager>(Oze::TransientSegment());
    // Enter is called on the new object, because GetInstance can't be entered again before its
    // static is ready. For the same reason nothing that Enter calls may go through GetInstance.
    made->Enter(OzeNew<QHxMaterialStyle>(made, QHxMaterialStyle::DefaultName(), 0));
    return made.Get();
  }();
  return library;
}

// Every record is tried out before the first is entered.
BLxResult QHxGlobalStylesManager::ReadXml(std::string_view text)
{
  QHxXmlElement library;
  if (BLxResult parsed = QHxXmlElement::Parse(text, library); !parsed.IsOk())
    return parsed;
  if (!library.nameIsEqual(kLibrary))
    return BLxError(QHxCodes::kNoStyleLibrary, kFile, {std::to_wstring(library.line())});

  std::vector<QHxXmlElement const*> const records = RecordsInLoadingOrder(library);
  for (QHxXmlElement const* record : records) {
    OzeRef<JZxStyle> trial;
    BLxResult created = CreateStyle(*record, trial);
    // CreateStyle may fill `trial` even when it fails, since it reports damage after building, so
    // the trial is deleted before the result is looked at.
    Oze::Delete(trial);
    if (!created.IsOk())
      return created;
  }
  for (QHxXmlElement const* record : records) {
    OzeRef<JZxStyle> style;
    CreateStyle(*record, style);
    Enter(style);
  }
  return {};
}

BLxResult QHxGlobalStylesManager::CreateStyle(QHxXmlElement const& record, OzeRef<JZxStyle>& style)
{
  std::wstring const line = std::to_wstring(record.line());
  std::wstring const name = record.as_str(kName);
  QHxStylesFactory const* const factory =
      QHxStylesFactory::Find(BLx::MakeNarrowString(record.as_str(kCollection)));
  if (!factory)
    return BLxError(QHxCodes::kUnknownStyleKind, kFile, {line, record.as_str(kCollection)});
  int const version = record.as_int(kVersion);
  // Checked before the factory runs, so that no creator is handed a version newer than it knows.
  if (version > factory->CurrentVersion())
    return BLxError(QHxCodes::kNewerStyle, kFile, {line, name});
  record.Require({kVersion});
  if (name.empty())
    record.ReportDamage(kName);

  style = factory->Create(record, version);
  // Must precede SetStyleName, which fills only an empty internal name: a record without one takes
  // its name instead. Marks that loading may have left are cleared last, as filling a style isn't
  // an edit.
  style->m_internalName = record.as_str(kInternalName);
  style->SetStyleName(name);
  style->MarkEdited(0);
  return record.Damage();
}

void QHxGlobalStylesManager::Enter(OzeRef<JZxStyle> const& style)
{
  JZxStylesCollection* const collection = GetStylesCollection(style->GetInternalStylesCollectionName());
  // A namesake stays the same object, so its holders keep their references. It takes only the
  // content: a record "STEEL" leaves the name "Steel" as it is. The explicit mark is needed
  // because UpdateDependents tells nobody without one.
  OzeRef<JZxStyle> const known = collection->GetStyleByName(style->GetStyleName());
  if (!known) {
    collection->Add(style);
    return;
  }
  *known = *style;
  Oze::Delete(style);
  known->MarkEdited(JZxStyle::kContentEdited);
  known->UpdateDependents();
}

OzeRef<JZxStyle> QHxGlobalStylesManager::GetStyleByReference(QHxXmlElement const& parent,
                                                             std::string const& collection,
                                                             std::wstring const& type,
                                                             std::wstring const& elementName)
{
  QHxXmlElement const* const reference = FindStyleReference(parent, type, elementName);
  if (!reference)
    return {};

  JZxStylesCollection const* const styles = GetInstance()->GetStylesCollection(collection);
  // The current name wins over the internal one. After "A" was renamed "B", a reference to "A"
  // finds it by its internal name, unless another style is called "A" by now.
  if (OzeRef<JZxStyle> named = styles->GetStyleByName(reference->as_str(kName)))
    return named;
  std::vector<std::wstring> renamed;
  styles->GetAllStylesByInternalName(renamed, reference->as_str(kInternalName));
  return renamed.empty() ? nullptr : styles->GetStyleByName(renamed.front());
}

QHxXmlElement const* QHxGlobalStylesManager::FindStyleReference(QHxXmlElement const& parent,
                                                                std::wstring const& type,
                                                                std::wstring const& elementName)
{
  auto const found = std::ranges::find_if(parent, [&](QHxXmlElement const& child) {
    return child.nameIsEqual(elementName) && child.as_str(kSubStyleType) == type;
  });
  return found != parent.end() ? &*found : nullptr;
}

QHxLocalStylesManager* QHxLocalStylesManager::Of(OzeDatabase& document)
{
  return OzeRoots::Ensure<QHxLocalStylesManager>(document, OzeRoots::kStyles).Get();
}

OzeRef<JZxStyle> QHxLocalStylesManager::Adopt(OzeRef<JZxStyle> const& style)
{
  JZxStylesCollection* const collection = GetStylesCollection(style->GetInternalStylesCollectionName());
  OzeRef<JZxStyle> const namesake = collection->GetStyleByName(style->GetStyleName());
  // A style of this document is answered itself. For one from elsewhere, a namesake here is
  // answered unchanged, even if its content differs.
  if (Oze::DatabaseOf(style) == Oze::DatabaseOf(this)) {
    if (!namesake)
      collection->Add(style);
    return style;
  }
  if (namesake)
    return namesake;

  OzeRef<JZxStyle> const copy = OzeCast<JZxStyle>(style->GetMeta()->Construct(GetSegment()));
  // Set by hand because assignment leaves names out, and before Add, which refuses an empty name.
  // During the assignment, a QHxStyleRef in the copy adopts its own style into this document.
  copy->m_name = style->m_name;
  copy->m_internalName = style->m_internalName;
  *copy = *style;
  copy->MarkEdited(0);
  collection->Add(copy);
  return copy;
}

// Deleting a style may set free those that it held.
std::size_t QHxLocalStylesManager::PurgeUnused()
{
  std::size_t deleted = 0;
  for (OzeRef<JZxStyle> const& style : AllStyles()) {
    JZxStylesCollection* const collection = GetStylesCollection(style->GetInternalStylesCollectionName());
    if (style != collection->GetDefaultStyle() && collection->DeleteStyle(style).IsOk())
      ++deleted;
  }
  // Passes repeat until one deletes nothing. If an unused rule holds a style listed before it, the
  // first pass deletes the rule, the second the style and the third nothing: 1 + 1 + 0 = 2.
  return deleted == 0 ? 0 : deleted + PurgeUnused();
}
