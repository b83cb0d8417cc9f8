// Faces and flanges on a solid that has lost a face.

#include <gtest/gtest.h>

#include "commands/Face.h"
#include "commands/FeatureParts.h"
#include "commands/Flange.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxFaceEditing.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

constexpr BLxGUID kDeletion{"{0B9D6C1E-7F1A-4A57-9C35-3B5E2E7A1D40}"};

// As an application's own feature may do it.
BLxResult DeleteOneFace(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute const compute(*context, states);
  auto const body = compute.Argument<GYxBody>(0);
  TJxBODY shell;
  BLxResult result;
  for (TJxFACE const& face : tjx::get_all_faces(body->GetModelerBody())) {
    TJxBODY sheet;
    if (tjx::plane_normal(face).isCodirectionalTo(KyGeVector3d::kXAxis))
      continue;
    result.KeepFirst(tjx::make_sheet_from_face(face, sheet));
    if (shell)
      result.KeepFirst(tjx::stitch(shell, sheet));
    else
      shell = sheet;
  }
  body->SetModelerBody(shell);
  return result;
}

GYxTemplateFactory g_factory(kDeletion, GYxHole::kDisplayName, [](OzeSegment* segment) {
  auto const made = OzeNew<GYxPrimitiveTemplate>(segment, DeleteOneFace, kDeletion, GYxHole::kDisplayName,
                                                 GYxTemplate::kBuiltIn);
  made->AddArg(OzeMeta<GYxBody>::Get(), HoKernel::kInOut);
  return OzeRef<GYxTemplate>(made);
});

SheetMetalPart OpenPlate()
{
  SheetMetalPart part = Plate();
  Transaction transaction(part);
  Finish(part, NewPrimitive(part, kDeletion, {{0, part.Part()->GetStoredSolidBody()}}), transaction);
  return part;
}

TEST(OpenBody, TakesNoFace)
{
  SheetMetalPart part = OpenPlate();
  double const area = tjx::get_area(part.Body());
  Sketch tongue = AddSketch(part);
  tongue.AddRectangle({-20, 0}, {0, 20});
  AddFace(part, tongue);
  EXPECT_TRUE(Complains(part, kOnlyOpenBodies));
  EXPECT_EQ(tjx::get_area(part.Body()), area);
}

TEST(OpenBody, TakesNoFlange)
{
  SheetMetalPart part = OpenPlate();
  AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1})}, .distance = 20});
  EXPECT_TRUE(Complains(part, kOnlyOpenBodies));
}

}  // namespace
