// Gives a sheet a thickness.
//
//   TJxThicken thicken(false, true, &names);
//   BLxResult const result = thicken.compute(0.1, sheet);
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxTagManager;

class TJxThicken {
public:
  /// `symmetric`: half to each side. Else `firstSide`: along the normals; neither: against them.
  TJxThicken(bool symmetric, bool firstSide, TJxTagManager* tags = nullptr)
      : m_behind(symmetric   ? 0.5
                 : firstSide ? 0
                             : 1),
        m_tags(tags)
  {
  }

  /// The sheet, whose faces must run smoothly into each other, becomes a solid behind its handle. The side
  /// faces stand square on it. Planes, cylinders and cones stay what they are, and so does a developable.
  ///
  /// Both skins have the marks of the sheet. The tag manager hears of each face of the skin that the normals
  /// point to as `StartCap`, of its twin as `EndCap`, and of each side face as `Lateral`.
  ///
  /// After `kTooCurved` or `kNoSurface` the sheet is as it was.
  BLxResult compute(double thickness, TJxBODY& sheet);
  /// The solid is to be the tool of a boolean: free-form side faces are fitted within 5e-8 only, with far
  /// fewer poles.
  TJxThicken& AsTool()
  {
    m_asTool = true;
    return *this;
  }
  /// The faces that were too curved.
  std::vector<TJxFACE> const& GetErrorProgenitorFaces() const { return m_tooCurved; }

private:
  double m_behind;  ///< the share of the thickness that lies against the normals
  TJxTagManager* m_tags;
  bool m_asTool = false;
  std::vector<TJxFACE> m_tooCurved;
};
