/*
 * Reshapes a stretch of the blank's outline with wall sheets that limit what is cut away and what
 * is filled in. Walls are swept from wires on the front skin and turned to face away from the
 * material. The blank is then worked on in place, first to remove and then to add, and in the
 * adding pass two large faces in the skin planes bound the new material. After a failure the first
 * result is kept.
 */
#include "Plekt/FlatPattern/Replacement/PKxReliefWalls.h"

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxToolBodies.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFillDrain.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

// A square in the plane that reaches well beyond the walls. An unbounded face would be crossed with every
// hole of the blank.
BLxResult MakeSkinAround(std::vector<TJxBODY> const& walls, KyGePlane const& plane, TJxBODY& skin)
{
  KyGeExtents3d box;
  for (TJxBODY const& wall : walls)
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(wall))
      box.addPoint(tjx::get_position(vertex));
  KyGeVector3d const diagonal = box.maxPoint - box.minPoint;
  KyGePoint3d const centre = (box.minPoint + diagonal / 2).orthoProject(plane);
  // The corners lie two diagonals from the centre, which puts the sides about 1.41 diagonals away.
  // With a diagonal of 10 the sides are 14.1 from the centre, and the wall vertices at most 5.
  KyGeVector3d const x = plane.normal().perpVector().normal() * (2 * diagonal.length());
  KyGeVector3d const y = plane.normal().crossProduct(x);
  BLxResult const outlined =
      tjx::build_wire(true, {centre + x, centre + y, centre - x, centre - y}, {}, skin);
  return outlined.IsOk() ? tjx::cover_wires(skin) : outlined;
}

// A copy of all that the blank has about the box.
BLxResult MakeExcerpt(KyGeExtents3d const& box, KyGePlane const& front, double thickness,
                      TJxBODY const& blank, TJxBODY& excerpt)
{
  // The disc starts one thickness above the front and is extruded by three, so it ends one
  // thickness below the back. With a thickness of 2 it runs from +2 to -4, and the sheet from 0 to
  // -2.
  KyGeCircArc3d const circle(box.center().orthoProject(front) + front.normal() * thickness, front.normal(),
                             box.diagonal() / 2 + thickness);
  TJxBODY around;
  BLxResult result = tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, around);
  if (result.IsOk())
    result = TJxExtrude(around, front.normal() * (-3 * thickness)).compute();
  result.KeepFirst(tjx::copy_body(blank, excerpt));
  return result.IsOk() ? tjx::intersect(around, excerpt) : result;
}

}  // namespace

BLxResult MakeRuledSheetAlong(TJxBODY const& wire, KyGeVector3d const& way, TJxBODY& sheet)
{
  BLxResult const swept = tjx::sweep_profile_vec_to_single_sided_sheet(wire, way);
  // The sweep works on the wire's own body, so after a success both handles name the sheet. After
  // a failure `sheet` is empty.
  sheet = swept.IsOk() ? wire : TJxBODY();
  return swept;
}

BLxResult MakeWallAlong(TJxBODY const& wire, KyGeVector3d const& through, TJxBODY& wall)
{
  // Twice `through`, moved back by a quarter of it: with a thickness of 2 the wall runs from 0.5
  // above the front to 1.5 below the back.
  BLxResult result = MakeRuledSheetAlong(wire, through * 2, wall);
  if (result.IsOk())
    result = tjx::transform_body(wall, KyGeMatrix3d::translation(through / -4));
  // Tangent × way points into the material on the left, so the reversal turns the normal outward.
  return result.IsOk() ? tjx::reverse_body(wall) : result;
}

BLxResult FillDrainWithLimits(bool adds, std::vector<TJxBODY> const& walls,
                              std::vector<TJxBODY> const& bounds, TJxBODY const& blank,
                              TJxBODY const& excerpt)
{
  if (walls.empty())
    return {};
  TJxFillDrain operation;
  operation.set_blank_body(blank);
  operation.set_excerpt(excerpt);
  for (TJxBODY const& wall : walls)
    operation.set_limiting_entity(wall, adds ? TJxFillDrain::Add : TJxFillDrain::Remove, adds);
  for (TJxBODY const& bound : bounds)
    operation.set_limiting_entity(bound, adds ? TJxFillDrain::Bound : TJxFillDrain::Remove, !adds);
  BLxResult const result = operation.compute();
  return result == tjx::code::kFillDrainChangedNothing ? BLxResult() : result;
}

BLxResult BringOutlineToWalls(std::vector<TJxBODY> const& walls, std::vector<TJxEDGE> const& stretch,
                              KyGePlane const& front, TJxUnfold const& unfolder)
{
  TJxBODY const blank = tjx::get_body(stretch.front());
  double const thickness = unfolder.get_thickness();
  KyGePlane const back(front.pointOnPlane() - front.normal() * thickness, -front.normal());
  std::vector<TJxBODY> skins(2);
  BLxResult result = MakeSkinAround(walls, front, skins[0]);
  result.KeepFirst(MakeSkinAround(walls, back, skins[1]));
  KyGeExtents3d box;
  for (TJxBODY const& wall : walls)
    box.addExt(tjx::get_entity_box(wall));
  for (TJxEDGE const& edge : stretch)
    box.addExt(tjx::get_entity_box(edge));
  // The excerpt is made anew in each pass, because the removal may have changed the blank that it
  // copies.
  for (bool const adds : {false, true}) {
    TJxBODY excerpt;
    if (result.IsOk() && unfolder.lies_over_itself())
      result = MakeExcerpt(box, front, thickness, blank, excerpt);
    if (result.IsOk())
      result = FillDrainWithLimits(adds, walls, adds ? skins : std::vector<TJxBODY>(), blank, excerpt);
  }
  return result;
}
