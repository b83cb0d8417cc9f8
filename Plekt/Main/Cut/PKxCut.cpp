#include "Plekt/Main/Cut/PKxCut.h"

#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/features/GYxToolCompute.h"

namespace {

constexpr std::uint32_t kAcrossBendsLabel = 0x602605A4;
constexpr std::uint32_t kNormalLabel = 0x602605E2;
constexpr std::int32_t kFirstWithDetailEdges = 41;  // a birthday

BLxResult RequireOneStyle(GYxToolCompute const& compute)
{
  auto const bodies = compute.Argument<GYxBodyStateSet>(GYxExtrusionUtil::kBodies);
  if (!bodies || PKxUtil::CheckBodiesForMatchingStyles(bodies->GetBodies()))
    return {};
  BLxResult const mixed = BLxError(PKxCode::kBodiesDifferInStyle, "Main/PKxCut");
  compute.Feature()->SetComatose();
  PKxDiagnose::Report<PKxDiagInvalidInputBodies>(&compute.Context(), compute.Feature(), compute.Feature(),
                                                 mixed);
  return mixed;
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> CreateCutTemplate(OzeSegment* segment)
{
  auto const cut =
      PKxPrimitive::MakeTemplate(segment, PKxCut::Compute, PKxCut::g_guid, PKxCut::kDisplayName, {});
  GYxExtrusionUtil::AddTemplateArgs(cut);
  cut->AddArg(OzeMeta<GYxBool>::Get(), HoKernel::kInput, kAcrossBendsLabel);
  cut->AddArg(OzeMeta<GYxReal>::Get(), HoKernel::kInput);
  cut->AddArg(OzeMeta<GYxBool>::Get(), HoKernel::kInput, kNormalLabel);
  return cut;
}

BLxResult PKxCut::Compute(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute const compute(*context, states);
  if (BLxResult styles = RequireOneStyle(compute); !styles.IsOk())
    return styles;
  if (compute.Flag(kNormal))
    return ComputeCutNormal(context, states);
  if (compute.Flag(kAcrossBends)) {
    BLxResultMessageParent const messages;
    BLxResult const across = ComputeCutAcrossBends(context, states);
    if (across.IsOk())
      PKxPrimitive::WarnOfStandIns(*context, messages);
    return across;
  }

  BLxResult result = ExtrusionComputer(context, states);
  if (result.IsOk() && !compute.Accumulates() && compute.Feature()->GetBirthday() >= kFirstWithDetailEdges)
    MarkDetailEdgesAcrossUnfoldedBends(context, states);
  return result;
}
