#pragma once

// Points, directions and curves of edges. Sense and empty handles: see TJxQueries.h.

#include <memory>
#include <utility>

#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeEllipArc3d.h"
#include "host/tjx/entities/TJxENTITY.h"

struct TJxCurveData;

// The untrimmed curve under an edge; it outlives the edge.
class TJxcurve {
public:
  TJxcurve() = default;
  explicit TJxcurve(std::shared_ptr<TJxCurveData const> data) : m_data(std::move(data)) {}
  explicit operator bool() const { return m_data != nullptr; }
  // For the kernel's own sources (occ/Geometry.h).
  TJxCurveData const* GetData() const { return m_data.get(); }

private:
  std::shared_ptr<TJxCurveData const> m_data;
};

namespace tjx {

KyGePoint3d get_position(TJxVERTEX const& vertex);

// "Mid" is the middle of the parameter range: the same each time, and on every copy of the edge.
KyGePoint3d edge_start_position(TJxEDGE const& edge);
KyGePoint3d edge_mid_position(TJxEDGE const& edge);
KyGePoint3d edge_end_position(TJxEDGE const& edge);
KyGeVector3d edge_start_direction(TJxEDGE const& edge);
KyGeVector3d edge_mid_direction(TJxEDGE const& edge);
KyGeVector3d edge_end_direction(TJxEDGE const& edge);
double edge_length(TJxEDGE const& edge);
// The parameters are those of make_curve3d.
std::pair<double, double> param_range_edge(TJxEDGE const& edge);
KyGePoint3d edge_param_position(TJxEDGE const& edge, double parameter);
// Towards the centre of curvature, and as long as the curvature.
KyGeVector3d edge_param_curvature(TJxEDGE const& edge, double parameter);
// Of the nearest point; lines and arcs go on beyond their ends for it.
double edge_param(TJxEDGE const& edge, KyGePoint3d const& point);
// The same, counted from 0 at the start to 1 at the end.
double edge_rel_param(TJxEDGE const& edge, KyGePoint3d const& point);
KyGePoint3d edge_rel_param_position(TJxEDGE const& edge, double relative);

KyGePoint3d coedge_start_position(TJxCOEDGE const& coedge);
KyGePoint3d coedge_mid_position(TJxCOEDGE const& coedge);
KyGePoint3d coedge_end_position(TJxCOEDGE const& coedge);
KyGeVector3d coedge_start_direction(TJxCOEDGE const& coedge);
KyGeVector3d coedge_mid_direction(TJxCOEDGE const& coedge);
KyGeVector3d coedge_end_direction(TJxCOEDGE const& coedge);
// At the point of the edge that is nearest to the given one.
KyGeVector3d coedge_position_direction(TJxCOEDGE const& coedge, KyGePoint3d const& point);
// The outward normal of the coedge's own face there.
KyGeVector3d coedge_start_normal(TJxCOEDGE const& coedge);
KyGeVector3d coedge_mid_normal(TJxCOEDGE const& coedge);
// It runs against its edge.
bool is_ReverseCoedge(TJxCOEDGE const& coedge);

// The curve between the edge's ends, in edge sense, of its exact kind; null when there is none. Circular arcs
// start at the angle 0; segments and splines run from 0 to 1.
std::unique_ptr<KyGeCurve3d> make_curve3d(TJxEDGE const& edge);
// Null unless the edge is circular.
std::unique_ptr<KyGeCircArc3d> make_cirarc(TJxEDGE const& edge);
// Null unless the edge is elliptical or circular.
std::unique_ptr<KyGeEllipArc3d> make_ellipse(TJxEDGE const& edge);

TJxcurve get_geometry(TJxEDGE const& edge);

}  // namespace tjx
