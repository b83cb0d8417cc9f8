/*
 * Answers questions about faces: normals, points, axes, surface parameters, and whether one face
 * is the other skin of a sheet. The survey supplies surfaces and nearest points. BaseRadius ties
 * much of it together: a value of 0 means that a surface has no axis here, and param_surface,
 * eval_surface and param_middle scale lengths by it, so they must change together. The twin test
 * runs from cheap to costly: MayBeTwins refuses by kind and axis, DepthOfTwin measures at a point,
 * is_offset_face combines them and find_partner_face searches with it.
 */
#include "host/tjx/queries/TJxFaceQueries.h"

#include <algorithm>

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepTools.hxx>
#include <Geom_Plane.hxx>
#include <IntTools_Context.hxx>

#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using KyGe::FromOcc;
using KyGe::ToOcc;
using occ::AskSurvey;
using occ::Survey;

namespace {

// Of a cylinder or cone, at its origin; 0 for other surfaces.
double BaseRadius(GeomAdaptor_Surface const& surface)
{
  if (surface.GetType() == GeomAbs_Cylinder)
    return surface.Cylinder().Radius();
  // A cone whose origin is its tip has the radius 0 there. It gets 1 instead, because 0 would mean
  // "no axis" and the result is also used as a divisor.
  if (surface.GetType() == GeomAbs_Cone)
    return surface.Cone().RefRadius() > get_resabs() ? surface.Cone().RefRadius() : 1;
  return 0;
}

std::optional<KyGeLine3d> AxisOf(GeomAdaptor_Surface const& surface)
{
  if (BaseRadius(surface) == 0)
    return std::nullopt;
  gp_Ax1 const axis =
      surface.GetType() == GeomAbs_Cylinder ? surface.Cylinder().Axis() : surface.Cone().Axis();
  return KyGeLine3d(FromOcc(axis.Location()), FromOcc(axis.Direction()));
}

bool IsFreeForm(GeomAbs_SurfaceType kind)
{
  // Relies on the order of the library's enumeration, where the plane, cylinder, cone, sphere and
  // torus come before all other kinds.
  return kind > GeomAbs_Torus;
}

// A few numbers refuse nearly all pairs of faces.
bool MayBeTwins(GeomAdaptor_Surface const& a, GeomAdaptor_Surface const& b)
{
  // Different kinds can still match if both are free-form, as with a spline and an offset surface
  // made from one.
  if (a.GetType() != b.GetType())
    return IsFreeForm(a.GetType()) && IsFreeForm(b.GetType());
  std::optional<KyGeLine3d> const axis = AxisOf(a);
  // Both have the same kind here, so if `a` has an axis, `b` has one too. Planes pass unchecked;
  // their direction is tested in DepthOfTwin.
  return !axis || axis->isColinearTo(*AxisOf(b), KyGeTol());
}

// How far the other surface lies straight behind a point of the face, looking the other way; 0 when it does
// not.
double DepthOfTwin(TJxFACE const& face, TJxFACE const& other, KyGePoint3d const& point, KyGeTol const& tol)
{
  // With the point at z = 0, the normal along +z and the foot at z = -2, `back` is (0, 0, 2) and
  // the depth 2, provided the other face looks along -z. A foot in front of the face gives a
  // negative product and so 0.
  KyGeVector3d const normal = face_normal(face, point);
  KyGeVector3d const back =
      point - AskSurvey(other, [&](Survey& survey, int at) { return survey.Foot(at, point); });
  bool const behind = back.orthoProject(normal).isZeroLength(tol) && back.dotProduct(normal) > get_resabs();
  return behind && normal.isCodirectionalTo(-face_normal(other, point), tol) ? back.dotProduct(normal) : 0;
}

GeomAdaptor_Surface const* AdaptorOf(TJxFACE const& face)
{
  // The adaptor belongs to the survey, so use the pointer at once and do not keep it. Test for
  // null unless the kind of the face is already known.
  return AskSurvey(face, [](Survey& survey, int at) { return &survey.Surface(at); });
}

}  // namespace

KyGeVector3d face_normal(TJxFACE const& face, KyGePoint3d const& point)
{
  return AskSurvey(face, [&](Survey& survey, int at) { return survey.Normal(at, point); });
}

KyGeVector3d plane_normal(TJxFACE const& face)
{
  // A plane has the same normal everywhere, so any point will do.
  return is_PlanarFace(face) ? face_normal(face, {}) : KyGeVector3d();
}

KyGePoint3d plane_point(TJxFACE const& face)
{
  return is_PlanarFace(face) ? FromOcc(AdaptorOf(face)->Plane().Location()) : KyGePoint3d();
}

KyGePoint3d average_point(TJxENTITY const& faceOrEdge)
{
  // The handle that does not fit the entity is empty. A face then overwrites this point, while a
  // failure in average_point_on_face leaves it as it is.
  KyGePoint3d point = edge_mid_position(TJxEDGE(faceOrEdge));
  (void)average_point_on_face(TJxFACE(faceOrEdge), point);
  return point;
}

BLxResult average_point_on_face(TJxFACE const& face, KyGePoint3d& point)
{
  return occ::Attempt([&] {
    occ::RequireAlive(face);
    gp_Pnt inside;
    gp_Pnt2d uv;
    // The library returns 0 when it has found a point inside the face; `point` is written only
    // after that.
    occ::Require(BOPTools_AlgoTools3D::PointInFace(occ::ShapeOf(face), inside, uv, new IntTools_Context) ==
                 0);
    point = FromOcc(inside);
  });
}

KyGePoint3d get_point_on_face_boundary(TJxFACE const& face, TJxEDGE* edge)
{
  // The middle of the first edge of the outer loop: cheap and on the face, but at its rim. `edge`
  // is set even when there is no outline, and is then empty.
  std::vector<TJxEDGE> const outline = get_all_edges(get_outer_loop(face));
  TJxEDGE const first = outline.empty() ? TJxEDGE() : outline.front();
  if (edge != nullptr)
    *edge = first;
  return edge_mid_position(first);
}

KyGeVector3d get_edge_direction_on_face_boundary(TJxFACE const& face, TJxEDGE const& edge,
                                                 KyGePoint3d const& point)
{
  return coedge_position_direction(find_coedge(edge, face), point);
}

bool get_face_axis(TJxFACE const& face, KyGePoint3d& origin, KyGeVector3d& direction)
{
  std::optional<KyGeLine3d> const axis =
      AskSurvey(face, [](Survey& survey, int at) { return AxisOf(survey.Surface(at)); });
  // The caller's variables stay untouched when there is no axis.
  if (axis) {
    origin = axis->pointOnLine();
    direction = axis->direction();
  }
  return axis.has_value();
}

bool IsInnerCylinder(TJxFACE const& face)
{
  KyGePoint3d origin;
  KyGeVector3d axis;
  KyGePoint3d const point = get_point_on_face_boundary(face);
  // get_face_axis must run first, as it fills origin and axis. What remains is the radial part:
  // for the point (3, 0, 5) about the z axis it is (3, 0, 0), and a normal of (-1, 0, 0) gives -3,
  // so the face looks towards its axis.
  return get_face_axis(face, origin, axis) &&
         face_normal(face, point).dotProduct((point - origin).orthoProject(axis)) < 0;
}

double get_cylinder_radius(TJxFACE const& face)
{
  return is_CylindricalFace(face) ? BaseRadius(*AdaptorOf(face)) : 0;
}

double get_cylinder_angle(TJxFACE const& bend, KyGePoint3d const& a, KyGePoint3d const& b)
{
  if (!is_ConicalFace(bend))
    return 0;
  TJxsurface const surface = get_geometry(bend);
  // Both angles are taken near the middle of the bend, so the seam does not matter. For a bend
  // from 350 to 380 degrees the middle is 365; an end found at 20 degrees is read as 380, and the
  // difference is 30 and not 330.
  KyGePoint2d const middle = param_middle(bend);
  return std::abs(param_surface(surface, a, &middle).y - param_surface(surface, b, &middle).y);
}

double get_cylinder_angle(TJxFACE const& plate, TJxFACE const& bend, TJxFACE const& otherPlate)
{
  TJxEDGE const first = adjacent(bend, plate), second = adjacent(bend, otherPlate);
  return first && second ? get_cylinder_angle(bend, edge_mid_position(first), edge_mid_position(second)) : 0;
}

TJxsurface get_geometry(TJxFACE const& face)
{
  return AskSurvey(face, [](Survey& survey, int at) {
    return TJxsurface(std::make_shared<TJxSurfaceData>(TJxSurfaceData{survey.Surface(at).Surface()}));
  });
}

bool is_PLANE(TJxsurface const& surface)
{
  return surface && surface.GetData()->surface->IsKind(STANDARD_TYPE(Geom_Plane));
}

KyGePlane make_plane(TJxsurface const& surface)
{
  return is_PLANE(surface) ? FromOcc(GeomAdaptor_Surface(surface.GetData()->surface).Plane()) : KyGePlane();
}

// On cylinders and cones the library has the angle first and then a length.
KyGePoint2d param_surface(TJxsurface const& surface, KyGePoint3d const& point, KyGePoint2d const* guess)
{
  if (!surface)
    return {};
  return occ::Ask(KyGePoint2d(), [&] {
    KyGePoint2d const uv = FromOcc(occ::FootOn(surface.GetData()->surface, ToOcc(point)));
    double const radius = BaseRadius(GeomAdaptor_Surface(surface.GetData()->surface));
    if (radius == 0)
      return uv;
    double const nearAngle = guess != nullptr ? guess->y : 0;
    // Swaps to length over radius and angle, the angle within half a turn of the guess. With
    // radius 2, a library angle of 6 and a length of 4 this gives (2, -0.28) without a guess, and
    // (2, 6) with a guess of 6.2.
    return KyGePoint2d(uv.y / radius, nearAngle + std::remainder(uv.x - nearAngle, 2 * M_PI));
  });
}

KyGePoint3d eval_surface(TJxsurface const& surface, KyGePoint2d const& uv)
{
  if (!surface)
    return {};
  return occ::Ask(KyGePoint3d(), [&] {
    GeomAdaptor_Surface const adaptor(surface.GetData()->surface);
    double const radius = BaseRadius(adaptor);
    // Undoes the swap and the scaling of param_surface.
    return FromOcc(radius == 0 ? adaptor.Value(uv.x, uv.y) : adaptor.Value(uv.y, uv.x * radius));
  });
}

KyGePoint2d param_middle(TJxFACE const& face)
{
  return AskSurvey(face, [&](Survey& survey, int at) {
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    // The bounds are those of the trimmed face, not of its endless surface. The result is swapped
    // and scaled as in param_surface, so that it can serve there as a guess.
    BRepTools::UVBounds(occ::ShapeOf(face), uLow, uHigh, vLow, vHigh);
    KyGePoint2d const middle((uLow + uHigh) / 2, (vLow + vHigh) / 2);
    double const radius = BaseRadius(survey.Surface(at));
    return radius == 0 ? middle : KyGePoint2d(middle.y / radius, middle.x);
  });
}

bool is_offset_face(TJxFACE const& face, TJxFACE const& other)
{
  double distance = 0;
  return is_offset_face(face, other, distance);
}

bool is_offset_face(TJxFACE const& face, TJxFACE const& other, double& distance)
{
  GeomAdaptor_Surface const* surface = AdaptorOf(face);
  GeomAdaptor_Surface const* twin = AdaptorOf(other);
  if (surface == nullptr || twin == nullptr || face == other || !MayBeTwins(*surface, *twin))
    return false;

  // Parallel planes and surfaces about one axis are twins everywhere if they are at one point.
  bool const exact = surface->GetType() == GeomAbs_Plane || AxisOf(*surface);
  // Spheres, tori and free forms get wider tolerances, as their twins may be fitted and not exact.
  KyGeTol const tol = exact ? KyGeTol() : KyGeTol(get_resfit(), 10 * get_resfit());
  // One point on the rim settles the exact kinds. The others are measured at a point inside the
  // face.
  double const depth =
      DepthOfTwin(face, other, exact ? get_point_on_face_boundary(face) : average_point(face), tol);
  auto const isAsDeep = [&](TJxEDGE const& edge) {
    return std::abs(DepthOfTwin(face, other, edge_mid_position(edge), tol) - depth) <= tol.equalPoint();
  };
  // For the inexact kinds one matching point proves little, so at least two edges of the face must
  // have the same depth at their middles. `distance` is written only on success.
  if (depth == 0 || (!exact && std::ranges::count_if(get_all_edges(face), isAsDeep) < 2))
    return false;
  distance = depth;
  return true;
}

TJxFACE find_partner_face(TJxFACE const& face, TJxEDGE const& edge, double thickness)
{
  if (!edge)
    return {};
  KyGePoint3d const middle = edge_mid_position(edge);
  // This is where the twin should pass if the sheet has that thickness, so the search starts from
  // there.
  KyGePoint3d const behind = middle - face_normal(face, middle) * thickness;
  return AskSurvey(face, [&](Survey& survey, int) {
    occ::Body const& body = *occ::BodyOf(face);
    return body.At<TJxFACE>(survey.Faces().Nearest(behind, occ::kAnyDistance, [&](int candidate) {
      double depth = 0;
      // A face of another depth, or no twin at all, gets the greatest distance. Among several true
      // twins, such as separate pieces of one plane, the one nearest to the edge wins.
      bool const twin = is_offset_face(face, body.At<TJxFACE>(candidate), depth) &&
                        std::abs(depth - thickness) <= get_resfit();
      return twin ? behind.distanceTo(survey.NearestOnFace(candidate, behind)) : occ::kAnyDistance;
    }));
  });
}

bool lie_in_line(TJxENTITY const& one, TJxENTITY const& other)
{
  // An entity that is no edge gives an empty handle, and the test goes on with faces.
  if (TJxEDGE const edge{one}, next{other}; edge && next)
    return is_LinearEdge(edge) && is_LinearEdge(next) &&
           KyGeLine3d(edge_mid_position(edge), edge_mid_direction(edge))
               .isColinearTo(KyGeLine3d(edge_mid_position(next), edge_mid_direction(next)));

  TJxFACE const face{one}, next{other};
  if (is_PlanarFace(face) && is_PlanarFace(next))
    return KyGePlane(plane_point(face), plane_normal(face))
        .isCoplanarTo(KyGePlane(plane_point(next), plane_normal(next)));
  GeomAdaptor_Surface const *surface = AdaptorOf(face), *beyond = AdaptorOf(next);
  KyGePoint3d const point = get_point_on_face_boundary(face);
  // The axis is asked for separately, because MayBeTwins also lets through spheres, tori and free
  // forms, which have none here. The normals may point either way.
  return surface && beyond && AxisOf(*surface) && MayBeTwins(*surface, *beyond) &&
         face_normal(face, point).isParallelTo(face_normal(next, point), KyGeTol(0, 10 * get_resfit()));
}

}  // namespace tjx
