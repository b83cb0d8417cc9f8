// A tool that is defined once and stamped into the sheet wherever a punch asks for it.
//
// It has coordinates of its own: z = 0 is the face that is punched, and the sheet lies below. A boss:
//
//   PunchTool boss = AddPunchTool(part, {.name = L"Boss", .punchId = L"B12"});
//   Sketch outside = boss.AddSketch(), inside = boss.AddSketch();
//   outside.AddCircle({0, 0}, 6);
//   inside.AddCircle({0, 0}, 5);
//   boss.Join(outside, L"Thickness + Depth");
//   boss.Cut(inside, L"Depth");
//   boss.AddPlan({0, 0}).AddCircle({0, 0}, 6);
#pragma once

#include <cstdint>
#include <string>

#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/Sketch.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint2d.h"

namespace commands {

struct PunchToolOptions {
  std::wstring name;     // one of its own in the part
  std::wstring punchId;  // by which the shop knows it; may be empty
};

// A handle: copies stand for the same tool.
class PunchTool {
public:
  enum Argument : std::size_t { kPlacement, kBody, kAcrossBends, kPlanWire, kThickness, kDepth };

  // The tool with this name, as after loading a part.
  PunchTool(SheetMetalPart const& part, std::wstring const& name);

  Sketch AddSketch(KyGePlane const& plane = {});

  // Sweep the region of one of its sketches against that sketch's normal. The distance may name `Thickness`,
  // and `Depth`, which each punch gives; so may the dimensions of its sketches. A punch does them in this
  // order. Those that are there follow at the next update, also when a sketch of the tool changes.
  void Cut(Sketch const& sketch, Value const& distance);
  void Join(Sketch const& sketch, Value const& distance);

  // Its one view from above, with the point that goes onto each centre. What is drawn into it is the outline
  // by which a blank shows the punches made from then on.
  Sketch AddPlan(KyGePoint2d const& locator);
  // Empty until then.
  OzeRef<GYxPlanarSketch> Plan() const;

  OzeRef<GYxComplexTemplate> const& Template() const { return Alive(m_template); }

private:
  void AddExtrusion(Sketch const& sketch, Value const& distance, GYxOperationEnumValue operation);

  OzeRef<GYxComplexTemplate> m_template;
  double m_centimetresPerUnit;
};

PunchTool AddPunchTool(SheetMetalPart& part, PunchToolOptions const& options);

// For commands that change something in this fragment. If it is a tool's, its punches have to follow, and
// they lie outside of its graph.
void MarkPunchesOf(OzeRef<GYxFragment> const& tool);

namespace code {
inline constexpr std::uint32_t kToolNameTaken = 0xE0261C12;
inline constexpr std::uint32_t kNotOfTheTool = 0xE0261C13;
inline constexpr std::uint32_t kToolHasPlan = 0xE0261C16;
}  // namespace code

}  // namespace commands
