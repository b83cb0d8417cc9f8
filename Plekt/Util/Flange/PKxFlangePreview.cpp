// Bare flanges to be shown while a command is at work: in the scratch partition, without names or reliefs.
#include "Plekt/Util/Flange/PKxFlangePreview.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "host/gy/sketches/GYxLoop.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

PKxFlangeLayout LayoutOf(PKxFlangePreview const& flange)
{
  return {.edges = flange.edges, .extent = flange.extent, .extentOverrides = flange.extentOverrides};
}

// Without a broad face the coedge stays empty.
BLxResult StandOn(TJxEDGE const& edge, double thickness, bool quick, PKxFlangeLayout& layout)
{
  TJxFACE broadFace, sideFace;
  BLxResult found = PKxQueryUtil::GetSheetMetalFaces(edge, thickness, broadFace, sideFace, quick);
  if (found.IsOk())
    layout.coedge = tjx::find_coedge(edge, broadFace);
  return found;
}

BLxResult RoundProfile(PKxFlangePreview const& flange, std::int32_t offsetKind, PKxFlangeLayout& layout)
{
  TJxCOEDGE const& base = layout.coedge;
  KyGeVector3d const start = tjx::coedge_start_direction(tjx::get_all_coedges(layout.profile).front());
  return PKxFlangeUtil::BuildProfileWireAndSheet(
      base, base ? tjx::coedge_mid_direction(base) : layout.direction,
      base ? tjx::coedge_mid_normal(base) : start.crossProduct(layout.direction).normal(), flange.thickness,
      flange.radius, layout.profileNormal, offsetKind, layout.profile, {}, /*orient=*/bool(base),
      /*tag=*/false, /*decideSide=*/true, /*joggle=*/tjx::is_PlanarFace(tjx::get_face(base)),
      /*updateTags=*/false);
}

BLxResult Fold(PKxFlangePreview& flange, PKxFlangeLayout const& layout, TJxBODY& preview)
{
  if (!flange.settings)
    return {};
  PKxFlangeSettings const settings{.version = flange.version,
                                   .partition = TJxScratchPartition::GetScratchPartition(),
                                   .thickness = flange.thickness,
                                   .unfoldStyle = flange.settings->GetSheetMetalUnfoldStyle(),
                                   .clearance = flange.reliefWidth,
                                   .reliefWidth = flange.reliefWidth,
                                   .reliefDepth = flange.reliefWidth / 2,
                                   .defaultCorner = flange.defaultCorner,
                                   .autoMiter = flange.autoMiter};
  std::vector<PKxMiteredFlangeBodies> records;
  BLxResult result = BuildMultipleFlanges(settings, layout, flange.corners, records, flange.joinedAcrossBend);
  std::vector<TJxBODY> walls;
  for (PKxMiteredFlangeBodies const& record : records) {
    if (record.flange)
      walls.push_back(record.flange);
  }
  TJxBODY all;
  if (result.KeepFirst(PKxLumps::Gather(walls, tjx::combine_bodies, all)).IsOk() && all)
    preview = all;
  return result;
}

}  // namespace

BLxResult PKxFlangeUtil::CreateFlangesForPreview(PKxFlangePreview& flange, PKxFlangeOptions const& given,
                                                 TJxBODY& preview)
{
  if (flange.edges.empty())
    return {};
  PKxFlangeOptions const options = ByPositiveAngle(given);
  PKxFlangeLayout layout = LayoutOf(flange);
  KyGePlane plane;
  std::vector<KyGePoint3d> points, dimensionPoints;
  BLxResult result =
      BuildFlangeLineWire(TJxScratchPartition::GetScratchPartition(), flange.edges, flange.thickness,
                          flange.radius, flange.extent.startPoint, flange.extent.endPoint, options, plane,
                          points, layout.profileNormal, layout.profile, dimensionPoints);
  if (result.IsOk())
    result = StandOn(flange.edges.front(), flange.thickness, false, layout);
  if (!layout.coedge)
    return result;

  result = BuildWallProfile(layout.coedge, flange.thickness, flange.radius, options, /*offsetKind=*/0,
                            layout.profileNormal, layout.profile,
                            /*joggle=*/tjx::is_PlanarFace(tjx::get_face(layout.coedge)),
                            /*updateTags=*/false);
  return result.IsOk() ? Fold(flange, layout, preview) : result;
}

BLxResult PKxFlangeUtil::CreateFlangesForPreview(PKxFlangePreview& flange, OzeRef<GYxLoop> const& loop,
                                                 std::int32_t offsetDirection,
                                                 KyGeVector3d const& profileDirection, TJxBODY const& model,
                                                 TJxBODY& preview)
{
  PKxFlangeLayout layout = LayoutOf(flange);
  layout.profile = loop ? loop->GetWire({}, TJxScratchPartition::GetScratchPartition()) : TJxBODY();
  if (tjx::get_all_coedges(layout.profile).empty())
    return {};
  layout.direction = profileDirection;
  layout.profileNormal =
      offsetDirection == PKxOffsetDirectionType::kAlong ? profileDirection : -profileDirection;

  TJxEDGE related;
  bool isFallback = false;
  FindFlangeRelatedEdge(flange.edges, loop, related, isFallback, model);
  BLxResult result = related ? StandOn(related, flange.thickness, true, layout) : BLxResult();
  if (!layout.coedge && (related || !flange.edges.empty()))
    return result;
  if (related && layout.edges.empty())
    layout.edges = {related};

  result = RoundProfile(flange, offsetDirection, layout);
  return result.IsOk() ? Fold(flange, layout, preview) : result;
}
