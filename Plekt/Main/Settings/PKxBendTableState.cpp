/*
 * Turns the text of a bend table into sheets and tolerances, and writes them out again as text.
 * SetBendTable and ReadStoredText both go through ParseBendTable, which reads m_lines and replaces
 * the owned sheets. A record of version 0 holds just the lines and the file name;
 * PostRestoreMigrate queues the state with the migration context, and the migrator then makes the
 * sheets from those lines.
 */
#include "Plekt/Main/Settings/PKxBendTableState.h"

#include <algorithm>

#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Styles/PKxBendTableText.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxBendTableState, GYxState, 1, 0xF18, "{19C59E14-02DB-11D5-8DA2-0060B0FBA64A}")

namespace {

constexpr std::uint16_t kLastVersionWithText = 0;

class PKxBendTableMigrator final : public PKxMigrator {
public:
  PKxBendTableMigrator() : PKxMigrator(L"PKxBendTableMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxBendTableState> const& state : Waiting<PKxBendTableState>(context))
      if (BLxResult const read = state->ReadStoredText(); !read.IsOk())
        BLx::PostMessage(read);
  }
} bendTableMigrator;

}  // namespace

PKxBendTableState::~PKxBendTableState()
{
  std::ranges::for_each(m_sheets, Oze::Delete);
}

BLxResult PKxBendTableState::SetBendTable(std::vector<std::wstring> const& lines)
{
  m_lines = lines;
  return ParseBendTable();
}

BLxResult PKxBendTableState::ParseBendTable()
{
  PKxBendTableText table = PKxBendTableText::ReadInCentimetres(m_lines);
  // The angles and radii are sorted while the sheets are still in the parsed table, before they
  // take the place of the old ones in m_sheets.
  for (PKxBendTableSheet& sheet : table.sheets)
    sheet.MakeAscending();
  table.ReplaceSheets(m_sheets, this);
  // A text that names no unit leaves the earlier name in place; the tolerances below are
  // overwritten even when the reading stopped early.
  if (!table.unit.empty())
    m_unitName = table.unit;
  m_thicknessTolerance = table.thicknessTolerance;
  m_radiusTolerance = table.radiusTolerance;
  m_angleTolerance = table.angleTolerance;
  return table.complete ? BLxResult()
                        : BLxError(PKxStyleCodes::kPartTableUnreadable, "FlatPattern/PKxBendTableState");
}

BLxResult PKxBendTableState::ReadStoredText()
{
  BLxResult const result = ParseBendTable();
  // The lines go even after a failed reading, so what was read before the failure is all that
  // remains.
  m_lines.clear();
  return result;
}

void PKxBendTableState::GetBendTable(std::vector<std::wstring>& lines) const
{
  lines.clear();
  if (m_sheets.empty())
    return;
  lines = PKxBendTableText::ToleranceLines(m_thicknessTolerance, m_radiusTolerance, m_angleTolerance);
  // Goes in front of the tolerance lines, and says centimetres whatever m_unitName holds, because
  // the sheets keep their lengths in that unit.
  lines.insert(lines.begin(), L";/U cm\n");
  for (OzeRef<PKxBendTableSheet> const& sheet : m_sheets) {
    if (sheet)
      sheet->GetTable(lines);
    lines.emplace_back(L"\n");
  }
}

void PKxBendTableState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const table = OzeCast<PKxBendTableState>(target))
    table->m_fileName = m_fileName;
}

void PKxBendTableState::Fields(OzeFields& fields)
{
  if (fields.Version() <= kLastVersionWithText)
    return fields(m_lines, m_fileName);
  fields(m_fileName, m_sheets, m_thicknessTolerance, m_radiusTolerance, m_angleTolerance, m_unitName);
  // Clones take the lines along; records of this newer layout don't store them.
  fields.OnlyCloned(m_lines);
}

BLxResult PKxBendTableState::PostRestore(OzeMetaContext&)
{
  // A tolerance below the default is raised to it, and a larger one is kept.
  for (double* tolerance : {&m_thicknessTolerance, &m_radiusTolerance, &m_angleTolerance})
    *tolerance = std::max(PKxBendTableSheet::kDefaultTolerance, *tolerance);
  return {};
}

BLxResult PKxBendTableState::PostRestoreMigrate(OzeMetaContext& context)
{
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kLastVersionWithText)->Add(this);
  return {};
}
