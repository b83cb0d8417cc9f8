#pragma once

#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "commands/FlatPattern.h"
#include "tests/Plekt/Fixtures/Sheets.h"

// What is asked of flat patterns. All in millimetres.
namespace sheets {

// Of a right angle of radius 1 in a sheet of 1, with the K-factor 0.44.
inline constexpr double kAllowance = kPi / 2 * 1.44;

// The angle, and its flat pattern with the upper face up.
commands::SheetMetalPart FlatAngle();
inline constexpr double kAngleLength = 100 + kAllowance + 29;

// The blank of a healthy part: a sound solid below z = 0 whose volume is its area times its thickness.
commands::Blank BlankOf(commands::SheetMetalPart const& part);

// Unfolds again though nothing has changed.
void Recompute(commands::SheetMetalPart& part);

// The first record that the last unfolding has left; null when there is none.
PKxUnfolderDiagnosis* UnfolderRecord(commands::SheetMetalPart const& part);

}  // namespace sheets
