#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "host/kyge/KyGeLine3d.h"

// The circle or square of a corner relief, in the plane of the base.
class PKxReliefOutline {
public:
  using Pieces = std::vector<std::unique_ptr<KyGeCurve3d>>;

  // The diagonals of a square halve the angles between the two directions.
  PKxReliefOutline(bool isRound, double size, KyGePoint3d const& centre, KyGeVector3d const& first,
                   KyGeVector3d const& second);

  // On the outline counts too.
  bool Covers(KyGePoint3d const& point) const;
  // How far the outline lies from the centre in that direction.
  double Reach(KyGeVector3d const& direction) const;
  // Square to the outline at a point of it.
  KyGeVector3d Inward(KyGePoint3d const& point) const;
  // The lines cut it into arcs or straight pieces; those are answered whose middle is wanted.
  Pieces Clip(std::vector<KyGeLine3d> const& lines,
              std::function<bool(KyGePoint3d const&)> const& isWanted) const;

  KyGePoint3d centre;

private:
  Pieces CircleCutBy(std::vector<KyGeLine3d> const& lines) const;
  Pieces SquareCutBy(std::vector<KyGeLine3d> const& lines) const;

  bool m_isRound;
  double m_size;
  KyGeVector3d m_diagonal, m_otherDiagonal;
};
