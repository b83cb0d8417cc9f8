#include "Plekt/Main/Flange/PKxPlateDimensions.h"

#include <vector>

#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

void AddFlangeDims(GYxFeatureDimInfoState& dimensions, PKxFlangeProfile const& profile,
                   KyGeMatrix3d const& frame)
{
  std::vector<OzeRef<GYxFeatureDimInfo>> records;
  profile.GetFeatureDimensionInfo(records);
  if (profile.GetExtents())
    profile.GetExtents()->GetExtentDims(records, frame);
  for (OzeRef<GYxFeatureDimInfo> const& record : records)
    dimensions.AddFeatureDimInfo(record);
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
  TJxsurface const backSurface = tjx::get_geometry(back);
  KyGePoint3d const to = tjx::eval_surface(backSurface, tjx::param_surface(backSurface, from));
  KyGeVector3d const alongRim =
      tjx::get_edge_direction_on_face_boundary(tjx::get_adjacent_face(rim, front), rim, from);
  KyGeMatrix3d const frame = GYxFrameOf(KyGePlane(from, alongRim.crossProduct(sweep)));
  dimensions.AddFeatureDimInfo(OzeNew<GYxFeatureDimInfo>(&dimensions, std::vector{from, to}, frame,
                                                         GYxFeatureDimInfo::kLinear, thickness));
}

KyGeMatrix3d PlateDimensionFrame(TJxEDGE const& edge)
{
  return GYxFrameOf(KyGePlane(tjx::edge_start_position(edge),
                              tjx::face_normal(tjx::get_face(edge), tjx::edge_mid_position(edge))));
}
