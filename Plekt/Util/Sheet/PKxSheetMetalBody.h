#pragma once

#include "Plekt/Util/Sheet/PKxEdgeBounds.h"

// A planar outline with a thickness, from which a bend or connection body is built. Bounds without length are
// dropped; the others must chain, and give a normal.
class PKxSheetMetalBody {
public:
  // A closed outline.
  PKxSheetMetalBody(PKxContour outline, double thickness);
  // An open path. A zero normal is found from the path.
  PKxSheetMetalBody(PKxContour path, double thickness, KyGeVector3d const& normal);

  bool IsValidBody() const { return m_valid; }
  bool IsPath() const { return m_path; }
  PKxEdgeBounds Contour(int index) const { return m_contour.at(index); }
  int ContourSize() const { return static_cast<int>(m_contour.size()); }
  double Thickness() const { return m_thickness; }
  KyGeVector3d Normal() const { return m_normal; }

private:
  void Validate();

  bool m_valid = false;
  PKxContour m_contour;
  double m_thickness;
  KyGeVector3d m_normal;
  bool m_path = false;
};
