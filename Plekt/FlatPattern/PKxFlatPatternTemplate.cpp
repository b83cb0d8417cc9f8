/*
 * Builds the template from which flat-pattern features are made: its compute function, icon,
 * browser text and arguments. The thickness comes first with its default value, then the table in
 * Rows supplies the others in order. Compute code addresses arguments by position, so the table
 * and the Argument enumeration have to agree.
 */
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"

#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxInstance.h"
#include "host/oze/OzeSegment.h"

namespace {

constexpr std::uint32_t kIcon = 2064;
constexpr std::uint32_t kBrowserText = 0x602605BC;
constexpr std::uint32_t kThicknessLabel = 0x602605B4;
constexpr std::uint32_t kPlainLabel = 0x60260B06;  // its text is its argument

// A label comes either from a resource id or as literal text; a row with neither has no label of
// its own.
struct Row {
  OzeMetaType const* type;
  HoKernel::EArgKind kind;
  std::uint32_t labelId = 0;
  wchar_t const* labelText = nullptr;
};

// All arguments after the thickness.
std::vector<Row> Rows()
{
  using enum HoKernel::EArgKind;
  OzeMetaType const* const wires = OzeMeta<GYxBodyStateSet>::Get();
  OzeMetaType const* const body = OzeMeta<GYxBody>::Get();
  OzeMetaType const* const flag = OzeMeta<GYxBool>::Get();
  // The order is the position: a row inserted in the middle shifts all arguments after it. New
  // ones go at the end.
  return {{wires, kOutput, 0x602605B5},
          {wires, kOutput, 0x602605B6},
          {body, kInOut},
          {OzeMeta<PKxTransformedFeatureListState>::Get(), kOutput, 0x602605A1},
          {wires, kOutput, 0x602605BA},
          {wires, kOutput, 0x602605BB},
          {OzeMeta<PKxPunchRepType>::Get(), kInput},
          {OzeMeta<PKxBendAngleRepType>::Get(), kInput},
          {wires, kOutput},
          {wires, kOutput},
          {body, kInput, 0, L"FOLDED_BODY"},
          {flag, kInput, 0, L"MERGE_FACES"},
          {flag, kInput, 0, L"REPLACE_GEOM"},
          {flag, kInput, 0, L"IGNORE_PUNCH_REP_OVERRIDES"}};
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> CreateFlatPatternTemplate(OzeSegment* segment)
{
  auto const made = OzeNew<GYxPrimitiveTemplate>(
      segment, ComputeFlatPatternTemplate, PKxFlatPatternTemplate::g_guid,
      PKxFlatPatternTemplate::kDisplayName, GYxTemplate::kBuiltIn, GetFlatPatternTemplateBrowserRep);
  made->SetIcon(kIcon);

  // The default thickness, 1.0 in units of 0.01 m, that is 1 cm.
  auto const centimetre = OzeNew<GYxReal>(segment, nullptr, L"", 1.0, GYxUnitComplex(GYxUnitMeter(0.01)));
  made->AddArg(OzeNew<GYxTemplateArg>(segment, OzeMeta<GYxReal>::Get(), HoKernel::kInput, centimetre));
  // The label hangs on the argument added last, so it has to be made before the next AddArg.
  OzeNew<GYxTemplateArgInfo>(segment, made->GetArgs().back(), kThicknessLabel);
  for (Row const& row : Rows()) {
    made->AddArg(row.type, row.kind, row.labelId);
    // Literal text is passed through a resource that prints its argument.
    if (row.labelText) {
      BLxStringResource label(kPlainLabel);
      label.argument = row.labelText;
      OzeNew<GYxTemplateArgInfo>(segment, made->GetArgs().back(), label);
    }
  }
  return made;
}

// The instance is not looked at: all flat patterns share one text.
GYxBrowserRep GetFlatPatternTemplateBrowserRep(OzeRef<GYxInstance>)
{
  return {PKxFlatPatternTemplate::g_guid, BLx::LoadBLxMessage(kBrowserText)};
}
