/*
 * Turns an unfold style into a K-factor or a written table file, and remembers the result by the
 * style's handle, so that a table is written once per run. Convert chooses by the style's rule
 * type; WriteByOpenAngles brings a table of outer angles to open ones on the way to the file. Only
 * successes are remembered: a style that failed is tried again at the next call.
 */
#include "Plekt/FlatPattern/Bridge/PKxBendAllowances.h"

#include <algorithm>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxBendTableSheet.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeSegment.h"

namespace {

using Style = PKxSheetMetalUnfoldStyle;

// A file doesn't say how its angles count, and the library takes them for open ones.
bool WriteByOpenAngles(Style const& style, std::wstring const& path)
{
  if (!style.GetIsOuterAngle())
    return style.WriteBendTableFile(path, Style::kCentimetre);

  // The angles are turned on a transient style that goes once the file is written. Outer angles
  // 30, 90, 120 become 60, 90, 150: reading them backwards keeps them rising, and the cells are
  // reversed too, to stay with their angles.
  auto const turned = OzeNew<Style>(Oze::TransientSegment(), style.GetStyleName(), 0);
  *turned = style;
  for (OzeRef<PKxBendTableSheet> const& sheet : turned->GetBendTableSheets()) {
    PKxBendTableSheet::Values angles(sheet->GetAngles().rbegin(), sheet->GetAngles().rend());
    for (double& angle : angles)
      angle = 180 - angle;
    sheet->SetGrid(angles, sheet->GetRadii(), {sheet->GetCells().rbegin(), sheet->GetCells().rend()});
  }
  bool const written = turned->WriteBendTableFile(path, Style::kCentimetre);
  Oze::Delete(turned);
  return written;
}

}  // namespace

PKxBendAllowances::PKxBendAllowances(OzeRef<PKxUserSettingsAttribute> const& settings) : m_settings(settings)
{
}

BLxResult PKxBendAllowances::Convert(OzeRef<Style> const& style, PKxBendAllowance& allowance)
{
  if (auto const known = m_known.find(style); known != m_known.end()) {
    allowance = known->second;
    return {};
  }

  // Clears what the caller passed in, so a failure doesn't leave an older allowance standing.
  allowance = {};
  if (style->GetUnfoldRuleType() == Style::kKFactor) {
    std::uint32_t failure = 0;
    allowance.m_kFactor =
        style->k_factor(0, 0, 0, m_settings->GetFragment(), m_settings->GetUnitManager(), failure, true);
    if (failure != 0)
      return BLxError(PKxCode::kKFactorInvalid, PKxCode::kProjectionSource, {style->GetStyleName()});
  } else if (style->GetUnfoldRuleType() == Style::kBendTable) {
    // The count of styles done so far makes the name distinct. K-factor styles count as well, so
    // the numbers may have gaps: a table after one K-factor gets "_1".
    bool const isOfPart = style == m_settings->GetSheetMetalUnfoldStyle();
    allowance.m_method = PKxBendAllowance::kBendTable;
    allowance.m_bendTablePath =
        PKxUnfoldJob::PathOf("datambend" + (isOfPart ? "" : '_' + std::to_string(m_known.size())) + ".mc");
    if (!WriteByOpenAngles(*style, BLx::MakeWideString(allowance.m_bendTablePath)))
      return BLxError(PKxCode::kBendTableNotWritten, PKxCode::kProjectionSource, {style->GetStyleName()});
  } else {
    return BLxError(PKxCode::kEquationsNotProjected, PKxCode::kProjectionSource);
  }
  m_known.emplace(style, allowance);
  return {};
}
