/*
 * Reads a cone or a developable spline as a row of straight rulings, each with a frame and the
 * rates at which it changes. `Of` sorts out the surfaces that qualify and samples rulings over the
 * whole reach. `RulingOf` goes the other way, from a point to its ruling, and for splines uses
 * those samples to bracket a root. The comparisons of faces and the parameters of points rest on
 * these two directions. Documents hold the surface and a few numbers, and the samples are taken
 * anew on reading.
 */
#include "host/tjx/occ/sheet/RuledSurface.h"

#include <BRepTools.hxx>
#include <BinTools.hxx>
#include <BinTools_OStream.hxx>
#include <BinTools_SurfaceSet.hxx>
#include <ElCLib.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_ConicalSurface.hxx>
#include <algorithm>
#include <numbers>

#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/occ/queries/Root.h"

namespace tjx::occ {
namespace {

constexpr int kSteps = 16;
// Bounds the sine of the angle between two directions. Opposite directions count as parallel too.
constexpr double kParallel = 1e-6;

double Step(RuledSurface::Range const& range, double step)
{
  return std::lerp(range.first, range.second, step / kSteps);
}

bool IsStraightInV(Handle(Geom_Surface) const& surface)
{
  // Two poles in v make each ruling a straight segment, and the knots at 0 and 1 let
  // `IsDevelopable` find its ends there. With degree 1 in u there would be no second derivative,
  // hence no bending for `MiddleRadius` to divide by.
  auto const spline = Handle(Geom_BSplineSurface)::DownCast(surface);
  return spline && spline->NbVPoles() == 2 && spline->UDegree() > 1 && !spline->IsURational() &&
         spline->VKnot(1) == 0 && spline->VKnot(2) == 1;
}

}  // namespace

std::shared_ptr<RuledSurface const> RuledSurface::Of(TopoDS_Face const& face)
{
  Handle(Geom_Surface) const surface = SurfaceOf(face);
  bool const isCone = surface->IsKind(STANDARD_TYPE(Geom_ConicalSurface));
  if (!isCone && !IsStraightInV(surface))
    return {};
  RuledSurface ruled(face, surface, isCone);
  // A spline straight in v can still be twisted, so that its normal turns along a ruling. A cone
  // can't and needs no test.
  if (!isCone && !ruled.IsDevelopable())
    return {};
  ruled.TakeSamples();
  return std::make_shared<RuledSurface const>(std::move(ruled));
}

// Comes last in making the object, since `At` reads the surface, the sense and `m_wideV`.
void RuledSurface::TakeSamples()
{
  for (int step = 0; step <= kSteps; ++step)
    m_samples.push_back(At(Step(m_reach, step)));
}

void RuledSurface::Write(std::ostream& block) const
{
  BinTools_OStream stream(block);
  BinTools_SurfaceSet::WriteSurface(m_surface, stream);
  // `Read` takes the numbers in this same order, so the two lists have to change together.
  for (double const number : {m_isCone ? 1.0 : 0.0, m_sense, m_span.first, m_span.second, m_reach.first,
                              m_reach.second, m_wideV, m_middleV})
    BinTools::PutReal(block, number);
}

std::shared_ptr<RuledSurface const> RuledSurface::Read(std::istream& block)
{
  RuledSurface ruled;
  double isCone = 0;
  BinTools_SurfaceSet::ReadSurface(block, ruled.m_surface);
  for (double* const number : {&isCone, &ruled.m_sense, &ruled.m_span.first, &ruled.m_span.second,
                               &ruled.m_reach.first, &ruled.m_reach.second, &ruled.m_wideV, &ruled.m_middleV})
    BinTools::GetReal(block, *number);
  ruled.m_isCone = isCone != 0;
  ruled.TakeSamples();
  return std::make_shared<RuledSurface const>(std::move(ruled));
}

RuledSurface::RuledSurface(TopoDS_Face const& face, Handle(Geom_Surface) const& surface, bool isCone)
    : m_surface(surface), m_isCone(isCone), m_sense(face.Orientation() == TopAbs_REVERSED ? -1 : 1)
{
  double near = 0, far = 0, unused = 0;
  BRepTools::UVBounds(face, m_span.first, m_span.second, near, far);
  double const middle = (m_span.first + m_span.second) / 2;
  // Centred on the face, so that the face doesn't straddle the jump of the period. A face from 5
  // to 7 gets a reach from about 2.86 to 9.14.
  m_reach = {middle - std::numbers::pi, middle + std::numbers::pi};
  if (!isCone)
    surface->Bounds(m_reach.first, m_reach.second, unused, unused);
  // Towards the tip of a cone the derivative by u shrinks to nothing and gives no direction. The
  // end of the rulings where it is larger is the one to read at.
  auto const speedAt = [&](double v) { return surface->DN(middle, v, 1, 0).Magnitude(); };
  m_wideV = speedAt(near) > speedAt(far) ? near : far;
  m_middleV = (near + far) / 2;
}

bool RuledSurface::IsDevelopable() const
{
  // Tries steps 1, 4, 7, 10 and 13 of 16, all inside the face's span.
  for (int step = 1; step < kSteps; step += 3) {
    double const u = Step(m_span, step);
    auto const normalAt = [&](double v) {
      return m_surface->DN(u, v, 1, 0).Crossed(m_surface->DN(u, v, 0, 1));
    };
    gp_Vec const near = normalAt(0), far = normalAt(1);
    // With `>=` a vanishing normal fails as well, since 0 >= 0.
    if (near.CrossMagnitude(far) >= kParallel * near.Magnitude() * far.Magnitude())
      return false;
  }
  return true;
}

RuledSurface::Ruling RuledSurface::At(double u) const
{
  gp_Pnt point;
  gp_Vec du, dv, duu, dvv, duv;
  m_surface->D2(u, m_wideV, point, du, dv, duu, dvv, duv);
  gp_XYZ const along = dv.Normalized().XYZ(), up = du.Crossed(dv).Normalized().XYZ();
  Ruling ruling{point.XYZ(), along, along.Crossed(up), up * m_sense, du.XYZ()};
  ruling.spreading = duv.XYZ().Dot(ruling.across) / dv.Magnitude();
  // The normal stays square to `du`, so its turning follows from `duu`. On a circular section of
  // radius 5, with u as the angle, `duu` is 5 towards the centre and `du` is 5 long: the bending
  // is 1 if the normal points outwards and -1 if the face is reversed.
  ruling.bending = -duu.XYZ().Dot(ruling.normal) / du.XYZ().Dot(ruling.across);
  return ruling;
}

// The point lies ahead of one sample and behind the next. On a surface that turns far that happens on its far
// side too, so the nearest such step counts; the first and the last take in what lies beyond the ends.
double RuledSurface::RulingOf(gp_XYZ const& point) const
{
  if (m_isCone)
    return ElCLib::InPeriod(FootOn(m_surface, point).X(), m_reach.first, m_reach.second);
  // Positive when the ruling lies ahead of the point, so the sign changes where the section passes
  // through it.
  auto const behind = [&](Ruling const& ruling) { return (ruling.point - point).Dot(ruling.across); };
  auto const distance = [&](Ruling const& ruling) {
    return (ruling.point - point).CrossMagnitude(ruling.along);
  };
  int nearest = 0;
  double least = Precision::Infinite();
  for (int step = 0; step < kSteps; ++step) {
    Ruling const &before = m_samples[step], &after = m_samples[step + 1];
    if ((step > 0 && behind(before) > 0) || (step + 1 < kSteps && behind(after) < 0))
      continue;
    if (double const away = std::min(distance(before), distance(after)); away < least) {
      least = away;
      nearest = step;
    }
  }
  return RootBetween([&](double u) { return behind(At(u)); }, Step(m_reach, nearest),
                     Step(m_reach, nearest + 1));
}

gp_XY RuledSurface::ParametersOf(gp_XYZ const& point) const
{
  double const u = RulingOf(point);
  gp_Pnt foot;
  gp_Vec du, dv;
  m_surface->D1(u, m_wideV, foot, du, dv);
  // A ruling is straight and even in v, so one projection is enough. If `dv` is 20 long, a point 5
  // further along has a v higher by 5 * 20 / 400 = 0.25.
  return {u, m_wideV + (point - foot.XYZ()).Dot(dv.XYZ()) / dv.SquareMagnitude()};
}

gp_XYZ RuledSurface::Middle() const
{
  return m_surface->Value(Step(m_span, kSteps / 2.0), m_middleV).XYZ();
}

double RuledSurface::MiddleRadius() const
{
  double const u = Step(m_span, kSteps / 2.0);
  Ruling const ruling = At(u);
  // Speed across the ruling divided by the rate at which the normal turns. The speed is taken at
  // the middle v, because the radius varies along the rulings of a cone.
  return std::abs(m_surface->DN(u, m_middleV, 1, 0).XYZ().Dot(ruling.across) / ruling.bending);
}

double RuledSurface::Turn() const
{
  if (m_isCone)
    return m_span.second - m_span.first;
  double turn = 0;
  // Summed in small steps because `Angle` never exceeds half a turn: measured from end to end,
  // three quarters of a turn would read as one quarter.
  for (int step = 0; step < kSteps; ++step)
    turn += gp_Vec(At(Step(m_span, step)).normal).Angle(At(Step(m_span, step + 1)).normal);
  return turn;
}

bool RuledSurface::IsParallel(RuledSurface const& other, double& height) const
{
  if (m_isCone != other.m_isCone)
    return false;
  if (other.LiesOver(*this, height))
    return true;
  if (!LiesOver(other, height))
    return false;
  // `LiesOver` has measured this face from the other one, so the height is taken again from here,
  // along this face's normal.
  height = (other.At(other.RulingOf(Middle())).point - Middle()).Dot(NormalAt(Middle()));
  return true;
}

// Its middle lies over the other face, and there the two have a section in common.
bool RuledSurface::LiesOver(RuledSurface const& other, double& height) const
{
  double const u = other.RulingOf(Middle());
  if (u <= other.m_span.first || u >= other.m_span.second)
    return false;
  Ruling const own = At(Step(m_span, kSteps / 2.0)), under = other.At(u);
  height = (Middle() - under.point).Dot(under.normal);
  // Normals that point opposite ways pass, as they do on the two skins of a sheet.
  return own.along.CrossMagnitude(under.along) < kParallel &&
         own.normal.CrossMagnitude(under.normal) < kParallel;
}

}  // namespace tjx::occ
