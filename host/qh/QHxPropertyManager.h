#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

class QHxPropertyManager;

// The properties that tell other programs about a part without their having to compute it.
namespace QHxPartProperties {
inline constexpr BLxGUID kSet{"{32853F0F-3444-11D1-9E93-0060B03C1CA6}"};
// Every document has these: numbers in centimetres, and a text.
inline constexpr std::uint32_t kFlatExtentY = 63, kFlatExtentX = 64, kFlatArea = 65, kRuleStyleName = 66;
// These come with the first flat pattern: texts in the document's units.
inline constexpr std::uint32_t kFlatExtentYText = 68, kFlatExtentXText = 69, kFlatAreaText = 70;
}  // namespace QHxPartProperties

// A number or a text of a document. Each change of its value is a revision, and a change of the document.
class QHxProperty : public OzeIDed {
  OZE_PERSISTENT(QHxProperty)

public:
  static constexpr int kNumber = 0, kText = 1;

  using OzeIDed::OzeIDed;
  QHxProperty(OzeRef<QHxPropertyManager> const&, BLxGUID const& set, std::uint32_t id, std::wstring name,
              int type);

  std::wstring const& GetName() const { return m_name; }
  int GetType() const { return m_type; }
  std::uint32_t GetRevision() const { return m_revision; }

  std::wstring RawDataString() const { return m_text; }
  void RawDataStringSet(std::wstring const&);
  double RawDataDouble() const { return m_number; }
  void RawDataDouble(double);
  void ChangeTypeAndValue(int type, std::wstring const&);

private:
  friend class QHxPropertyManager;
  friend class QHxPropertySuspendReving;
  void Fields(OzeFields&);
  void Changed();

  OzeRef<QHxPropertyManager> m_manager;
  BLxGUID m_set;
  std::uint32_t m_id = 0;
  std::wstring m_name;
  std::int32_t m_type = kText;
  std::wstring m_text;
  double m_number = 0;
  std::uint32_t m_revision = 0;
  int m_revingSuspended = 0;
};

// The properties of one document, saved with it.
class QHxPropertyManager : public OzeIDed {
  OZE_PERSISTENT(QHxPropertyManager)

public:
  QHxPropertyManager();  // with the properties that every document has
  explicit QHxPropertyManager(OzeStream const* stream) : OzeIDed(stream) {}
  static QHxPropertyManager* Of(OzeDatabase&);

  QHxProperty* Find(BLxGUID const& set, std::uint32_t id);  // null: there is none
  // A text property; one that exists already is answered unchanged.
  QHxProperty* Create(BLxGUID const& set, std::uint32_t id, std::wstring const& name,
                      std::wstring const& text);

private:
  friend class QHxProperty;
  friend class QHxPropertySuspendDirty;
  void Fields(OzeFields&);
  QHxProperty* Add(BLxGUID const& set, std::uint32_t id, std::wstring const& name, int type);
  void AnnounceChange();

  std::vector<OzeRef<QHxProperty>> m_properties;
  int m_dirtySuspended = 0;
};

// While it lives, writing properties doesn't count as a change of the document.
class QHxPropertySuspendDirty {
public:
  QHxPropertySuspendDirty(QHxPropertyManager& manager) : m_count(++manager.m_dirtySuspended) {}
  QHxPropertySuspendDirty(QHxPropertySuspendDirty const&) = delete;
  ~QHxPropertySuspendDirty() { --m_count; }

private:
  int& m_count;
};

// While it lives, writing the property makes no revision.
class QHxPropertySuspendReving {
public:
  QHxPropertySuspendReving(QHxProperty& property) : m_count(++property.m_revingSuspended) {}
  QHxPropertySuspendReving(QHxPropertySuspendReving const&) = delete;
  ~QHxPropertySuspendReving() { --m_count; }

private:
  int& m_count;
};
