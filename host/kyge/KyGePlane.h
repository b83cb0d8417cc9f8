#pragma once

#include "host/kyge/KyGeSurface.h"

class KyGeLine3d;
class KyGeLinearEnt3d;
class KyGePlane;
class OzeStream;

// A plane with a coordinate system: orthonormal axes, right-handed with the normal. Its parameters are
// centimetres along the axes.
class KyGePlanarEnt : public KyGeSurface {
public:
  KyGeVector3d normal() const { return m_normal; }
  KyGePoint3d pointOnPlane() const { return m_origin; }
  void getCoordSystem(KyGePoint3d& origin, KyGeVector3d& axis1, KyGeVector3d& axis2) const;

  // Positive on the side of the normal.
  double signedDistanceTo(KyGePoint3d const& point) const { return (point - m_origin).dotProduct(m_normal); }
  double distanceTo(KyGePoint3d const& point) const;
  // Both hold for either sense of the normals.
  bool isParallelTo(KyGePlanarEnt const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isCoplanarTo(KyGePlanarEnt const& other, KyGeTol const& tol = KyGeContext::gTol) const;

  KyGePoint2d paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGePoint3d evalPoint(KyGePoint2d const& uv) const override;
  KyGeVector3d normalAt(KyGePoint2d const&) const override { return m_normal; }
  // Carries the normal and the first axis along; under a mirror the second axis gives way.
  KyGePlanarEnt& transformBy(KyGeMatrix3d const& matrix) override;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;

protected:
  KyGePlanarEnt(KyGePoint3d const& origin, KyGeVector3d const& normal, KyGeVector3d const& axis1);

private:
  // A constructor would normalize the axes again, and might change their last digits.
  friend void OzeLoadData(KyGePlane& plane, OzeStream& stream);

  KyGePoint3d m_origin;
  KyGeVector3d m_normal, m_axis1, m_axis2;
};

class KyGePlane : public KyGePlanarEnt {
public:
  // Through the origin, with the axes x and y.
  KyGePlane();
  // The first axis is normal.perpVector(): sketches and dimensions stand on that choice.
  KyGePlane(KyGePoint3d const& point, KyGeVector3d const& normal);
  // Keeps the direction of the first axis and the side of the second.
  KyGePlane(KyGePoint3d const& origin, KyGeVector3d const& axis1, KyGeVector3d const& axis2);
  // The axes lead from the first point to the other two.
  KyGePlane(KyGePoint3d const& origin, KyGePoint3d const& onAxis1, KyGePoint3d const& third);

  KyGe::EntityId type() const override { return KyGe::kPlane; }
  KyGePlane* copy() const override;

  // False when parallel.
  bool intersectWith(KyGePlanarEnt const& other, KyGeLine3d& line,
                     KyGeTol const& tol = KyGeContext::gTol) const;
  // A segment counts only within its ends.
  bool intersectWith(KyGeLinearEnt3d const& line, KyGePoint3d& point,
                     KyGeTol const& tol = KyGeContext::gTol) const;
};
