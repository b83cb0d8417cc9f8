#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class PKxUserSettingsAttribute;

// The bend between two plates, seen from the first, as the cut across bends of release 4 knows it.
class PKxBendExtentInfo_R4 {
public:
  // Not valid without a bend between them, or when its unfold style gives no flat length; that leaves a
  // record with the part's unfold style.
  PKxBendExtentInfo_R4(TJxFACE const& faceA, TJxFACE const& faceB,
                       OzeRef<PKxUserSettingsAttribute> const& settings, double thickness);

  // Of several, side by side, the first.
  TJxFACE GetBendFace() const { return m_bendFaces.empty() ? TJxFACE() : m_bendFaces.front(); }
  // Where the bend meets that plate; false for any other face.
  bool GetEdgesOnFace(TJxFACE const& face, std::vector<TJxEDGE>& edges) const;
  // A copy of the material between the two plates; none unless the record is valid.
  BLxResult ExtractBendBody(TJxBODY& bend) const;

  bool valid = false;
  double bendAngle = 0, innerRadius = 0;
  KyGeVector3d flatOffset;  // in the first plate's plane, across the bend, as long as that is in the flat
  KyGePoint3d axisPoint;
  KyGeVector3d foldAxis;
  // One after the other they take what lies beyond the strip onto the second plate.
  KyGeMatrix3d unrollTranslation, foldRotation;

private:
  TJxFACE m_faceA, m_faceB;
  double m_thickness;
  std::vector<TJxFACE> m_bendFaces;
  std::vector<TJxEDGE> m_edgesA, m_edgesB;
};
