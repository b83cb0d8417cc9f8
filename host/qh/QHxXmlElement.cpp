#include "host/qh/QHxXmlElement.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <pugixml.hpp>
#include <sstream>

#include "host/blx/BLxNumberText.h"
#include "host/blx/BLxText.h"
#include "host/qh/QHxCodes.h"

namespace {

constexpr char kFile[] = "qh/QHxXmlElement";
constexpr int kDeepestNest = 64;

}  // namespace

// Turns the parser's tree into ours, and refuses what the parser lets pass.
class QHxXmlReader {
public:
  explicit QHxXmlReader(std::string_view text) : m_text(text) {}

  BLxResult Read(QHxXmlElement& root)
  {
    pugi::xml_document document;
    pugi::xml_parse_result const parsed = document.load_buffer(
        m_text.data(), m_text.size(), pugi::parse_default | pugi::parse_doctype, pugi::encoding_utf8);
    if (!parsed)
      return Refusal(parsed.offset, BLx::MakeWideString(parsed.description()));
    for (pugi::xml_node const& node : document.children()) {
      if (node != document.document_element())
        return Refusal(node.offset_debug(), L"A document type or a second root element");
    }
    return Convert(document.document_element(), 1, root);
  }

private:
  BLxResult Convert(pugi::xml_node const& node, int depth, QHxXmlElement& element)
  {
    if (depth > kDeepestNest)
      return Refusal(node.offset_debug(), L"Elements nested too deeply");
    element.m_name = BLx::MakeWideString(node.name());
    element.m_line = LineAt(node.offset_debug());

    std::vector<std::string_view> keys;
    for (pugi::xml_attribute const& attribute : node.attributes()) {
      keys.emplace_back(attribute.name());
      element.m_attributes.emplace_back(BLx::MakeWideString(attribute.name()),
                                        BLx::MakeWideString(attribute.value()));
    }
    std::ranges::sort(keys);
    if (std::ranges::adjacent_find(keys) != keys.end())
      return Refusal(node.offset_debug(), L"An attribute given twice");

    BLxResult result;
    for (pugi::xml_node child = node.first_child(); child && result.IsOk(); child = child.next_sibling()) {
      if (child.type() == pugi::node_element)
        result = Convert(child, depth + 1, element.m_children.emplace_back());
    }
    return result;
  }

  // Offsets come in rising order, so the text is walked once.
  std::size_t LineAt(std::ptrdiff_t offset)
  {
    std::size_t const end = std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(m_text));
    for (; m_counted < end; ++m_counted)
      m_line += m_text[m_counted] == '\n';
    return m_line;
  }

  BLxResult Refusal(std::ptrdiff_t offset, std::wstring const& reason)
  {
    return BLxError(QHxCodes::kDamagedXml, kFile, {std::to_wstring(LineAt(offset)), reason});
  }

  std::string_view m_text;
  std::size_t m_counted = 0;
  std::size_t m_line = 1;
};

class QHxXmlWriter {
public:
  static void Append(QHxXmlElement const& element, pugi::xml_node parent)
  {
    pugi::xml_node node = parent.append_child(BLx::MakeNarrowString(element.m_name).c_str());
    for (auto const& [key, value] : element.m_attributes)
      node.append_attribute(BLx::MakeNarrowString(key).c_str()) = BLx::MakeNarrowString(value).c_str();
    for (QHxXmlElement const& child : element)
      Append(child, node);
  }
};

BLxResult QHxXmlElement::Parse(std::string_view text, QHxXmlElement& root)
{
  QHxXmlElement parsed;
  BLxResult result = QHxXmlReader(text).Read(parsed);
  if (result.IsOk())
    root = std::move(parsed);
  return result;
}

std::string QHxXmlElement::Text() const
{
  pugi::xml_document document;
  QHxXmlWriter::Append(*this, document);
  std::ostringstream text;
  document.save(text, "  ", pugi::format_default, pugi::encoding_utf8);
  return text.str();
}

void QHxXmlElement::set(std::wstring_view key, std::wstring_view value)
{
  std::erase_if(m_attributes, [key](auto const& attribute) { return attribute.first == key; });
  m_attributes.emplace_back(key, value);
}

void QHxXmlElement::set(std::wstring_view key, int value)
{
  set(key, std::to_wstring(value));
}

void QHxXmlElement::set(std::wstring_view key, std::uint32_t value)
{
  set(key, std::to_wstring(value));
}

void QHxXmlElement::set(std::wstring_view key, double value)
{
  set(key, BLxNumberText::Exact(value));
}

std::wstring QHxXmlElement::as_str(std::wstring_view key) const
{
  std::wstring const* const text = Find(key);
  return text ? *text : std::wstring();
}

template <class Number>
Number QHxXmlElement::AsNumber(std::wstring_view key) const
{
  using Limits = std::numeric_limits<Number>;
  std::wstring const* const text = Find(key);
  if (!text)
    return 0;

  std::optional<double> const number = BLxNumberText::Read(*text);
  if (number && *number >= Limits::lowest() && *number <= Limits::max() &&
      (!Limits::is_integer || *number == std::trunc(*number)))
    return static_cast<Number>(*number);
  ReportDamage(key);
  return 0;
}

int QHxXmlElement::as_int(std::wstring_view key) const
{
  return AsNumber<int>(key);
}

std::uint32_t QHxXmlElement::as_uint(std::wstring_view key) const
{
  return AsNumber<std::uint32_t>(key);
}

double QHxXmlElement::as_double(std::wstring_view key) const
{
  return AsNumber<double>(key);
}

bool QHxXmlElement::as_bool(std::wstring_view key) const
{
  std::wstring const text = as_str(key);
  return text == L"true" || (text != L"false" && as_int(key) != 0);
}

QHxXmlElement& QHxXmlElement::push_back(QHxXmlElement child)
{
  return m_children.emplace_back(std::move(child));
}

void QHxXmlElement::Require(std::initializer_list<std::wstring_view> keys) const
{
  for (std::wstring_view key : keys) {
    if (!attribute_exists(key))
      ReportDamage(key);
  }
}

void QHxXmlElement::ReportDamage(std::wstring_view key) const
{
  if (!m_damagedKey)
    m_damagedKey = key;
}

BLxResult QHxXmlElement::Damage() const
{
  constexpr std::size_t kLongestQuote = 60;
  if (m_damagedKey) {
    return BLxError(
        attribute_exists(*m_damagedKey) ? QHxCodes::kDamagedAttribute : QHxCodes::kMissingAttribute, kFile,
        {std::to_wstring(m_line), m_name, *m_damagedKey, as_str(*m_damagedKey).substr(0, kLongestQuote)});
  }
  BLxResult result;
  for (QHxXmlElement const& child : m_children)
    result.KeepFirst(child.Damage());
  return result;
}

std::wstring const* QHxXmlElement::Find(std::wstring_view key) const
{
  auto const found =
      std::ranges::find_if(m_attributes, [key](auto const& pair) { return pair.first == key; });
  return found != m_attributes.end() ? &found->second : nullptr;
}
