#include "host/gy/sketches/GYxLoop.h"

#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(GYxCurve2Traversal, GYxObject, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000041}")
OZE_CLASS(GYxLoop, GYxObject, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000042}")

namespace {

using Curves = std::vector<std::unique_ptr<KyGeCurve3d>>;

KyGePoint3d StartOf(KyGeCurve3d const& curve)
{
  KyGePoint3d start;
  curve.hasStartPoint(start);
  return start;
}

KyGePoint3d EndOf(KyGeCurve3d const& curve)
{
  KyGePoint3d end;
  curve.hasEndPoint(end);
  return end;
}

bool Closes(Curves const& curves)
{
  return !curves.empty() && EndOf(*curves.back()).isEqualTo(StartOf(*curves.front()));
}

void Tag(TJxENTITY const& entity, WDxFeatureIdentifier const& feature, WDxGenTag const& tag)
{
  if (tag != WDxGenTag())
    WDxNameUtil::MakeGenTagAttrib(entity, feature, tag);
}

}  // namespace

GYxCurve2Traversal::GYxCurve2Traversal(OzeRef<GYxPlanarSketch> sketch, GYxSketchOccGeom const& curve,
                                       GYxSketchOccGeom const& start, GYxSketchOccGeom const& end,
                                       bool forward)
    : m_sketch(std::move(sketch)),
      m_curve(curve.GetGeometry()),
      m_start(start.GetGeometry()),
      m_end(end.GetGeometry()),
      m_forward(forward)
{
}

std::unique_ptr<KyGeCurve3d> GYxCurve2Traversal::MakeKyGeCurve3d() const
{
  auto const geometry = OzeCast<GYxCurve2>(m_curve);
  std::unique_ptr<KyGeCurve3d> curve = geometry ? geometry->MakeKyGeCurve3d() : nullptr;
  if (curve && !m_forward)
    curve->reverseParam();
  return curve;
}

void GYxCurve2Traversal::Fields(OzeFields& f)
{
  f(m_sketch, m_curve, m_start, m_end, m_forward);
}

GYxLoop::GYxLoop(std::vector<OzeRef<GYxCurve2Traversal>> traversals) : m_traversals(std::move(traversals)) {}

GYxLoop::~GYxLoop()
{
  for (OzeRef<GYxCurve2Traversal> const& traversal : m_traversals)
    Oze::Delete(traversal);
}

Curves GYxLoop::MakeKyGeCurve3ds() const
{
  Curves curves;
  for (OzeRef<GYxCurve2Traversal> const& traversal : m_traversals) {
    std::unique_ptr<KyGeCurve3d> curve = traversal ? traversal->MakeKyGeCurve3d() : nullptr;
    if (!curve || (!curves.empty() && !EndOf(*curves.back()).isEqualTo(StartOf(*curve))))
      return {};
    curves.push_back(std::move(curve));
  }
  return curves;
}

bool GYxLoop::IsClosed() const
{
  return Closes(MakeKyGeCurve3ds());
}

bool GYxLoop::IsValid() const
{
  return !MakeKyGeCurve3ds().empty();
}

bool GYxLoop::IsGone() const
{
  return std::ranges::none_of(m_traversals, [](OzeRef<GYxCurve2Traversal> const& traversal) {
    return traversal && traversal->GetCurve().GetGeometry();
  });
}

std::uint32_t GYxLoop::GetLoopId() const
{
  std::uint32_t least = 0;
  for (OzeRef<GYxCurve2Traversal> const& traversal : m_traversals) {
    std::uint32_t const number = traversal->GetCurveTag().first;
    least = least == 0 ? number : std::min(least, number);
  }
  return least;
}

TJxBODY GYxLoop::GetWire(WDxFeatureIdentifier const& feature, OzeRef<TJxPartition> const& partition) const
{
  Curves const curves = MakeKyGeCurve3ds();
  if (curves.empty())
    return {};

  std::vector<KyGePoint3d> points;
  std::vector<KyGeCurve3d const*> borrowed;
  for (auto const& curve : curves) {
    points.push_back(StartOf(*curve));
    borrowed.push_back(curve.get());
  }
  if (!Closes(curves))
    points.push_back(EndOf(*curves.back()));

  TJxBODY wire;
  if (!tjx::build_wire(Closes(curves), points, borrowed, wire, partition).IsOk())
    return {};

  std::vector<TJxCOEDGE> const coedges = tjx::get_all_coedges(wire);
  for (std::size_t i = 0; i < std::min(coedges.size(), m_traversals.size()); ++i) {
    Tag(tjx::get_edge(coedges[i]), feature, m_traversals[i]->GetCurveTag());
    Tag(tjx::get_start_vertex(coedges[i]), feature, m_traversals[i]->GetStartPointTag());
    Tag(tjx::get_end_vertex(coedges[i]), feature, m_traversals[i]->GetEndPointTag());
  }
  return wire;
}

void GYxLoop::Fields(OzeFields& f)
{
  f(m_traversals);
}
