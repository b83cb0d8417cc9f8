#pragma once

#include <functional>
#include <memory>

#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/entities/TJxENTITY.h"

/// The line on a curved face that is straight in the flat: a helix on a cylinder. On a surface that is
/// neither cylinder nor cone it is straight in the surface's parameters.
class TJxRip {
public:
  /// The short way round, unless that leaves the face and the other doesn't.
  TJxRip(TJxFACE const& face, KyGePoint3d const& start, KyGePoint3d const& end);
  /// From the border, until it meets the border again.
  TJxRip(TJxFACE const& face, KyGePoint3d const& start, KyGeVector3d const& direction);

  /// A true line or arc where it is one; null when there is none. It goes on over the surface beyond both
  /// ends, by this share of its length.
  std::unique_ptr<KyGeCurve3d> GetCurve(double overshoot = 0) const;

private:
  TJxFACE m_face;
  std::function<KyGePoint2d(double)> m_trace;  ///< from 0 to 1
};
