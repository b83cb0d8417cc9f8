#include "Plekt/FlatPattern/PKxUnfolderSetUp.h"

#include <set>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

// One strip of a flat bend, on the front skin.
struct Strip {
  TJxFACE face;
  TJxEDGE first, second;
  bool inside = true;
  double radius = 0, angle = 0, kFactor = 0;
  std::uint32_t number = 0;

  explicit Strip(TJxFACE const& flatBend) : face(flatBend)
  {
    std::vector<KyGePlane> planes;
    std::vector<KyGeVector3d> directions;
    tjx::GetBendJunctionEdges(face, first, second, planes, directions);
    tjx::get_refoldinfo_attrib_data(face, inside, radius, angle, kFactor, number);
  }

  bool AgreesWith(Strip const& other) const
  {
    auto const same = [](double a, double b) { return std::abs(a - b) < tjx::get_resabs(); };
    return inside == other.inside && same(radius, other.radius) && same(angle, other.angle) &&
           same(kFactor, other.kFactor);
  }
};

}  // namespace

std::vector<LostStyle> FindLostStyles(TJxUnfold const& unfolder, PKxUserSettingsAttribute const& settings)
{
  std::vector<TJxBend> bends;
  unfolder.get_Bends(bends);
  std::vector<LostStyle> lost;
  for (TJxBend const& bend : bends) {
    BLxResult reason;
    for (TJxFACE const& face : bend.front) {
      bool found = false;
      OzeRef<PKxSheetMetalUnfoldStyle> style;
      reason.KeepFirst(
          PKxFlatPatternUtils::GetLocalUnfoldSettings(settings.GetThicknessRef(), face, found, style));
    }
    if (!reason.IsOk())
      lost.push_back({reason, {bend.front.begin(), bend.front.end()}});
  }
  return lost;
}

BLxResult PrepareUnfoldedBends(TJxUnfold& unfolder)
{
  std::vector<TJxFACE> front;
  unfolder.get_front_faces(front);
  std::set<TJxFACE> done;
  BLxResult result;
  for (TJxFACE const& face : front) {
    if (!tjx::is_unfolded_bend_face_entity(face) || done.contains(face))
      continue;
    Strip const leader(face);
    std::vector<std::vector<TJxFACE>> cycles;
    unfolder.get_bend_cycles(face, leader.first, leader.second, cycles);

    std::vector<TJxENTITY> bend;
    for (TJxFACE const& inLine : cycles.empty() ? std::vector{face} : cycles.front()) {
      Strip const strip(inLine);
      if (!strip.AgreesWith(leader))
        result = BLxError(PKxCode::kUnfoldFailed, PKxCode::kFlatPatternSource);
      unfolder.TagUnfoldBendFace(inLine, strip.angle, strip.radius, strip.kFactor, strip.inside,
                                 strip.number);
      bend.insert(bend.end(), {inLine, strip.first, strip.second});
      done.insert(inLine);
    }
    unfolder.set_unfolded_bends(bend);
  }
  return result;
}
