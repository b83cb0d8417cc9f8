#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/blx/BLxResult.h"

// An element of a style's XML record: attributes and children, both in order. Any Unicode text and every
// double come back from a file exactly, in any locale.
//
// A missing attribute reads as empty text or 0. So does one that is not the number asked for, but the element
// remembers that: readers need no error handling of their own, the library asks Damage() afterwards.
class QHxXmlElement {
public:
  QHxXmlElement(std::wstring name = {}) : m_name(std::move(name)) {}

  // Reads UTF-8 text. A failure names the line and leaves `root` alone. Document types and nests deeper than
  // 64 are refused.
  static BLxResult Parse(std::string_view text, QHxXmlElement& root);
  std::string Text() const;

  std::wstring const& name() const { return m_name; }
  bool nameIsEqual(std::wstring_view name) const { return m_name == name; }
  std::size_t line() const { return m_line; }  // in the text it was read from, else 0

  // There is no form for bool, which a text literal would choose: flags are 0 or 1.
  void set(std::wstring_view key, std::wstring_view);
  void set(std::wstring_view key, int);
  void set(std::wstring_view key, std::uint32_t);
  void set(std::wstring_view key, double);

  bool attribute_exists(std::wstring_view key) const { return Find(key) != nullptr; }
  std::wstring as_str(std::wstring_view key) const;
  int as_int(std::wstring_view key) const;
  std::uint32_t as_uint(std::wstring_view key) const;
  double as_double(std::wstring_view key) const;
  bool as_bool(std::wstring_view key) const;

  QHxXmlElement& push_back(QHxXmlElement child);  // answers the child in its place
  std::vector<QHxXmlElement>::const_iterator begin() const { return m_children.begin(); }
  std::vector<QHxXmlElement>::const_iterator end() const { return m_children.end(); }

  // For a reader that cannot do without these attributes: one that is missing is damage.
  void Require(std::initializer_list<std::wstring_view> keys) const;
  // For a reader that finds the text of an attribute unusable.
  void ReportDamage(std::wstring_view key) const;
  // The first damage that readers met in this element or below it, with its line and attribute; else success.
  BLxResult Damage() const;

private:
  friend class QHxXmlReader;
  friend class QHxXmlWriter;

  std::wstring const* Find(std::wstring_view key) const;
  template <class Number>
  Number AsNumber(std::wstring_view key) const;

  std::wstring m_name;
  std::vector<std::pair<std::wstring, std::wstring>> m_attributes;
  std::vector<QHxXmlElement> m_children;
  std::size_t m_line = 0;
  mutable std::optional<std::wstring> m_damagedKey;
};
