/*
 * Lays parts flat for the tests and checks the outcome. BlankOf measures the blank's solid against
 * the area and thickness it reports; its checks are expectations, so a failed one is recorded and
 * the blank is still returned.
 */
#include "tests/Plekt/Fixtures/Blanks.h"

#include <cmath>
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "host/gy/features/GYxFeature.h"
#include "host/tjx/queries/TJxQueries.h"

namespace sheets {

using namespace commands;

SheetMetalPart FlatAngle()
{
  SheetMetalPart part = Angle();
  AddFlatPattern(part, {.stationary = part.FaceAt({50, 25, 1})});
  return part;
}

Blank BlankOf(SheetMetalPart const& part)
{
  EXPECT_TRUE(IsHealthy(part));
  Blank const blank = FlatPattern(part).Read().value();
  std::vector<TJxENTITY> faulty;
  EXPECT_TRUE(tjx::check_entity(blank.body, faulty).IsOk() && faulty.empty());
  // The body is in cubic centimetres, so for millimetres its volume is divided by 0.1 cubed.
  EXPECT_NEAR(
      tjx::get_volume(blank.body) / std::pow(part.CentimetresPerUnit(), 3) / (blank.area * blank.thickness),
      1, 5 * kExact);
  EXPECT_NEAR(blank.box.maxPoint.z, 0, 5 * kExact);
  return blank;
}

void Recompute(SheetMetalPart& part)
{
  // The mark makes Update compute the pattern although no input has changed.
  FlatPattern(part).Node()->MarkEdited();
  part.Update();
}

PKxUnfolderDiagnosis* UnfolderRecord(SheetMetalPart const& part)
{
  for (OzeRef<BLxDiagnosis> const& record : BLxHospital::RecordsOf(FlatPattern(part).Feature()))
    if (auto const group = OzeCast<PKxFlatpatternComputeErrors>(record))
      return dynamic_cast<PKxUnfolderDiagnosis*>(group->Children().at(0));
  return nullptr;
}

}  // namespace sheets
