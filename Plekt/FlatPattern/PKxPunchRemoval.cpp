// Takes punches out of the flat sheet, which heals over them, and puts back what each of them had covered.

#include <algorithm>
#include <cmath>
#include <set>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxPunchCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxSwallowed.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxFeatureId.h"

namespace {

BLxResult PutBack(TJxSwallowed const& swallowed, TJxBODY const& sheet)
{
  TJxBODY material, voids;
  BLxResult result = tjx::copy_body(swallowed.material, material);
  result.KeepFirst(tjx::copy_body(swallowed.voids, voids));
  result.KeepFirst(tjx::unite(material, sheet));
  return result.KeepFirst(tjx::subtract(voids, sheet));
}

// All that the punch had added is there, and nothing in the place of what it had taken.
bool Fits(TJxSwallowed const& punch, TJxBODY const& sheet)
{
  constexpr double kMisfit = 1e-3;  // well above the error of measuring
  double const taken = tjx::get_volume(punch.material), added = tjx::get_volume(punch.voids);
  TJxBODY trial;
  return tjx::copy_body(sheet, trial).IsOk() && PutBack(punch, trial).IsOk() &&
         std::abs(tjx::get_volume(trial) - tjx::get_volume(sheet) - taken + added) <
             kMisfit * (taken + added);
}

BBox PlaceOf(TJxSwallowed const& swallowed)
{
  BBox place;
  for (TJxBODY const& body : {swallowed.voids, swallowed.material})
    place.addExt(tjx::get_entity_box(body));
  return place;
}

}  // namespace

// The latest first, each where it lies in the flat sheet.
std::vector<std::pair<WDxFeatureTag, TJxSwallowed>> PKxBlankPunches::TakeSwallowed() const
{
  IFxPunchFactory& factory = IFxPunchFactory::Get();
  std::map<std::string, TJxSwallowed> taken = tjx::take_swallowed(m_sheet);
  std::vector<std::pair<WDxFeatureTag, TJxSwallowed>> placed;
  for (IFxPunchFactory::Key const& key : m_keys) {
    WDxFeatureTag const tag = WithoutFlatPatternMark(factory.ToFeatureTag(key.sourceId));
    auto const found = taken.find(factory.ToIdentifier(tag));
    if (found == taken.end())
      continue;
    KyGeMatrix3d rotation, motion;
    if (factory.FindMotion(m_sheet, found->first, key.centre, rotation, motion))
      for (TJxBODY const& body : {found->second.voids, found->second.material})
        tjx::transform_body(body, motion);
    else
      found->second = {};
    placed.emplace_back(tag, found->second);
  }
  std::ranges::stable_sort(placed, {}, [&](auto const& punch) {
    return m_folded->GetChronoId(m_folded->GetFragment()->GetNode(punch.first.front().NodeId()));
  });
  std::ranges::reverse(placed);
  return placed;
}

void PKxBlankPunches::RemovePunches(TJxUnfold& unfolder, PKxUnfoldProblems& problems)
{
  std::vector<TJxFACE> front;
  unfolder.get_front_faces(front);
  std::set<TJxFACE> const kept =
      JudgeHits(front.empty() ? KyGeVector3d::kZAxis : tjx::plane_normal(front.front()));

  auto swallowed = TakeSwallowed();
  // What lies under a later one waits for that to go, and for what comes back with it.
  std::vector<BBox> later;
  auto const bringBack = [&](auto const& punch) {
    auto const& [tag, covered] = punch;
    auto const instance = m_instances.find(tag);
    bool const goes = instance != m_instances.end() && !DisplayOf(tag).formed;
    BBox const place = PlaceOf(covered);
    bool const waits = std::ranges::any_of(later, [&](BBox const& other) {
      KyGeVector3d const ahead = place.minPoint - other.maxPoint, behind = other.minPoint - place.maxPoint;
      return std::max({ahead.x, ahead.y, ahead.z, behind.x, behind.y, behind.z}) < 0;
    });
    if (goes || waits)
      later.push_back(place);
    if (!goes)
      return false;
    if (unfolder.get_new_punch_faces(instance->second.hint).empty())
      return covered.isAll && Fits(covered, m_sheet) && PutBack(covered, m_sheet).IsOk();
    if (waits)
      return false;
    OzeRef<GYxFeature> const feature = GetTagOwnerFeature(tag);
    if (covered.isAll || !PutBack(covered, m_sheet).IsOk())
      problems.Add({BLxWarning(PKxCode::kSwallowedIsMissing, PKxCode::kFlatPatternSource,
                               {feature ? feature->GetBrowserLabel() : std::wstring()})});
    return true;
  };
  // What comes back may be another punch, which goes in its turn.
  do {
    do
      AddPunchRemoveHints(unfolder);
    while (std::erase_if(swallowed, bringBack) > 0);
    (void)unfolder.remove_punches(kept);
    later.clear();
  } while (std::erase_if(swallowed, bringBack) > 0);
}
