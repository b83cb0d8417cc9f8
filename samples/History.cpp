#include "samples/History.h"

#include <algorithm>
#include <ostream>

#include "commands/Description.h"
#include "commands/Parameters.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "samples/Samples.h"

namespace samples {
namespace {

using namespace commands;
using BLx::MakeNarrowString;

// "; reads solid 1, solid 2"
void PrintBodies(char const* what, GYxFeatExtLib::Bodies const& bodies, SheetMetalPart const& part,
                 std::ostream& out)
{
  GYxFeatExtLib::Bodies const solids = part.Part()->GetSolidBodies();
  for (OzeRef<GYxBody> const& body : bodies) {
    out << (body == bodies.front() ? what : ", ") << "solid "
        << std::ranges::find(solids, body) - solids.begin() + 1;
  }
}

void PrintParameter(OzeRef<GYxReal> const& parameter, std::wstring const& owner, SheetMetalPart const& part,
                    std::ostream& out)
{
  std::wstring name = NameOf(parameter), value;
  if (name.starts_with(owner + L", "))
    name.erase(0, owner.size() + 2);
  GYxUnitUtil::ConvertAndDisplayDouble(GYxUnitManager::Of(part.Document()), nullptr, parameter->GetUnitType(),
                                       parameter->GetValue(), value);
  out << BLx::FormatString8(L"      %-26s%12s\n", name.c_str(), value.c_str());
}

void PrintEntry(OzeRef<GYxNode> const& entry, SheetMetalPart const& part, std::ostream& out)
{
  Description const told = part.Describe(entry);
  out << "  " << MakeNarrowString(entry->GetBrowserLabel()) << ": ";
  for (Description::Kind const& kind : told.kinds)
    out << (&kind == told.kinds.data() ? "" : ", ") << MakeNarrowString(kind.name);
  PrintBodies("; reads ", told.inputBodies, part, out);
  PrintBodies("; changes ", told.targetBodies, part, out);
  PrintBodies("; consumes ", told.consumedBodies, part, out);
  out << '\n';
  for (OzeRef<GYxReal> const& parameter : told.parameters)
    PrintParameter(parameter, entry->GetBrowserLabel(), part, out);
}

}  // namespace

void ShowHistory(std::ostream& out)
{
  SheetMetalPart const part = MakeTray();
  out << "\nThe tray's history, as its host is told\n";
  for (OzeRef<GYxNode> const& entry : part.Part()->GetBrowserNodes()) {
    if (entry->IsFeature() || OzeCast<GYxBrowserCollector>(entry))
      PrintEntry(entry, part, out);
  }
}

}  // namespace samples
