// What features leave on themselves for other modules, through a file.

#include <gmock/gmock.h>

#include "Plekt/Main/Feature/GYxVersionAttribute.h"
#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Fold/PKxFoldAttributes.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/sketches/GYxVector3.h"
#include "tests/Plekt/Fixtures/SettingsFixture.h"

namespace {

class FeatureAttributes : public SettingsFixture {
protected:
  FeatureAttributes()
  {
    NewPart();
    Update();
    m_owner = NewFeature();
  }

  OzeRef<GYxFeature> NewFeature() const
  {
    return OzeNew<GYxFeature>(m_part, m_fragment, GYxTemplateFactory::Find(PKxPlate::g_guid));
  }

  OzeRef<GYxReal> Real(double value) const { return OzeNew<GYxReal>(m_part, m_fragment, value); }
  OzeRef<GYxPoint3> Point(double x) const
  {
    return OzeNew<GYxPoint3>(m_part, m_fragment, KyGePoint3d(x, 0, 0));
  }
  template <class Attribute>
  OzeRef<Attribute> Reloaded(OzeDatabase::Versions const& older = {})
  {
    Load(Saved(older));
    m_owner = m_fragment->FirstNode<GYxFeature>();
    return m_owner->FindAttribute<Attribute>();
  }

  OzeRef<GYxFeature> m_owner;
};

TEST_F(FeatureAttributes, ExtentsKeepTheirParameters)
{
  auto const direction = OzeNew<GYxVector3>(m_part, m_fragment, KyGeVector3d::kXAxis);
  OzeNew<GYxFlangeDistanceExtentAttribute>(m_owner, m_owner, nullptr, nullptr,
                                           OzeNew<GYxBool>(m_part, m_fragment, true), Real(3), Real(4),
                                           direction);
  OzeNew<GYxFlangeWidthExtentAttribute>(m_owner, m_owner, nullptr, Point(1), Real(5), Real(6), nullptr,
                                        Real(7), direction);
  auto const distance = Reloaded<GYxFlangeDistanceExtentAttribute>();
  EXPECT_EQ(distance->GetKind(), PKxFlangeExtent::kDistanceExtent);
  EXPECT_EQ(distance->GetDistance()->GetValue(), 3);
  EXPECT_TRUE(distance->GetReverseDistance()->GetValue());
  EXPECT_EQ(distance->GetExtentWidth()->GetValue(), 4);
  auto const width = m_owner->FindAttribute<GYxFlangeWidthExtentAttribute>();
  EXPECT_EQ(width->GetRefPoint()->GetPoint().x, 1);
  EXPECT_EQ(width->GetOffset()->GetValue(), 5);
  EXPECT_EQ(width->GetWidth()->GetValue(), 6);
  EXPECT_FALSE(width->GetReverseDir());
  EXPECT_EQ(width->GetExtentDir(), distance->GetExtentDir());
}

TEST_F(FeatureAttributes, AnOffsetExtentOfTheFirstVersionGetsItsFlagEvenWhenItsPointIsMissing)
{
  for (bool const damaged : {true, false}) {
    OzeNew<GYxFlangeOffsetExtentAttribute>(m_owner, m_owner, nullptr, damaged ? nullptr : Point(1), Point(2),
                                           Real(3), Real(4), Real(5), nullptr,
                                           OzeNew<GYxBool>(m_part, m_fragment, true));
    auto const offsets = Reloaded<GYxFlangeOffsetExtentAttribute>({{L"GYxFlangeOffsetExtentAttribute", 0}});
    EXPECT_FALSE(offsets->GetReversedFlag()->GetValue());
    EXPECT_EQ(offsets->GetReversedFlag()->GetFragment(), m_fragment);
    EXPECT_EQ(offsets->GetStartRef().HasTarget(), !damaged);
    EXPECT_EQ(offsets->GetStartOffsetRef()->GetValue(), 3);
    EXPECT_EQ(offsets->GetEndRef()->GetPoint().x, 2);
    m_owner->DeleteAttribute(offsets);
  }
}

TEST_F(FeatureAttributes, FoldsKeepWhatTheyMovedAndFeaturesTheirRelease)
{
  OzeRef<GYxFeature> const moved = NewFeature();

  KyGeMatrix3d const motion = KyGeMatrix3d::translation({1, 2, 3});
  std::vector<WDxFeatureTag> const paths{{}, {{7, 1}, {8}}};
  RecordMovedFeatures(m_owner, {moved}, paths, motion);
  OzeNew<GYxVersionAttribute>(m_owner, m_owner, std::int16_t(-1));
  std::uint32_t const id = moved->GetNodeId();

  auto const byReference = Reloaded<PKxFoldAttribute>();
  EXPECT_THAT(byReference->GetFeatures(), testing::ElementsAre(OzeCast<GYxFeature>(m_fragment->GetNode(id))));
  ASSERT_EQ(byReference->GetMatrices().size(), 1U);
  EXPECT_TRUE((byReference->GetMatrices()[0] * KyGePoint3d::kOrigin).isEqualTo({1, 2, 3}));
  auto const byPath = m_owner->FindAttribute<PKxFoldFeatureTagAttribute>();
  EXPECT_EQ(byPath->GetFeatureTags(), paths);
  EXPECT_TRUE((byPath->GetMatrix() * KyGePoint3d::kOrigin).isEqualTo({1, 2, 3}));
  EXPECT_EQ(m_owner->FindAttribute<GYxVersionAttribute>()->GetVersion(), -1);
}

}  // namespace
