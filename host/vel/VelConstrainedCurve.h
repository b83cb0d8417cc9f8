// Fits a smooth curve in the plane z = 0 to points and tangents.
//
//   VelConstrainedCurve fit;
//   fit.Add(VelCurveThroughConstraint(0, start));
//   fit.Add(VelCurveThroughConstraint(1, end));
//   fit.Add(VelCurveTangentConstraint(0, direction));
//   if (fit.Solve() == VelConstrainedCurve::kSolved)
//     fit.GetCurve().discardZ(curve);
#pragma once

#include <cstdint>
#include <map>

#include "host/kyge/KyGeCurve2d.h"
#include "host/kyge/KyGePoint3d.h"

// The curve passes exactly through the points, in the order of their indices.
struct VelCurveThroughConstraint {
  VelCurveThroughConstraint(std::uint32_t at, KyGePoint3d const& through) : index(at), point(through) {}
  std::uint32_t index;
  KyGePoint3d point;
};

// At the point of that index; only the direction counts.
struct VelCurveTangentConstraint {
  VelCurveTangentConstraint(std::uint32_t at, KyGeVector3d const& along) : index(at), direction(along) {}
  std::uint32_t index;
  KyGeVector3d direction;
};

struct VelNurbCurve {
  void discardZ(KyGeNurbCurve2d& out) const { out = curve; }
  KyGeNurbCurve2d curve;
};

class VelConstrainedCurve {
public:
  static constexpr int kSolved = 0;
  static constexpr int kNoCurve = 2;  // fewer than two points, or a tangent without point or direction

  // A constraint replaces the one of its kind and index.
  void Add(VelCurveThroughConstraint const& through);
  void Add(VelCurveTangentConstraint const& tangent);
  int Solve();
  // Empty unless solved; it runs over the parameters 0 to 1.
  VelNurbCurve const& GetCurve() const { return m_solution; }

private:
  std::map<std::uint32_t, KyGePoint2d> m_points;
  std::map<std::uint32_t, KyGeVector2d> m_tangents;
  VelNurbCurve m_solution;
};
