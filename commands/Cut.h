// Openings and pockets, drawn in a sketch.
//
//   Sketch window = AddSketch(part, part.FaceAt({25, 50, 1}));
//   window.AddRectangle({40, 40}, {62, 60});
//   AddCut(part, window, {.acrossBends = true});
#pragma once

#include <optional>

#include "Plekt/Main/Feature/GYxVersionAttribute.h"
#include "commands/SheetMetalPart.h"
#include "commands/Sketch.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {

struct CutOptions {
  std::optional<Value> distance;  // above 0; else the sheet's thickness, which it follows
  bool throughAll = false;        // in place of a distance
  bool reversed = false;          // along the sketch's normal; else against it, into the face
  // The outline runs on round each bend as it would lie in the blank. The sketch must lie on a face, and the
  // cut goes into that, one thickness at most. An island goes too.
  bool acrossBends = false;
  // With square walls, and as wide as the shadow of all that is taken between the skins: a drill fits that
  // was set aslant. It wins over `acrossBends`.
  bool normalToSheet = false;

  // For cuts as older documents hold them. Without a release it is one of release 4.
  std::int32_t birthday = GYxFeature::kCurrentVersion;
  std::optional<std::int16_t> release = GYxVersionAttribute::kCurrent;
};

// A handle: copies stand for the same cut.
class Cut {
public:
  explicit Cut(OzeRef<GYxFeature> const& feature) : m_feature(feature) {}
  // The cut with this label, such as L"Cut2", as after loading a part.
  Cut(SheetMetalPart const& part, std::wstring const& label);

  OzeRef<GYxReal> Distance() const;
  OzeRef<GYxFeature> const& Node() const { return Alive(m_feature); }

private:
  OzeRef<GYxFeature> m_feature;
};

// Takes the region of the sketch out of the solid that the sketch lies on, else out of the part's first.
Cut AddCut(SheetMetalPart& part, Sketch const& sketch, CutOptions const& options = {});

}  // namespace commands
