/*
 * Builds plates from sketches and joins two of them by a bend, for tests that measure or backdate
 * the result. The sketch and the search for a plate's near edge share one helper for the point on
 * the skin, so they agree on the side. Joined adds both plates before it looks for their edges.
 */
#include "tests/Plekt/Fixtures/LoosePlates.h"

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "commands/FlatPattern.h"

namespace loose {

using namespace commands;

namespace {

KyGeVector3d Along(Plate const& plate)
{
  return {plate.far.x - plate.near.x, 0, plate.far.y - plate.near.y};
}

// At y = 0.
KyGePoint3d NearOnSkin(SheetMetalPart const& part, Plate const& plate, bool otherSkin)
{
  // The parameter counts in centimetres, the plate in the part's unit. With a thickness of 1,
  // kFoot runs towards -x and its sketched skin lies at z = 0.5, the other at -0.5. Swapping near
  // and far would swap the skins.
  double const half = part.Parameter(L"Thickness")->GetValue() / 2 / part.CentimetresPerUnit();
  return KyGePoint3d(plate.near.x, 0, plate.near.y) +
         Along(plate).normal().crossProduct(KyGeVector3d::kYAxis) * (otherSkin ? half : -half);
}

}  // namespace

Sketch SketchFor(SheetMetalPart& part, Plate const& plate)
{
  return AddSketch(part, KyGePlane(NearOnSkin(part, plate, false), Along(plate), KyGeVector3d::kYAxis));
}

OzeRef<PKxFaceFeature> Add(SheetMetalPart& part, Plate const& plate, FaceOptions const& options)
{
  Sketch sketch = SketchFor(part, plate);
  sketch.AddRectangle({0, plate.fromY}, {Along(plate).length(), plate.toY});
  return AddFace(part, sketch, options);
}

TJxEDGE NearEdge(SheetMetalPart const& part, Plate const& plate, bool otherSkin)
{
  return part.EdgeAt(NearOnSkin(part, plate, otherSkin) + KyGeVector3d(0, (plate.fromY + plate.toY) / 2, 0));
}

SheetMetalPart Joined(Plate const& first, Plate const& second, BendOptions options, SheetMetalPart part)
{
  Add(part, first);
  Add(part, second);
  // Edges that the caller put in the options are replaced.
  options.edges = {NearEdge(part, first), NearEdge(part, second)};
  AddBend(part, options);
  return part;
}

void Backdate(SheetMetalPart& part, Bend const& bend, std::int32_t connection, std::int32_t relief)
{
  bend.Feature()
      ->GetState<PKxBendConnectionState>(PKxBend::kConnection)
      ->GetConstraint()
      ->SetBirthday(connection);
  bend.Feature()->GetState<PKxBendReliefState>(PKxBend::kRelief)->GetConstraint()->SetBirthday(relief);
  double const radius = bend.Radius()->GetValue() / part.CentimetresPerUnit();
  // Away and back after the birthdays are set: the radius ends as it was, but has changed under
  // them.
  part.Set(bend.Radius(), radius * 1.1);
  part.Set(bend.Radius(), radius);
}

// Unfolds a copy, so the part itself gets no flat pattern. Sides of 10 and 14 give 14 in either
// order, but the plates must be 10 wide.
double BlankLength(SheetMetalPart const& part)
{
  SheetMetalPart copy = sheets::SavedAndLoaded(part);
  std::optional<Blank> const blank = AddFlatPattern(copy).Read();
  // One of its two sides is the plates' width.
  return blank ? blank->length + blank->width - 10 : 0;
}

}  // namespace loose
