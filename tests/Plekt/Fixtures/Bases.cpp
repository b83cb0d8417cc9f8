/*
 * Builds the sheets that a part can begin with and describes them in words. Each Add draws its
 * step on the step's plane and returns the flange, roll or rip that it made, not the bends that
 * may follow. Ducts and boxes are first extruded as plain solids, then ripped open and then bent.
 * Each of these stages finds its faces and edges by points worked out from the step's sizes, so a
 * change to a shape or to the order of stages has to keep those points on the body.
 */
#include "tests/Plekt/Fixtures/Bases.h"

#include <cmath>
#include <ostream>

#include "commands/Bend.h"
#include "commands/ContourFlange.h"
#include "commands/ContourRoll.h"
#include "commands/Extrusion.h"
#include "commands/Rip.h"
#include "host/tjx/queries/TJxQueries.h"

namespace recipes {

using namespace commands;

OzeRef<GYxNode> Add(SectionStep const& step, SheetMetalPart& part)
{
  Sketch sketch = AddSketch(part, step.plane);
  return AddContourFlange(part, {.path = sketch.AddPolyline(step.path), .distance = step.distance}).Feature();
}

OzeRef<GYxNode> Add(TurnedStep const& step, SheetMetalPart& part)
{
  Sketch sketch = AddSketch(part, step.plane);
  return AddContourRoll(part, {.path = sketch.AddPolyline(step.path),
                               .axis = sketch.AddLine({0, 0}, {0, 1}),
                               .angle = step.angle})
      .Feature();
}

// ---- Closed shapes

namespace {

// Takes x and y in the plane's own axes and the height along its normal, so the pick points hold
// however the plane is turned.
KyGePoint3d InSpace(KyGePlane const& plane, double x, double y, double height)
{
  KyGePoint3d origin;
  KyGeVector3d along, up;
  plane.getCoordSystem(origin, along, up);
  return origin + along * x + up * y + plane.normal() * height;
}

// The same walls, so much further in.
std::vector<KyGePoint2d> Shrunk(std::vector<KyGePoint2d> const& outline, double by)
{
  // Moves each corner to where its two walls meet after both have moved in. At a right angle the
  // normals (1, 0) and (0, 1) have the product 0, so a depth of 2 moves the corner by (2, 2). The
  // outline must be counter-clockwise, or it grows, and must not double back on itself, or the
  // divisor becomes 0.
  std::vector<KyGePoint2d> inner;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    auto const inwardFrom = [&](std::size_t from) {
      return (outline[(from + 1) % outline.size()] - outline[from % outline.size()]).normal().perpVector();
    };
    // Adding the size before taking 1 keeps the unsigned index from wrapping below zero at the
    // first corner.
    KyGeVector2d const before = inwardFrom(i + outline.size() - 1), after = inwardFrom(i);
    inner.push_back(outline[i] + (before + after) * (by / (1 + before.dotProduct(after))));
  }
  return inner;
}

OzeRef<GYxNode> Open(DuctStep const& step, SheetMetalPart& part)
{
  auto const onFirstWall = [&](double height) {
    KyGePoint2d const middle = step.outline[0] + (step.outline[1] - step.outline[0]) * 0.5;
    return InSpace(step.plane, middle.x, middle.y, height);
  };
  // With the face alone the whole wall is taken out. A start on the lower edge makes a slit, and
  // an end at another fraction of the upper edge makes it slanted.
  RipOptions rip{.face = part.FaceAt(onFirstWall(step.length / 2)), .gap = step.gap};
  if (step.opening != DuctStep::kWallOut)
    rip.from = {part.EdgeAt(onFirstWall(0)), 0.5};
  if (step.opening == DuctStep::kSlantedSlit)
    rip.to = {part.EdgeAt(onFirstWall(step.length)), 0.3};
  return AddRip(part, rip).Feature();
}

}  // namespace

OzeRef<GYxNode> Add(DuctStep const& step, SheetMetalPart& part)
{
  Sketch section = AddSketch(part, step.plane);
  // Two outlines in one sketch, one inside the other, make the extrusion a tube. The inner radius
  // is smaller by the thickness, so the wall stays even round the corner: 5 outside and 1 thick
  // gives 4 inside.
  for (double const depth : {0.0, step.thickness}) {
    std::vector<KyGePoint2d> const walls = Shrunk(step.outline, depth);
    if (step.outerRadius > 0)
      section.AddRoundedRectangle(walls[0], walls[2], step.outerRadius - depth);
    else
      section.AddPolygon(walls);
  }
  AddExtrusion(part, section, {.distance = step.length});

  auto const corner = [&](KyGePoint2d const& at) {
    return part.EdgeAt(InSpace(step.plane, at.x, at.y, step.length / 2));
  };
  bool const opensCorner = step.opening == DuctStep::kCorner;
  OzeRef<GYxNode> const rip =
      opensCorner ? AddCornerRip(part, {.edges = {corner(step.outline[0])}, .gap = step.gap}).Feature()
                  : Open(step, part);
  // Starts at 1 when corner 0 was ripped, since there is no edge left to bend there. Round ducts
  // have their bends already.
  for (std::size_t i = opensCorner; step.outerRadius == 0 && i < step.outline.size(); ++i)
    AddBend(part, {.edges = {corner(step.outline[i])}});
  return rip;
}

namespace {

// Each side face of the box is as far from a corner of its floor as the depth.
void DrawWhole(BoxStep const& step, SheetMetalPart& part)
{
  // The second pass starts one thickness higher and further in but is just as tall, so it runs out
  // through the top. Floor and walls remain, and the box is open.
  for (auto const& [depth, operation] : {std::pair(0.0, kJoin), {step.thickness, kCut}}) {
    KyGePoint3d origin;
    KyGeVector3d along, across;
    step.plane.getCoordSystem(origin, along, across);
    Sketch sketch = AddSketch(part, KyGePlane(origin + step.plane.normal() * depth, along, across));
    sketch.AddRoundedRectangle({depth, depth}, {step.length - depth, step.width - depth},
                               std::max(0.0, step.outerRadius - depth));
    AddExtrusion(part, sketch, {.distance = step.height, .operation = operation});
  }
}

// Two channels that cross are cut down to what both enclose.
void DrawCrossed(BoxStep const& step, SheetMetalPart& part)
{
  KyGePoint3d origin;
  KyGeVector3d along, across;
  step.plane.getCoordSystem(origin, along, across);
  double const t = step.thickness, r = step.outerRadius, h = step.height, beyond = 2 * (r + t);
  // Both channels are joined before either intersection. Each one sticks out of the box by beyond
  // at both ends, and only the other's full outline trims that away; a channel joined after that
  // outline had done its work would keep its ends.
  for (GYxOperationEnumValue const operation : {kJoin, kIntersect}) {
    for (bool const isAlong : {true, false}) {
      double const w = isAlong ? step.length : step.width, length = isAlong ? step.width : step.length;
      KyGePoint2d const left(r, r), right(w - r, r);
      std::vector<Sketch::Corner> outline{{{0, h}}, {{0, r}, left}, {{r, 0}}, {{w - r, 0}, right},
                                          {{w, r}}, {{w, h}}};
      // The way back along the inside turns the outline into a channel of thickness t, with inner
      // bends of r - t about the same centres. Without it the outline encloses everything between
      // the walls, as the intersection needs.
      if (operation == kJoin)
        outline.insert(outline.end(), {{{w - t, h}},
                                       {{w - t, r}, right, true},
                                       {{w - r, t}},
                                       {{r, t}, left, true},
                                       {{t, r}},
                                       {{t, h}}});
      KyGeVector3d const way = isAlong ? across : along;
      Sketch section =
          AddSketch(part, KyGePlane(origin - way * beyond, isAlong ? along : across, step.plane.normal()));
      section.AddOutline(outline);
      // The plane's normal is along x up, which points against across, so that channel has to be
      // reversed to run over the box. For the other one, across x up already points along.
      AddExtrusion(part, section,
                   {.distance = length + 2 * beyond, .operation = operation, .reversed = isAlong});
    }
  }
}

}  // namespace

OzeRef<GYxNode> Add(BoxStep const& step, SheetMetalPart& part)
{
  step.drawn == BoxStep::kBentFloor ? DrawCrossed(step, part) : DrawWhole(step, part);

  // A point of each corner, this far in from where its sharp faces would meet.
  auto const corners = [&](double inward, double height) {
    std::vector<KyGePoint3d> points;
    for (double const x : {inward, step.length - inward}) {
      for (double const y : {inward, step.width - inward})
        points.push_back(InSpace(step.plane, x, y, height));
    }
    return points;
  };
  bool const isRound = step.drawn == BoxStep::kRoundWithout || step.drawn == BoxStep::kRoundSlit;
  // How far the middle of a round corner lies in from the sharp one, in x and in y: 2.93 for a
  // radius of 10.
  double const halfway = step.outerRadius * (1 - std::sqrt(0.5));
  CornerRipOptions rip{.type = step.type, .gap = step.gap, .reversed = step.reversed};
  if (!isRound) {
    for (KyGePoint3d const& point : corners(0, 0.6 * step.height))
      rip.edges.push_back(part.EdgeAt(point));
  }
  if (step.outerRadius > 0) {
    // On a round upright these are the arcs where it meets the floor. With a bent floor they are
    // the curves where two bends cross, which lie equally far in along all three axes.
    for (KyGePoint3d const& point : corners(halfway, isRound ? 0 : halfway))
      rip.edges.push_back(part.EdgeAt(point));
  }
  OzeRef<GYxNode> const feature = AddCornerRip(part, rip).Feature();
  // The rip above has parted each round upright from the floor. Now it is taken out whole, or slit
  // from the middle of its top edge.
  for (std::size_t i = 0; isRound && i < 4; ++i) {
    RipOptions opening{.face = part.FaceAt(corners(halfway, 0.6 * step.height)[i]), .gap = step.gap};
    if (step.drawn == BoxStep::kRoundSlit)
      opening.from = {part.EdgeAt(corners(halfway, step.height)[i]), 0.5};
    AddRip(part, opening);
  }

  double const t = step.thickness;
  // Middles of the inner edges between floor and walls, first the two walls at the ends of the
  // length, then the other two.
  std::vector<KyGePoint2d> feet{{t, step.width / 2},
                                {step.length - t, step.width / 2},
                                {step.length / 2, t},
                                {step.length / 2, step.width - t}};
  if (step.reversed)  // the walls that are covered come first
    std::ranges::rotate(feet, feet.begin() + 2);
  for (KyGePoint2d const& foot : feet) {
    if (step.drawn != BoxStep::kBentFloor)
      AddBend(part, {.edges = {part.EdgeAt(InSpace(step.plane, foot.x, foot.y, t))}});
  }
  return feature;
}

// ---- In words

std::ostream& operator<<(std::ostream& out, KyGePoint2d const& point)
{
  return out << '{' << point.x << ", " << point.y << '}';
}

void Print(std::ostream& out, SectionStep const& step)
{
  out << "section";
  for (KyGePoint2d const& corner : step.path)
    out << ' ' << corner;
  out << ", drawn out by " << step.distance;
}

void Print(std::ostream& out, TurnedStep const& step)
{
  out << "section";
  for (KyGePoint2d const& corner : step.path)
    out << ' ' << corner;
  out << ", turned by " << step.angle;
}

void Print(std::ostream& out, DuctStep const& step)
{
  // The opening is printed as its number: a slanted slit appears as 2.
  out << "duct " << step.length << " long, outer radius " << step.outerRadius << ", opening " << step.opening
      << ' ' << step.gap << ", outline";
  for (KyGePoint2d const& corner : step.outline)
    out << ' ' << corner;
}

void Print(std::ostream& out, BoxStep const& step)
{
  out << "box " << step.length << " x " << step.width << " x " << step.height << ", drawn " << step.drawn
      << ", outer radius " << step.outerRadius << ", rip " << step.type << (step.reversed ? " reversed" : "")
      << ' ' << step.gap;
}

}  // namespace recipes
