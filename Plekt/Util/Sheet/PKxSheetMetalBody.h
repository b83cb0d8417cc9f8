#pragma once

#include "Plekt/Util/Sheet/PKxEdgeBounds.h"
#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxPartition.h"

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

  // ---- The slab of a closed outline, half the thickness to either side of it

  // The face on the side of the normal, one for each bound, and the other face; 0 unless it is valid.
  int GetFaceCount() const { return m_valid ? ContourSize() + 2 : 0; }
  // The border of a face. False when there is no such face, or a bound is neither straight nor circular.
  bool GetFaceWire(int face, std::vector<KyGePoint3d>& points,
                   std::vector<std::unique_ptr<KyGeCurve3d>>& curves) const;
  BLxResult MakeSolidBody(OzeRef<TJxPartition> const& partition, TJxBODY& slab) const;

private:
  void Validate();

  bool m_valid = false;
  PKxContour m_contour;
  double m_thickness;
  KyGeVector3d m_normal;
  bool m_path = false;
};
