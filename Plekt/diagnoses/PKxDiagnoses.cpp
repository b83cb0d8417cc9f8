/*
 * Gives the diagnosis record classes their identity, their row of wordings and their stored
 * fields, and builds the texts that a row alone cannot give. A constructor hands Kind() and a
 * braced content to PKxDiagnosisRecord, and the row tells how result codes are worded and which
 * parts of the content count. Classes under PKX_PLAIN_KIND store just that content; the four
 * registered apart have a Fields of their own. Arguments and GetDescription work from the members
 * at the time of the call, so these must be set, or read back, before a text is asked for.
 */
#include "Plekt/diagnoses/PKxDiagnoses.h"

#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/diagnoses/PKxDiagnosisKind.h"
#include "Plekt/diagnoses/PKxLoftCodes.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/blx/BLxText.h"
#include "host/oze/OzeClass.h"

namespace {

using enum PKxDiagnosisKind::Trait;
using enum PKxDiagnosisKind::Field;

// Marks a wording that is not tied to one result code. The loft row has it behind five specific
// codes, for the reasons that these do not cover.
constexpr std::uint32_t kAnyCode = PKxDiagnosisKind::Wording::kAnyCode;
// The traits that the three flat pattern records share; the one for a missing solid body adds
// kNothingToHighlight to them.
constexpr std::uint32_t kAboutFlatPattern = kRecovers | kShowsInvisible | kShownAtFlatPart;
// Replaces the name in the row of PKxDiagInvalidEdges for one particular result; see its GetName.
constexpr std::uint32_t kDifferentStylesName = 0x602606EA;
// The first line of a style error's description; it takes the name of the style as its argument.
constexpr std::uint32_t kStyleErrorHeading = 0x602606E8;
// Two rows use this name, those of PKxDiagASideError and PKxDiagASideMergeError, so a change shows
// in both.
constexpr std::uint32_t kASideLostName = 0x602606E4;
constexpr std::uint32_t kSheetOf = 0x60260F1D;

// Answers an empty name when the cast finds no style, so the callers can still build their text
// around it.
std::wstring NameOfStyle(OzeRefBase const& style)
{
  OzeRef<JZxStyle> const named = OzeCast<JZxStyle>(style);
  return named ? named->GetStyleName() : L"";
}

}  // namespace

// The static is made at the first call of Kind(), so a record can be constructed at any time
// without regard to the order in which files are initialised, and all records of a class share one
// row. The row has to come through the variadic part: the preprocessor splits it at the commas
// inside its braces, and __VA_ARGS__ puts the pieces together again.
#define PKX_KIND(Class, ...)                   \
  PKxDiagnosisKind& Class::Kind()              \
  {                                            \
    static PKxDiagnosisKind kind{__VA_ARGS__}; \
    return kind;                               \
  }

// A kind that stores nothing but its content.
#define PKX_PLAIN_KIND(Class, guid, ...)         \
  OZE_CLASS(Class, BLxDiagnosis, 0, 0xE88, guid) \
  PKX_KIND(Class, __VA_ARGS__)                   \
  void Class::Fields(OzeFields& fields)          \
  {                                              \
    ContentFields(fields);                       \
  }

// The table. Each row: id of the name, wordings, stored fields, traits, fixed error; see PKxDiagnosisKind.
// clang-format off
PKX_PLAIN_KIND(PKxDiagBendNoParallelEdges, "{2CC7B289-5843-11D4-AA43-0060B0EFCC9D}",
    0x602606AA, {{kAnyCode, PKxCode::kNoParallelEdgesError, PKxCode::kNoParallelEdges}},
    {kFlag, kPatient, kCurves}, kRestatesResult, PKxCode::kNoConnectionEdges)
PKX_PLAIN_KIND(PKxDiagCornerInterferenceWarning, "{6B5DB1CA-0BE6-49BF-85D6-BD0C4FAB1985}",
    0x602606D4, {{kAnyCode, PKxCode::kCornerInterference}}, {kPatient, kCurves})
PKX_PLAIN_KIND(PKxDiagDoubleBendInvalidType, "{48C5AB0D-98C6-11D4-AA56-0060B0EFCC9D}",
    0x602606C3, {{PKxCode::kDoubleBendInvalid, PKxCode::kDoubleBendUnfit},
                 {PKxCode::kDoubleBendKindUnfit, PKxCode::kDoubleBendOfOtherKind}},
    {kPatient, kCurves}, kRestatesResult, PKxCode::kDoubleBendInvalid)
PKX_PLAIN_KIND(PKxDiagExtentFailure, "{561B560D-1D88-11D5-96ED-0010B57A8BC2}",
    0x602606CC, {{kAnyCode, PKxCode::kExtentPointLost}},
    {kPatient, kObjects}, kRestatesResult, PKxCode::kExtentReferenceLost)
PKX_PLAIN_KIND(PKxDiagFeatureNoEdges, "{D6A766DB-42DE-11D4-AA34-0060B0EFCC9D}",
    0x602606A9, {{kAnyCode, PKxCode::kFeatureWithoutEdges}}, {}, kRestatesResult, PKxCode::kNoConnectionEdges)
PKX_PLAIN_KIND(PKxDiagHemInvalidInput, "{525DADC9-8416-11D4-AA50-0060B0EFCC9D}",
    0x602606B3, {{PKxCode::kHemAngleTooLarge, PKxCode::kHemReachesSheetError, PKxCode::kHemReachesSheet},
                 {PKxCode::kHemAngleInvalid, PKxCode::kHemAngleImpossibleError, PKxCode::kHemAngleImpossible},
                 {PKxCode::kHemRadiusTooSmall, PKxCode::kHemTooTight},
                 {PKxCode::kSingleHemTooShort, PKxCode::kSingleHemCutShort},
                 {PKxCode::kDoubleHemTooShort, PKxCode::kDoubleHemCutShort}},
    {kFlag, kPatient, kCurves}, kRestatesResult, PKxCode::kHemAngleInvalid)
PKX_PLAIN_KIND(PKxDiagInvalidEdges, "{A6A1B4FA-C021-11D4-96D1-0010B57A8BC2}",
    0x602606CA, {}, {kPatient, kCurves})
PKX_PLAIN_KIND(PKxDiagInvalidInputBodies, "{03124F97-A792-4B72-B8FA-E4FE27E817A1}",
    0x602606EB, {}, {kPatient})
PKX_PLAIN_KIND(PKxDiagLoftedFlangeThickenFailure, "{23D6F8F6-1F33-4903-9E58-1C3583B45908}",
    0x602606E0, {{PKxCode::kLoftTooThick, PKxCode::kLoftTooThick},
                 {PKxCode::kConvergingFacetsCollide, PKxCode::kConvergingFacetsCollide},
                 {PKxCode::kFansToBothSides, PKxCode::kFansToBothSides},
                 {PKxCode::kClosedFansTooTight, PKxCode::kClosedFansTooTight},
                 {PKxCode::kOpenFansTooTight, PKxCode::kOpenFansTooTight},
                 {kAnyCode, PKxCode::kLoftNotThickenedError, PKxCode::kLoftNotThickened}},
    {kFlag, kPatient, kCurves, kOtherCurves}, kRestatesResult | kFlagSetAtFirst)
PKX_PLAIN_KIND(PKxDiagPathInvalid, "{EDB37913-BA83-11D4-96D1-0010B57A8BC2}",
    0x602606C8, {}, {kPatient, kFlag, kPoints, kCurves, kOtherCurves}, kRecovers)
PKX_PLAIN_KIND(PKxDiagPathLoopClosed, "{20F4494B-7F5C-11D4-AA50-0060B0EFCC9D}",
    0x602606B0, {}, {kPatient, kCurves}, kRecovers)
PKX_PLAIN_KIND(PKxDiagProfileDetached, "{846DF505-787F-483C-AF2E-BF62D5BDCEBE}",
    0x602606D7, {}, {kRelated, kPatient}, kRecovers)
PKX_PLAIN_KIND(PKxDiagUnfoldStyleNotFound, "{E92BE7F3-1F06-11D5-96EE-0010B57A8BC2}",
    0x602606CE, {{kAnyCode, PKxStyleCodes::kUnfoldStyleNotFound}}, {kPatient}, kRestatesResult)
PKX_PLAIN_KIND(PKxDiagASideError, "{2599FDE7-288A-454B-81C0-CEAEFE179FC1}",
    kASideLostName, {{kAnyCode, PKxCode::kASideLost}}, {kPatient})
PKX_PLAIN_KIND(PKxDiagASideMergeError, "{66FB60BB-B714-40CB-AF13-590FDB5FB7E2}",
    kASideLostName, {{kAnyCode, PKxCode::kASideLost}}, {kPatient, kRelated}, kClonesPatients)
PKX_PLAIN_KIND(PKxDiagFlatPatternMultibody, "{D5410EF7-53F1-4BB2-8BFB-780CDFDE6974}",
    0x602606E5, {{kAnyCode, PKxCode::kSeveralSolidBodies}}, {kPatient}, kAboutFlatPattern)
PKX_PLAIN_KIND(PKxDiagFlatPatternNoSolidBody, "{ECFE9B28-37E4-48BE-ABF4-3CEE36E0FBC5}",
    0x602606E6, {{kAnyCode, PKxCode::kNoSolidBody}}, {kPatient}, kAboutFlatPattern | kNothingToHighlight)
PKX_PLAIN_KIND(PKxDiagFlatPatternRuleOverride, "{94946084-C8EA-4CDD-A83B-8D3B8E2CF426}",
    0x602606E9, {{kAnyCode, PKxCode::kBodyHasOwnRule}}, {kPatient}, kAboutFlatPattern)
PKX_PLAIN_KIND(PKxDiagUnfoldReplacementFailed, "{40D9A077-258D-4FD5-A265-477FE675A92D}",
    0x602606D3, {}, {kPatient, kCurves})

OZE_CLASS(PKxDiagFlangeSelfIntersect, BLxDiagnosis, 0, 0xE88, "{FFF197FB-6964-11D4-AA46-0060B0EFCC9D}")
PKX_KIND(PKxDiagFlangeSelfIntersect,
    0x602606AD, {{kAnyCode, PKxCode::kRunsIntoSheetError, PKxCode::kRunsIntoSheet}},
    {kFlag, kPatient, kCurves}, kRestatesResult)
OZE_CLASS(PKxDiagStyleError, BLxDiagnosis, 0, 0xE88, "{B0B5D5EF-C355-4EAA-820D-73183D5F498F}", PKxResultArgsHolder)
PKX_KIND(PKxDiagStyleError,
    0x602606E7, {}, {kPatient, kRelated}, kShowsInvisible)
OZE_CLASS(PKxDiagUnfoldStyleValueInvalid, BLxDiagnosis, 0, 0xE88, "{E81F95EF-329C-11D5-9736-0010B50A9FAB}")
PKX_KIND(PKxDiagUnfoldStyleValueInvalid,
    0x602606D0, {{kAnyCode, PKxStyleCodes::kTableAllowanceVanishes}}, {kPatient}, kRestatesResult)
OZE_CLASS(PKxUnfolderDiagnosis, BLxDiagnosis, 1, 0xE88, "{CAF9EE28-70BB-42D4-AE06-225438431728}", PKxResultArgsHolder)
PKX_KIND(PKxUnfolderDiagnosis,
    0x602606E3, {}, {kPatient, kCurves, kOtherCurves}, kShowsInvisible | kFlagSetAtFirst)
// clang-format on

// ---- Features

PKxDiagBendNoParallelEdges::PKxDiagBendNoParallelEdges(OzeRefBase const& patient, PKxCurveList edgeGroups,
                                                       bool isError)
    : PKxDiagnosisRecord(Kind(), {patient, {}, isError, std::move(edgeGroups)})
{
}

// The parameters have the result before the patient, the content has them the other way round.
// Naming the members keeps them apart, and those not named, such as the flag, keep their defaults.
PKxDiagCornerInterferenceWarning::PKxDiagCornerInterferenceWarning(BLxResult const& result,
                                                                   OzeRefBase const& patient,
                                                                   PKxCurveList curves)
    : PKxDiagnosisRecord(Kind(), {.patient = patient, .result = result, .curves = std::move(curves)})
{
}

// The row words the result by its code: kDoubleBendInvalid is told as kDoubleBendUnfit,
// kDoubleBendKindUnfit as kDoubleBendOfOtherKind.
PKxDiagDoubleBendInvalidType::PKxDiagDoubleBendInvalidType(OzeRefBase const& patient, PKxCurveList body,
                                                           BLxResult const& result)
    : PKxDiagnosisRecord(Kind(), {.patient = patient, .result = result, .curves = std::move(body)})
{
}

// What was lost is kept as references to objects and not as curves, so that GetObjects can hand it
// out again.
PKxDiagExtentFailure::PKxDiagExtentFailure(OzeRefBase const& patient, std::vector<OzeRefBase> objects,
                                           BLxResult const& result)
    : PKxDiagnosisRecord(Kind(), {.patient = patient, .result = result, .objects = std::move(objects)})
{
}

// The result stays empty in the braces, since the caller gives only isError; the body fills it in.
PKxDiagFlangeSelfIntersect::PKxDiagFlangeSelfIntersect(OzeRefBase const& patient, PKxCurveList curves,
                                                       bool isError, std::wstring met, PKxClashAdvice advice)
    : PKxDiagnosisRecord(Kind(), {patient, {}, isError, std::move(curves)}),
      m_met(std::move(met)),
      m_advice(advice)
{
  // Has to wait for the body: only here are m_met and m_advice set, which Arguments reads. The row
  // offers kRunsIntoSheetError and kRunsIntoSheet, the error and the warning for the same finding.
  m_content.result = PKxDiagnosisRecord::GetResult();
}

// Adds two arguments behind those of the base, and adds them even when they are empty, so that
// each keeps its place in the text. With n arguments from the base, the sheet is number n + 1 and
// the advice number n + 2.
std::vector<std::wstring> PKxDiagFlangeSelfIntersect::Arguments() const
{
  std::vector<std::wstring> arguments = PKxDiagnosisRecord::Arguments();
  // The blank belongs to the optional part, so a text without it has no gap. A name such as Hem1
  // goes into the message kSheetOf first, and the blank comes before the whole.
  arguments.push_back(m_met.empty() ? L"" : L" " + BLx::LoadBLxMessage(kSheetOf, m_met));
  // The enumerators of PKxClashAdvice are themselves message ids, apart from kNone. A new one
  // therefore needs the id of an existing text as its value.
  arguments.push_back(m_advice == PKxClashAdvice::kNone
                          ? L""
                          : L" " + BLx::LoadBLxMessage(static_cast<std::uint32_t>(m_advice)));
  return arguments;
}

void PKxDiagFlangeSelfIntersect::Fields(OzeFields& fields)
{
  ContentFields(fields);
  // A clone takes both along, but a document does not hold them. After a reload they have their
  // defaults, and Arguments adds two empty strings.
  fields.OnlyCloned(m_met, m_advice);
}

// Here isError matters where the row has two wordings: kHemAngleTooLarge has kHemReachesSheetError
// and kHemReachesSheet, whereas kHemRadiusTooSmall has kHemTooTight alone.
PKxDiagHemInvalidInput::PKxDiagHemInvalidInput(OzeRefBase const& patient, PKxCurveList body,
                                               BLxResult const& result, bool isError)
    : PKxDiagnosisRecord(Kind(), {patient, result, isError, std::move(body)})
{
}

// The row has no wordings, so the result has to bring its own text. It also decides on the name.
PKxDiagInvalidEdges::PKxDiagInvalidEdges(OzeRefBase const& patient, BLxResult const& result,
                                         PKxCurveList edges)
    : PKxDiagnosisRecord(Kind(), {.patient = patient, .result = result, .curves = std::move(edges)})
{
}

BLxStringResource PKxDiagInvalidEdges::GetName() const
{
  // The same record serves two headings: kBodiesDifferInStyle gives 0x602606EA, and other results
  // leave it to the base with the row's 0x602606CA.
  return m_content.result == PKxCode::kBodiesDifferInStyle ? kDifferentStylesName
                                                           : PKxDiagnosisRecord::GetName();
}

// Members without names are filled in the order of their declaration, patient and then result; the
// rest keep their defaults.
PKxDiagInvalidInputBodies::PKxDiagInvalidInputBodies(OzeRefBase const& object, BLxResult const& result)
    : PKxDiagnosisRecord(Kind(), {object, result})
{
}

// The reason may be left out. It enters the content as the result, from which the body then works
// out the final one.
PKxDiagLoftedFlangeThickenFailure::PKxDiagLoftedFlangeThickenFailure(OzeRefBase const& patient, bool isError,
                                                                     PKxCurveList highlight,
                                                                     PKxCurveList others,
                                                                     BLxResult const& reason)
    : PKxDiagnosisRecord(Kind(), {patient, reason, isError, std::move(highlight), std::move(others)})
{
  // The right side is worked out from the reason before it is overwritten. A reason of
  // kLoftTooThick stays what it is, as the row maps it to itself; without a known reason the
  // record speaks of kLoftNotThickenedError or kLoftNotThickened.
  m_content.result = PKxDiagnosisRecord::GetResult();
}

// The braces go by position: patient, result, flag, curves, other curves, points. The two edge
// lists have the same type, so exchanging them would compile and only show in what GetCurves and
// GetOtherCurves return.
PKxDiagPathInvalid::PKxDiagPathInvalid(OzeRefBase const& patient, BLxResult const& result,
                                       PKxCurveList firstEdges, PKxCurveList secondEdges,
                                       std::vector<KyGePoint3d> points, bool flag)
    : PKxDiagnosisRecord(
          Kind(), {patient, result, flag, std::move(firstEdges), std::move(secondEdges), std::move(points)})
{
}

PKxDiagPathLoopClosed::PKxDiagPathLoopClosed(OzeRefBase const& patient, PKxCurveList body,
                                             BLxResult const& result)
    : PKxDiagnosisRecord(Kind(), {.patient = patient, .result = result, .curves = std::move(body)})
{
}

// The loop comes first among the parameters but is only the related object; the sketch is the
// patient.
PKxDiagProfileDetached::PKxDiagProfileDetached(OzeRefBase const& loop, OzeRefBase const& sketch,
                                               BLxResult const& result)
    : PKxDiagnosisRecord(Kind(), {.patient = sketch, .result = result, .related = loop})
{
}

// ---- Styles

PKxDiagStyleError::PKxDiagStyleError(BLxResult const& result, OzeRefBase const& style,
                                     OzeRefBase const& owner)
    : PKxDiagnosisRecord(Kind(), {.patient = owner, .result = result, .related = style})
{
}

// Puts two lines together, the heading with the style's name and the reason below it. For a style
// named Steel this is the heading filled with Steel, a line break, and the reason.
std::wstring PKxDiagStyleError::GetDescription() const
{
  // Arguments that the poster added are put into the text with the result's string id. With none
  // added, the result's own text is taken as it is.
  std::wstring const reason =
      m_arguments.IsEmpty() ? m_content.result.Text()
                            : m_arguments.FormatMessage(m_content.patient, m_content.result.GetStringId());
  return BLx::LoadBLxMessage(kStyleErrorHeading, NameOfStyle(m_content.related)) + L"\r\n" + reason;
}

void PKxDiagStyleError::Fields(OzeFields& fields)
{
  ContentFields(fields);
  // Stored behind the content, because GetDescription needs the arguments again to build the
  // reason after a reload.
  fields(m_arguments);
}

// Replaces the base's arguments instead of adding to them. There is always exactly one, and it is
// empty when the patient is not an unfold style state.
std::vector<std::wstring> PKxDiagUnfoldStyleNotFound::Arguments() const
{
  OzeRef<PKxUnfoldStyleState> const state = OzeCast<PKxUnfoldStyleState>(m_content.patient);
  return {state ? NameOfStyle(state->GetUnfoldStyle()) : L""};
}

// Length comes before angle here, but the members and the stored fields have the angle first. Both
// are plain doubles, so the compiler does not notice a mix-up.
PKxDiagUnfoldStyleValueInvalid::PKxDiagUnfoldStyleValueInvalid(OzeRefBase const& patient,
                                                               std::wstring styleName,
                                                               BLxResult const& result, double length,
                                                               double angle)
    : PKxDiagnosisRecord(Kind(), {patient, result}),
      m_styleName(std::move(styleName)),
      m_angle(angle),
      m_length(length)
{
}

std::vector<std::wstring> PKxDiagUnfoldStyleValueInvalid::Arguments() const
{
  // A holder of its own turns the numbers into text for the patient, so the record itself keeps
  // plain values and formats them at each call.
  PKxResultArgsHolder values;
  values.AddAngleArg(m_angle);
  values.AddLengthArg(m_length);
  std::vector<std::wstring> arguments = values.FormatArguments(m_content.patient);
  // The name goes in front last, which gives the order style name, angle, length. The placeholders
  // of the text rely on that order.
  arguments.insert(arguments.begin(), m_styleName);
  return arguments;
}

void PKxDiagUnfoldStyleValueInvalid::Fields(OzeFields& fields)
{
  ContentFields(fields);
  // The name is stored as text and not as a reference to the style, so the message does not need
  // the style to exist any more. The order of the three is part of the stored layout.
  fields(m_styleName, m_angle, m_length);
}

// ---- The flat pattern

PKxDiagASideError::PKxDiagASideError(BLxResult const& result, OzeRefBase const& patient)
    : PKxDiagnosisRecord(Kind(), {patient, result})
{
}

// The flat pattern is the second parameter but goes first into the braces, where the patient comes
// before the result. The two constructors below do the same.
PKxDiagFlatPatternMultibody::PKxDiagFlatPatternMultibody(BLxResult const& result,
                                                         OzeRefBase const& flatPattern)
    : PKxDiagnosisRecord(Kind(), {flatPattern, result})
{
}

PKxDiagFlatPatternNoSolidBody::PKxDiagFlatPatternNoSolidBody(BLxResult const& result,
                                                             OzeRefBase const& flatPattern)
    : PKxDiagnosisRecord(Kind(), {flatPattern, result})
{
}

PKxDiagFlatPatternRuleOverride::PKxDiagFlatPatternRuleOverride(BLxResult const& result,
                                                               OzeRefBase const& flatPattern)
    : PKxDiagnosisRecord(Kind(), {flatPattern, result})
{
}

// The flag is passed on for the running session only; Fields does not store it.
PKxUnfolderDiagnosis::PKxUnfolderDiagnosis(BLxResult const& result, OzeRefBase const& patient,
                                           PKxCurveList firstCurves, PKxCurveList secondCurves, bool flag)
    : PKxDiagnosisRecord(Kind(), {patient, result, flag, std::move(firstCurves), std::move(secondCurves)})
{
}

std::wstring PKxUnfolderDiagnosis::GetDescription() const
{
  // A result may bring its own arguments, such as the name of a style that is gone.
  if (std::optional<BLxError> const error = m_content.result.GetError(); error && !error->arguments.empty())
    return m_content.result.Text();
  // Reached when the result holds no error or an error without arguments. Unlike
  // PKxDiagStyleError, this goes through the holder even if the poster added nothing to it.
  return m_arguments.FormatMessage(m_content.patient, m_content.result.GetStringId());
}

void PKxUnfolderDiagnosis::Fields(OzeFields& fields)
{
  ContentFields(fields);
  // The flag goes along with a clone but not into a document. The trait kFlagSetAtFirst in the row
  // stands for its value after a reload.
  fields.OnlyCloned(m_content.flag);
  // Records of version 0 end with their content, and reading arguments from them would take in
  // data that is not theirs. The class is registered with version 1; a further stored field needs
  // a higher version and a test like this one.
  if (fields.Version() >= 1)
    fields(m_arguments);
}
