/*
 * Aligns the blank by the data set that is chosen at the moment, and also holds the methods of
 * that data and its collector. Each getter goes through GetChosenAlignerData, so a new choice
 * takes effect without anything being copied into the aligner. WantedAlignment gathers the getters
 * for the shared base. The data sorts incoming states into slots by class and order, so they must
 * be added in the right order after a Clear.
 */
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternNamedAligner.h"

#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAlignerData.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxChosenState.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"

// Version 0 has no conditional fields. The data below is at 1, in step with kDataVersionWithAngle.
OZE_CLASS(PKxQRNFlatPatternNamedAligner, GYxDirectedConstraint, 0, 0xF18,
          "{DEB6F91B-4267-4699-B555-23184DB14EE7}")
OZE_CLASS(PKxQRNFlatPatternAlignerData, GYxStateSet, 1, 0xF98, "{4BB00236-78DD-4C58-B89B-621C4F7F3FF3}")
OZE_CLASS(PKxQRNFlatPatternAlignerDataCollector, GYxStateCollector, 0, 0xF18,
          "{18D844B8-D64D-4EBA-81D3-CE2BD48CAFD2}")

namespace {

using Data = OzeRef<PKxQRNFlatPatternAlignerData>;

constexpr std::uint16_t kDataVersionWithAngle = 1;

bool IsTrue(OzeRef<GYxBool> const& flag)
{
  return flag && flag->GetValue();
}

}  // namespace

PKxQRNFlatPatternNamedAligner::PKxQRNFlatPatternNamedAligner(OzeRef<GYxFragment> const& fragment,
                                                             OzeRef<GYxFeature> const& feature,
                                                             OzeRef<GYxChosenState> const& choice,
                                                             std::int32_t birthday)
    : PKxFlatPatternAlignerBase(fragment, feature), m_choice(choice)
{
  // The birthday picks the pivot: with kTurnsAboutOrigin, -1, the blank turns about the origin;
  // with other values, such as kCurrentBirthday, 0, about the middle of the line.
  SetBirthday(birthday);
}

Data PKxQRNFlatPatternNamedAligner::GetChosenAlignerData() const
{
  return m_choice ? OzeCast<PKxQRNFlatPatternAlignerData>(m_choice->GetChosenState()) : nullptr;
}

bool PKxQRNFlatPatternNamedAligner::HasEdge() const
{
  Data const data = GetChosenAlignerData();
  return data && data->HasEdge();
}

bool PKxQRNFlatPatternNamedAligner::HasVerticies() const
{
  Data const data = GetChosenAlignerData();
  // One vertex alone makes no line, so both must be set.
  return data && data->GetStartVertex() && data->GetEndVertex();
}

TJxEDGE PKxQRNFlatPatternNamedAligner::GetEdge() const
{
  // Can be empty even when HasEdge is true: the data may name an edge that no body of the part has
  // now.
  return HasEdge() ? FindEdge(GetChosenAlignerData()->GetEdge()) : TJxEDGE();
}

TJxVERTEX PKxQRNFlatPatternNamedAligner::GetStartVertex() const
{
  return HasVerticies() ? FindVertex(GetChosenAlignerData()->GetStartVertex()) : TJxVERTEX();
}

TJxVERTEX PKxQRNFlatPatternNamedAligner::GetEndVertex() const
{
  return HasVerticies() ? FindVertex(GetChosenAlignerData()->GetEndVertex()) : TJxVERTEX();
}

bool PKxQRNFlatPatternNamedAligner::GetHorizontal() const
{
  Data const data = GetChosenAlignerData();
  // A missing flag counts as false and lays the line vertically, whereas PKxQRNFlatPatternAligner
  // takes a missing one as true.
  return data && IsTrue(data->GetHorizontal());
}

bool PKxQRNFlatPatternNamedAligner::GetFlip() const
{
  Data const data = GetChosenAlignerData();
  return data && IsTrue(data->GetFlip());
}

double PKxQRNFlatPatternNamedAligner::GetAngle() const
{
  Data const data = GetChosenAlignerData();
  // In radians, since TurnFor adds it to multiples of pi: a quarter turn counter-clockwise is
  // about 1.571.
  return data && data->GetAngle() ? data->GetAngle()->GetValue() : 0;
}

void PKxQRNFlatPatternNamedAligner::GetDependencies(GYxDependencies* inputs) const
{
  // The choice tells when another data set is picked, the data when the picked one changes. The
  // aligner needs both to be computed again in either case.
  for (OzeRef<GYxNode> const& input : GYxNodes{m_feature, m_choice, GetChosenAlignerData()})
    inputs->insert(input);
}

PKxFlatPatternAlignerBase::Alignment PKxQRNFlatPatternNamedAligner::WantedAlignment() const
{
  // HasEdge decides on the stored input and not on the geometry found, so a lost edge ends in a
  // warning.
  return {.line = HasEdge() ? LineAlong(GetEdge()) : LineThrough(GetStartVertex(), GetEndVertex()),
          .horizontal = GetHorizontal(),
          .flip = GetFlip(),
          .aboutOrigin = GetBirthday() == kTurnsAboutOrigin,
          .furtherAngle = GetAngle()};
}

// The last turn is not stored: the first change after a load makes a new blank anyway.
void PKxQRNFlatPatternNamedAligner::Fields(OzeFields& fields)
{
  fields(m_feature, m_choice);
}

void PKxQRNFlatPatternAlignerData::Add(OzeRef<GYxState> state)
{
  // Vertices v1, v2, v3 leave v1 as start and v3 as end; flags behave alike. Swapping the two
  // flags in the input therefore swaps their meaning.
  if (auto const edge = OzeCast<GYxMatchedEdge>(state)) {
    m_inputs.edge = edge;
    // Edge and vertices shut each other out, and the last one added wins. A vertex after an edge
    // becomes the start, as both vertex slots were emptied here.
    m_inputs.start = m_inputs.end = nullptr;
  } else if (auto const vertex = OzeCast<GYxMatchedVertex>(state)) {
    (m_inputs.start ? m_inputs.end : m_inputs.start) = vertex;
    m_inputs.edge = nullptr;
  } else if (auto const flag = OzeCast<GYxBool>(state)) {
    (m_inputs.horizontal ? m_inputs.flip : m_inputs.horizontal) = flag;
  } else if (auto const angle = OzeCast<GYxReal>(state)) {
    m_inputs.angle = angle;
  }
}

void PKxQRNFlatPatternAlignerData::Clear()
{
  GYxStateSet::Clear();
  // Without this the slots would still be taken, and the first vertex of the next filling would
  // land in the end slot.
  m_inputs = {};
}

void PKxQRNFlatPatternAlignerData::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  // The base passes on its own part first. The inputs are then handed over as references, so
  // source and target name the same nodes.
  GYxStateSet::PassValue(target, direction);
  if (Data const data = OzeCast<PKxQRNFlatPatternAlignerData>(target))
    data->m_inputs = m_inputs;
}

void PKxQRNFlatPatternAlignerData::Fields(OzeFields& fields)
{
  // Version 0 ends after the flip; its angle stays empty until the migrator adds one.
  fields(m_inputs.edge, m_inputs.start, m_inputs.end, m_inputs.horizontal, m_inputs.flip);
  if (fields.Version() >= kDataVersionWithAngle)
    fields(m_inputs.angle);
}

BLxResult PKxQRNFlatPatternAlignerData::PostRestoreMigrate(OzeMetaContext& context)
{
  // The limit works out as 0, the last version without an angle.
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kDataVersionWithAngle - 1)->Add(this);
  return {};
}

std::uint32_t PKxQRNFlatPatternAlignerDataCollector::GetHealthFlags() const
{
  // Gathered anew at each call, so a change in an input's health shows at once without waiting for
  // a compute.
  GYxNodeSet inputs;
  GetDependencies(&inputs);
  return GYxNodeUtil::GetDependencyHealthFlags(inputs);
}
