/*
 * Keeps the styles of one kind and finds them by name in a document, in the library or in both.
 * Searches go through Styles, which leaves out references to deleted styles and joins the two
 * places as the filter asks. Add relies on such a search to keep names unique, and DeleteStyle
 * leaves the entry of a deleted style for Styles to pass over.
 */
#include "host/qh/JZxStylesCollection.h"

#include <algorithm>
#include <clocale>
#include <cwctype>

#include "host/oze/OzeClass.h"
#include "host/qh/QHxCodes.h"
#include "host/qh/QHxStylesManager.h"

OZE_CLASS(JZxStylesCollection, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E11}")

namespace {

constexpr char kFile[] = "qh/JZxStylesCollection";

// Not by the process's locale, which may know no letter beyond ASCII.
std::wint_t Lower(wchar_t letter)
{
  // Made once, at the first call; if the system can't supply this locale, the process's own
  // decides after all.
  static locale_t const unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return unicode ? towlower_l(letter, unicode) : std::towlower(letter);
}

}  // namespace

std::vector<OzeRef<JZxStyle>> JZxStylesCollection::Styles(Filter filter) const
{
  bool const isLibrary = Oze::DatabaseOf(this) == nullptr;
  std::vector<OzeRef<JZxStyle>> styles;
  if (isLibrary || filter != kLibrary)
    std::ranges::copy_if(m_styles, std::back_inserter(styles), &OzeRefBase::HasTarget);
  if (isLibrary || filter == kHere)
    return styles;

  for (OzeRef<JZxStyle> const& style :
       QHxGlobalStylesManager::GetInstance()->GetStylesCollection(m_kind)->Styles()) {
    // A document's style hides its namesake in the library: "Steel" here, with "steel" and "Brass"
    // there, gives Steel and Brass. The inner search must stay at kHere, because with
    // kHereThenLibrary it would call Styles without end.
    if (filter == kLibrary || !GetStyleByName(style->GetStyleName()))
      styles.push_back(style);
  }
  return styles;
}

OzeRef<JZxStyle> JZxStylesCollection::GetStyleByName(std::wstring const& name, Filter filter) const
{
  for (OzeRef<JZxStyle> const& style : Styles(filter)) {
    if (CaseInsensitiveCompare(style->GetStyleName(), name) == 0)
      return style;
  }
  return {};
}

void JZxStylesCollection::GetAllStylesByInternalName(std::vector<std::wstring>& names,
                                                     std::wstring const& internalName, Filter filter) const
{
  for (OzeRef<JZxStyle> const& style : Styles(filter)) {
    if (style->GetInternalName() == internalName)
      names.push_back(style->GetStyleName());
  }
}

BLxResult JZxStylesCollection::Add(OzeRef<JZxStyle> const& style)
{
  // Only this collection is searched, so a document may use a name that the library has too.
  if (style->GetStyleName().empty() || GetStyleByName(style->GetStyleName()))
    return BLxError(QHxCodes::kStyleNameTaken, kFile, {style->GetStyleName()});
  std::erase(m_styles, nullptr);
  m_styles.push_back(style);
  return {};
}

BLxResult JZxStylesCollection::DeleteStyle(OzeRef<JZxStyle> const& style)
{
  if (style && style->IsInUse())
    return BLxError(QHxCodes::kStyleInUse, kFile, {style->GetStyleName()});
  Oze::Delete(style);
  return {};
}

int JZxStylesCollection::CaseInsensitiveCompare(std::wstring const& first, std::wstring const& second)
{
  // A name that begins another sorts before it: "Steel" against "STEEL 2" gives -1.
  auto const order = std::lexicographical_compare_three_way(
      first.begin(), first.end(), second.begin(), second.end(),
      [](wchar_t a, wchar_t b) { return a == b ? std::strong_ordering::equal : Lower(a) <=> Lower(b); });
  return std::is_lt(order) ? -1 : std::is_gt(order) ? 1 : 0;
}

void JZxStylesCollection::Fields(OzeFields& fields)
{
  fields(m_kind, m_styles, m_default);
}
