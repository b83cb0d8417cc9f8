/*
 * Wraps a whole straight slab round an axis in one operation on its body. The values must be set
 * before compute is called, which checks them against each other and against the slab, then gives
 * each zone of the undivided sheet the same fold.
 */
#include "host/tjx/sheet/TJxRefoldBendPart.h"

#include <cmath>
#include <numbers>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/sheet/SheetMap.h"
#include "host/tjx/queries/TJxMeasure.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

using namespace tjx;
using namespace tjx::occ;

TJxRefoldBendPart::TJxRefoldBendPart(TJxBODY const& slab, TJxTagManager* tags) : m_slab(slab), m_tags(tags) {}

void TJxRefoldBendPart::set_bend_values(KyGeVector3d const& extrusion, double radius,
                                        KyGePoint3d const& neutral, KyGeVector3d const& toAxis, double angle)
{
  m_extrusion = extrusion;
  m_radius = radius;
  m_neutral = neutral;
  m_toAxis = toAxis.normal();
  // The sign is dropped, as the direction to the axis alone says which way the slab rolls.
  m_angle = std::abs(angle);
}

BLxResult TJxRefoldBendPart::compute()
{
  return Operate({m_slab}, [&] {
    RequireAlive(m_slab);
    // The extrusion must be as long as the arc: radius 50 and a quarter turn need 78.54.
    Require(m_angle < 2 * std::numbers::pi - get_resnor() && m_extrusion.isPerpendicularTo(m_toAxis) &&
                std::abs(m_extrusion.length() - m_radius * m_angle) < get_resabs(),
            code::kImpossibleBend);
    // Measured from the neutral point, the slab's farthest point towards the axis must stay short
    // of it.
    Require((get_entity_extrema(m_slab, m_toAxis) - m_neutral).dotProduct(m_toAxis) < m_radius - get_resabs(),
            code::kRollReachesAxis);

    Wrap const wrap{Wrap::Fold,
                    KyGe::ToOcc(m_neutral).XYZ(),
                    KyGe::ToOccDir(m_extrusion).XYZ(),
                    KyGe::ToOccDir(-m_toAxis).XYZ(),
                    m_radius,
                    m_angle};
    SheetParting const whole(ShapeOf(m_slab), {});
    SheetLayout layout;
    layout.zones.resize(whole.ZoneCount(), {wrap});
    SettleSheet(m_slab, whole, layout, MapSheet(m_slab, whole, layout), m_tags);
  });
}
