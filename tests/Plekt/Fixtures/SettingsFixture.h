// A part that has its sheet-metal settings and no feature.
#pragma once

#include <gmock/gmock.h>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeDatabase.h"

// Gives a test a document with one part, and keeps references to that part, its fragment and its
// sheet-metal settings. NewBarePart, NewPart or Load has to come before the other helpers, which
// work through those members. FindPart renews the three references whenever the document is
// replaced, and AddSettings then sets m_settings to the attribute it creates.
class SettingsFixture : public testing::Test {
protected:
  // This body runs before the members are destroyed, so the messages are aborted while the
  // document still exists. The members then go in reverse order: the references, the document, and
  // m_messages last.
  ~SettingsFixture() override { m_messages.AbortMessages(); }

  void NewBarePart(GYxUnit const& unit = GYxUnit::Symbol::kMillimetre)
  {
    m_document = GYxDocumentUtil::NewPartDocument(L"Part", unit);
    FindPart();
  }

  void AddSettings()
  {
    m_settings =
        OzeNew<PKxUserSettingsAttribute>(m_part, m_part, m_fragment, GYxUnitManager::Of(*m_document));
  }

  void NewPart(GYxUnit const& unit = GYxUnit::Symbol::kMillimetre)
  {
    NewBarePart(unit);
    AddSettings();
  }

  OzeRef<GYxReal> Length(std::wstring const& name, std::wstring const& expression) const
  {
    OzeRef<GYxReal> real;
    OzeRef<GYxEquation> equation;
    GYxUnitContext const units = GYxUnitManager::Of(*m_document);
    // A failed expectation does not end the test, so the caller still gets whatever the call left
    // in the reference.
    EXPECT_EQ(
        GYxUnitUtil::CreateRealAndEqn(expression, units, m_fragment, &units.Length(), name, real, equation),
        BLxResult());
    return real;
  }

  // Edits the parameter, and updates the part.
  BLxResult Edit(std::wstring const& name, std::wstring const& expression) const
  {
    GYxUnitContext const units = GYxUnitManager::Of(*m_document);
    // The update is an argument of KeepFirst, so it runs after the edit even when the edit fails.
    return GYxUnitUtil::EditRealAndEqn(expression, units, m_fragment, &units.Length(),
                                       OzeCast<GYxReal>(m_fragment->FindVariable(name)))
        .KeepFirst(Update());
  }

  BLxResult Update() const { return m_part->UpdateComponent(); }

  std::vector<std::uint8_t> Saved(OzeDatabase::Versions const& older = {}) const
  {
    std::vector<std::uint8_t> bytes;
    EXPECT_EQ(m_document->SaveToBytes(bytes, older), BLxResult());
    return bytes;
  }

  void Load(std::vector<std::uint8_t> const& bytes)
  {
    BLxResult result;
    m_document = OzeDatabase::LoadFromBytes(bytes, result);
    // A failure leaves only this function, and before FindPart, so the references are renewed only
    // after a successful load.
    ASSERT_EQ(result, BLxResult());
    FindPart();
  }

  BLxResultMessageParent m_messages;
  std::unique_ptr<OzeDatabase> m_document;
  OzeRef<GYxPart> m_part;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<PKxUserSettingsAttribute> m_settings;

private:
  void FindPart()
  {
    m_part = GYxDocumentUtil::PartOf(*m_document);
    m_fragment = m_part->GetFragment();
    m_settings = PKxUtil::GetMetalBendSettings(m_part);
  }
};

// The ten lengths in the order of PKxLength, of the settings or of a rule style state.
template <class Source>
std::vector<double> LengthsOf(OzeRef<Source> const& source)
{
  std::vector<double> values;
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    values.push_back(source->GetLengthRef(info.length)->GetValue());
  return values;
}

inline auto LengthsAre(std::vector<double> const& centimetres)
{
  // Pointwise also demands equal counts. The tolerance is absolute, in centimetres.
  return testing::Pointwise(testing::DoubleNear(1e-12), centimetres);
}
