#include "host/wd/WDxTagMgrFlangeBend.h"

#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxRecord.h"

#include <limits>

namespace {

bool IsSkin(TJxFACE const& face)
{
  return WDxRecord::HasRole(face, WDxRecord::kFlangeFront) ||
         WDxRecord::HasRole(face, WDxRecord::kFlangeBack);
}

// The tag of the profile's edge that a piece of skin runs along: the nearest straight one for a wall, the
// nearest arc for a bend. All edges lie in one plane across the flange, so the way to that plane doesn't
// count.
WDxGenTag TagAlong(TJxFACE const& skin, std::vector<TJxEDGE> const& profile)
{
  KyGePoint3d const inside = tjx::average_point(skin);
  double least = std::numeric_limits<double>::max();
  WDxGenTag tag;
  for (std::uint32_t i = 0; i < profile.size(); ++i) {
    if (tjx::is_LinearEdge(profile[i]) != tjx::is_PlanarFace(skin))
      continue;
    double const distance = tjx::make_curve3d(profile[i])->distanceTo(inside);
    if (distance >= least)
      continue;
    least = distance;
    auto const record = WDxRecord::Of(profile[i]);
    tag = record ? record->tag : WDxGenTag{0, i};
  }
  return tag;
}

void MarkSidesOf(TJxFACE const& bend)
{
  for (TJxFACE const& side : tjx::get_all_adjacent_faces(bend))
    if (!IsSkin(side) && tjx::is_PlanarFace(side))
      WDxRecord::Edit(side, [](WDxRecord& record) { record.roles |= WDxRecord::kFlangeBesideBend; });
}

}  // namespace

WDxTagMgrFlangeBend::WDxTagMgrFlangeBend(WDxFeatureIdentifier const& bend) : m_bend(bend) {}

void WDxTagMgrFlangeBend::TagAllFacesAfterBend(TJxBODY const& profile, TJxBODY const& flange)
{
  std::vector<TJxEDGE> const profileEdges = tjx::get_all_edges(profile);
  for (TJxFACE const& face : tjx::get_all_faces(flange)) {
    if (!IsSkin(face))
      continue;

    bool const isBend = !tjx::is_PlanarFace(face);
    WDxRecord::Edit(face, [&](WDxRecord& record) {
      WDxGenTag const along = TagAlong(face, profileEdges);
      record.tag.SetProfileNumber(along.first);
      record.tag.SetPathNumber(along.second);
      record.mergedKeys.clear();  // those of the whole skin, from the corner pieces
      if (!isBend)
        return;
      record.tag.SetSMFBend();
      record.roles |= WDxRecord::kFlangeBend;
      record.AddModifier(m_bend.FeatureTag());
    });
    if (isBend)
      MarkSidesOf(face);
  }
}
