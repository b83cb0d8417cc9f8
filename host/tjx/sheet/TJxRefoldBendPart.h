#pragma once

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxTagManager;

/// Rolls a straight slab about an axis, in place; its entities keep records and marks. Planes along the slab
/// become true planes, cylinders and cones, its bends tori.
class TJxRefoldBendPart {
public:
  explicit TJxRefoldBendPart(TJxBODY const& slab, TJxTagManager* tags = nullptr);

  /// The slab runs from the section through `neutral`, which stays, along `extrusion`, radius x |angle| far.
  /// The axis lies `radius` from `neutral` towards `toAxis`, square to the extrusion.
  void set_bend_values(KyGeVector3d const& extrusion, double radius, KyGePoint3d const& neutral,
                       KyGeVector3d const& toAxis, double angle);

  /// `kImpossibleBend` for values that don't fit each other or make a full turn, `kRollReachesAxis` for a
  /// slab that is as deep as the radius. It is then as it was.
  BLxResult compute();

private:
  TJxBODY m_slab;
  TJxTagManager* m_tags;
  KyGeVector3d m_extrusion, m_toAxis;
  KyGePoint3d m_neutral;
  double m_radius = 0, m_angle = 0;
};
