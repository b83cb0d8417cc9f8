#include "Plekt/Main/Flange/PKxPlateDimensions.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrFlangeExtrude.h"

namespace {

using Records = std::vector<OzeRef<GYxFeatureDimInfo>>;

void AddAll(GYxFeatureDimInfoState& dimensions, Records const& records)
{
  for (OzeRef<GYxFeatureDimInfo> const& record : records)
    dimensions.AddFeatureDimInfo(record);
}

KyGePoint3d FootOn(TJxFACE const& face, KyGePoint3d const& point)
{
  TJxsurface const surface = tjx::get_geometry(face);
  return tjx::eval_surface(surface, tjx::param_surface(surface, point));
}

void AddThickness(GYxFeatureDimInfoState& dimensions, KyGePoint3d const& from, KyGePoint3d const& to,
                  KyGeVector3d const& seenAlong, OzeRef<GYxReal> const& thickness)
{
  dimensions.AddFeatureDimInfo(OzeNew<GYxFeatureDimInfo>(&dimensions, std::vector{from, to},
                                                         GYxFrameOf(KyGePlane(from, seenAlong)),
                                                         GYxFeatureDimInfo::kLinear, thickness));
}

}  // namespace

OzeRef<PKxFlangeExtent> FindPlateFlangeExtent(OzeRef<PKxFlangeProfile> const& profile,
                                              OzeRef<GYxVector3> const& direction)
{
  if (profile)
    return profile->GetExtents();
  return direction ? direction->GetFragment()->ImmediatePredecessor<PKxFlangeExtent>(direction) : nullptr;
}

void AddPlateProfileDims(GYxFeatureDimInfoState& dimensions, PKxFlangeProfile const& profile)
{
  Records records;
  profile.GetFeatureDimensionInfo(records);
  AddAll(dimensions, records);
}

void AddPlateExtentDims(OzeRef<PKxFlangeProfile> const& profile, OzeRef<GYxVector3> const& direction,
                        GYxFeatureDimInfoState& dimensions, KyGeMatrix3d const& frame)
{
  Records records;
  if (OzeRef<PKxFlangeExtent> const extent = FindPlateFlangeExtent(profile, direction))
    extent->GetExtentDims(records, frame);
  AddAll(dimensions, records);
}

void AddPlateThicknessDim(GYxFeatureDimInfoState& dimensions, TJxBODY const& body, KyGeVector3d const& sweep,
                          OzeRef<GYxReal> const& thickness)
{
  TJxFACE const front = WDxNameUtil::GetFrontFace(body);
  TJxFACE const back =
      front ? PKxUtil::FindOpposingSheetMetalFace(front, thickness->GetValue(), 2 * tjx::get_resabs())
            : TJxFACE();
  if (!back)
    return;

  TJxEDGE rim;
  KyGePoint3d const from = tjx::get_point_on_face_boundary(front, &rim);
  KyGeVector3d const alongRim =
      tjx::get_edge_direction_on_face_boundary(tjx::get_adjacent_face(rim, front), rim, from);
  AddThickness(dimensions, from, FootOn(back, from), alongRim.crossProduct(sweep), thickness);
}

void AddFlangeThicknessDim(GYxFeatureDimInfoState& dimensions, TJxBODY const& body, KyGeVector3d const& sweep,
                           OzeRef<GYxReal> const& thickness)
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(body);
  auto const front = std::ranges::find_if(faces, WDxTagMgrFlangeExtrude::IsFrontFace);
  if (front == faces.end())
    return;
  auto const back = std::ranges::find_if(faces, [&](TJxFACE const& face) {
    double depth = 0;
    return WDxTagMgrFlangeExtrude::IsBackFace(face) && tjx::is_offset_face(*front, face, depth) &&
           std::abs(depth - thickness->GetValue()) < tjx::get_resabs();
  });
  if (back == faces.end())
    return;
  KyGePoint3d const from = tjx::get_point_on_face_boundary(*front), to = FootOn(*back, from);
  AddThickness(dimensions, from, to, (to - from).normal().crossProduct(sweep), thickness);
}

KyGeMatrix3d PlateDimensionFrame(TJxEDGE const& edge)
{
  return GYxFrameOf(KyGePlane(tjx::edge_start_position(edge),
                              tjx::face_normal(tjx::get_face(edge), tjx::edge_mid_position(edge))));
}
