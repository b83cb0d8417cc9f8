#include "commands/Value.h"

#include <array>

#include "host/blx/BLxText.h"

#include <charconv>

namespace commands {

// The shortest text that reads back as the same number.
Value::Value(double number)
{
  std::array<char, 400> digits{};  // room for any double without exponent
  char* const end = std::to_chars(digits.begin(), digits.end(), number, std::chars_format::fixed).ptr;
  m_text.assign(digits.begin(), end);
}

Refusal::Refusal(BLxResult const& reason)
    : std::runtime_error(BLx::MakeNarrowString(reason.Text())), m_reason(reason)
{
}

void Require(BLxResult const& result)
{
  if (!result.IsOk())
    throw Refusal(result);
}

void RequireInRange(double value, GYxMeaning const& meaning)
{
  if (meaning.Admits(value))
    return;
  std::uint32_t const reason = meaning.range == GYxMeaning::kNotNegative ? code::kNegative
                               : meaning.range == GYxMeaning::kPositive  ? code::kNotPositive
                                                                         : code::kNotZeroToOne;
  throw Refusal(BLxError(reason, {}, {BLx::LoadBLxMessage(meaning.nameId)}));
}

void RequireAlive(OzeRefBase const& handle)
{
  if (!handle)
    throw Refusal(BLxError(handle.IsNull() ? code::kEmptySelection : code::kGone));
}

}  // namespace commands
