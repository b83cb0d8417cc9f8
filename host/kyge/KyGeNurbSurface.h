/*
 * Wraps spline surface data behind a shared pointer to const, so holders of the same data cannot
 * alter it for one another through that pointer; a changed surface needs new data.
 */
#pragma once

#include <memory>

#include "host/kyge/KyArray.h"
#include "host/kyge/KyGeSurface.h"

struct KyGeSplineSurfaceData;

// Any surface that is no plane, cylinder or cone. The kernel makes them.
class KyGeNurbSurface : public KyGeSurface {
public:
  explicit KyGeNurbSurface(std::shared_ptr<KyGeSplineSurfaceData const> data) : m_data(std::move(data)) {}

  KyGe::EntityId type() const override { return KyGe::kNurbSurface; }
  KyGeNurbSurface* copy() const override;
  KyGePoint2d paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGePoint3d evalPoint(KyGePoint2d const& uv) const override;
  KyGeVector3d normalAt(KyGePoint2d const& uv) const override;
  KyGeNurbSurface& transformBy(KyGeMatrix3d const& matrix) override;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;

  // Dereferences without a test, so the object must hold data. The reference lasts while some
  // owner keeps that data alive.
  KyGeSplineSurfaceData const& data() const { return *m_data; }

private:
  std::shared_ptr<KyGeSplineSurfaceData const> m_data;
};
