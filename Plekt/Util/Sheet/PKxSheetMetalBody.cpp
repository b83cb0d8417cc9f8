#include "Plekt/Util/Sheet/PKxSheetMetalBody.h"

#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"

PKxSheetMetalBody::PKxSheetMetalBody(PKxContour outline, double thickness)
    : m_contour(std::move(outline)), m_thickness(thickness)
{
  Validate();
}

PKxSheetMetalBody::PKxSheetMetalBody(PKxContour path, double thickness, KyGeVector3d const& normal)
    : m_contour(std::move(path)), m_thickness(thickness), m_normal(normal), m_path(true)
{
  Validate();
}

void PKxSheetMetalBody::Validate()
{
  std::erase_if(m_contour, [](PKxEdgeBounds const& bound) {
    return bound.GetCurve() == nullptr || bound.GetCurve()->isDegenerate();
  });
  if (!(m_path ? IsChained(m_contour, kResolution) : IsClosed(m_contour, kResolution)))
    return;
  if (m_normal.isZeroLength())
    m_normal = NormalOfFirstArc(m_contour);
  if (m_normal.isZeroLength())
    m_normal = NormalAtFirstCorner(m_contour);
  m_valid = !m_normal.isZeroLength() && std::ranges::all_of(m_contour, [](PKxEdgeBounds const& bound) {
    return bound.GetCurve()->isPlanar();
  });
}
