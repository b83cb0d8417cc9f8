#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/qh/JZxStylesCollection.h"

// A set of collections, one for each kind of style.
class QHxStylesManager : public OzeIDed {
  OZE_PERSISTENT(QHxStylesManager)

public:
  static constexpr char c_SheetMetalRulesCollection[] = "SheetMetalRules";
  static constexpr char c_MaterialCollection[] = "Material";

  using OzeIDed::OzeIDed;

  // Never null: a collection is made when it is first asked for.
  JZxStylesCollection* GetStylesCollection(std::string const& kind);
  // All styles as the text of a library file.
  std::string WriteXml() const;

protected:
  std::vector<OzeRef<JZxStyle>> AllStyles() const;

private:
  void Fields(OzeFields&);

  std::vector<OzeRef<JZxStylesCollection>> m_collections;
};

// The style library of the process. Documents take copies of its styles; editing it doesn't change them.
class QHxGlobalStylesManager : public QHxStylesManager {
  OZE_PERSISTENT(QHxGlobalStylesManager)

public:
  using QHxStylesManager::QHxStylesManager;
  static QHxGlobalStylesManager* GetInstance();

  // Adds the styles of a library file; one of a known name takes that style's place. All or nothing: a
  // failure names the line and leaves the library as it was.
  BLxResult ReadXml(std::string_view text);

  // The library's style that a child of `parent` names (JZxStyle::GetStyleReference); empty when there is
  // none.
  static OzeRef<JZxStyle> GetStyleByReference(QHxXmlElement const& parent, std::string const& collection,
                                              std::wstring const& type, std::wstring const& elementName);
  // That child itself, or null.
  static QHxXmlElement const* FindStyleReference(QHxXmlElement const& parent, std::wstring const& type,
                                                 std::wstring const& elementName);

private:
  static BLxResult CreateStyle(QHxXmlElement const& record, OzeRef<JZxStyle>& style);
  void Enter(OzeRef<JZxStyle> const& style);
};

// The styles of one document, saved with it.
class QHxLocalStylesManager : public QHxStylesManager {
  OZE_PERSISTENT(QHxLocalStylesManager)

public:
  using QHxStylesManager::QHxStylesManager;
  static QHxLocalStylesManager* Of(OzeDatabase&);

  JZxStylesCollection* GetLocalStylesCollection(std::string const& kind) { return GetStylesCollection(kind); }

  // The document's own version of a style: the style itself when it lies in the document, else the document's
  // style of that name, else a new copy, made together with the styles that it holds.
  OzeRef<JZxStyle> Adopt(OzeRef<JZxStyle> const&);
  // Deletes the styles that nobody uses, and that are no collection's default. Answers how many.
  std::size_t PurgeUnused();
};
