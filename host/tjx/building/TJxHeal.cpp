#include "host/tjx/building/TJxHeal.h"

#include <BRepCheck_Analyzer.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Shape.hxx>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Settle.h"

namespace tjx {

using namespace occ;

BLxResult heal_auto(TJxBODY const& body)
{
  return Operate([&] {
    RequireAlive(body);
    if (BRepCheck_Analyzer(ShapeOf(body)).IsValid())
      return;
    Change change{ShapeOf(body)};
    Unshare(change);
    ShapeFix_Shape fix(change.shape);
    fix.SetPrecision(get_resabs());
    fix.SetMaxTolerance(get_resfit());
    fix.Perform();
    change.shape = fix.Shape();
    Require(BRepCheck_Analyzer(change.shape).IsValid(), code::kDamagedBody);
    change.history.Then(fix.Context()->History());
    Settle(body, change);
  });
}

}  // namespace tjx
