/*
 * Computes the cosmetic bend lines of a flat pattern. Each sketched line gives one wire on the
 * near face of the sheet and one on the far face, with the values of the bend attached to their
 * edges; one type also gets wires where the bend begins and ends. ReadBend fills m_bend and the
 * flat length first, as MakeLines needs them for each wire. The wires are gathered in two bodies,
 * which reach the outputs only when everything has succeeded.
 */
#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticHitLines.h"

#include <numbers>

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticCenterlineState.h"
#include "Plekt/FlatPattern/PKxDeformation.h"
#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Feature/PKxPrimitiveOutcome.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Blank/PKxCosmeticHitLinesUtil.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/sketches/GYxCurve2Set.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrUnfolder.h"

using enum PKxCosmeticHitLines::Argument;

namespace {

using Type = PKxCosmeticHitLinesType;

// The `kind` in the record of a centre line.
enum LineKind : std::int32_t { kLineWithExtents = 1, kLineWithValues = 2, kBareLine = 3 };

// Sketch curves with one of these flags get no centre line.
constexpr std::uint32_t kSkippedCurves = 1u << 19 | 1u << 26;

constexpr char kSource[] = "FlatPattern/PKxCosmeticHitLines";

BLxResult Error(std::uint32_t code)
{
  return BLxError(code, kSource);
}

// The first wire becomes the body.
BLxResult AddWire(TJxBODY const& wire, TJxBODY& body)
{
  // Once there is a body, the wire is united with it, so one body holds the wires of all lines.
  if (body)
    return tjx::unite_wires(wire, body);
  body = wire;
  return {};
}

// Meant for a wire that was just built from one line. Without an edge, at() throws.
TJxEDGE EdgeOf(TJxBODY const& wire)
{
  return tjx::get_all_edges(wire).at(0);
}

// Serves one compute: it keeps references to the context and the states, and must not outlive the
// call.
class CosmeticCompute {
public:
  CosmeticCompute(GYxComputeContext& context, GYxStates const& states)
      : m_context(context),
        m_states(states),
        m_feature(PKxPrimitive::ComputingFeature(context)),
        m_identity(context.GetAttribute<GYxComputeContextFeatureTagAttribute>()->GetFeatureIdentifier()),
        m_names(WDxScope::kSweep, m_identity),
        m_settings(PKxUtil::GetMetalBendSettings(m_feature->GetFragment()))
  {
  }

  BLxResult Run()
  {
    if (!PKxPrimitive::TakeHealthOfInputs(m_context, m_states))
      return PKxCode::kNotFound;

    BLxResult result = ReadBend();
    if (result.IsOk())
      result = MakeLines();
    // Anything but success ends the compute here, a warning too, and the outputs are not set.
    if (!result.IsOk())
      return PKxPrimitive::Fail(m_context, result, PKxCode::kNoCosmeticLines);

    // An output that is not in use is passed over. For types without extents the second body is
    // still null.
    for (auto const& [position, wires] :
         {std::pair(kCentreLines, m_centreLines), std::pair(kExtents, m_extents)})
      if (auto const output = Argument<GYxBody>(position))
        output->SetModelerBody(wires);
    // This happens when each curve was skipped. The feature is marked as sick, but the compute
    // itself succeeds.
    if (!m_centreLines)
      m_feature->SetSick();
    // A line beside the sheet is still drawn; the user gets a warning and a sick feature.
    if (m_liesBesideSheet) {
      m_feature->SetSick();
      PKxDiagnose::Report<PKxDiagInvalidEdges>(&m_context, m_feature, m_feature,
                                               BLxWarning(PKxCode::kCosmeticLineBesideSheet, kSource),
                                               PKxCurveList());
    }
    return {};
  }

private:
  template <class State>
  OzeRef<State> Argument(PKxCosmeticHitLines::Argument position) const
  {
    return PKxPrimitive::InUse<State>(m_states, position);
  }

  // Without a thickness input this is 0, and the far line then lies on the near one.
  double Thickness() const
  {
    auto const thickness = Argument<GYxReal>(kThickness);
    return thickness ? thickness->GetValue() : 0;
  }

  // ---- What the lines say

  BLxResult ReadBend()
  {
    auto const state = Argument<PKxCosmeticCenterlineState>(kParameters);
    auto const link = m_feature->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>();
    OzeRef<PKxQRNFlatPattern> const pattern = link ? link->GetQRNFlatPatternConstraint() : nullptr;
    auto const wasFlipped = Argument<GYxBool>(kFlipped);
    if (!state || !state->GetType() || !state->GetUpDir() || !m_settings || !pattern || !wasFlipped ||
        !Argument<GYxCurve2Set>(kLines))
      return Error(PKxCode::kCosmeticInputMissing);

    OzeRef<GYxBool> const flipped = pattern->GetSideChoice();
    // The stored direction turns round if the side choice of the pattern differs from the flag
    // given as input. Up with a flag of false and a pattern now flipped becomes down; if both are
    // flipped, up stays up. A pattern without a side choice counts as not changed.
    m_bend.up = state->GetUpDir()->GetValue() != (flipped && flipped->GetValue() != wasFlipped->GetValue());
    // Stands until FindFlatLength works out a K-factor, which it does only for lines with extents.
    m_bend.kFactor = PKxSheetMetalUnfoldStyle::kFallbackKFactor;
    ReadValues(*state);
    BLxResult const result = m_bend.kind == kLineWithExtents ? FindFlatLength() : BLxResult();

    m_bend.arcAngle = !PKxFlatPatternUtils::ShowsOpenAngles(
        Argument<PKxBendAngleRepType>(kAngleRepresentation), *m_settings);
    // This has to come after FindFlatLength, which works with the angle as it was stored. An angle
    // of 2.0 becomes about 1.14 here; a negative one is left alone.
    if (!m_bend.arcAngle && m_bend.angle >= 0)
      m_bend.angle = std::numbers::pi - m_bend.angle;
    return result;
  }

  // A type that has no name here asks for extents and gives no values for them, so it fails.
  void ReadValues(PKxCosmeticCenterlineState const& state)
  {
    Type::Value const type = state.GetType()->GetValue();
    m_bend.kind = type == Type::kLineOnly     ? kBareLine
                  : type == Type::kWithValues ? kLineWithValues
                                              : kLineWithExtents;
    // With extents, both values are read whatever the flags say. With values, each needs its own
    // flag, and a missing flag counts as off. A bare line reads neither.
    auto const isUsed = [type](OzeRef<GYxBool> const& flag) {
      return type == Type::kWithExtents || (type == Type::kWithValues && flag && flag->GetValue());
    };
    if (state.GetAngle() && isUsed(state.GetUseAngle()))
      m_bend.angle = state.GetAngle()->GetValue();
    if (state.GetRadius() && isUsed(state.GetUseRadius()))
      m_bend.radius = state.GetRadius()->GetValue();
  }

  BLxResult FindFlatLength()
  {
    auto const state = Argument<PKxUnfoldStyleState>(kUnfoldStyle);
    OzeRef<PKxSheetMetalUnfoldStyle> const style = state ? state->GetUnfoldStyle() : nullptr;
    // A positive angle without a usable radius gives no flat length, so it is refused before the
    // settings are asked.
    if (m_bend.angle > 0 && m_bend.radius < 0)
      return Error(PKxCode::kCosmeticInputMissing);
    BLxResultMessageParent messages;
    BLxResult found = m_settings->get_flat_distance(m_bend.radius, m_bend.angle, m_flatLength,
                                                    m_settings->GetThickness(), style);
    // A style without an equation for this bend answers with a stand-in, and only a message.
    if (messages.HasPendingMessages())
      found.KeepFirst(messages.PendingMessages().front()->GetResult());
    if (!found.IsOk()) {
      // The result already carries the reason, so the pending messages are dropped.
      messages.AbortMessages();
      return found;
    }

    std::uint32_t error = 0;
    m_bend.kFactor = PKxDeformation(style, m_settings->GetFragment(), m_settings->GetUnitManager())
                         .k_factor(m_bend.radius, Thickness(), m_bend.angle, error);
    // A K-factor that cannot be worked out does not fail the line; the record only says that it
    // has none.
    m_bend.hasK = error == 0;
    messages.AbortMessages();
    return {};
  }

  // ---- The lines

  BLxResult MakeLines()
  {
    auto const set = Argument<GYxCurve2Set>(kLines);
    std::vector<OzeRef<GYxCurve2>> const& curves = set->GetCurve2s();
    OzeRef<GYxPlanarSketch> const sketch =
        curves.empty() || !curves[0] ? nullptr : curves[0]->GetPlanarSketch();
    // An empty set and a missing first curve both end here.
    if (!sketch)
      return PKxCode::kNotFound;
    // The normal of the first curve's sketch serves for all lines, so the curves of the set have
    // to lie in one plane.
    m_normal = sketch->GetNormal()->GetVector().normal();

    // Far above the numbers of modelled bends, and a hundred for each feature.
    std::uint32_t const firstBendId = (m_identity.FeatureTag().front().NodeId() + 10) * 100;
    std::vector<std::unique_ptr<KyGeCurve3d>> const inModel = set->GetKyGeCurve3ds();
    for (std::uint32_t i = 0; i < curves.size(); ++i) {
      // Both lists run in step, one model curve for each sketch curve. A null entry is skipped
      // like a flagged curve.
      if (!inModel[i] || (curves[i]->GeomFlags() & kSkippedCurves) != 0)
        continue;
      // One curve that is no line fails the whole feature, not just that curve.
      if (curves[i]->GetGeometryEnum() != GYxGeometry::kLine)
        return Error(PKxCode::kCosmeticCurveNoLine);
      // Skipped curves use up their number too. With a node id of 7 the first number is 1700, and
      // the third curve gets 1702 even if the second was skipped.
      m_bend.number = firstBendId + i;
      if (BLxResult const made = MakeLinesOf(*curves[i]); !made.IsOk())
        return made;
    }
    return {};
  }

  BLxResult MakeLinesOf(GYxCurve2 const& sketched)
  {
    OzeRef<GYxPoint2> const start = sketched.GetStartPoint(), end = sketched.GetEndPoint();
    // The wires are tagged with the sketch curve and its two end points, so their names follow the
    // sketch and not the order in which they are built.
    WDxTagMgrUnfoldBendLine::SketchedLine const tags{sketched.GetProfileTag(), start->GetProfileTag(),
                                                     end->GetProfileTag()};
    KyGeLineSeg3d const near(start->GetPosition3d(), end->GetPosition3d());
    // The sketch lies on the near face, and the far face is one thickness against its normal: a
    // sheet of 0.2 moves the line by -0.2 along it.
    KyGeVector3d const toFar = m_normal * -Thickness();
    auto const blank = Argument<GYxBody>(kBlank);
    // Without a blank there is nothing to test against. The flag is only ever set, so one such
    // line is enough for the warning in Run.
    if (blank && !PKxCosmeticHitLinesUtil::is_on_sheet(blank->GetModelerBody(), near, toFar))
      m_liesBesideSheet = true;

    // If the extents give anything but success, the loop returns in its first pass, before a
    // centre line of this curve is added.
    BLxResult result = m_bend.kind == kLineWithExtents ? AddExtents(near, toFar, tags) : BLxResult();
    for (bool const isFar : {false, true}) {
      TJxBODY wire;
      KyGeVector3d const way = isFar ? toFar : KyGeVector3d();
      result.KeepFirst(
          PKxCosmeticHitLinesUtil::build_line_wire({near.startPoint() + way, near.endPoint() + way}, wire));
      if (!result.IsOk())
        return result;
      // Names and data go on while the wire still stands alone, when its first edge is surely the
      // right one. After AddWire it may be part of a larger body.
      m_names.TagCosmeticCenterline(tags, EdgeOf(wire), !isFar);
      // The same record is written for both wires, so the face has to be set before each write.
      m_bend.farFace = isFar;
      tjx::set_bend_centerline_data(EdgeOf(wire), m_bend);
      result.KeepFirst(AddWire(wire, m_centreLines));
    }
    return result;
  }

  BLxResult AddExtents(KyGeLineSeg3d const& centre, KyGeVector3d const& toFar,
                       WDxTagMgrUnfoldBendLine::SketchedLine const& tags)
  {
    auto const blank = Argument<GYxBody>(kBlank);
    // The cross product lies in the sheet, at right angles to the line. Each extent is half the
    // flat length away: 0.8 puts them 0.4 to either side.
    KyGeVector3d const toPlus = m_normal.crossProduct(centre.direction()).normal() * (m_flatLength / 2);
    std::vector<PKxCosmeticHitLinesUtil::ExtentLine> extents;
    // Without a blank a null body is passed.
    BLxResult result = PKxCosmeticHitLinesUtil::build_extent_lines(
        blank ? blank->GetModelerBody() : TJxBODY(), centre, m_normal, toFar, toPlus, extents);
    for (auto const& [wire, near, plusSide] : extents) {
      // The near and plus flags tell apart the extents of one line, which share the same sketch
      // tags.
      m_names.TagCosmeticExtent(tags, EdgeOf(wire), near, plusSide);
      result.KeepFirst(AddWire(wire, m_extents));
    }
    return result;
  }

  GYxComputeContext& m_context;
  GYxStates const& m_states;
  // Members are initialised in the order of their declaration: the names need the identity, and
  // the settings need the feature, so these two must stay ahead of them.
  OzeRef<GYxFeature> m_feature;
  WDxFeatureIdentifier m_identity;
  WDxTagMgrUnfoldBendLine m_names;
  OzeRef<PKxUserSettingsAttribute> m_settings;

  // Angle, radius and K-factor hold for all lines; the number changes with each curve and the face
  // with each wire.
  tjx::TJxBendLine m_bend;
  // Stays 0 unless the type asks for extents; AddExtents, the one reader, is called only then.
  double m_flatLength = 0;
  KyGeVector3d m_normal;
  TJxBODY m_centreLines, m_extents;
  bool m_liesBesideSheet = false;  // one of the lines, from end to end
};

}  // namespace

OzeRef<GYxPrimitiveTemplate> CosmeticHitLinesPrimitiveCreator(OzeSegment* segment)
{
  using namespace PKxPrimitive;
  // The place in this list is the position by which CosmeticCompute fetches an argument, so the
  // order must agree with PKxCosmeticHitLines::Argument. The two outputs have the same type, and a
  // swap would go unnoticed by the compiler.
  return MakeTemplate(segment, CosmeticHitLinesPrimitiveCompute, PKxCosmeticHitLines::g_guid,
                      PKxCosmeticHitLines::kDisplayName,
                      {
                          Input<GYxBody>(),
                          Input<GYxReal>(),
                          Input<PKxCosmeticCenterlineState>(),
                          Input<PKxUnfoldStyleState>(),
                          Input<GYxCurve2Set>(),
                          Output<GYxBody>(0),
                          Output<GYxBody>(0),
                          Input<GYxBool>(),
                          Input<PKxBendAngleRepType>(),
                      });
}

BLxResult CosmeticHitLinesPrimitiveCompute(GYxComputeContext* context, GYxStates const& states)
{
  // A new object for each compute, so no wires or flags are left over from the last one.
  return CosmeticCompute(*context, states).Run();
}
