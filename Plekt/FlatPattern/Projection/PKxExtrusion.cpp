#include "Plekt/FlatPattern/Projection/PKxExtrusion.h"

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/PKxFlatPatternBrowserRep.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxHeal.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

using enum PKxExtrusion::Argument;

namespace {

constexpr char kSource[] = "FlatPattern/Extrusion";
constexpr std::uint32_t kIcon = 2064;
constexpr std::uint32_t kProfileLabel = 0x60380022, kDirectionLabel = 0x60380024, kFlipLabel = 0x60380025,
                        kDistanceLabel = 0x60380027, kFeaturesLabel = 0x602605A1;

// Before it, the lines on both faces had the same tags.
constexpr std::int32_t kTellsNearFromFar = 22;

// Only the wall of a spline can miss its neighbours.
bool IsFreeForm(TJxFACE const& face)
{
  return !tjx::is_PlanarFace(face) && !tjx::is_CylindricalFace(face);
}

class ExtrusionCompute {
public:
  ExtrusionCompute(GYxComputeContext& context, GYxStates const& states)
      : m_context(context),
        m_states(states),
        m_feature(OzeCast<GYxFeature>(context.GetAttribute<GYxComputeContextThisPtrAttribute>()->GetNode())),
        m_link(m_feature->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>()),
        m_profile(GYxArgument<GYxWireSet>(states, kProfile))
  {
  }

  BLxResult Run()
  {
    auto const output = GYxArgument<GYxBody>(m_states, kBlank);
    if (!m_link || !output || !m_profile || m_profile->IsComatose()) {
      m_feature->SetComatose();
      PKxDiagnose::ReportFailedInputs(&m_context, m_feature, {m_profile});
      return BLxResultCode{tjx::code::kNothing};
    }

    BLxResult result = Extrude() ? TransferFeatures() : ShowOutline();
    if (m_blank)
      AddWires();
    output->SetModelerBody(m_blank);
    if (!result.IsOk())
      Report(result);
    return result;
  }

private:
  KyGeVector3d Way() const
  {
    auto const direction = GYxArgument<GYxVector3>(m_states, kDirection);
    auto const flip = GYxArgument<GYxBool>(m_states, kFlip);
    auto const distance = GYxArgument<GYxReal>(m_states, kDistance);
    if (!direction || !distance)
      return {};
    return direction->GetVector() * distance->GetValue() * (flip && flip->GetValue() ? -1 : 1);
  }

  bool Extrude()
  {
    BLxResultMessageParent attempt;
    auto const& identity = *m_context.GetAttribute<GYxComputeContextFeatureTagAttribute>();
    auto const projection = m_link->GetdataMFlatPatternConstraint();
    auto const touching = projection && !projection->MayOverlap() ? tjx::TouchingOutlines::kSlits
                                                                  : tjx::TouchingOutlines::kRefused;
    bool const isBuilt =
        m_profile->BuildToolBody({identity.GetFeatureIdentifier(), Way(), touching}, m_blank).IsOk();
    if (isBuilt && std::ranges::any_of(tjx::get_all_faces(m_blank), IsFreeForm))
      (void)tjx::heal_auto(m_blank);

    std::vector<TJxFACE> caps;
    WDxNameUtil::GetFrontFace(m_blank, caps);
    WDxNameUtil::GetBackFace(m_blank, caps);
    attempt.AbortMessages();
    return isBuilt && caps.size() == 2;
  }

  BLxResult ShowOutline()
  {
    m_blank = m_profile->GetWires().empty() ? TJxBODY() : tjx::make_body();
    std::vector<TJxBODY> wires;
    for (OzeRef<GYxWire> const& wire : m_profile->GetWires())
      wires.push_back(CopyOf(wire->GetModelerBody(), {}));
    if (m_blank)
      (void)tjx::combine_bodies(wires, m_blank);
    return BLxWarning(PKxCode::kBlankNotExtruded, kSource);
  }

  BLxResult TransferFeatures()
  {
    auto* const surrogate = m_context.Emplace<GYxComputeContextSurrogateAttrib>();
    BLxResult const result = PKxFlatPatternUtils::BuildTransferredFeatureBodies(
        &m_context, GYxArgument<PKxTransformedFeatureListState>(m_states, kTransferredFeatures), m_blank);
    m_context.RemoveAttribute(surrogate);
    return result;
  }

  void AddWires()
  {
    std::vector<TJxBODY> far, near;
    for (TJxBODY const& wire : BodiesOf(kBendWires)) {
      far.push_back(CopyOf(wire, Way()));
      near.push_back(CopyOf(wire, {}));
      for (TJxEDGE const& edge : tjx::get_all_edges(near.back()))
        if (std::uint32_t const tag = WDxNameUtil::GetWireTag(edge);
            tag != 0 && m_feature->GetBirthday() >= kTellsNearFromFar)
          WDxNameUtil::SetWireTag(edge, tag | PKxFullFlatPatternProj::kOnNearFace);
    }
    far.insert(far.end(), near.begin(), near.end());
    for (TJxBODY const& wire : BodiesOf(kNonProfileWires))
      far.push_back(CopyOf(wire, Way()));
    if (!far.empty())
      (void)tjx::combine_bodies(far, m_blank);
  }

  std::vector<TJxBODY> BodiesOf(PKxExtrusion::Argument set) const
  {
    auto const state = GYxArgument<GYxBodySet>(m_states, set);
    std::vector<TJxBODY> bodies = state ? state->GetBodies() : std::vector<TJxBODY>();
    std::erase_if(bodies, [](TJxBODY const& body) { return !body; });
    return bodies;
  }

  static TJxBODY CopyOf(TJxBODY const& wire, KyGeVector3d const& way)
  {
    TJxBODY copy;
    if (tjx::copy_body(wire, copy).IsOk() && !way.isZeroLength())
      (void)tjx::translate_body(copy, way);
    return copy;
  }

  void Report(BLxResult const& warning) const
  {
    m_feature->SetSick();
    if (auto const node = m_link->GetdataMFlatPatternConstraint(); node && node->GetBrowserRep())
      node->GetBrowserRep()->SetSick();
    PKxDiagnose::Report<PKxUnfolderDiagnosis>(&m_context, m_feature, warning, m_feature, PKxCurveList(),
                                              PKxCurveList(), false);
  }

  GYxComputeContext& m_context;
  GYxStates const& m_states;
  OzeRef<GYxFeature> m_feature;
  OzeRef<PKxFlatPatternPartAttribute> m_link;
  OzeRef<GYxWireSet> m_profile;
  TJxBODY m_blank;
};

}  // namespace

OzeRef<GYxPrimitiveTemplate> CreateFlatPatternExtrusionTemplate(OzeSegment* segment)
{
  using enum HoKernel::EArgKind;
  auto const made = OzeNew<GYxPrimitiveTemplate>(segment, ComputeFlatPatternExtrusion, PKxExtrusion::g_guid,
                                                 PKxExtrusion::kDisplayName, GYxTemplate::kBuiltIn);
  made->SetIcon(kIcon);
  made->AddArg(OzeMeta<GYxWireSet>::Get(), kInput, kProfileLabel);
  made->AddArg(OzeMeta<GYxVector3>::Get(), kInput, kDirectionLabel);
  made->AddArg(OzeMeta<GYxBool>::Get(), kInput, kFlipLabel);
  auto const centimetre = OzeNew<GYxReal>(segment, nullptr, L"", 1.0, GYxUnitComplex(GYxUnitMeter(0.01)));
  made->AddArg(OzeNew<GYxTemplateArg>(segment, OzeMeta<GYxReal>::Get(), kInput, centimetre));
  OzeNew<GYxTemplateArgInfo>(segment, made->GetArgs().back(), kDistanceLabel);
  made->AddArg(OzeMeta<GYxBody>::Get(), kInOut);
  made->AddArg(OzeMeta<PKxTransformedFeatureListState>::Get(), kInput, kFeaturesLabel);
  made->AddArg(OzeMeta<GYxBodySet>::Get(), kInOut);
  made->AddArg(OzeMeta<GYxBodySet>::Get(), kInOut);
  return made;
}

BLxResult ComputeFlatPatternExtrusion(GYxComputeContext* context, GYxStates const& states)
{
  return ExtrusionCompute(*context, states).Run();
}
