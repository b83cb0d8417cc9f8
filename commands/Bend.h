#pragma once

#include <optional>
#include <vector>

#include "commands/FeatureOptions.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/features/GYxFeature.h"

class PKxSheetMetalUnfoldStyle;

namespace commands {

// How parallel plates are joined. "First" and "second" go by the order of the edges; a new face is the
// second.
enum class DoubleBend {
  kGeneral = 0,     // from end to end; where two bends don't fit between them, the first plate is cut back
  kFixedEdges = 4,  // the same, but ends that are nearer than the inner radii allow are refused
  kFortyFive = 5,   // a joggle of 45 degrees; the second plate grows or shrinks to it
  kFlatU = 7,       // for ends that face the same way: the second is brought level with the first
  kRoundU = 8,      // the same with one half circle, whatever the radius
};

struct BendOptions {
  // One on the end of each plate, on either skin; or one sharp corner of the sheet, inside or outside.
  std::vector<TJxEDGE> edges;
  std::optional<Value> radius;  // inside; else the part's
  DoubleBend doubleBend = DoubleBend::kGeneral;
  bool flipFixedEdge = false;  // exchanges first and second for a double bend
  bool extendAligned = false;  // a plate grows between the lines of its sides, not square to its end
  ReliefOptions relief;
  TransitionOptions transition;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // of its own, see SheetMetalPart::AddUnfoldStyle
};

class Bend {
public:
  // Of an entry of the browser, a bend or a face that has one:  Bend(part.Entry(L"Bend1"))
  explicit Bend(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> const& Feature() const { return Alive(m_feature); }
  OzeRef<GYxReal> Radius() const;

private:
  OzeRef<GYxFeature> m_feature;
};

// Joins two plates, of one solid or of two, which are trimmed or extended to the bend:
//
//   AddBend(part, {.edges = {part.EdgeAt({50, 25, 1}), part.EdgeAt({60, 25, 10})}, .radius = 3});
Bend AddBend(SheetMetalPart& part, BendOptions const& options);

// For the command of a face: gives its plate what it needs to trim to a bend, and makes that bend.
OzeRef<GYxFeature> NewBendOfPlate(SheetMetalPart const& part, OzeRef<GYxFeature> const& plate,
                                  OzeRef<GYxBody> const& body, BendOptions const& options);

}  // namespace commands
