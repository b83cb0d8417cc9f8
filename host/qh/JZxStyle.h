#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/oze/OzeEvent.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

class QHxXmlElement;

// A named, reusable set of choices. It stands in a collection, of the process-wide library or of one
// document, and counts who holds it (QHxStyleRef).
//
// Editing: setters call MarkEdited; whoever edits calls UpdateDependents at the end of the step, which tells
// everybody once.
class JZxStyle : public OzeIDed {
  OZE_PERSISTENT(JZxStyle)

public:
  using JZxStyleEditFlag = std::uint32_t;  // a number given at creation and only kept; not an edit mark
  enum EGetReferencedStylesOptions : std::uint32_t { kAllLevels = 0, kDirectOnly = 1 };
  static constexpr std::uint16_t kContentEdited = 1;

  JZxStyle(std::wstring const& name, JZxStyleEditFlag);
  explicit JZxStyle(OzeStream const* stream) : OzeIDed(stream) {}
  JZxStyle(JZxStyle const&) = delete;

  // Both are about the content: names are left out.
  virtual JZxStyle& operator=(JZxStyle const&);
  virtual bool operator==(JZxStyle const&) const;

  std::wstring GetStyleName() const { return m_name; }
  // The first name that the style had: a key that survives renaming.
  std::wstring GetInternalName() const { return m_internalName; }
  JZxStyleEditFlag GetEditFlag() const { return m_editFlag; }
  virtual void SetStyleName(std::wstring const&);
  std::wstring Dump_Name() const override { return m_name; }

  bool IsCached() const;  // it is a document's own copy
  bool IsInUse() const { return m_uses > 0; }
  bool OkToDelete() const override { return !IsInUse(); }

  void MarkEdited(std::uint16_t marks);  // adds the marks; 0 clears them
  std::uint16_t GetEditMarks() const { return m_editMarks; }
  // With marks: sends one JZxStyleEditEvent to the observers of the style, and clears them.
  virtual void UpdateDependents();

  // Appends the styles that this one holds, and their qualified names when `names` is given.
  virtual void GetReferencedStyles(std::vector<OzeRef<JZxStyle>>* styles, std::vector<std::wstring>* names,
                                   std::wstring const& prefix, EGetReferencedStylesOptions) const;
  // Holds `replacement` wherever it held `old`.
  virtual void ReplaceStyle(OzeRef<JZxStyle> old, OzeRef<JZxStyle> replacement);

  // The style's own part of its XML record; names are the library's business. Saving answers the class
  // version.
  virtual int SaveAttributes(QHxXmlElement&) const;
  virtual void LoadAttributes(QHxXmlElement const&, int version);

  virtual std::wstring GetStylesCollectionName() const = 0;  // as the user reads it
  virtual std::string const& GetInternalStylesCollectionName() const = 0;

  static std::wstring FormatFullyQualifiedStyleName(std::wstring const& prefix, std::wstring const& name);
  // The element by which one style's record names another, or none:
  // QHxGlobalStylesManager::GetStyleByReference.
  static QHxXmlElement GetStyleReference(OzeRef<JZxStyle> const&, std::wstring const& type,
                                         std::wstring const& elementName);

protected:
  // The body of a setter: another value is stored and marks the style edited.
  template <class Field, class V>
  void Edit(Field& field, V const& value)
  {
    if (field == value)
      return;
    field = value;
    MarkEdited(kContentEdited);
  }

private:
  friend class QHxStyleRefBase;
  friend class QHxGlobalStylesManager;
  friend class QHxLocalStylesManager;
  void Fields(OzeFields&);

  std::wstring m_name;
  std::wstring m_internalName;
  JZxStyleEditFlag m_editFlag = 0;
  std::uint16_t m_editMarks = 0;
  std::size_t m_uses = 0;
};

class JZxStyleEditEvent : public OzeEvent {
public:
  JZxStyleEditEvent(OzeRef<JZxStyle> const& style, std::uint16_t marks) : OzeEvent(style, 0), m_marks(marks)
  {
  }

  OzeRef<JZxStyle> Style() const { return OzeCast<JZxStyle>(Subject()); }
  std::uint16_t Marks() const { return m_marks; }

private:
  std::uint16_t m_marks;
};
