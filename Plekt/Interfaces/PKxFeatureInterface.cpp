/*
 * Answers questions about a sheet-metal feature from a constant table with one row for each kind.
 * The constructor finds the row by id and keeps a reference to it, and the methods read a bit, a
 * trait, the strategy or an argument position from there. The feature itself is consulted for its
 * operation and for edges that a pattern would leave behind. For those, the patterned nodes are
 * first spread into features, and each edge is then checked against the features that made it.
 */
#include "Plekt/Interfaces/PKxFeatureInterface.h"

#include <algorithm>
#include <array>

#include "Plekt/Interfaces/PKxFeatureMigration.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxStringResource.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/oze/IFxInterface.h"

struct PKxFeatureInterface::Answers {
  enum Strategy { kRecompute, kReplay, kReplayIfOptimized };
  enum Trait : std::uint32_t {
    kStandsOnEdges = 1,  // a pattern has to bring along the features that made them
    kNotUnderBody = 2,   // the browser doesn't list it under its body
    kNoSolid = 4,        // it makes none
  };

  // The key by which the constructor finds the row. The table takes its size from kFeatureKinds,
  // so a surplus row doesn't compile, but a forgotten one does and is filled with zeros.
  PKxFeatureKind::Id id;
  Strategy strategy;
  std::uint32_t yes;  // one bit for each numbered question
  std::uint32_t traits = 0;
  // The position of the operation among the feature's arguments. A negative one means that the
  // kind has none, and GetOperation then answers kNoOperation.
  int operationArgument = -1;
};

namespace {

using Answers = PKxFeatureInterface::Answers;
using Kind = PKxFeatureKind;

template <class... Numbers>
constexpr std::uint32_t Yes(Numbers... questions)
{
  // Yes(7, 13) is 0x80 | 0x2000, or 0x2080. A number has to stay below 32, the width of the
  // result. SaysYesTo builds its mask with the same function, so the table and the test agree on
  // the bits.
  return (0u | ... | (1u << questions));
}

// clang-format off
constexpr std::array<Answers, kFeatureKinds.size()> kAnswers{{
    {Kind::kBend,                Answers::kReplay,            Yes(17),                    Answers::kStandsOnEdges},
    {Kind::kCornerChamfer,       Answers::kRecompute,         Yes(16, 17, 20, 24, 26),    Answers::kStandsOnEdges},
    {Kind::kCornerSeam,          Answers::kReplayIfOptimized, Yes(17, 20, 29),            Answers::kStandsOnEdges},
    {Kind::kCut,                 Answers::kReplayIfOptimized, Yes(7, 13, 20, 29)},
    {Kind::kCornerRound,         Answers::kRecompute,         Yes(16, 17, 20, 24, 26),    Answers::kStandsOnEdges},
    {Kind::kFold,                Answers::kRecompute,         Yes(17, 20, 25)},
    {Kind::kHem,                 Answers::kReplay,            Yes(17)},
    {Kind::kPlate,               Answers::kReplay,            Yes(17, 29),                Answers::kNotUnderBody, 16},
    {Kind::kPunchTool,           Answers::kRecompute,         Yes(17, 20)},
    {Kind::kFlatPattern,         Answers::kReplay,            Yes(29)},
    {Kind::kFlangeCorner,        Answers::kReplayIfOptimized, Yes(17, 20),                Answers::kStandsOnEdges | Answers::kNotUnderBody},
    {Kind::kUnfold,              Answers::kRecompute,         Yes(16, 17, 20, 26),        Answers::kNotUnderBody},
    {Kind::kRefold,              Answers::kRecompute,         Yes(16, 17, 20, 24, 26),    Answers::kNotUnderBody},
    {Kind::kLoftedFlange,        Answers::kReplay,            Yes(17, 24, 26, 29),        Answers::kNotUnderBody, 17},
    {Kind::kRip,                 Answers::kReplay,            Yes(17, 21, 24, 26),        Answers::kNoSolid},
    {Kind::kContourRoll,         Answers::kReplay,            Yes(17, 24, 26),            0, 14},
    {Kind::kCosmeticCenterlines, Answers::kRecompute,         Yes(7, 16, 17, 20, 24, 26), Answers::kNoSolid},
}};
// clang-format on

GYxNodeSet FeaturesAmong(GYxNodes const& nodes)
{
  // Collectors are opened to any depth, so patterning a collector counts as patterning the
  // features inside it.
  GYxNodeSet features;
  for (OzeRef<GYxNode> const& node : nodes) {
    features.insert(OzeCast<GYxFeature>(node));
    if (auto const collector = OzeCast<GYxBrowserCollector>(node))
      features.insert(FeaturesAmong(collector->GetChildren()));
  }
  return features;
}

bool IsMadeByOneOf(GYxNodeSet const& patterned, OzeRef<GYxBrepId> const& id)
{
  // If the interface isn't registered, a maker counts only when it is itself among the patterned
  // features.
  auto* const patterns = Oze::StaticInterfaceSet()->Find<IFxPatternUtil>(BLxGuidForIFxPatternUtil());
  GYxNodes makers;
  GYxFeatExtLib::GetPredecessorFeatures(id, makers);
  for (OzeRef<GYxNode> const& node : makers) {
    auto const maker = OzeCast<GYxFeature>(node);
    auto const bringsMaker = [&](OzeRef<GYxNode> const& feature) {
      return feature == node || (patterns && patterns->BelongsToPattern(OzeCast<GYxFeature>(feature), maker));
    };
    if (maker && std::ranges::any_of(patterned, bringsMaker))
      return true;
  }
  return false;
}

}  // namespace

// The result of the search is dereferenced unchecked, so an id must have its row in kAnswers
// before an interface is made for it.
PKxFeatureInterface::PKxFeatureInterface(PKxFeatureKind::Id id)
    : m_kind(KindOf(id)), m_answers(*std::ranges::find(kAnswers, id, &Answers::id))
{
}

bool PKxFeatureInterface::SaysYesTo(int question) const
{
  return (m_answers.yes & Yes(question)) != 0;
}

std::wstring PKxFeatureInterface::GetFeatureDisplayName()
{
  return BLxStringResource(m_kind.displayName);
}

GYxFeatExtLib::MigrationFunction PKxFeatureInterface::GetMultiBodyMigrationFunction()
{
  return PKxFeatureMigration::Migrate;
}

void PKxFeatureInterface::RegisterForMigration(Feature feature, OzeMetaType const* stored,
                                               std::uint32_t storedVersion)
{
  PKxFeatureMigration::Enrol(m_kind.id, feature, stored, storedVersion);
}

IFxFeatExtLibUtil::ComputeStrategy PKxFeatureInterface::GetComputeStrategy(Feature, bool optimized)
{
  // The optimized flag matters to kReplayIfOptimized alone: a corner seam replays with it and
  // recomputes without it, while a hem replays either way.
  bool const replays = m_answers.strategy == Answers::kReplay ||
                       (m_answers.strategy == Answers::kReplayIfOptimized && optimized);
  return replays ? IFxFeatExtLibUtil::kReplayTools : IFxFeatExtLibUtil::kRecompute;
}

bool PKxFeatureInterface::FindInputsOutsidePattern(Feature feature, GYxNodes const& patterned, void*,
                                                   GYxFeatExtLib::OutsideInputs& outside)
{
  GYxNodeSet ids;
  // The trait is tested first, so the ids are gathered only for kinds that stand on edges.
  if (!(m_answers.traits & Answers::kStandsOnEdges) || !GYxFeatExtLib::GetPredecessorBrepIds(feature, ids))
    return false;
  GYxNodeSet const features = FeaturesAmong(patterned);
  for (OzeRef<GYxNode> const& node : ids) {
    auto const id = OzeCast<GYxBrepId>(node);
    // Faces are passed over, and so is an edge whose maker is patterned as well, since the copy
    // will find its own.
    if (!id || OzeCast<GYxFaceId>(node) || IsMadeByOneOf(features, id))
      continue;
    // The first edge left outside ends the search, so one id is reported even where several would
    // qualify.
    outside.feature = feature;
    outside.ids.push_back(id);
    return true;
  }
  return false;
}

IFxFeatExtLibUtil::OperationEnum PKxFeatureInterface::GetOperation(Feature feature)
{
  if (!feature || m_answers.operationArgument < 0)
    return IFxFeatExtLibUtil::kNoOperation;
  // A kind that has the argument may still lack a value in it; 0 is then converted in its place.
  auto const operation = feature->GetState<GYxOperationEnum>(m_answers.operationArgument);
  return GYxFeatExtLib::ConvertOperationEnumValue(operation ? operation->GetValue() : 0);
}

bool PKxFeatureInterface::CanFeatureDisplayInBrowserUnderBodyNode(Feature)
{
  return !(m_answers.traits & Answers::kNotUnderBody);
}

IFxFeatExtLibUtil::TypeOfBody PKxFeatureInterface::TypeOfOutputBody(Feature)
{
  // Of the table's rows, the rip and the cosmetic centerlines have this trait.
  return m_answers.traits & Answers::kNoSolid ? IFxFeatExtLibUtil::kDefaultBody
                                              : IFxFeatExtLibUtil::kSolidBody;
}
