/*
 * Builds, combines and inverts affine maps, treating a matrix as three axis columns and an origin
 * column. The named maps and the product are assembled through setCoordSystem, which writes the
 * bottom row as 0, 0, 0, 1; the calculations here never read that row. Points take up the origin
 * column and vectors do not, so the argument type decides whether a translation counts.
 */
#include "host/kyge/KyGeMatrix3d.h"

#include "host/kyge/KyGeArithmetic.h"
#include "host/kyge/KyGePlane.h"

constinit KyGeMatrix3d const KyGeMatrix3d::kIdentity;

namespace {

KyGeVector3d Column(KyGeMatrix3d const& matrix, int column)
{
  return {matrix.entry[0][column], matrix.entry[1][column], matrix.entry[2][column]};
}

// The map that does `linear` to vectors and leaves one point where it is.
template <class Linear>
KyGeMatrix3d About(KyGePoint3d const& fixed, Linear const& linear)
{
  // The images of the three unit vectors define the whole linear part, and the origin makes up for
  // what it does to the fixed point. For a mirror at x = 1, the point (1, 0, 0) goes to (-1, 0,
  // 0), so the origin is (2, 0, 0) and x = 3 lands on -1.
  return KyGeMatrix3d().setCoordSystem(fixed - linear(fixed.asVector()), linear(KyGeVector3d::kXAxis),
                                       linear(KyGeVector3d::kYAxis), linear(KyGeVector3d::kZAxis));
}

}  // namespace

KyGeMatrix3d& KyGeMatrix3d::setCoordSystem(KyGePoint3d const& origin, KyGeVector3d const& x,
                                           KyGeVector3d const& y, KyGeVector3d const& z)
{
  return *this = {
             {{x.x, y.x, z.x, origin.x}, {x.y, y.y, z.y, origin.y}, {x.z, y.z, z.z, origin.z}, {0, 0, 0, 1}}};
}

void KyGeMatrix3d::getCoordSystem(KyGePoint3d& origin, KyGeVector3d& x, KyGeVector3d& y,
                                  KyGeVector3d& z) const
{
  origin = KyGePoint3d::kOrigin + Column(*this, 3);
  x = Column(*this, 0);
  y = Column(*this, 1);
  z = Column(*this, 2);
}

KyGeMatrix3d& KyGeMatrix3d::setToTranslation(KyGeVector3d const& way)
{
  return *this = translation(way);
}

KyGeMatrix3d& KyGeMatrix3d::setToMirroring(KyGePlanarEnt const& plane)
{
  return *this = mirroring(plane);
}

KyGeMatrix3d& KyGeMatrix3d::setToRotation(double angle, KyGeVector3d const& axis, KyGePoint3d const& centre)
{
  return *this = rotation(angle, axis, centre);
}

KyGeMatrix3d KyGeMatrix3d::translation(KyGeVector3d const& way)
{
  return KyGeMatrix3d().setCoordSystem(KyGePoint3d::kOrigin + way, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis,
                                       KyGeVector3d::kZAxis);
}

KyGeMatrix3d KyGeMatrix3d::mirroring(KyGePlanarEnt const& plane)
{
  KyGeVector3d const normal = plane.normal();
  // Taking away the normal part once reaches the plane, and twice the far side. This holds for a
  // normal of unit length.
  return About(plane.pointOnPlane(),
               [&](KyGeVector3d const& v) { return v - normal * (2 * v.dotProduct(normal)); });
}

KyGeMatrix3d KyGeMatrix3d::rotation(double angle, KyGeVector3d const& axis, KyGePoint3d const& centre)
{
  KyGeVector3d const unit = KyGe::Unit(axis);
  // Without a direction to turn about, the map is the identity.
  if (unit.length() == 0)
    return {};
  double const cosine = std::cos(angle);
  double const sine = std::sin(angle);
  return About(centre, [&](KyGeVector3d const& v) {
    // The parts are v turned within its plane and the share along the axis that the cosine took
    // away. A quarter turn about z sends x to z cross x, which is y.
    return v * cosine + unit.crossProduct(v) * sine + unit * (unit.dotProduct(v) * (1 - cosine));
  });
}

KyGeMatrix3d KyGeMatrix3d::alignCoordSys(KyGePoint3d const& fromOrigin, KyGeVector3d const& fromX,
                                         KyGeVector3d const& fromY, KyGeVector3d const& fromZ,
                                         KyGePoint3d const& toOrigin, KyGeVector3d const& toX,
                                         KyGeVector3d const& toY, KyGeVector3d const& toZ)
{
  // The right factor turns world positions into coordinates of the first system, and the left one
  // places those coordinates in the second.
  return KyGeMatrix3d().setCoordSystem(toOrigin, toX, toY, toZ) *
         KyGeMatrix3d().setCoordSystem(fromOrigin, fromX, fromY, fromZ).inverse();
}

KyGeMatrix3d& KyGeMatrix3d::preMultBy(KyGeMatrix3d const& left)
{
  return *this = left * *this;
}

KyGeMatrix3d KyGeMatrix3d::inverse() const
{
  double const volume = det();
  // Just an exact zero is caught; a nearly flat map gives very large entries.
  if (volume == 0)
    return {};
  KyGeMatrix3d inverse;
  for (int row = 0; row < 3; ++row) {
    // Each row is perpendicular to the other two columns and gives 1 with its own. Doubling x and
    // then shifting it by 6 has the first row 0.5, 0, 0 and the last entry -0.5 * 6 = -3.
    KyGeVector3d const dual =
        Column(*this, (row + 1) % 3).crossProduct(Column(*this, (row + 2) % 3)) / volume;
    inverse.entry[row][0] = dual.x;
    inverse.entry[row][1] = dual.y;
    inverse.entry[row][2] = dual.z;
    inverse.entry[row][3] = -dual.dotProduct(Column(*this, 3));
  }
  return inverse;
}

double KyGeMatrix3d::det() const
{
  return Column(*this, 0).crossProduct(Column(*this, 1)).dotProduct(Column(*this, 2));
}

bool KyGeMatrix3d::isUniScaledOrtho(KyGeTol const& tol) const
{
  // The first column sets the scale: the others must match its length, and different columns must
  // be perpendicular.
  double const square = Column(*this, 0).dotProduct(Column(*this, 0));
  for (int i = 0; i < 3; ++i)
    for (int j = i; j < 3; ++j) {
      double const flaw = Column(*this, i).dotProduct(Column(*this, j)) - (i == j ? square : 0);
      // Written as a negated comparison so that NaN fails, as does a zero matrix, where 0 < 0 is
      // false.
      if (!(std::abs(flaw) < square * tol.equalVector()))
        return false;
    }
  return true;
}

bool KyGeMatrix3d::isEqualTo(KyGeMatrix3d const& other, KyGeTol const& tol) const
{
  for (int axis = 0; axis < 3; ++axis)
    if (!Column(*this, axis).isEqualTo(Column(other, axis), tol))
      return false;
  return (Column(*this, 3) - Column(other, 3)).isZeroLength(tol);
}

KyGeMatrix3d operator*(KyGeMatrix3d const& a, KyGeMatrix3d const& b)
{
  // The origin of b is multiplied as a point to pick up the translation of a, its columns as
  // vectors to avoid it.
  return KyGeMatrix3d().setCoordSystem(a * (b * KyGePoint3d::kOrigin), a * Column(b, 0), a * Column(b, 1),
                                       a * Column(b, 2));
}

KyGePoint3d operator*(KyGeMatrix3d const& matrix, KyGePoint3d const& point)
{
  return KyGePoint3d::kOrigin + matrix * point.asVector() + Column(matrix, 3);
}

KyGeVector3d operator*(KyGeMatrix3d const& matrix, KyGeVector3d const& vector)
{
  return Column(matrix, 0) * vector.x + Column(matrix, 1) * vector.y + Column(matrix, 2) * vector.z;
}
