#pragma once

#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/qh/JZxStyle.h"

// The styles of one kind, in one document or in the library. Names are unique without regard to case; lists
// are in the order of adding.
class JZxStylesCollection : public OzeIDed {
  OZE_PERSISTENT(JZxStylesCollection)

public:
  // Where a search looks. For a collection of the library all three are the same.
  enum Filter { kHere = 0, kLibrary = 1, kHereThenLibrary = 2 };

  using OzeIDed::OzeIDed;
  explicit JZxStylesCollection(std::string kind) : m_kind(std::move(kind)) {}

  std::string const& GetKind() const { return m_kind; }  // the internal collection name of its styles
  std::vector<OzeRef<JZxStyle>> Styles(Filter = kHere) const;
  OzeRef<JZxStyle> GetStyleByName(std::wstring const&, Filter = kHere) const;
  void GetAllStylesByInternalName(std::vector<std::wstring>& names, std::wstring const& internalName,
                                  Filter = kHere) const;

  OzeRef<JZxStyle> GetDefaultStyle() const { return m_default; }  // empty until one is set
  void SetDefaultStyle(OzeRef<JZxStyle> const& style) { m_default = style; }

  // Takes over a style that lies in the collection's segment. Fails when its name is empty or taken.
  BLxResult Add(OzeRef<JZxStyle> const&);
  // Fails for a style in use.
  BLxResult DeleteStyle(OzeRef<JZxStyle> const&);

  static int CaseInsensitiveCompare(std::wstring const&, std::wstring const&);

private:
  void Fields(OzeFields&);

  std::string m_kind;
  std::vector<OzeRef<JZxStyle>> m_styles;
  OzeRef<JZxStyle> m_default;
};
