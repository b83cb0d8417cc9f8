#include "host/gy/features/GYxToolCompute.h"

#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxDiagOfFeature.h"
#include "host/gy/features/GYxDiagnosis.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

constexpr char kSource[] = "gy/GYxToolCompute";

}  // namespace

GYxToolCompute::GYxToolCompute(GYxComputeContext& context, GYxStates const& states)
    : m_context(context),
      m_states(states),
      m_feature(OzeCast<GYxFeature>(context.GetAttribute<GYxComputeContextThisPtrAttribute>()->GetNode())),
      m_identifier(context.GetAttribute<GYxComputeContextFeatureTagAttribute>()->GetFeatureIdentifier())
{
}

bool GYxToolCompute::Flag(std::size_t position) const
{
  OzeRef<GYxBool> const flag = Argument<GYxBool>(position);
  return flag && flag->GetValue();
}

// ---- Records

template <class Record, class... Arguments>
void GYxToolCompute::LeaveRecord(std::vector<BLxDiagnosis*> const& causes,
                                 Arguments const&... arguments) const
{
  if (!GYxDiagnosis::OkToCreate(&m_context))
    return;
  auto const record =
      OzeNew<Record>(Oze::TransientSegment(), m_identifier, m_feature->GetFragment(), arguments...);
  for (BLxDiagnosis* const cause : causes)
    record->AddChild(cause);
  record->RecordMessage();
  m_feature->GetFragment()->AddDiagnosis(m_feature, record.Get());
}

BLxResult GYxToolCompute::Fail(BLxResult const& result, std::uint32_t otherwise)
{
  m_feature->SetComatose();
  bool const speaks = result.IsError() || result.IsWarning();
  LeaveRecord<GYxDiagFeatureModelingFailure>({result.GetDiagnosis()},
                                             speaks ? result : BLxError(otherwise, kSource));
  return result;
}

BLxResult GYxToolCompute::Warn(BLxResult const& warning)
{
  m_feature->SetSick();
  LeaveRecord<GYxDiagFeatureModelingFailure>({}, warning);
  return warning;
}

// ---- Inputs

BLxResult GYxToolCompute::CheckInputs()
{
  m_feature->PropagateHealthToSelf();
  if (!m_feature->IsSick() && !m_feature->IsComatose())
    return {};

  std::vector<BLxDiagnosis*> causes;
  for (OzeRef<GYxState> const& argument : m_states) {
    if (argument && !argument->IsNull())
      GYxDiagnosis::GetDiagnosesFromDependencies(argument, causes);
  }
  if (!causes.empty())
    LeaveRecord<GYxDiagFeatureInputFailureCollector>(causes);
  return BLxResultCode{tjx::code::kNothing};
}

BLxResult GYxToolCompute::Start(std::size_t bodySet, std::size_t singleBody)
{
  if (BLxResult inputs = CheckInputs(); !inputs.IsOk())
    return inputs;

  m_targets = BodiesAt(bodySet, singleBody);
  return m_targets.empty() ? Fail(BLxError(kNoParticipatingBody, kSource)) : BLxResult();
}

GYxToolCompute::Bodies GYxToolCompute::BodiesAt(std::size_t bodySet, std::size_t singleBody) const
{
  auto const set = Argument<GYxBodyStateSet>(bodySet);
  auto const matched = Argument<GYxMatchedBody>(singleBody);
  Bodies bodies = set && !set->GetBodies().empty()
                      ? set->GetBodies()
                      : Bodies{matched ? matched->GetBody() : Argument<GYxBody>(singleBody)};
  std::erase_if(bodies, [](OzeRef<GYxBody> const& body) { return !body; });
  return bodies;
}

// ---- The tool

bool GYxToolCompute::Accumulates() const
{
  return m_context.GetAttribute<GYxComputeContextBodyAccumulatorAttribute>() != nullptr;
}

OzeRef<GYxToolBodyCacheAttribute> GYxToolCompute::CacheToFill() const
{
  bool const isOriginal = !m_identifier.IsWithinPatternOccurrence() && !m_context.IsSurrogateCompute();
  return isOriginal ? m_feature->FindAttribute<GYxToolBodyCacheAttribute>() : nullptr;
}

BLxResult GYxToolCompute::Apply(GYxOperationEnumValue operation, TJxBODY const& tool,
                                WDxFaceMergeRegister const& merges, Union const& unite)
{
  OzeRef<GYxToolBodyCacheAttribute> const cache = CacheToFill();
  if (cache)
    cache->ClearData();
  if (BLxResult cached = cache ? cache->PushData(tool, operation) : BLxResult(); !cached.IsOk())
    return Fail(cached);
  auto const toolFor = [&](OzeRef<GYxBody> const& target) {
    return target == m_targets.back() ? tool : tjx::copy_body(tool);
  };

  if (auto* const extractor = m_context.GetAttribute<GYxComputeContextToolBodyExtractorAttribute>()) {
    for (OzeRef<GYxBody> const& target : m_targets)
      extractor->GetDataStack().push_back({toolFor(target), target});
    return {};
  }
  if (auto* const accumulator = m_context.GetAttribute<GYxComputeContextBodyAccumulatorAttribute>()) {
    if (tool)
      accumulator->GetDataStack().push_back({tool, operation, m_feature, merges});
    return {};
  }

  bool changed = false;
  for (OzeRef<GYxBody> const& target : tool ? m_targets : Bodies()) {
    bool changedThis = false;
    if (BLxResult applied = ApplyTo(*target, operation, toolFor(target), unite, changedThis); !applied.IsOk())
      return Fail(applied);
    changed |= changedThis;
  }
  if (cache) {
    auto const walls = std::make_shared<WDxOriginalWalls>();
    for (OzeRef<GYxBody> const& target : m_targets)
      walls->Add(target->GetModelerBody());
    cache->KeepWalls(walls);
  }
  return Conclude(changed);
}

BLxResult GYxToolCompute::ApplyTo(GYxBody& target, GYxOperationEnumValue operation, TJxBODY const& tool,
                                  Union const& unite, bool& changed)
{
  bool const adds = operation == kNewBody || operation == kJoin;
  if (!target.GetModelerBody()) {
    if (adds)
      target.SetModelerBody(tool);
    changed = adds;
    return {};
  }
  if (adds && unite) {
    changed = true;
    return unite(tool, target.GetModelerBody());
  }
  bool const isPunched = operation == kCut && !tjx::get_robust_punch_ids(target.GetModelerBody()).empty();
  auto const cut =
      isPunched && m_openings.empty() ? GYxToolSeries::Group{{kCut, tjx::copy_body(tool)}} : m_openings;
  BLxResult result =
      GYxKernelModeler::PerformBoolean(adds ? kJoin : operation, tool, target.GetModelerBody(), changed);
  if (isPunched && changed)
    IFxPunchFactory::Get().ForgetPunchesWithin({cut}, target, !m_openings.empty());
  return result;
}

BLxResult GYxToolCompute::Conclude(bool changed)
{
  auto const hasSolid = [](OzeRef<GYxBody> const& target) { return bool(target->GetModelerBody()); };
  auto const isEmptied = [&](OzeRef<GYxBody> const& target) {
    return hasSolid(target) && !tjx::get_lump(target->GetModelerBody());
  };
  if (std::ranges::none_of(m_targets, hasSolid))
    return Fail(BLxError(kNoParticipatingBody, kSource));
  if (changed)
    return std::ranges::any_of(m_targets, isEmptied) ? Fail(BLxError(kNoMaterialLeft, kSource)) : BLxResult();

  m_feature->SetSick();
  LeaveRecord<GYxDiagBooleanHadNoEffect>({});
  return BLxWarning(kBooleanHadNoEffect, kSource);
}
