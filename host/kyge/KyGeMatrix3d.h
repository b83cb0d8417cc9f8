#pragma once

#include "host/kyge/KyGePoint3d.h"

// An affine map of space; the identity unless set. Frames need not be orthonormal.
struct KyGeMatrix3d {
  double entry[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};  // [row][column]

  static KyGeMatrix3d const kIdentity;

  // Axes and origin are the columns: the matrix maps that system to the world.
  KyGeMatrix3d& setCoordSystem(KyGePoint3d const& origin, KyGeVector3d const& x, KyGeVector3d const& y,
                               KyGeVector3d const& z);
  void getCoordSystem(KyGePoint3d& origin, KyGeVector3d& x, KyGeVector3d& y, KyGeVector3d& z) const;
  KyGeMatrix3d& setToTranslation(KyGeVector3d const& way);
  KyGeMatrix3d& setToMirroring(KyGePlanarEnt const& plane);
  KyGeMatrix3d& setToRotation(double angle, KyGeVector3d const& axis,
                              KyGePoint3d const& centre = KyGePoint3d::kOrigin);

  static KyGeMatrix3d translation(KyGeVector3d const& way);
  static KyGeMatrix3d mirroring(KyGePlanarEnt const& plane);
  static KyGeMatrix3d rotation(double angle, KyGeVector3d const& axis,
                               KyGePoint3d const& centre = KyGePoint3d::kOrigin);
  static KyGeMatrix3d alignCoordSys(KyGePoint3d const& fromOrigin, KyGeVector3d const& fromX,
                                    KyGeVector3d const& fromY, KyGeVector3d const& fromZ,
                                    KyGePoint3d const& toOrigin, KyGeVector3d const& toX,
                                    KyGeVector3d const& toY, KyGeVector3d const& toZ);

  // this = left * this
  KyGeMatrix3d& preMultBy(KyGeMatrix3d const& left);
  // The identity for a matrix that has no inverse.
  KyGeMatrix3d inverse() const;
  // Negative for a map that mirrors.
  double det() const;
  // True for a map that keeps angles: rigid, mirrored or uniformly scaled.
  bool isUniScaledOrtho(KyGeTol const& tol = KyGeContext::gTol) const;
  bool isEqualTo(KyGeMatrix3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
};

// Applies b first.
KyGeMatrix3d operator*(KyGeMatrix3d const& a, KyGeMatrix3d const& b);
KyGePoint3d operator*(KyGeMatrix3d const& matrix, KyGePoint3d const& point);
KyGeVector3d operator*(KyGeMatrix3d const& matrix, KyGeVector3d const& vector);
