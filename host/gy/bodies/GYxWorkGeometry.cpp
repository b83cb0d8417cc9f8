#include "host/gy/bodies/GYxWorkGeometry.h"

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxKinds.h"

OZE_CLASS(GYxLinePlaneAnglePlane, GYxDirectedConstraint, 0, 0, "{9F8F9724-B992-462A-97D1-469ECFFF62CF}")
OZE_CLASS(GYxCurveSurfaceIntersectionPoint, GYxDirectedConstraint, 0, 0,
          "{586908DD-96B1-43AD-8E5D-54BEB0F7B28E}")

namespace {

BLxResult Undefined(GYxNode& construction)
{
  construction.SetComatose();
  return BLxError(kWorkGeometryUndefined, "gy/GYxWorkGeometry");
}

}  // namespace

GYxLinePlaneAnglePlane::GYxLinePlaneAnglePlane(OzeRef<GYxFragment> const& fragment,
                                               OzeRef<GYxLine3> const& line,
                                               OzeRef<GYxPlane> const& reference,
                                               OzeRef<GYxReal> const& angle, OzeRef<GYxPlane> const& output)
    : GYxDirectedConstraint(fragment), m_line(line), m_reference(reference), m_angle(angle), m_output(output)
{
}

void GYxLinePlaneAnglePlane::Fields(OzeFields& f)
{
  f(m_line, m_reference, m_angle, m_output);
}

void GYxLinePlaneAnglePlane::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GYxNodeSet{m_line, m_reference, m_angle});
}

void GYxLinePlaneAnglePlane::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_output);
}

BLxResult GYxLinePlaneAnglePlane::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  if (IsComatose() || !m_line || !m_reference || !m_angle || !m_output)
    return Undefined(*this);
  KyGeLineSeg3d const hinge = m_line->GetLine3();
  KyGeVector3d normal = m_reference->GetPlane().normal();
  if (!normal.isPerpendicularTo(hinge.direction()))
    return Undefined(*this);
  m_output->SetPlane(KyGePlane(hinge.startPoint(), normal.rotateBy(m_angle->GetValue(), hinge.direction())));
  return {};
}

GYxCurveSurfaceIntersectionPoint::GYxCurveSurfaceIntersectionPoint(OzeRef<GYxFragment> const& fragment,
                                                                   OzeRef<GYxEdge> const& edge,
                                                                   OzeRef<GYxPlane> const& plane,
                                                                   OzeRef<GYxPoint3> const& output)
    : GYxDirectedConstraint(fragment), m_edge(edge), m_plane(plane), m_output(output)
{
}

void GYxCurveSurfaceIntersectionPoint::Fields(OzeFields& f)
{
  f(m_edge, m_plane, m_output);
}

OzeRef<GYxState> GYxCurveSurfaceIntersectionPoint::GetRefSurface() const
{
  return m_plane;
}

void GYxCurveSurfaceIntersectionPoint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GYxNodeSet{m_edge, m_plane});
}

void GYxCurveSurfaceIntersectionPoint::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_output);
}

BLxResult GYxCurveSurfaceIntersectionPoint::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  std::vector<TJxEDGE> edges;
  if (IsComatose() || !m_plane || !m_output || !m_edge || !m_edge->GetEdgeWithoutHealthChange(edges))
    return Undefined(*this);
  KyGeLine3d const line(tjx::edge_start_position(edges.front()), tjx::edge_end_position(edges.front()));
  KyGePoint3d point;
  if (!tjx::is_LinearEdge(edges.front()) || !m_plane->GetPlane().intersectWith(line, point))
    return Undefined(*this);
  m_output->SetPoint(point);
  return {};
}
