#include "host/tjx/building/TJxHeal.h"

#include <BRepCheck_Analyzer.hxx>
#include <BRep_Tool.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Shape.hxx>
#include <algorithm>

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
    // The library bridges any gap by a tolerance, whatever limit it is given.
    double const widest = std::max(get_resfit(), BRep_Tool::MaxTolerance(change.shape, TopAbs_VERTEX));
    Unshare(change);
    ShapeFix_Shape fix(change.shape);
    fix.SetPrecision(get_resabs());
    fix.SetMaxTolerance(get_resfit());
    fix.Perform();
    change.shape = fix.Shape();
    Require(BRepCheck_Analyzer(change.shape).IsValid() &&
                BRep_Tool::MaxTolerance(change.shape, TopAbs_VERTEX) <= widest,
            code::kDamagedBody);
    change.history.Then(fix.Context()->History());
    Settle(body, change);
  });
}

}  // namespace tjx
