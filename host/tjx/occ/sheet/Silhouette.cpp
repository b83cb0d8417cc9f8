#include "host/tjx/occ/sheet/Silhouette.h"

#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAPI_PointsToBSpline.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/queries/Root.h"

namespace tjx::occ {
namespace {

// Where the function changes its sign. Values below this are nothing but noise.
constexpr double kNoise = 1e-5;

// How often a silhouette's way is halved, and the angle above which it is halved once more.
constexpr int kFewest = 2, kMost = 7;
constexpr double kBend = 0.03;

template <class Function>
std::vector<double> RootsOf(Function const& valueAt, double first, double last)
{
  constexpr int kSamples = 32;
  std::vector<double> roots;
  for (int i = 0; i < kSamples; ++i) {
    double const low = std::lerp(first, last, static_cast<double>(i) / kSamples);
    double const high = std::lerp(first, last, (i + 1.0) / kSamples);
    double const atLow = valueAt(low), atHigh = valueAt(high);
    if ((atLow < 0) != (atHigh < 0) && std::max(std::abs(atLow), std::abs(atHigh)) > kNoise)
      roots.push_back(RootBetween([&](double t) { return atLow < 0 ? valueAt(t) : -valueAt(t); }, low, high));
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
    std::vector<gp_Pnt2d> ends = EndsOnBorder();
    std::vector<KyGe::OccCurve> lines;
    while (!ends.empty()) {
      gp_Pnt2d const start = ends.back();
      ends.pop_back();
      std::ranges::sort(ends, {}, [&](gp_Pnt2d const& end) { return At(start).Distance(At(end)); });
      for (auto end = ends.begin(); end != ends.end(); ++end)
        if (std::optional<KyGe::OccCurve> const line = Between(start, *end)) {
          lines.push_back(*line);
          ends.erase(end);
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

  std::vector<gp_Pnt2d> EndsOnBorder() const
  {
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
      for (double const root : RootsOf(riseAt, first, last))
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

  // Adds points up to the end. It halves the way again and again, as a line may set out steeply through the
  // sheet and then run along it.
  bool Trace(std::vector<gp_Pnt2d>& line, gp_Pnt2d const& end, int halvings) const
  {
    gp_Pnt2d const start = line.back();
    gp_Pnt const from = At(start), to = At(end);
    gp_Vec const way(from, to);
    gp_Pnt2d const guess(start.XY() / 2 + end.XY() / 2);
    std::optional<gp_Pnt2d> const middle = UprightAt(from.Translated(way / 2), way, guess);
    if (!middle || m_classifier.Perform(*middle) != TopAbs_IN)
      return false;
    bool const isStraight = gp_Vec(from, At(*middle)).Angle(way) <= kBend;
    if (halvings < kFewest || (halvings < kMost && !isStraight))
      return Trace(line, *middle, halvings + 1) && Trace(line, end, halvings + 1);
    line.insert(line.end(), {*middle, end});
    return true;
  }

  std::optional<KyGe::OccCurve> Between(gp_Pnt2d const& start, gp_Pnt2d const& end)
  {
    std::vector<gp_Pnt2d> trace{start};
    if (!Trace(trace, end, 0))
      return {};
    TColgp_Array1OfPnt points(1, static_cast<int>(trace.size()));
    for (int i = 1; i <= points.Length(); ++i)
      points(i) = At(trace[i - 1]);
    Handle(Geom_BSplineCurve) const line =
        GeomAPI_PointsToBSpline(points, 3, 8, GeomAbs_C2, get_resabs()).Curve();
    return KyGe::OccCurve{Handle(Geom_Curve)(line), line->FirstParameter(), line->LastParameter()};
  }

  TopoDS_Face m_face;
  Handle(Geom_Surface) m_surface;
  gp_Dir m_up;
  BRepTopAdaptor_FClass2d m_classifier;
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
