#include "Plekt/Main/Seam/PKxCornerSeam.h"

#include <algorithm>

#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Feature/PKxFeatureCompute.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"
#include "Plekt/Main/Rip/PKxCornerRip.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Corner/Older/PKxOlderSeam.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Seam/PKxCornerComputeUtil.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrCorner.h"

namespace {

constexpr char kSource[] = "Main/corner";

using EdgeLists = std::vector<std::vector<TJxEDGE>>;

// Bend reliefs once stood for corner reliefs; what is no relief of a corner at all trims to the bend.
PKxReliefType::Value AsCornerRelief(PKxReliefType::Value stored)
{
  using Type = PKxReliefType;
  if (stored <= Type::kDefaultBendRelief)
    return static_cast<Type::Value>(Type::kCornerRound + stored);
  bool const isKnown = stored <= Type::kCornerTear ||
                       (stored >= Type::kCornerRound && stored <= Type::kCornerTrimToBend) ||
                       (stored >= Type::kCornerRoundAtVertex && stored <= Type::kCornerSquareAtVertex) ||
                       PKxCornerUtil::IsThreeBendRelief(stored);
  return isKnown ? stored : Type::kCornerTrimToBend;
}

// The edge across the side face, whichever of its two faces that is.
TJxEDGE TwinOf(TJxEDGE const& edge, double thickness)
{
  for (TJxFACE const& face : tjx::get_ordered_faces_on_edge(edge)) {
    KyGeVector3d const inwards =
        tjx::plane_normal(face).crossProduct(tjx::coedge_mid_direction(tjx::find_coedge(edge, face)));
    KyGePoint3d const across = tjx::edge_mid_position(edge) + inwards * thickness;
    if (TJxEDGE twin = tjx::find_edge_at_point(tjx::get_body(edge), across, 10 * tjx::get_resfit()))
      return twin;
  }
  return {};
}

BLxResult CheckCornerEdges(TJxEDGE const& first, TJxEDGE const& second, double thickness)
{
  std::array<TJxFACE, 2> broadFaces;
  for (TJxEDGE const* edge : {&first, &second}) {
    if (!PKxQueryUtil::LiesBetweenSquarePlanes(*edge))
      return BLxError(PKxCode::kEdgeWithoutTwoFaces, kSource);
    if (!TwinOf(*edge, thickness))
      return BLxError(PKxCode::kNoOppositeEdge, kSource);
    TJxFACE side;
    (void)PKxQueryUtil::GetSheetMetalFaces(*edge, thickness, broadFaces[edge == &second], side, false);
  }
  bool const isOneFlange = broadFaces[0] && (tjx::find_coedge(second, broadFaces[0]) ||
                                             tjx::find_coedge(TwinOf(second, thickness), broadFaces[0]));
  return isOneFlange ? BLxError(PKxCode::kSeamOnOneFlange, kSource) : BLxResult();
}

bool IsSeam(OzeRef<GYxNode> const& node)
{
  auto const feature = OzeCast<GYxFeature>(node);
  return feature && feature->GetTemplateGUID() == PKxCornerSeam::g_guid;
}

class SeamCompute : PKxFeatureCompute {
public:
  SeamCompute(GYxComputeContext& context, GYxStates const& states)
      : PKxFeatureCompute(context, states),
        m_seam(PKxPrimitive::ComputingFeature(context)),
        m_part(GYxPart::Of(*m_seam)),
        m_cache(PKxPrimitive::StartToolCache(context))
  {
  }

  BLxResult Run()
  {
    if (!m_part)
      return Fail(PKxCode::kNotFound);
    if (!PKxPrimitive::TakeHealthOfInputs(m_context, m_states))
      return PKxCode::kNotFound;
    if (BLxResult prepared = Prepare(); !prepared.IsOk())
      return Fail(prepared);

    bool const rips = Flag(PKxCornerSeam::kRips);
    GYxNodeSet const makersBefore = rips ? GYxNodeSet() : MakersAroundPicks();
    BLxResult const built = rips ? Rip() : CloseCorner();
    if (!built.IsOk() && !(rips && built.IsWarning()))
      return Fail(built);
    if (auto const bodies = Argument<GYxBodyStateSet>(PKxCornerSeam::kBodies);
        bodies && !m_feature.IsWithinPatternOccurrence())
      bodies->SetBodies(m_bodies);
    return rips ? built : TellWhatIsFilled(makersBefore);
  }

private:
  bool Flag(PKxCornerSeam::Argument position) const
  {
    auto const flag = Argument<GYxBool>(position);
    return flag && flag->GetValue();
  }

  double Real(PKxCornerSeam::Argument position, double otherwise = 0) const
  {
    auto const real = Argument<GYxReal>(position);
    return real ? real->GetValue() : otherwise;
  }

  EdgeLists Edges(PKxCornerSeam::Argument position) const
  {
    EdgeLists lists;
    if (auto const edges = Argument<GYxEdgeSet>(position))
      edges->GetEdges(nullptr, lists);
    std::erase_if(lists, [](auto const& pieces) { return pieces.empty(); });
    return lists;
  }

  // ---- Inputs

  BLxResult Prepare()
  {
    m_edges = Edges(PKxCornerSeam::kEdges);
    std::vector<OzeRef<GYxBody>> targets;
    if (auto const given = Argument<GYxBodyStateSet>(PKxCornerSeam::kBodies))
      targets = given->GetBodies();
    if (auto const single = Argument<GYxBody>(PKxCornerSeam::kBody); single && targets.empty())
      targets = {single};
    if (targets.empty())
      return BLxError(kNoParticipatingBody, kSource);
    if (!PKxUtil::CheckBodiesForMatchingStyles(targets))
      return BLxError(PKxCode::kBodiesDifferInStyle, kSource);

    m_rules = PKxUtil::GetSheetMetalRuleState(targets.front());
    if (!m_rules || !m_rules->GetCornerReliefSizeRef())
      return BLxError(PKxCode::kSeamWithoutRules, kSource);
    m_bodies = PKxPrimitive::BodiesOf(*m_part, m_edges);
    return m_bodies.empty() || m_bodies.size() > 2 ? BLxError(PKxCode::kSeamNeedsTwoEdges, kSource)
                                                   : BLxResult();
  }

  PKxSeamSettings ReadSettings(SheetMetalVariableData const& ruleData) const
  {
    auto const type = Argument<PKxCornerTypeEnum>(PKxCornerSeam::kType);
    PKxSeamSettings::Relief const relief{ReadReliefType(), ReadReliefSize()};
    return {
        .cornerType = type ? type->GetValue() : PKxCornerTypeEnum::kGap,
        .gap = Real(PKxCornerSeam::kGap),
        .overlap = std::clamp(Real(PKxCornerSeam::kOverlap, 1), 0.0, 1.0),
        .extendAligned = Flag(PKxCornerSeam::kExtendAligned),
        .relief = relief,
        .ombrelRelief = PKxCornerUtil::IsThreeBendRelief(relief.type)
                            ? relief
                            : PKxSeamSettings::Relief{m_rules->GetOmbrelCornerReliefType(),
                                                      m_rules->GetOmbrelCornerRadiusRef()->GetValue()},
        .transition = ReadTransition(),
        .thickness = m_rules->GetRuleStateThickness(),
        .ruleData = &ruleData,
        .birthday = m_seam->GetBirthday(),
    };
  }

  // The seams of old documents lack the relief's arguments, and get the rule's. A rule style's own lengths
  // are made anew in every run, so those are only read.
  double ReadReliefSize() const
  {
    if (auto const own = Argument<GYxReal>(PKxCornerSeam::kReliefSize))
      return own->GetValue();
    OzeRef<GYxReal> const rule = m_rules->GetCornerReliefSizeRef();
    if (rule->GetFragment() == m_seam->GetFragment())
      m_seam->SetState(PKxCornerSeam::kReliefSize, rule);
    return rule->GetValue();
  }

  PKxReliefType::Value ReadReliefType() const
  {
    OzeRef<PKxReliefType> node = Argument<PKxReliefType>(PKxCornerSeam::kReliefType);
    if (!node) {
      node = m_rules->GetCornerReliefTypeRef();
      m_seam->SetState(PKxCornerSeam::kReliefType, node);
    }
    PKxReliefType::Value const type = AsCornerRelief(node->GetValue());
    bool const isOwn = node != m_rules->GetCornerReliefTypeRef() &&
                       node != PKxUtil::GetMetalBendSettings(m_part)->GetCornerReliefTypeRef();
    if (isOwn && type != node->GetValue())
      node->SetValue(type);
    return type;
  }

  PKxSeamSettings::Transition ReadTransition() const
  {
    PKxSeamSettings::Transition transition{m_rules->GetBendTransitionType(),
                                           m_rules->GetTransRadiusRef()->GetValue()};
    auto const own = Argument<PKxTransitionState>(PKxCornerSeam::kTransition);
    if (!own || !own->GetType() || !own->GetGlobalFlag() || own->GetGlobalFlag()->GetValue())
      return transition;
    transition.type = own->GetType()->GetValue();
    if (OzeRef<GYxReal> const radius = own->GetTransitionRadius(); radius && !radius->IsNull())
      transition.radius = radius->GetValue();
    return transition;
  }

  BLxResult MeasureGap(PKxSeamSettings& settings) const
  {
    if (!Argument<GYxEdgeSet>(PKxCornerSeam::kGapEdges) || !Flag(PKxCornerSeam::kMeasuresGap) ||
        settings.cornerType != PKxCornerTypeEnum::kGap)
      return {};
    EdgeLists const edges = Edges(PKxCornerSeam::kGapEdges);
    auto const lineOf = [&](std::size_t i) {
      return KyGeLine3d(tjx::edge_start_position(edges[i].front()),
                        tjx::edge_start_direction(edges[i].front()));
    };
    if (edges.size() != 2 || !lineOf(0).isParallelTo(lineOf(1), kResolution))
      return BLxError(PKxCode::kGapEdgesNotParallel, kSource);
    settings.gap = lineOf(0).distanceTo(lineOf(1).pointOnLine());
    return {};
  }

  // ---- The two things that it can do

  BLxResult CloseCorner() const
  {
    if (m_edges.size() != 2 || m_edges[0].front() == m_edges[1].front())
      return BLxError(PKxCode::kSeamNeedsTwoEdges, kSource);
    std::size_t const leading = Flag(PKxCornerSeam::kSecondLeads) ? 1 : 0;
    TJxEDGE const &first = m_edges[leading].front(), &second = m_edges[1 - leading].front();
    if (BLxResult checked = CheckCornerEdges(first, second, Real(PKxCornerSeam::kThickness)); !checked.IsOk())
      return checked;

    SheetMetalVariableData const ruleData(m_part, m_rules);
    PKxSeamSettings settings = ReadSettings(ruleData);
    if (BLxResult measured = MeasureGap(settings); !measured.IsOk())
      return measured;
    if (settings.gap < tjx::get_resfit())
      return BLxError(PKxCode::kSeamWithoutGap, kSource);
    if (settings.birthday < PKxCornerSeam::kFirstVersionWithPlateGraph)
      return PKxOlderCorner::ComputeCornerSeam(
          m_context, m_seam, m_feature, {first, second},
          {settings, Real(PKxCornerSeam::kSecondGap), Flag(PKxCornerSeam::kUsesCornerTool)}, m_cache);

    PKxCornerComputeUtil corner(first, second, settings);
    corner.SetPatternCacheAttribute(m_cache);
    return corner.Initialize() ? corner.compute(WDxTagMgrCorner(m_feature))
                               : BLxError(PKxCode::kCornerNotRecognised, kSource);
  }

  GYxNodeSet MakersAroundPicks() const
  {
    std::vector<TJxFACE> around;
    for (std::vector<TJxEDGE> const& pieces : m_edges)
      for (TJxFACE const& face : tjx::get_ordered_faces_on_edge(pieces.front()))
        std::ranges::copy(tjx::get_all_adjacent_faces(face), std::back_inserter(around));
    return PKxNameUtil::GetMakers(m_seam->GetFragment(), around);
  }

  // The ends of the flanges are drawn anew. That closes what was cut into them, and replaces earlier seams.
  BLxResult TellWhatIsFilled(GYxNodeSet const& makersBefore) const
  {
    GYxNodeSet filled = makersBefore;
    for (OzeRef<GYxBody> const& body : m_bodies)
      for (OzeRef<GYxNode> const& left :
           PKxNameUtil::GetMakers(m_seam->GetFragment(), tjx::get_all_faces(body->GetModelerBody())))
        filled.erase(left);
    for (OzeRef<GYxNode> const& maker : makersBefore)
      if (IsSeam(maker))
        filled.erase(maker);
    if (filled.empty())
      return {};
    BLxResult const told = BLxWarning(PKxCode::kSeamFillsOpening, kSource, {PKxNameUtil::GetLabels(filled)});
    m_seam->SetSick();
    PKxDiagnose::Report<PKxDiagInvalidEdges>(&m_context, m_seam, m_seam, told, PKxCurveList());
    return told;
  }

  BLxResult Rip() const
  {
    SheetMetalVariableData const ruleData(m_part, m_rules);
    PKxSeamSettings const settings = ReadSettings(ruleData);
    return PKxCornerRip{.picks = m_edges,
                        .type = settings.cornerType,
                        .reverse = Flag(PKxCornerSeam::kSecondLeads),
                        .thickness = Real(PKxCornerSeam::kThickness),
                        .gap = settings.gap,
                        .ruleData = &ruleData}
        .Compute(m_context, m_cache);
  }

  // ---- Failures

  // What went wrong within the kernel is nothing that the user can mend as such.
  BLxResult Fail(BLxResult const& result) const
  {
    bool const isOfModule =
        result.IsError() && (result.GetStringId() >> 16) != (tjx::code::kBooleanFailed >> 16);
    m_seam->SetHealth(result == PKxCode::kBodiesDifferInStyle ? GYxFlag::kSick : GYxFlag::kComatose);
    if (m_seam->GetFragment()->FindDiagnoses(m_seam).empty())
      PKxDiagnose::Report<PKxDiagInvalidEdges>(
          &m_context, m_seam, m_seam, isOfModule ? result : BLxError(PKxCode::kCornerNotClosed, kSource),
          m_edges);
    return result;
  }

  OzeRef<GYxFeature> m_seam;
  OzeRef<GYxPart> m_part;
  OzeRef<GYxToolBodyCacheAttribute> m_cache;

  EdgeLists m_edges;                      // none is empty
  std::vector<OzeRef<GYxBody>> m_bodies;  // of the edges, as they were picked
  OzeRef<PKxSheetMetalRuleStyleState> m_rules;
};

BLxResult CornerPrimitiveCompute(GYxComputeContext* context, GYxStates const& states)
{
  return SeamCompute(*context, states).Run();
}

namespace Label {
constexpr std::uint32_t kType = 0x60260583, kGap = 0x60260584, kSecondGap = 0x60260585,
                        kCornerTool = 0x60260586, kMeasuresGap = 0x6026058A, kGapEdges = 0x6026058B,
                        kRips = 0x602605A3, kExtendAligned = 0x602605AE;
}

}  // namespace

bool IsCornerRip(OzeRef<GYxFeature> const& feature)
{
  if (!IsSeam(feature))
    return false;
  auto const rips = feature->GetState<GYxBool>(PKxCornerSeam::kRips);
  return rips && rips->GetValue();
}

OzeRef<GYxPrimitiveTemplate> CornerPrimitiveCreator(OzeSegment* segment)
{
  using namespace PKxPrimitive;
  return MakeTemplate(segment, CornerPrimitiveCompute, PKxCornerSeam::g_guid, PKxCornerSeam::kDisplayName,
                      {
                          Input<PKxCornerTypeEnum>(Label::kType),
                          Input<GYxBool>(PKxArgumentLabel::kOffsetDirection),
                          Input<GYxReal>(PKxArgumentLabel::kThickness),
                          Input<GYxReal>(Label::kGap),
                          Input<GYxReal>(Label::kSecondGap),
                          Input<GYxEdgeSet>(PKxArgumentLabel::kEdges),
                          InOut<GYxBody>(),
                          Input<GYxBool>(Label::kCornerTool),
                          Input<GYxBool>(Label::kMeasuresGap),
                          Input<GYxEdgeSet>(Label::kGapEdges),
                          Input<GYxBool>(Label::kRips),
                          Input<GYxReal>(),
                          Input<GYxReal>(),
                          Input<PKxReliefType>(),
                          Input<GYxBool>(Label::kExtendAligned),
                          Input<GYxBool>(),
                          Input<PKxTransitionState>(),
                          Input<GYxFaceSet>(),
                          Input<GYxReal>(),
                          InOut<GYxBodyStateSet>(),
                      });
}
