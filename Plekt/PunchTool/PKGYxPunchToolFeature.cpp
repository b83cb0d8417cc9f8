#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"

#include <optional>

#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "Plekt/PunchTool/PKxPunchAttributes.h"
#include "Plekt/PunchTool/PKxPunchCompute.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/oze/OzeStaticInterface.h"

OZE_CLASS(PKGYxPunchToolFeature, GYxFeature, 1, 0xF18, "{C098D3CF-3453-11D5-9736-0010B50A9FAB}")

namespace {

constexpr std::uint32_t kIsPunch = 0x2000;  // object flag

// The state of the last argument of this type that carries the mark.
template <class State, class Mark>
OzeRef<State> MarkedArgument(GYxFeature const& punch)
{
  OzeRef<GYxTemplate> const tool = punch.GetTemplate();
  for (std::size_t position = tool ? tool->GetArgs().size() : 0; position-- > 0;) {
    GYxTemplateArg const& argument = *tool->GetArgs()[position];
    if (argument.GetType() == OzeMeta<State>::Get() && argument.FindAttribute<Mark>())
      return punch.GetState<State>(position);
  }
  return {};
}

// Punches of the first layout have no dimensions to show.
class PKGYxPunchToolFeatureMigrator final : public PKxMigrator {
public:
  PKGYxPunchToolFeatureMigrator() : PKxMigrator(L"PKGYxPunchToolFeatureMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    auto* const dimensions =
        Oze::StaticInterfaceSet()->Find<IFxFeatureDimensionsUtil>(BLxGuidForIFxFeatureDimensionsUtil());
    if (!dimensions)
      return;
    for (OzeRef<PKGYxPunchToolFeature> const& punch : Waiting<PKGYxPunchToolFeature>(context)) {
      dimensions->AddMissing(punch);
      dimensions->Refresh(punch);
    }
  }
} punchToolFeatureMigrator;

}  // namespace

PKGYxPunchToolFeature::PKGYxPunchToolFeature(OzeRef<GYxFragment> const& fragment,
                                             OzeRef<GYxTemplate> const& tool)
    : GYxFeature(fragment, tool)
{
  SetVisible();
  SetFlag(kIsPunch);
  OzeNew<GYxPunchToolFeatureInfoAttribute>(fragment, this);
}

void PKGYxPunchToolFeature::Fields(OzeFields& fields)
{
  fields.Shared(m_reserved);
}

BLxResult PKGYxPunchToolFeature::PostRestore(OzeMetaContext&)
{
  SetFlag(kIsPunch);
  return {};
}

BLxResult PKGYxPunchToolFeature::PostRestoreMigrate(OzeMetaContext& stored)
{
  if (GetTemplate())
    Oze::SegmentMigrationContextOzeRef(GetSegment(), stored.GetMT(), 0)->Add(this);
  return PostRestore(stored);
}

// ---- Arguments

std::optional<std::size_t> PKGYxPunchToolFeature::GetPlacementPosition() const
{
  OzeRef<GYxTemplate> const tool = GetTemplate();
  for (std::size_t position = 0; tool && position < tool->GetArgs().size(); ++position)
    if (tool->GetArgs()[position]->GetType() == OzeMeta<GYxTransform>::Get())
      return position;
  return {};
}

OzeRef<GYxPunchToolTransformMap> PKGYxPunchToolFeature::GetTransformMap() const
{
  std::optional<std::size_t> const position = GetPlacementPosition();
  OzeRef<GYxTransform> const placement = position ? GetState<GYxTransform>(*position) : nullptr;
  return placement && GetFragment() ? GetFragment()->FirstPredecessor<GYxPunchToolTransformMap>(placement)
                                    : nullptr;
}

OzeRef<GYxReal> PKGYxPunchToolFeature::GetDepth() const
{
  return MarkedArgument<GYxReal, GYxTemplateArgRealPunchDepthAttr>(*this);
}

bool PKGYxPunchToolFeature::IsAcrossBends() const
{
  auto const across = MarkedArgument<GYxBool, GYxTemplateArgPunchAcrossBendsAttr>(*this);
  return across && across->GetValue();
}

// ---- Settings. Each is an edit, for the blank must follow.

bool PKGYxPunchToolFeature::IsUnfoldable() const
{
  auto const setting = FindAttribute<GYxUnfoldableFeatureAttribute>();
  return setting && setting->IsUnfoldable();
}

void PKGYxPunchToolFeature::SetUnfoldable(bool unfoldable)
{
  if (unfoldable == IsUnfoldable())
    return;
  if (auto const former = FindAttribute<GYxUnfoldableFeatureAttribute>())
    DeleteAttribute(former);
  OzeNew<GYxUnfoldableFeatureAttribute>(this, this, unfoldable);
  MarkEdited();
}

void PKGYxPunchToolFeature::SetFPRepOverrides(bool showFormed, bool showSketch, bool showCenterMark)
{
  if (auto const former = FindAttribute<GYxPunchRepOverrideAttribute>()) {
    DeleteAttribute(former);
    MarkEdited();
  }
  if (showFormed || showSketch || showCenterMark) {
    OzeNew<GYxPunchRepOverrideAttribute>(this, this, showFormed, showSketch, showCenterMark);
    MarkEdited();
  }
}

// ---- Computing

void PKGYxPunchToolFeature::GetDependencies(GYxDependencies* dependencies) const
{
  GYxFeature::GetDependencies(dependencies);
  if (OzeRef<GYxPunchToolTransformMap> const map = GetTransformMap())
    map->GetDependents(dependencies);
  if (auto const settings = IsAcrossBends() ? PKxUtil::GetMetalBendSettings(GetFragment()) : nullptr) {
    dependencies->insert(settings->GetUnfoldStyleState());
    PKxStyleLibrary::AddParametersOfUnfoldStyles(GetFragment(), *dependencies);
  }
}

void PKGYxPunchToolFeature::AddComputeContextAttribute(GYxComputeContext* context)
{
  if (!context->GetAttribute<GYxComputeContextFeatureTypeAttribute>())
    context->Emplace<GYxComputeContextFeatureTypeAttribute>(
        GYxFeatureTypeUtil::GetBrepComponent(GYxPart::Of(*this)));
}

BLxResult PKGYxPunchToolFeature::DoTemplateCompute(GYxComputeContext* context)
{
  return ComputePunches(*this, *context);
}
