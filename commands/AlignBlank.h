#pragma once

#include <variant>

#include "commands/FlatPattern.h"

namespace commands {

struct TwoVertices {
  TJxVERTEX start, end;
};

struct AlignOptions {
  // Of the blank as it lies now. An edge, also a bend line, runs as the outline of its broad face does.
  std::variant<TJxEDGE, TwoVertices> line;
  bool horizontal = true;  // the line comes to point along +x, else along -y
  bool reversed = false;   // along -x, or +y
  double degrees = 0;      // and then the blank turns on by this much, counter-clockwise
};

// Turns the blank in its plane, about the middle of the line, and keeps it so through every change of the
// part. It takes the place of an earlier alignment. A line that is not on the blank, or has no direction in
// its plane, is refused.
//
//   AlignBlank(pattern, {.line = edge, .horizontal = false});
void AlignBlank(FlatPattern const& pattern, AlignOptions const& options);

namespace code {
inline constexpr std::uint32_t kAlignedByCosmeticLine = 0xE0261908;
}

}  // namespace commands
