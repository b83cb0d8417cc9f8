#pragma once

#include <filesystem>
#include <iosfwd>

#include "commands/SheetMetalPart.h"

namespace samples {

// ShopBendTable.txt: an example of bend deductions, for mild steel of 1, 1.5 and 2 mm.
std::filesystem::path ShopBendTable();

// A line for each sheet-metal length of the part: its name, its value and its expression.
void PrintParameters(commands::SheetMetalPart const& part, std::ostream& out);

// The parameters of a part of 1.5 mm, and the flat lengths of a few of its bends: by a K-factor, by the
// shop's table, and by an equation.
void ShowShopBends(std::ostream& out);

}  // namespace samples
