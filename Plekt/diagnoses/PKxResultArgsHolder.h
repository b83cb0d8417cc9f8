#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/oze/OzeRef.h"

// One argument of a message, kept raw.
struct PKxResultArg {
  // The numbers are stored in documents.
  enum class Tag : std::uint32_t { kNumber = 1, kMessage, kLength, kAngle, kParameterValue, kStyle };

  void Fields(OzeFields& fields);

  Tag tag = Tag::kNumber;
  double value = 0;
  std::uint32_t messageId = 0;
  OzeRefBase style;
};

// The arguments of a message, in the order of its places. They become text only when the message is shown, so
// that it follows the units that the document has by then, also after a reload.
class PKxResultArgsHolder : public OzeVMeta {
  OZE_PERSISTENT(PKxResultArgsHolder)

public:
  bool IsEmpty() const { return m_arguments.empty(); }

  // Written with six decimals.
  void AddNumberArg(double number);
  // The text of that id.
  void AddMessageArg(std::uint32_t id);
  // Given in centimetres and radians, written in the document's units.
  void AddLengthArg(double length);
  void AddAngleArg(double angle);
  // Written in the unit and with the decimals of the sheet's thickness if that is a plain number, else as a
  // number.
  void AddParameterValueArg(double value);
  // Its name; empty for anything but a style.
  void AddStyleArg(OzeRefBase const& style);

  // `owner` is any object of the document, best its sheet-metal settings; without a document all values are
  // plain numbers. With more than five arguments the text stays bare.
  std::wstring FormatMessage(OzeRefBase const& owner, std::uint32_t id) const;
  std::vector<std::wstring> FormatArguments(OzeRefBase const& owner) const;

private:
  void Fields(OzeFields& fields);

  std::vector<PKxResultArg> m_arguments;
};
