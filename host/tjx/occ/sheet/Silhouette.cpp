#include "host/tjx/occ/sheet/Silhouette.h"

#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <ranges>

#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Root.h"

namespace tjx::occ {
namespace {

// Values below this are nothing but noise.
constexpr double kNoise = 1e-5;

// A wall that leans by less, over its whole height, is as good as upright.
constexpr double kLeastLean = 10 * kGap;

// A silhouette is followed in steps on each of which it turns by less than this.
constexpr double kTurn = 0.1;
constexpr int kFewestSteps = 8, kMostSteps = 1000;

// Places with their values, in order: evenly apart, and where the function dips through zero and back between
// these, at least as deep.
template <class Function>
std::vector<std::pair<double, double>> SamplesOf(Function const& valueAt, double first, double last,
                                                 double depth)
{
  constexpr int kSamples = 32;
  std::vector<std::pair<double, double>> samples;
  auto const take = [&](double t) { samples.emplace_back(t, valueAt(t)); };
  for (int i = 0; i <= kSamples; ++i)
    take(std::lerp(first, last, static_cast<double>(i) / kSamples));

  for (int i = 0; i <= kSamples; ++i) {
    auto const [low, atLow] = samples[std::max(i - 1, 0)];
    auto const [high, atHigh] = samples[std::min(i + 1, kSamples)];
    double const value = samples[i].second, sense = value < 0 ? -1 : 1;
    if (std::min(atLow * sense, atHigh * sense) < value * sense)
      continue;
    double const step = 1e-4 * (high - low);
    double const dip =
        RootBetween([&](double t) { return (valueAt(t + step) - valueAt(t - step)) * sense; }, low, high);
    if (valueAt(dip) * sense < -depth)
      take(dip);
  }
  std::ranges::sort(samples);
  return samples;
}

// Where the function changes its sign.
template <class Function>
std::vector<double> RootsOf(Function const& valueAt, double first, double last, double depth = kNoise)
{
  std::vector<std::pair<double, double>> const samples = SamplesOf(valueAt, first, last, depth);
  std::vector<double> roots;
  for (std::size_t i = 1; i < samples.size(); ++i) {
    auto const [low, atLow] = samples[i - 1];
    auto const [high, atHigh] = samples[i];
    double const sense = atLow < 0 ? 1 : -1;
    if ((atLow < 0) != (atHigh < 0) && std::max(std::abs(atLow), std::abs(atHigh)) > kNoise)
      roots.push_back(RootBetween([&](double t) { return valueAt(t) * sense; }, low, high));
  }
  return roots;
}

// First the places on the border where the face is upright, then the lines between them.
class Silhouettes {
public:
  Silhouettes(TopoDS_Face const& face, gp_Dir const& up)
      : m_face(face), m_surface(SurfaceOf(face)), m_up(up), m_classifier(face, Precision::PConfusion())
  {
    BRepTools::UVBounds(face, m_uMin, m_uMax, m_vMin, m_vMax);
  }

  std::vector<KyGe::OccCurve> Find()
  {
    m_ends = EndsOnBorder();
    std::vector<KyGe::OccCurve> lines;
    while (!m_ends.empty()) {
      gp_Pnt2d const start = m_ends.back();
      m_ends.pop_back();
      for (double const sense : {1, -1})
        if (std::vector<gp_Pnt2d> const trace = Follow(start, sense); !trace.empty()) {
          lines.push_back(Through(trace));
          break;
        }
    }
    return lines;
  }

private:
  gp_Pnt At(gp_Pnt2d const& uv) const { return m_surface->Value(uv.X(), uv.Y()); }

  // Of the normal: 0 where the face is upright.
  double RiseAt(gp_Pnt2d const& uv) const
  {
    gp_Pnt point;
    gp_Vec alongU, alongV;
    m_surface->D1(uv.X(), uv.Y(), point, alongU, alongV);
    gp_Vec const normal = alongU ^ alongV;
    return normal.Magnitude() > 0 ? normal.Dot(m_up) / normal.Magnitude() : 0;
  }

  double Height() const
  {
    auto const [low, high] = std::ranges::minmax(
        SubShapes(m_face, TopAbs_VERTEX) | std::views::transform([&](TopoDS_Shape const& corner) {
          return BRep_Tool::Pnt(TopoDS::Vertex(corner)).XYZ().Dot(m_up.XYZ());
        }));
    return high - low;
  }

  std::vector<gp_Pnt2d> EndsOnBorder() const
  {
    double const leastRise = kLeastLean / std::max(Height(), kGap);
    std::vector<gp_Pnt2d> ends;
    auto const add = [&](gp_Pnt2d const& uv) {
      // On a seam a line may end on one side and go on from the other.
      auto const isSame = [&](gp_Pnt2d const& end) {
        return At(end).Distance(At(uv)) < 10 * kGap && std::abs(end.X() - uv.X()) < (m_uMax - m_uMin) / 2;
      };
      if (std::ranges::none_of(ends, isSame))
        ends.push_back(uv);
    };
    for (TopExp_Explorer edge(m_face, TopAbs_EDGE); edge.More(); edge.Next()) {
      double first = 0, last = 0;
      Handle(Geom2d_Curve) const border =
          BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), m_face, first, last);
      if (border.IsNull())
        continue;
      auto const riseAt = [&](double t) { return RiseAt(border->Value(t)); };
      for (double const corner : {first, last})
        if (std::abs(riseAt(corner)) < kNoise)
          add(border->Value(corner));
      for (double const root : RootsOf(riseAt, first, last, leastRise))
        add(border->Value(root));
    }
    return ends;
  }

  // By Newton's method, in the plane through the point that is square to the way.
  std::optional<gp_Pnt2d> UprightAt(gp_Pnt const& point, gp_Vec const& way, gp_Pnt2d uv) const
  {
    auto const errorsAt = [&](gp_Pnt2d const& at) {
      return gp_XY(RiseAt(at), gp_Vec(point, At(at)).Dot(way) / way.SquareMagnitude());
    };
    double const du = 1e-6 * (m_uMax - m_uMin), dv = 1e-6 * (m_vMax - m_vMin);
    for (int step = 0; step < 20; ++step) {
      gp_XY const errors = errorsAt(uv);
      if (errors.Modulus() < 1e-9)
        return uv;
      gp_XY const byU = (errorsAt({uv.X() + du, uv.Y()}) - errors) / du;
      gp_XY const byV = (errorsAt({uv.X(), uv.Y() + dv}) - errors) / dv;
      double const determinant = byU ^ byV;
      if (std::abs(determinant) < 1e-15)
        return {};
      uv.Translate(gp_Vec2d(-(errors ^ byV) / determinant, (errors ^ byU) / determinant));
      if (std::clamp(uv.X(), m_uMin, m_uMax) != uv.X() || std::clamp(uv.Y(), m_vMin, m_vMax) != uv.Y())
        return {};
    }
    return {};
  }

  // Along the line, where the rise stays 0; as long as a unit in space.
  gp_Vec2d WayAt(gp_Pnt2d const& uv, double sense) const
  {
    double const du = 1e-5 * (m_uMax - m_uMin), dv = 1e-5 * (m_vMax - m_vMin);
    double const byU = (RiseAt({uv.X() + du, uv.Y()}) - RiseAt({uv.X() - du, uv.Y()})) / du;
    double const byV = (RiseAt({uv.X(), uv.Y() + dv}) - RiseAt({uv.X(), uv.Y() - dv})) / dv;
    gp_Vec2d const way(-byV, byU);
    double const length = InSpace(uv, way).Magnitude();
    return length > 0 ? way * (sense / length) : way;
  }

  gp_Vec InSpace(gp_Pnt2d const& uv, gp_Vec2d const& way) const
  {
    gp_Pnt point;
    gp_Vec alongU, alongV;
    m_surface->D1(uv.X(), uv.Y(), point, alongU, alongV);
    return alongU * way.X() + alongV * way.Y();
  }

  // The end that the line reaches within the step.
  std::vector<gp_Pnt2d>::iterator EndWithin(gp_Pnt2d const& from, gp_Vec const& step)
  {
    double const length = step.Magnitude();
    return std::ranges::find_if(m_ends, [&](gp_Pnt2d const& end) {
      gp_Vec const way(At(from), At(end));
      return way.Magnitude() <= length + kGap && way.Dot(step) > 0 &&
             way.Crossed(step).Magnitude() <= length * std::max(kGap, kTurn * way.Magnitude());
    });
  }

  // From one end to another, which is used up. Nothing where the line leaves the face at once, or runs along
  // its border.
  std::vector<gp_Pnt2d> Follow(gp_Pnt2d const& start, double sense)
  {
    double longest = 0;
    for (gp_Pnt2d const& end : m_ends)
      longest = std::max(longest, At(start).Distance(At(end)) / kFewestSteps);
    std::vector<gp_Pnt2d> trace{start};
    double length = longest;
    while (length > get_resabs() && trace.size() < kMostSteps) {
      gp_Pnt2d const from = trace.back();
      gp_Vec2d const way = WayAt(from, sense);
      gp_Vec const step = InSpace(from, way) * length;
      if (auto const end = EndWithin(from, step); end != m_ends.end()) {
        double const way = At(start).Distance(At(*end));
        if (kFewestSteps * longest > 1.01 * way) {
          length = longest = way / kFewestSteps;
          trace = {start};
          continue;
        }
        trace.push_back(*end);
        m_ends.erase(end);
        return trace;
      }
      std::optional<gp_Pnt2d> const next =
          UprightAt(At(from).Translated(step), step, from.Translated(way * length));
      if (!next || m_classifier.Perform(*next) != TopAbs_IN ||
          InSpace(*next, WayAt(*next, sense)).Angle(step) > kTurn) {
        length /= 2;
        continue;
      }
      trace.push_back(*next);
      length = std::min(longest, 1.5 * length);
    }
    return {};
  }

  // The steps are of many lengths, on which a line that is fitted to the points may swing.
  KyGe::OccCurve Through(std::vector<gp_Pnt2d> const& trace) const
  {
    Handle(TColgp_HArray1OfPnt) const points = new TColgp_HArray1OfPnt(1, static_cast<int>(trace.size()));
    for (int i = 1; i <= points->Length(); ++i)
      points->SetValue(i, At(trace[i - 1]));
    GeomAPI_Interpolate spline(points, false, Precision::Confusion());
    spline.Perform();
    Require(spline.IsDone());
    Handle(Geom_Curve) const line(spline.Curve());
    return {line, line->FirstParameter(), line->LastParameter()};
  }

  TopoDS_Face m_face;
  Handle(Geom_Surface) m_surface;
  gp_Dir m_up;
  BRepTopAdaptor_FClass2d m_classifier;
  std::vector<gp_Pnt2d> m_ends;
  double m_uMin = 0, m_uMax = 0, m_vMin = 0, m_vMax = 0;
};

}  // namespace

std::vector<KyGe::OccCurve> SilhouettesOf(TopoDS_Face const& face, gp_Dir const& up)
{
  std::vector<KyGe::OccCurve> lines = Silhouettes(face, up).Find();
  for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE))
    if (BRep_Tool::IsClosed(TopoDS::Edge(edge), face))
      lines.push_back(RunningCurve(edge));
  return lines;
}

std::optional<KyGe::OccCurve> Projected(KyGe::OccCurve const& piece, gp_Pln const& plane)
{
  gp_Vec const up = plane.Axis().Direction();
  Handle(Geom_BSplineCurve) const curve =
      GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(piece.curve, piece.first, piece.last));
  for (int pole = 1; pole <= curve->NbPoles(); ++pole) {
    gp_Pnt const point = curve->Pole(pole);
    curve->SetPole(pole, point.Translated(up * gp_Vec(point, plane.Location()).Dot(up)));
  }

  gp_Pnt const start = curve->StartPoint();
  TColgp_Array1OfPnt const& poles = curve->Poles();
  gp_Pnt const farthest =
      std::ranges::max(poles, {}, [&](gp_Pnt const& pole) { return start.SquareDistance(pole); });
  if (start.Distance(farthest) <= kGap)
    return {};
  double const first = curve->FirstParameter(), last = curve->LastParameter();
  gp_Lin const line(start, gp_Vec(start, farthest));
  if (std::ranges::any_of(poles, [&](gp_Pnt const& pole) { return line.Distance(pole) > get_resabs(); }))
    return KyGe::OccCurve{Handle(Geom_Curve)(curve), first, last};

  std::vector<double> turns =
      RootsOf([&](double t) { return curve->DN(t, 1).Dot(line.Direction()); }, first, last);
  turns.insert(turns.end(), {first, last});
  auto const [low, high] =
      std::ranges::minmax(turns, {}, [&](double t) { return ElCLib::Parameter(line, curve->Value(t)); });
  return Segment(curve->Value(low), curve->Value(high));
}

}  // namespace tjx::occ
