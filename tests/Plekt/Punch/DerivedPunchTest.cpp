// Punches that come with the solid of another part.

#include <gtest/gtest.h>

#include "commands/FeatureParts.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Punch/Punches.h"

namespace {

using namespace commands;
using namespace sheets;

SheetMetalPart const* g_source = nullptr;

// As an application's copier does it: the faces, the tracked motions and the records get the copier's id in
// front.
BLxResult TakeOver(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute const compute(*context, states);
  std::uint32_t const own = compute.Feature()->GetNodeId();
  TJxBODY body;
  BLxResult result = tjx::copy_body(g_source->Body(), body);
  WDxNameUtil::PrependFeatureTag(body, {own});
  tjx::PrependStringToRobustIds(body, IFxPunchFactory::Get().ToIdentifier({own}));
  TJxBrepFeature record{own};
  record.children = g_source->Part()->GetBrepComponent().GetChildren();
  GYxPart::Of(*compute.Feature())->GetBrepComponent().Add(record);
  compute.Argument<GYxBody>(0)->SetModelerBody(body);
  return result;
}

OzeRef<GYxTemplate> CreateTemplate(OzeSegment* segment)
{
  auto const made = OzeNew<GYxPrimitiveTemplate>(segment, TakeOver, GYxBodyInitializer::g_guid,
                                                 GYxHole::kDisplayName, GYxTemplate::kBuiltIn);
  made->AddArg(OzeMeta<GYxBody>::Get(), HoKernel::kInOut);
  return made;
}

GYxTemplateFactory g_factory(GYxBodyInitializer::g_guid, GYxHole::kDisplayName, CreateTemplate);

TEST(DerivedPunch, IsTakenOutOfTheBlankAndShownThere)
{
  SheetMetalPart source = NarrowAngle();
  Centres const leg(source, {{51, 30, 10}, {51, 70, 20}});
  AddPunch(source, {BossTool(source), leg.sketch, leg.points, 0, 3});
  g_source = &source;

  SheetMetalPart part;
  OzeRef<GYxFeature> feature;
  {
    Transaction transaction(part);
    feature = NewPrimitive(part, GYxBodyInitializer::g_guid, {{0, part.Part()->GetStoredSolidBody()}});
    auto const shown = VUxDerivedPunchFolderSrcKey::GetVisiblePunchWires(source.Part()).at(0);
    WDxFeatureTag tag = shown->FindAttribute<GYxAltRepWireAttribute>()->GetFeatureTag();
    tag.insert(tag.begin(), feature->GetNodeId());
    auto const wire = part.New<GYxWire3d>(shown->CopyWireBody(tag, {}));
    OzeNew<GYxAltRepWireAttribute>(wire, wire, tag)->SetHoleIndex(1);
    Finish(part, feature, transaction);
  }
  EXPECT_NEAR(part.Volume(), kAngleVolume + 2 * kBossVolume, kExact);

  FlatPattern pattern = AddFlatPattern(part);
  EXPECT_NEAR(BlankVolume(part), kAngleArea + 2 * kBossVolume, kExact);
  pattern.SetPunches(PKxPunchRepType::kSketchAndCentreMark);
  Blank const blank = BlankOf(part);
  EXPECT_NEAR(blank.area, kAngleArea, kExact);
  ASSERT_EQ(blank.punches.size(), 2u);
  for (BlankPunch const& punch : blank.punches) {
    EXPECT_EQ(punch.id, L"Bo");
    EXPECT_EQ(punch.mark.size(), 4u);
  }
  EXPECT_TRUE(OutlinesFitTheirPunches(part));
}

}  // namespace
