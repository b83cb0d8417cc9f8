#include "host/tjx/occ/sheet/Development.h"

#include <algorithm>

namespace tjx::occ {
namespace {

// The classical Runge-Kutta step errs by length x step^4 / 2880: 1e-9 cm over a full cone of a metre.
constexpr int kSteps = 512;

}  // namespace

Development::Development(std::shared_ptr<RuledSurface const> surface, double height)
    : m_surface(std::move(surface)), m_height(height), m_frame(SectionAt(NodeAt(0))), m_poses(1)
{
  for (int i = 0; i < kSteps; ++i)
    m_poses.push_back(Advanced(m_poses.back(), NodeAt(i), NodeAt(i + 1)));
}

double Development::NodeAt(int index) const
{
  return std::lerp(m_surface->Reach().first, m_surface->Reach().second, static_cast<double>(index) / kSteps);
}

gp_Ax3 Development::SectionAt(double u) const
{
  RuledSurface::Ruling const ruling = m_surface->At(u);
  return {ruling.point + ruling.normal * m_height, ruling.normal, ruling.across};
}

Development::Pose Development::Advanced(Pose const& pose, double from, double to) const
{
  auto const rateAt = [&](RuledSurface::Ruling const& ruling, Pose const& at) {
    gp_XYZ const left = ruling.normal.Crossed(ruling.across);
    double const ahead = ruling.velocity.Dot(ruling.across) + m_height * ruling.bending;
    double const aside = ruling.velocity.Dot(left), cosine = std::cos(at.Z()), sine = std::sin(at.Z());
    return Pose(ahead * cosine - aside * sine, ahead * sine + aside * cosine,
                -ruling.spreading * ruling.along.Dot(left));
  };
  double const step = to - from;
  RuledSurface::Ruling const halfway = m_surface->At(from + step / 2);
  Pose const first = rateAt(m_surface->At(from), pose);
  Pose const second = rateAt(halfway, pose + first * (step / 2));
  Pose const third = rateAt(halfway, pose + second * (step / 2));
  Pose const fourth = rateAt(m_surface->At(to), pose + third * step);
  return pose + (first + (second + third) * 2 + fourth) * (step / 6);
}

Development::Pose Development::PoseAt(double u) const
{
  int const node = std::clamp(static_cast<int>((u - NodeAt(0)) / (NodeAt(1) - NodeAt(0))), 0, kSteps);
  return Advanced(m_poses[node], NodeAt(node), u);
}

gp_XYZ Development::Flat(gp_XYZ const& point) const
{
  double const u = m_surface->RulingOf(point);
  RuledSurface::Ruling const ruling = m_surface->At(u);
  Pose const pose = PoseAt(u);
  gp_XYZ const offset = point - ruling.point;
  double const ahead = offset.Dot(ruling.across), aside = offset.DotCross(ruling.normal, ruling.across);
  double const cosine = std::cos(pose.Z()), sine = std::sin(pose.Z());
  return {pose.X() + ahead * cosine - aside * sine, pose.Y() + ahead * sine + aside * cosine,
          offset.Dot(ruling.normal) - m_height};
}

gp_Trsf Development::MotionAt(gp_XYZ const& point) const
{
  double const u = m_surface->RulingOf(point);
  Pose const pose = PoseAt(u);
  gp_XYZ const x = m_frame.XDirection().XYZ(), y = m_frame.YDirection().XYZ();
  gp_Trsf motion;
  motion.SetDisplacement(SectionAt(u),
                         gp_Ax3(m_frame.Location().XYZ() + x * pose.X() + y * pose.Y(), m_frame.Direction(),
                                x * std::cos(pose.Z()) + y * std::sin(pose.Z())));
  return motion;
}

}  // namespace tjx::occ
