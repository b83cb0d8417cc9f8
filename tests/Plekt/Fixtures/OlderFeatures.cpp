/*
 * Rewrites the arguments of features into the layouts of earlier versions, so that tests can save
 * a part as an older document and load it again. Two tables list, for each kind, where the body
 * stood and how many arguments there were; cuts and plates need steps of their own. Loaded takes a
 * copy back and then stores it under the same version number, which has to match the layout of the
 * arguments.
 */
#include "tests/Plekt/Fixtures/OlderFeatures.h"

#include <algorithm>

#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeRoots.h"

namespace older {
namespace {

using namespace commands;
using Kind = PKxFeatureKind;

// Before that version the kind had only so many arguments.
struct Length {
  Kind::Id kind;
  std::uint16_t before;
  std::size_t arguments;
};
// Several rows of a kind can hold at once, and the smallest count wins, so their order doesn't
// matter. A flat pattern at version 100 meets the rows for 151, 144, 142 and 109 and keeps 9
// arguments.
constexpr Length kLengths[] = {
    {Kind::kFlatPattern, 151, 14}, {Kind::kFlatPattern, 144, 12},   {Kind::kFlatPattern, 142, 11},
    {Kind::kFlatPattern, 109, 9},  {Kind::kFlatPattern, 95, 8},     {Kind::kFlatPattern, 86, 7},
    {Kind::kFlatPattern, 85, 5},   {Kind::kBend, 148, 10},          {Kind::kBend, 147, 9},
    {Kind::kBend, 21, 7},          {Kind::kCornerChamfer, 157, 12}, {Kind::kCornerChamfer, 107, 11},
    {Kind::kCornerRound, 107, 15}, {Kind::kCornerRound, 80, 14},    {Kind::kCornerRound, 74, 10},
    {Kind::kContourRoll, 147, 13}, {Kind::kCornerSeam, 147, 19},    {Kind::kCornerSeam, 96, 18},
    {Kind::kCornerSeam, 59, 17},   {Kind::kCornerSeam, 27, 16},     {Kind::kCut, 147, 19},
    {Kind::kCut, 139, 18},         {Kind::kFlangeCorner, 147, 6},   {Kind::kFold, 21, 13},
    {Kind::kHem, 21, 8},           {Kind::kLoftedFlange, 147, 16},  {Kind::kLoftedFlange, 111, 15},
    {Kind::kPlate, 147, 15},       {Kind::kRefold, 116, 7},         {Kind::kUnfold, 116, 7},
};

// Where a kind kept its one body, and where it has its bodies today.
struct Body {
  Kind::Id kind;
  std::uint16_t before;
  std::size_t once, today;
};
// Where both places are equal, the body itself takes the place of the state that held it.
constexpr Body kBodies[] = {
    {Kind::kBend, 147, 5, 9},         {Kind::kCornerChamfer, 107, 7, 11},
    {Kind::kCornerRound, 107, 6, 15}, {Kind::kContourRoll, 147, 0, 13},
    {Kind::kCornerSeam, 147, 6, 19},  {Kind::kCut, 147, 14, 26},
    {Kind::kFlangeCorner, 147, 1, 6}, {Kind::kFold, 147, 7, 7},
    {Kind::kHem, 147, 6, 6},          {Kind::kLoftedFlange, 147, 0, 16},
    {Kind::kPlate, 147, 6, 15},       {Kind::kRefold, 147, 0, 0},
    {Kind::kUnfold, 147, 0, 0},       {Kind::kRip, 147, 0, 0},
};

// The extrusion had 16 arguments, then those of the cut; or one argument less before them.
void TakeCutBack(GYxStates& states, std::uint16_t version)
{
  if (version >= 156)
    return;
  if (version >= 154) {
    states.erase(states.begin() + 30);
    return;
  }
  // Flags and bodies are both copied before the resize, which drops what lies beyond the first 16.
  GYxStates const flags(states.begin() + PKxCut::kAcrossBends, states.end());
  OzeRef<GYxState> const bodies = states.at(GYxExtrusionUtil::kBodies);
  states.resize(16);
  states.insert(states.end(), flags.begin(), flags.end());
  states.push_back(bodies);
}

}  // namespace

void TakeBack(GYxFeature& feature, std::uint16_t version)
{
  GYxCountAsLoaded const sameFeature;
  GYxStates states = feature.GetStates();
  auto const concerns = [&](auto const& row) {
    return KindOf(row.kind).templateGuid == feature.GetTemplateGUID() && version < row.before;
  };
  // Has to run before the arguments are cut: a bend older than 147 has its bodies at 9 today, and
  // only the arguments 0 to 8 are kept. Of several bodies the first is taken.
  for (Body const& body : kBodies) {
    GYxNodes nodes;
    if (concerns(body) && states.at(body.today) && states[body.today]->GetBodyNodes(nodes))
      states.at(body.once) = OzeCast<GYxBody>(nodes.at(0));
  }
  if (feature.GetTemplateGUID() == PKxCut::g_guid)
    TakeCutBack(states, version);
  // After TakeCutBack, since the counts for a cut are those of its older layout.
  for (Length const& length : kLengths) {
    if (concerns(length))
      states.resize(std::min(states.size(), length.arguments));
  }
  // Older plates hold a yes or no here: true for the value 1, false for others and for a missing
  // type.
  if (feature.GetTemplateGUID() == PKxPlate::g_guid && version < 159) {
    auto const side = OzeCast<PKxOffsetDirectionType>(states[PKxPlate::kOffsetDirection]);
    states[PKxPlate::kOffsetDirection] =
        OzeNew<GYxBool>(&feature, feature.GetFragment(), side && side->GetValue() == 1);
  }
  feature.SetStates(states);
}

SheetMetalPart TakenBack(SheetMetalPart const& part, std::uint16_t version)
{
  SheetMetalPart copy = sheets::SavedAndLoaded(part);
  for (OzeRef<GYxFeature> const& feature : FeaturesOf(copy))
    TakeBack(*feature, version);
  return copy;
}

SheetMetalPart Loaded(SheetMetalPart const& part, std::uint16_t version, OzeDatabase::Versions others)
{
  others.emplace(L"GYxFeature", version);
  return sheets::SavedAndLoaded(TakenBack(part, version), others);
}

std::vector<OzeRef<GYxFeature>> FeaturesOf(SheetMetalPart const& part)
{
  std::vector<OzeRef<GYxFeature>> features;
  // The part's features come first; a document without a blank adds none for it.
  for (std::uint32_t const root : {OzeRoots::kPart, OzeRoots::kFlatPatternPart}) {
    if (auto const in = OzeCast<GYxPart>(part.Document().GetMainSegment()->GetRoot(root)))
      std::ranges::copy(in->GetAllFeatures(), std::back_inserter(features));
  }
  return features;
}

}  // namespace older
