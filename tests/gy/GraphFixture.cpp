/*
 * Builds a part for each test and supplies constraints that log their label when they compute. Sum
 * adds up its real inputs, Lengthen grows a bar by that total, and Measure writes the bar's
 * length. They all end in Finish, which logs, sets health and runs the test's hook. Update clears
 * the shared log before it computes, so its answer covers one run.
 */
#include "tests/gy/GraphFixture.h"

#include "host/blx/BLxText.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeClass.h"
#include "tests/tjx/Solids.h"

namespace graph {

OZE_CLASS(Sum, GYxDirectedConstraint, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001001}")
OZE_CLASS(Lengthen, Sum, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001002}")
OZE_CLASS(Measure, Sum, 0, 0, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0001003}")

double LengthOf(OzeRef<GYxBody> const& bar)
{
  // The section is 1 by 1, so volume equals length. Rounding to six decimals lets tests compare
  // with whole numbers exactly.
  return bar->GetModelerBody() ? std::round(tjx::get_volume(bar->GetModelerBody()) * 1e6) / 1e6 : 0;
}

double Sum::Total() const
{
  double total = 0;
  for (OzeRef<GYxNode> const& input : inputs)
    if (OzeRef<GYxReal> const real = OzeCast<GYxReal>(input))
      total += real->GetValue();
  return total;
}

BLxResult Sum::Compute(GYxComputeContext* context)
{
  for (OzeRef<GYxNode> const& output : outputs)
    if (OzeRef<GYxReal> const real = OzeCast<GYxReal>(output))
      real->SetValue(Total());
  return Finish(context);
}

BLxResult Sum::Finish(GYxComputeContext* context)
{
  computed += BLx::MakeNarrowString(GetBrowserLabel()) + " ";
  // Comes before the hook, so that health set by the hook is not overwritten here.
  PropagateHealthToSelf();
  return then ? then(context) : BLxResult();
}

void Sum::Fields(OzeFields& fields)
{
  fields(inputs, outputs);
}

BLxResult Lengthen::Compute(GYxComputeContext* context)
{
  OzeRef<GYxBody> const bar = inputs.First<GYxBody>();
  double const start = LengthOf(bar);
  // A total of zero or less leaves the body untouched, which gives tests a feature that computes
  // without changing anything.
  if (Total() > 0) {
    // The piece starts where the bar ends: with length 2 and total 10 it reaches from 2 to 12.
    TJxBODY const piece = solids::Box({start, 0, 0}, {start + Total(), 1, 1});
    if (TJxBODY whole = bar->GetModelerBody())
      EXPECT_OK(tjx::unite(piece, whole));
    else
      bar->SetModelerBody(piece);
  }
  return Finish(context);
}

BLxResult Measure::Compute(GYxComputeContext* context)
{
  outputs.First<GYxReal>()->SetValue(LengthOf(inputs.First<GYxBody>()));
  return Finish(context);
}

GraphTest::GraphTest() : m_document(GYxDocumentUtil::NewPartDocument(L"Part"))
{
  FindPart();
}

GraphTest::~GraphTest()
{
  m_messages.AbortMessages();
}

void GraphTest::FindPart()
{
  m_part = GYxDocumentUtil::PartOf(*m_document);
  m_fragment = m_part->GetFragment();
  m_body = m_part->GetStoredSolidBody();
}

OzeRef<GYxReal> GraphTest::Real(double value, std::wstring const& name) const
{
  return OzeNew<GYxReal>(m_fragment, m_fragment, name, value);
}

OzeRef<GYxReal> GraphTest::Parameter(std::wstring const& name, std::wstring const& expression) const
{
  OzeRef<GYxReal> real;
  OzeRef<GYxEquation> equation;
  EXPECT_OK(GYxUnitUtil::CreateRealAndEqn(expression, {}, m_fragment, nullptr, name, real, equation));
  return real;
}

OzeRef<Lengthen> GraphTest::Feature(std::wstring const& label, GYxNodeSet inputs) const
{
  // The set was passed by value, so adding the body does not alter the caller's.
  inputs.insert(m_body);
  OzeRef<Lengthen> const feature = Add<Lengthen>(label, inputs);
  m_part->MakeBrowserVisible(feature);
  return feature;
}

std::string GraphTest::Update(GYxComputeContext* context)
{
  computed.clear();
  m_result = m_part->UpdateComponent(context);
  return computed;
}

void GraphTest::Reload()
{
  std::vector<std::uint8_t> bytes;
  ASSERT_OK(m_document->SaveToBytes(bytes));
  BLxResult loaded;
  m_document = OzeDatabase::LoadFromBytes(bytes, loaded);
  ASSERT_OK(loaded);
  // The handles still refer to the replaced document and must be fetched again from the new one.
  FindPart();
}

}  // namespace graph
