#include "samples/ShopBends.h"

#include <array>
#include <ostream>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/Unfolding.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/units/GYxUnitManager.h"

namespace samples {
namespace {

using namespace commands;

struct Bend {
  double degrees;
  double radius;
};
constexpr std::array<Bend, 4> kBends{{{45, 2}, {90, 1}, {90, 2}, {135, 3}}};

void PrintBends(std::ostream& out)
{
  out << BLx::FormatString8(L"  %-24s", L"angle, inside radius");
  for (Bend const& bend : kBends)
    out << BLx::FormatString8(L"%12s", BLx::FormatString16(L"%g deg, %g", bend.degrees, bend.radius).c_str());
  out << '\n';
}

void PrintFlatLengths(wchar_t const* method, SheetMetalPart const& part, std::ostream& out)
{
  out << BLx::FormatString8(L"  %-24s", method);
  for (Bend const& bend : kBends)
    out << BLx::FormatString8(L"%12.3f", FlatLengthOfBend(part, bend.degrees, bend.radius));
  out << '\n';
}

}  // namespace

std::filesystem::path ShopBendTable()
{
  return BLx::MakeNarrowString(BLxUtil::GetRunnableDLLPathName(L"ShopBendTable.txt"));
}

void PrintParameters(SheetMetalPart const& part, std::ostream& out)
{
  GYxUnitContext const units(GYxUnitManager::Of(part.Document()));
  for (PKxLengthInfo const& length : kSheetMetalLengths) {
    OzeRef<GYxReal> const parameter = part.Settings()->GetLengthRef(length.length);
    std::wstring value;
    units.Length().ReconstructString(units, value, parameter->GetValue());
    std::wstring const expression = parameter->GetRoot() ? parameter->GetRoot()->GetText() : value;
    out << BLx::FormatString8(L"  %-24s%12s  = %s\n", parameter->GetName().c_str(), value.c_str(),
                              expression.c_str());
  }
}

void ShowShopBends(std::ostream& out)
{
  SheetMetalPart part({.thickness = L"1.5 mm", .kFactor = 0.44});
  out << "Parameters of a part\n";
  PrintParameters(part, out);

  out << "\nFlat lengths of its bends, in mm\n";
  PrintBends(out);
  PrintFlatLengths(L"K-factor 0.44", part, out);
  Require(UseBendTable(part, ShopBendTable()));
  PrintFlatLengths(L"the shop's bend table", part, out);
  Require(UseEquations(part, PKxSheetMetalUnfoldStyle::kBendAllowance,
                       {{L"β * (ρ + μ / 3)", L"ρ<2 * Thickness"}, {L"β * (ρ + μ / 2)"}}));
  PrintFlatLengths(L"two equations", part, out);
}

}  // namespace samples
