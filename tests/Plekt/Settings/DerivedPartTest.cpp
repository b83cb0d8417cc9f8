// Bodies that an application derives from those of another part take their rule styles.

#include "host/gy/features/GYxDerivedPart.h"

#include <gmock/gmock.h>

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/FlatPattern.h"
#include "commands/RuleStyles.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeStaticInterface.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;

// It pairs bodies that are there, and leaves their shapes alone.
class Copier : public GYxDerivedPartCopier {
  OZE_PERSISTENT(Copier)
public:
  using GYxDerivedPartCopier::GYxDerivedPartCopier;
  Copier(OzeRef<GYxFragment> const& fragment, OzeRef<GYxDerivedPart> const& derived, SourceOfBody bodies)
      : GYxDerivedPartCopier(fragment, derived), m_bodies(std::move(bodies))
  {
  }
  SourceOfBody GetDerivedBodies() const override { return m_bodies; }
  bool IsComputeFirst() const override { return true; }

private:
  BLxResult CopyBodies() override { return {}; }

  SourceOfBody m_bodies;
};
OZE_CLASS(Copier, GYxDerivedPartCopier, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0002003}")

struct Application : OzeStatic<IFxFlatPatternUtil> {
  using Request = std::pair<OzeRef<GYxPart>, std::wstring>;

  Application() : OzeStatic(BLxGuidForIFxFlatPatternUtil()) {}
  bool AreUpdatesDeferred(OzeDatabase*) override { return false; }
  bool AreSidesSwapped(OzeRef<GYxPart>) override { return false; }
  void TakeSheetMetalStyle(BLxResult&, OzeRef<GYxPart> from, OzeRef<GYxPart>, std::wstring const&,
                           std::wstring const& ruleStyle) override
  {
    requests.emplace_back(from, ruleStyle);
  }

  std::vector<Request> requests;
};

// The source has the style "Steel" on its solid. The part's style of that name is a sheet of 2 mm.
class DerivedPart : public testing::Test {
protected:
  DerivedPart()
  {
    SetBodyRuleStyle(source, SolidOf(source), AddRuleStyle(source, L"Steel"));
    AddRuleStyle(part, L"Steel", {.lengths = {{PKxLength::kThickness, 2}}});
  }

  static OzeRef<GYxBody> SolidOf(SheetMetalPart const& of) { return of.Part()->GetStoredSolidBody(); }

  OzeRef<GYxDerivedPart> Derive() const
  {
    auto const derived = part.New<GYxDerivedPart>();
    part.New<Copier>(derived, Copier::SourceOfBody{{SolidOf(part), SolidOf(source)}});
    return derived;
  }

  void AddSolidOfItsOwn()
  {
    Sketch beside = AddSketch(part);
    beside.AddRectangle({0, 100}, {40, 120});
    AddFace(part, beside, {.newBody = true});
  }

  SheetMetalPart source = sheets::Plate();
  SheetMetalPart part = sheets::Plate();
  Application application;
};

TEST_F(DerivedPart, BesideOtherSolidsTakesTheDocumentsStyleOfTheSameName)
{
  AddSolidOfItsOwn();
  OzeRef<GYxDerivedPart> const derived = Derive();
  derived->SetFlag(GYxDerivedPart::kLinkBroken);
  part.Update();
  EXPECT_NEAR(part.Volume(), 5000, 1e-6);

  derived->UnsetFlag(GYxDerivedPart::kLinkBroken);
  derived->MarkEdited();
  part.Update();
  EXPECT_NEAR(part.Volume(), 10000, 1e-6);

  SetBodyRuleStyle(source, SolidOf(source), AddRuleStyle(source, L"Unknown here"));
  derived->MarkEdited();
  part.Update();
  EXPECT_NEAR(part.Volume(), 5000, 1e-6);
  EXPECT_THAT(application.requests, testing::IsEmpty());
}

TEST_F(DerivedPart, AsTheOnlySolidHandsItsRulesToThePart)
{
  OzeRef<GYxDerivedPart> const derived = Derive();
  part.Update();
  EXPECT_FALSE(PKxUtil::GetBodySheetMetalStyleOverride(SolidOf(part)));
  EXPECT_TRUE(part.Settings()->UseRuleStyleThickness() && part.Settings()->UseRuleStyleUnfoldStyle());

  SetBodyRuleStyle(source, SolidOf(source), {});
  derived->MarkEdited();
  part.Update();
  EXPECT_THAT(application.requests, testing::ElementsAre(Application::Request{part.Part(), L"Steel"},
                                                         Application::Request{source.Part(), L""}));
}

TEST_F(DerivedPart, KeepsTheFlatPatternWaitingUntilItsStyleIsSettled)
{
  struct CountComputes : GYxComputeContextAttribute {
    BLxResult PostNodeCompute(OzeRef<GYxNode> node) override
    {
      count += OzeCast<PKxQRNFlatPattern>(node).HasTarget();
      return {};
    }
    int count = 0;
  };
  AddFlatPattern(part);
  SetBodyRuleStyle(source, SolidOf(source), {});
  Derive();
  SketchOf(part, L"Face1").Move({{100, 0}, {100, 50}}, {20, 0});

  GYxComputeContext run;
  CountComputes const* const inFirstRun = run.Emplace<CountComputes>();
  EXPECT_EQ(part.Part()->UpdateComponent(&run), BLxResult());
  EXPECT_EQ(inFirstRun->count, 0);
  EXPECT_NEAR(FlatPattern(part).Read().value().length, 120, 1e-6);
}

}  // namespace
