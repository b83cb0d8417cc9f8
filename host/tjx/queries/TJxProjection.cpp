/*
 * Hands the face's shape and the converted direction to the area integral; 0.0 is the answer when
 * that fails.
 */
#include "host/tjx/queries/TJxProjection.h"

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Settle.h"
#include "host/tjx/occ/queries/Integrals.h"

double tjx::get_projected_area(TJxFACE const& face, KyGeVector3d const& direction)
{
  return occ::Ask(0.0, [&] { return occ::ProjectedArea(occ::ShapeOf(face), KyGe::ToOcc(direction)); });
}
