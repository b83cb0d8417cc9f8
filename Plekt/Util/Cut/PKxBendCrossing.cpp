/*
 * Describes a cylindrical bend as a turn from its entry edge and maps between its flat and its
 * skin. Of sets up the frame and radii, gathers the skins and pocket floors, and has Survey
 * measure their edges as boxes of turn against distance along the bend. ReachOver later widens
 * that record when more pieces of the bend are known. The caller must set neutralRadius before
 * asking for Strip, IsPlainWithin or Wrapped, since these convert between turn and flat length
 * with it. The free functions at the end look up the flat length and post a failure's diagnosis.
 */
#include "Plekt/Util/Cut/PKxBendCrossing.h"

#include <algorithm>
#include <numbers>
#include <numeric>

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Cut/PKxSheetPatch.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// What lies within the last degree of a full turn lies on the entry.
constexpr double kLongestTurn = 359 * std::numbers::pi / 180;

}  // namespace

std::optional<PKxBendCrossing> PKxBendCrossing::Of(TJxFACE const& face, TJxEDGE const& entry,
                                                   double thickness, double depth)
{
  KyGePoint3d onAxis;
  KyGeVector3d axis;
  if (!tjx::is_CylindricalFace(face) || !tjx::is_LinearEdge(entry) || !tjx::get_face_axis(face, onAxis, axis))
    return {};

  PKxBendCrossing bend;
  bend.face = face;
  bend.entry = entry;
  bend.normal = tjx::face_normal(face, tjx::edge_mid_position(entry));
  // A pocket floor is lifted back to the skin here, so the radii below are those of the skin,
  // whatever the depth.
  bend.origin = tjx::edge_mid_position(entry) + bend.normal * depth;
  KyGeVector3d const radial = (bend.origin - onAxis).orthoProject(axis);
  bend.axisPoint = bend.origin - radial;
  bend.across = bend.normal.crossProduct(tjx::coedge_mid_direction(tjx::find_coedge(entry, face))).normal();
  bend.along = bend.normal.crossProduct(bend.across);
  // Taken in this order, the product makes a positive turn about the axis start out in the
  // direction of `across`.
  bend.turnAxis = radial.crossProduct(bend.across).normal();
  bend.isInner = bend.normal.dotProduct(radial) < 0;
  // On the outer skin the thickness has to come off: an outer radius of 5 with thickness 2 gives
  // 3, the same as an inner skin of radius 3.
  bend.innerRadius = radial.length() - (bend.isInner ? 0 : thickness);

  if (bend.innerRadius < tjx::get_resabs())
    return {};
  // LayersWithin reads the inner radius, the axis point and the turn axis, so these must be set by
  // now.
  std::vector<TJxFACE> skins{face}, floors = bend.LayersWithin(thickness);
  // Layers strictly between the two skins move to the front as floors; those at either skin's
  // radius follow from firstSkin on. With inner radius 3 and thickness 2, radius 4 is a floor,
  // while 3 and 5 are skins.
  auto const firstSkin = std::ranges::partition(floors, [&](TJxFACE const& layer) {
                           double const height = tjx::get_cylinder_radius(layer) - bend.innerRadius;
                           return height > tjx::get_resabs() && height < thickness - tjx::get_resabs();
                         }).begin();
  // At depth 0 a partner face is enough as second skin. Without one, or from a pocket floor, all
  // layers at the skins' radii are taken.
  if (TJxFACE const twin = depth > 0 ? TJxFACE() : tjx::find_partner_face(face, entry, thickness))
    skins.push_back(twin);
  else
    skins.insert(skins.end(), firstSkin, floors.end());
  floors.erase(firstSkin, floors.end());
  if (skins.size() == 1 && floors.empty())
    return {};
  bend.Survey(skins, floors);
  return bend.angle < tjx::get_resabs() ? std::nullopt : std::optional(bend);
}

double PKxBendCrossing::TurnTo(KyGePoint3d const& point) const
{
  // Dropping the part along the axis leaves a plain angle in the plane of the turn, so points at
  // any place along the bend compare directly.
  double const turn = (origin - axisPoint).angleTo((point - axisPoint).orthoProject(turnAxis), turnAxis);
  return turn > kLongestTurn ? 0 : turn;
}

BBox PKxBendCrossing::BoxOf(TJxEDGE const& edge) const
{
  constexpr int kSamples = 33;
  // Straight and circular edges need no samples: on this cylinder, turn and distance along it run
  // evenly between their ends.
  bool const isEven = tjx::is_LinearEdge(edge) || tjx::is_CircularEdge(edge);
  KyArray<KyGePoint3d> points{tjx::edge_start_position(edge), tjx::edge_end_position(edge)};
  if (std::unique_ptr<KyGeCurve3d> const curve = isEven ? nullptr : tjx::make_curve3d(edge))
    curve->getSamplePoints(kSamples, points);

  BBox box;
  for (KyGePoint3d const& point : points)
    box.addPoint({TurnTo(point), (point - origin).dotProduct(along), 0});
  return box;
}

// Where pockets from both sides run out over the end of the bend, it reaches further than its skins.
std::vector<TJxFACE> PKxBendCrossing::LayersWithin(double thickness) const
{
  std::vector<TJxFACE> layers =
      tjx::find_faces_near(tjx::get_body(face), tjx::get_entity_box(face), thickness);
  // Only faces about this same axis stay, from the inner radius up to the outer, both included.
  // This drops neighbouring bends that merely lie close by.
  std::erase_if(layers, [&](TJxFACE const& layer) {
    KyGePoint3d onAxis;
    KyGeVector3d axis;
    double const radius = tjx::get_cylinder_radius(layer);
    return radius < innerRadius - tjx::get_resabs() || radius > innerRadius + thickness + tjx::get_resabs() ||
           !tjx::get_face_axis(layer, onAxis, axis) || !axis.isParallelTo(turnAxis, kResolution) ||
           !Axis().isOn(onAxis);
  });
  return layers;
}

void PKxBendCrossing::Survey(std::vector<TJxFACE> const& skins, std::vector<TJxFACE> const& floors)
{
  // A curved edge bulges a little between its samples.
  constexpr double kSlack = 0.02;

  double straightEnd = 0;
  for (TJxFACE const& skin : skins)
    for (TJxEDGE const& edge : tjx::get_all_edges(skin)) {
      BBox box = BoxOf(edge);
      // The angle is taken before the slack goes on, so padding a curved edge doesn't lengthen the
      // turn.
      angle = std::max(angle, box.maxPoint.x);
      if (tjx::is_LinearEdge(edge)) {
        straightEnd = std::max(straightEnd, box.maxPoint.x);
      } else if (!tjx::is_CircularEdge(edge)) {
        KyGeVector3d const slack = (box.maxPoint - box.minPoint) * kSlack;
        box = {box.minPoint - slack, box.maxPoint + slack};
      }
      reach.addExt(flaws.emplace_back(box));
    }

  for (TJxFACE const& floor : floors)
    for (TJxEDGE const& edge : tjx::get_all_edges(floor)) {
      reach.addExt(flaws.emplace_back(BoxOf(edge)));
      angle = std::max(angle, flaws.back().maxPoint.x);
      if (tjx::is_LinearEdge(edge))
        straightEnd = std::max(straightEnd, flaws.back().maxPoint.x);
    }

  reach.minPoint.x = 0;
  // When the furthest turn agrees with that of a straight edge, the straight edge's value is used
  // for both, which keeps small differences out of the exit.
  if (IsSameLength(angle, straightEnd))
    reach.maxPoint.x = angle = straightEnd;
  reach.maxPoint.x = std::min(reach.maxPoint.x, kLongestTurn);
  // This compares boxes with the reach, so it has to wait until the reach is final.
  SetSidesAside();
}

void PKxBendCrossing::SetSidesAside()
{
  // A box stays a flaw if it enters the reach by at least the resolution from all four sides. The
  // entry edge spans turns 0 to 0, so it counts as a side.
  auto const sides = std::ranges::partition(flaws, [&](BBox const& box) {
    return std::min({box.maxPoint.x, reach.maxPoint.x - box.minPoint.x, box.maxPoint.y - reach.minPoint.y,
                     reach.maxPoint.y - box.minPoint.y}) >= tjx::get_resabs();
  });
  m_sides.assign(sides.begin(), sides.end());
  flaws.erase(sides.begin(), sides.end());
}

void PKxBendCrossing::ReachOver(PKxSheetPatch const& patch)
{
  // Starts at one piece, the face itself, so only a patch that has grown since the last call is
  // measured.
  if (patch.pieces.size() <= m_pieces)
    return;
  m_pieces = patch.pieces.size();
  for (PKxSheetPatch::Piece const& piece : patch.pieces)
    for (TJxEDGE const& edge : tjx::get_all_edges(piece.face)) {
      BBox const box = BoxOf(edge);
      // Just the extent along the bend grows; the turn stays as surveyed.
      reach.minPoint.y = std::min(reach.minPoint.y, box.minPoint.y);
      reach.maxPoint.y = std::max(reach.maxPoint.y, box.maxPoint.y);
    }
  // An edge that was a side of the narrower reach may now lie inside it, so the sides are sorted
  // again with the flaws.
  flaws.insert(flaws.end(), m_sides.begin(), m_sides.end());
  SetSidesAside();
}

BBox PKxBendCrossing::InFlat(BBox const& turned) const
{
  // A turn of 1.5 at neutral radius 4 becomes x = 6. The height from -1 to 1 gives the box some
  // body for overlap tests with boxes in the plane of the flat.
  return {{turned.minPoint.x * neutralRadius, turned.minPoint.y, -1},
          {turned.maxPoint.x * neutralRadius, turned.maxPoint.y, 1}};
}

// A box that no flaw comes near may still lie wholly beyond one.
bool PKxBendCrossing::IsPlainWithin(BBox const& box) const
{
  if (flaws.empty())
    return true;
  BBox const strip = Strip();
  // The box is first cut to the strip, so the probe point doesn't fall off the bend when the box
  // sticks out over it.
  KyGePoint3d const middle(
      std::midpoint(std::max(box.minPoint.x, 0.0), std::min(box.maxPoint.x, strip.maxPoint.x)),
      std::midpoint(std::max(box.minPoint.y, strip.minPoint.y), std::min(box.maxPoint.y, strip.maxPoint.y)),
      0);
  return std::ranges::none_of(flaws, [&](BBox const& flaw) { return BoxesOverlap(InFlat(flaw), box); }) &&
         tjx::point_in_face(Wrapped(Frame() * middle), face) == tjx::kPointInside;
}

KyGeMatrix3d PKxBendCrossing::Frame() const
{
  return KyGeMatrix3d().setCoordSystem(origin, across, along, normal);
}

KyGeMatrix3d PKxBendCrossing::CarryOver(double turn, double flatLength) const
{
  // The translation acts first: what lay at x = flatLength comes to the entry, and the rotation
  // then takes it round to the exit.
  return KyGeMatrix3d::rotation(turn, turnAxis, axisPoint) * KyGeMatrix3d::translation(across * -flatLength);
}

KyGePoint3d PKxBendCrossing::Wrapped(KyGePoint3d const& point, double depth) const
{
  // Each point is carried by its own distance from the entry: at neutral radius 4, x = 6 is
  // brought back to 0 and turned by 1.5. The depth is taken off beforehand, so it ends up pointing
  // through the sheet there.
  double const x = (point - origin).dotProduct(across);
  return CarryOver(x / neutralRadius, x) * (point - normal * depth);
}

BLxResult GetFlatLengthOfBend(OzeRef<PKxUserSettingsAttribute> const& settings, TJxFACE const& bend,
                              double innerRadius, double angle, double thickness, double& flatLength)
{
  if (!settings)
    return PKxCode::kNotFound;
  bool hasOwn = false;
  OzeRef<PKxSheetMetalUnfoldStyle> style;
  BLxResult result =
      PKxFlatPatternUtils::GetLocalUnfoldSettings(settings->GetBendRadiusRef(), bend, hasOwn, style);
  if (!result.IsOk())
    return result;
  if (!hasOwn)
    style = settings->GetSheetMetalUnfoldStyle();

  result = settings->GetUnfoldedLength(innerRadius, angle, flatLength, thickness, style);
  // Only a missing flat length gets a record, and only with a style to name; other failures go
  // back bare, and PostAtUnfoldStyle then has nothing to post unless they brought a diagnosis of
  // their own.
  if (result == PKxStyleCodes::kNoFlatLength && style) {
    PKxDiagnose::New<PKxDiagUnfoldStyleValueInvalid>(settings, style->GetStyleName(), result, innerRadius,
                                                     angle)
        ->AttachDiagnosisToResult(result);
  }
  return result;
}

void PostAtUnfoldStyle(OzeRef<PKxUserSettingsAttribute> const& settings, BLxResult const& result)
{
  if (settings && result.GetDiagnosis())
    PKxDiagnose::Report(OzeRef<BLxDiagnosis>(result.GetDiagnosis()), settings->GetUnfoldStyleState());
}
