/*
 * Finds how long a bend is in the flat, and carries a curve drawn in the flat into the parameter
 * spaces of the bend's two skins. GetBendFlatLength goes from rule data to settings to unfold
 * style, and reports a diagnosis when no length comes out. BuildParamSpaceCurves checks its input,
 * then calls OntoSkin once for each skin with the same reference radius, so that both curves cover
 * the same angles. CreateRuledNetSurface spans a sheet between two bodies of one coedge each.
 * Nothing is kept between calls.
 */
#include <cmath>

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxMappedCurve.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/features/GYxPart.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxSheets.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// From the flat to a cylinder's parameters is an affine map.
// `anchor` lies on the skin where the bend begins.
KyGeNurbCurve2d OntoSkin(KyGeNurbCurve2d const& flat, KyGePlane const& plane, TJxFACE const& skin,
                         KyGePoint3d const& anchor, double referenceRadius)
{
  KyGePoint3d origin;
  KyGeVector3d along, across;
  plane.getCoordSystem(origin, along, across);
  TJxsurface const cylinder = tjx::get_geometry(skin);
  KyGePoint2d const from = plane.paramOf(anchor), to = tjx::param_surface(cylinder, anchor);
  // Both rates are read off a unit step from the anchor. This takes for granted that the plane's
  // first axis runs along the cylinder's axis and its second across the bend.
  double const lengthRate = tjx::param_surface(cylinder, anchor + along, &to).x - to.x;
  // The step across leaves the curved skin, so only its sign is used. The size comes from the
  // radius: at a reference radius of 4, a flat distance of 6 becomes an angle of 1.5.
  double const angleRate =
      std::copysign(1 / referenceRadius, tjx::param_surface(cylinder, anchor + across, &to).y - to.y);

  return PKxMappedCurve(flat, [&](KyGePoint2d const& point) {
    return KyGePoint2d(to.x + (point.x - from.x) * lengthRate, to.y + (point.y - from.y) * angleRate);
  });
}

}  // namespace

BLxResult PKxCornerUtil::GetBendFlatLength(SheetMetalVariableData const* ruleData, TJxFACE const& bend,
                                           double innerRadius, double angle, double& flatLength)
{
  OzeRef<GYxReal> const thickness = ruleData ? ruleData->GetThicknessRef() : nullptr;
  auto const settings =
      thickness ? PKxUtil::GetMetalBendSettings(ruleData->GetComponent()->GetFragment()) : nullptr;
  // Missing rule data gives no thickness, and no thickness gives no settings, so this one test
  // covers all three.
  if (!settings)
    return PKxCode::kNotFound;

  bool hasOwnStyle = false;
  OzeRef<PKxSheetMetalUnfoldStyle> style;
  BLxResult result =
      PKxFlatPatternUtils::GetLocalUnfoldSettings(settings->GetBendRadiusRef(), bend, hasOwnStyle, style);
  if (!result.IsOk())
    return result;
  if (!hasOwnStyle)
    style = ruleData->GetUnfoldStyle();

  result = settings->get_flat_distance(innerRadius, angle, flatLength, thickness->GetValue(), style);
  if (!result.IsOk()) {
    // The style can still be null here; the diagnosis then carries an empty name.
    std::wstring const name = style ? style->GetStyleName() : std::wstring();
    PKxDiagnose::Report(
        PKxDiagnose::New<PKxDiagUnfoldStyleValueInvalid>(settings, name, result, innerRadius, angle),
        settings->GetUnfoldStyleState());
  }
  return result;
}

BLxResult PKxCornerUtil::BuildParamSpaceCurves(TJxFACE const& face, TJxFACE const& oppositeFace,
                                               TJxEDGE const& tangentEdge, double thickness,
                                               double referenceRadius, KyGeNurbCurve2d const& flatCurve,
                                               KyGePlane const& plane, KyGeNurbCurve2d& faceCurve,
                                               KyGeNurbCurve2d& oppositeCurve)
{
  KyGePoint2d start;
  // OntoSkin divides by the radius, so one within the resolution is refused before either curve is
  // written.
  if (!tjx::is_CylindricalFace(face) || !tjx::is_CylindricalFace(oppositeFace) || !tangentEdge ||
      referenceRadius <= tjx::get_resabs() || !flatCurve.hasStartPoint(start))
    return PKxCode::kNotFound;
  KyGePoint3d const anchor = tjx::edge_start_position(tangentEdge);
  faceCurve = OntoSkin(flatCurve, plane, face, anchor, referenceRadius);
  // The second anchor is the same spot seen through the sheet, one thickness against the face
  // normal.
  oppositeCurve = OntoSkin(flatCurve, plane, oppositeFace,
                           anchor - tjx::face_normal(face, anchor) * thickness, referenceRadius);
  return {};
}

BLxResult PKxCornerUtil::CreateRuledNetSurface(TJxBODY const& first, TJxBODY const& second, TJxBODY& sheet)
{
  std::vector<TJxCOEDGE> const one = tjx::get_all_coedges(first), other = tjx::get_all_coedges(second);
  if (one.size() != 1 || other.size() != 1)
    return PKxCode::kNotFound;
  return tjx::create_ruled_net_surface(one.front(), other.front(), sheet);
}
