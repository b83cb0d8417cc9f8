// Lengthening and shortening a flange. Each end of its edge travels to the corner line:
//
//    from[1] +------+ to[1]              +--+            The second gives two triangles,
//            |      |                     \ |            one that comes and one that goes.
//            |      |                       X
//    from[0] +------+ to[0]                 +-+
#include <algorithm>
#include <functional>

#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace PKxOlderCorner {
namespace {

using Polygon = std::vector<KyGePoint3d>;

// ---- The shape

// Of one end of the edge.
struct Travel {
  KyGeLine3d way;
  KyGePoint3d to;

  KyGePoint3d From() const { return way.pointOnLine(); }
  bool Stays() const { return From().isEqualTo(to, kResolution); }
};
using Travels = std::array<Travel, 2>;

// Square to the edge, or with `aligned` as the outline of the flange runs there.
Travels WaysOf(Side const& side, bool aligned)
{
  if (!aligned) {
    KyGeLineSeg3d const edge = side.GetProjectedCornerEdge();
    return {Travel{{edge.startPoint(), side.outward}}, Travel{{edge.endPoint(), side.outward}}};
  }
  TJxCOEDGE const edge = tjx::find_coedge(side.edge, side.sheetFace);
  return {Travel{{tjx::coedge_start_position(edge).orthoProject(side.plane),
                  tjx::coedge_end_direction(tjx::get_previous_coedge(edge))}},
          Travel{{tjx::coedge_end_position(edge).orthoProject(side.plane),
                  tjx::coedge_start_direction(tjx::get_next_coedge(edge))}}};
}

BLxResult FindTargets(Side const& side, Travels& travels)
{
  KyGeVector3d const edge = side.GetProjectedCornerEdge().direction();
  for (Travel& travel : travels) {
    // The outline leaves the edge in a round, and not towards the corner.
    if (travel.way.direction().isParallelTo(edge, kResolution))
      return BLxError(PKxCode::kSeamAlongRound, kSource);
    if (!travel.way.intersectWith(side.line, travel.to, kResolution))
      return PKxCode::kNotFound;
    KyGeVector3d const along = travel.way.direction();
    KyGeVector3d const back = along.dotProduct(side.outward) > 0 ? -along : along;
    if ((tjx::get_entity_extrema(side.sheetFace, back) - travel.to).dotProduct(back) < tjx::get_resfit())
      return BLxError(PKxCode::kGapEatsFlange, kSource);
  }
  return {};
}

// One or two, the first at the first end that moves.
std::vector<Polygon> ProfilesOf(Travels const& travels, KyGeLine3d const& line)
{
  auto const& [first, second] = travels;
  if (first.Stays() && second.Stays())
    return {};
  KyGePoint3d crossing;
  if (!first.Stays() && !second.Stays() &&
      KyGeLineSeg3d(first.From(), second.From()).intersectWith(line, crossing, kResolution))
    return {{crossing, first.From(), first.to}, {crossing, second.From(), second.to}};

  Travel const& moving = first.Stays() ? second : first;
  if (KyGePoint3d tip; first.way.intersectWith(second.way, tip, kResolution) &&
                       KyGeLineSeg3d(moving.From(), moving.to).isOn(tip, kResolution))
    return {{second.From(), first.From(), tip}};

  Polygon profile{second.From(), first.From()};
  for (Travel const& travel : travels) {
    if (!travel.Stays())
      profile.push_back(travel.to);
  }
  return {profile};
}

// ---- The names

// The faces of a swept profile by what they do for the flange. Any may be missing.
struct ProfileFaces {
  TJxFACE skin, oppositeSkin;
  TJxFACE oldEnd, newEnd;
  TJxFACE firstSide, secondSide;
};

// `sense` is 1 for an addition and -1 for a removal, whose outline is read the other way round.
ProfileFaces SortFaces(TJxBODY const& solid, Side const& side, double sense)
{
  std::vector<TJxFACE> const all = tjx::get_all_faces(solid);
  auto const facing = [&](KyGeVector3d const& direction) {
    auto const found = std::ranges::find_if(all, [&](TJxFACE const& face) {
      return tjx::plane_normal(face).isCodirectionalTo(direction, kResolution);
    });
    return found == all.end() ? TJxFACE() : *found;
  };
  KyGeVector3d const normal = tjx::plane_normal(side.sheetFace);
  ProfileFaces faces{
      .skin = facing(normal), .oppositeSkin = facing(-normal), .oldEnd = facing(side.outward * -sense)};
  TJxCOEDGE const start = tjx::find_coedge(tjx::adjacent(faces.skin, faces.oldEnd), faces.skin);
  if (!start)
    return faces;

  auto const onward = sense > 0 ? tjx::get_next_coedge : tjx::get_previous_coedge;
  auto const backward = sense > 0 ? tjx::get_previous_coedge : tjx::get_next_coedge;
  auto const across = [](TJxCOEDGE const& coedge) { return tjx::get_face(tjx::get_partner_coedge(coedge)); };
  faces.firstSide = across(onward(start));
  faces.secondSide = across(backward(start));
  if (tjx::get_all_edges(faces.skin).size() > 3)
    faces.newEnd = across(backward(backward(start)));
  else if (tjx::coedge_start_direction(onward(start)).isParallelTo(side.line.direction(), kResolution))
    std::swap(faces.newEnd, faces.firstSide);
  else
    std::swap(faces.newEnd, faces.secondSide);
  return faces;
}

enum FaceIndex : std::uint32_t { kFirstSide = 1, kSecondSide = 2, kOppositeSkin = 3, kSkin = 4, kOldEnd = 6 };

void TagEnd(TJxFACE const& face, Side const& side, Settings const& settings, std::uint32_t number,
            Workshop const& shop)
{
  if (settings.birthday >= Since::kFlangeNames)
    return shop.tags.TagFlangeModifiedFace(face, side.sideFace);
  WDxGenTag tag;
  tag.SetBackFaceTag(number);
  WDxNameUtil::MakeGenTagAttrib(face, shop.feature, tag);
  WDxTagMgrCorner::StandIn(face, side.sideFace);
}

// A tag that is there for some gaps only is nothing to pick by. So a side that goes on with one of the
// flange's is named as that, and only answers to the tag.
void KeepNameOfFlange(TJxFACE const& face, Side const& side)
{
  KyGePlane const plane(tjx::plane_point(face), tjx::plane_normal(face));
  for (TJxFACE const& neighbour : tjx::get_all_adjacent_faces(side.sideFace)) {
    if (tjx::plane_normal(neighbour).isCodirectionalTo(plane.normal(), kResolution) &&
        plane.distanceTo(tjx::plane_point(neighbour)) < tjx::get_resabs())
      WDxTagMgrCorner::TakeOver(face, neighbour);
  }
}

void TagCornerExtensionFaces(ProfileFaces const& faces, Side const& side, Workshop const& shop)
{
  shop.tags.TagFlangeModifiedFace(faces.skin, side.sheetFace);
  shop.tags.TagFlangeModifiedFace(faces.oppositeSkin, side.oppositeFace);
  for (TJxFACE const& face : {faces.firstSide, faces.secondSide}) {
    if (face)
      KeepNameOfFlange(face, side);
  }
}

void TagCornerToolFaces(ProfileFaces const& faces, std::uint32_t number, Workshop const& shop)
{
  shop.TagLateral(faces.skin, number, kSkin);
  shop.TagLateral(faces.oppositeSkin, number, kOppositeSkin);
}

void TagProfileBody(ProfileFaces const& faces, Side const& side, Settings const& settings,
                    std::uint32_t number, Workshop const& shop)
{
  shop.TagLateral(faces.oldEnd, number, kOldEnd);
  shop.TagLateral(faces.firstSide, number, kFirstSide);
  shop.TagLateral(faces.secondSide, number, kSecondSide);
  TagEnd(faces.newEnd, side, settings, number, shop);
  if (settings.birthday >= Since::kFlangeNames)
    TagCornerExtensionFaces(faces, side, shop);
  else
    TagCornerToolFaces(faces, number, shop);
}

// The piece of the side face under the edge, as an area.
BLxResult BuildNamingSheet(Side const& side, double thickness, TJxBODY& sheet)
{
  TJxBODY sideFace;
  BLxResult result = tjx::sweep_profile_vec_to_single_sided_sheet(
      side.edge, tjx::plane_normal(side.sheetFace) * -thickness, sheet);
  result.KeepFirst(tjx::make_body_2d(sheet));
  result.KeepFirst(tjx::make_sheet_from_face(side.sideFace, sideFace));
  result.KeepFirst(tjx::intersect(sideFace, sheet));
  return result.IsOk() && tjx::get_all_faces(sheet).empty() ? PKxCode::kNotFound : result;
}

}  // namespace

BLxResult BuildSideProfileBody(Side const& side, Settings const& settings, std::uint32_t number,
                               Workshop& shop, Tools& tools)
{
  Travels travels = WaysOf(side, settings.extendAligned);
  if (BLxResult found = FindTargets(side, travels); !found.IsOk())
    return found;
  std::vector<Polygon> const profiles = ProfilesOf(travels, side.line);
  if (profiles.empty() && settings.birthday >= Since::kBothBendTools) {
    BLxResult const built = BuildNamingSheet(side, settings.thickness, tools.addition);
    if (built.IsOk())
      TagEnd(tjx::get_all_faces(tools.addition).front(), side, settings, number, shop);
    return built;
  }

  Travel const& moving = travels[travels[0].Stays() ? 1 : 0];
  bool removes = (moving.to - moving.From()).dotProduct(side.outward) < 0;
  KyGeVector3d const through = side.plane.normal() * -settings.thickness;
  for (Polygon const& profile : profiles) {
    TJxBODY& solid = removes ? tools.removal : tools.addition;
    BLxResult result = tjx::build_wire(true, profile, {}, solid);
    if (!result.KeepFirst(tjx::sweep_profile_vec(solid, through)).IsOk())
      return result;
    ProfileFaces const faces = SortFaces(solid, side, removes ? -1 : 1);
    if (settings.birthday >= Since::kBothBendTools) {
      TagProfileBody(faces, side, settings, number, shop);
    } else {
      shop.TagExtruded(solid, through);
      WDxTagMgrCorner::TakeOver(faces.newEnd, side.sideFace);  // the counter's numbers shift with the gap
    }
    removes = !removes;
  }
  return {};
}

}  // namespace PKxOlderCorner
