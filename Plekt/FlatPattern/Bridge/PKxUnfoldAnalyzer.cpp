/*
 * Runs the unfolding from the kernel's body or faces to flat outlines. FillOptions takes the
 * part's settings into the options; UnfoldBody and UnfoldFaces then build the model, and Run
 * writes it, starts the job and reads the result back. Problems are gathered in m_problems on the
 * way, while the return value holds only the outcome of the call. The contour defaults and the set
 * of faces with their own style link the analysis with the later steps.
 */
#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"

#include <algorithm>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldJob.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

namespace {

constexpr char kSource[] = "FlatPattern/PKxAnalyze";

BLxResult Failed()
{
  return BLxError(PKxCode::kUnfoldFailed, kSource);
}

}  // namespace

// m_allowances is made from m_settings, so the class must declare m_settings first: members are
// initialised in the order of their declaration, not of this list.
PKxUnfoldAnalyzer::PKxUnfoldAnalyzer(KyGeMatrix3d const& transform, OzeRef<GYxBody> const& body)
    : m_transform(transform),
      m_body(body),
      m_settings(PKxUtil::GetMetalBendSettings(body->GetFragment())),
      m_allowances(m_settings)
{
}

BLxResult PKxUnfoldAnalyzer::FillOptions(PKxUnfoldOptions& options)
{
  options.SetReferenceThickness(m_settings->GetThickness());
  options.m_firstTolerance = 1e-4;
  options.m_secondTolerance = 1e-5;
  options.m_mode = 1;
  options.m_modeValue = tjx::get_resabs();

  // The corner relief is set first, because the test below reads the kind that results from it.
  options.m_contour.SetCornerRelief(m_settings->GetCornerReliefType(), m_settings->GetCornerRelief());
  if (options.m_contour.m_cornerKind != PKxContourRecord::kNoCornerRelief)
    options.SetCornerKind(options.m_contour.m_cornerKind, 0);
  options.SetBendKind(PKxFlatPatternUtils::TransitionKindOf(m_settings->GetBendTransitionType()));
  if (options.m_contour.m_bendKind == PKxContourRecord::kArc)
    options.SetBendKindValue(0, m_settings->GetTransitionRadius());

  OzeRef<PKxSheetMetalUnfoldStyle> const style = m_settings->GetSheetMetalUnfoldStyle();
  // A part without a style leaves the bend allowance in the options as it was and counts as a
  // success. TellOfGuesses warns of it later if a bend depends on it.
  return style ? Tell(m_allowances.Convert(style, options.m_bendAllowance)) : BLxResult();
}

BLxResult PKxUnfoldAnalyzer::UnfoldBody(PKxOutlineSet& first, PKxOutlineSet& second,
                                        TJxFACE const& stationary, PKxUnfoldOptions const& options)
{
  // ReliefOf copies these defaults during the analysis, so they have to be set before it starts.
  m_contourDefaults = options.m_contour;
  BLxResult const analysed = Tell(AnalyzeBody(stationary));
  return analysed.IsOk() ? Run(first, second, options) : analysed;
}

BLxResult PKxUnfoldAnalyzer::UnfoldFaces(PKxOutlineSet& first, PKxOutlineSet& second,
                                         std::vector<TJxFACE> const& faces, PKxUnfoldOptions const& options)
{
  // Written as a negation so that a thickness that is not a number is refused too, along with 0
  // and negative ones.
  if (!(options.m_thickness > 0))
    return Tell(Failed());
  m_contourDefaults = options.m_contour;
  if (BLxResult const analysed = Tell(AnalyzeFaces(faces)); !analysed.IsOk())
    return analysed;

  BLxResult const result = Run(first, second, options);
  // For a single face, having no bend is no problem. With two or more faces the same result goes
  // on to the caller.
  if (faces.size() == 1 && result == PKxCode::kFacesWithoutBend)
    return {};
  if (!result.IsWarning())
    return result;
  // The detailed warning is kept among the problems, and the caller gets the general one in its
  // place.
  Tell(result);
  return BLxWarning(PKxCode::kFacesUnfoldedWithWarning, kSource);
}

BLxResult PKxUnfoldAnalyzer::Run(PKxOutlineSet& first, PKxOutlineSet& second, PKxUnfoldOptions const& options)
{
  // One table serves the writing, the job and the reading. The numbers in the result file can be
  // turned back into faces and edges only with the table that gave them out.
  PKxHandleTable handles;
  if (!m_model.Write(PKxUnfoldJob::ModelFile(), handles))
    return Tell(Failed());

  PKxUnfoldJob job(m_settings->GetUnitManager(), handles);
  job.Fill(options);
  if (m_model.flatForm)
    job.SetUnfoldMode(unfolder::UnfoldBlock::kFaceSet);
  BLxResult const result = job.Run();
  // Both are noted before the return on an error, so the reasons are kept even when the run has
  // failed.
  Tell(job.Failure());
  Tell(job.Guess());
  if (result.IsError())
    return result;

  // A result file that can't be read becomes a model without bodies, and so ends in the same error
  // as one without loops.
  std::vector<PKxDMBodyRecord> const bodies =
      PKxDMModel::Read(PKxUnfoldJob::ResultFile(), handles, PKxDMModel::kResultFile)
          .value_or(PKxDMModel())
          .bodies;
  // With the switch on and 3 bodies, the outline comes from index 2 and second is left untouched.
  // With the switch off, indices 0 and 1 fill first and second.
  bool const takesThird = options.m_contourSwitch && !m_model.flatForm && bodies.size() >= 3;
  PKxOutlineSet blank = bodies.empty() ? PKxOutlineSet() : ConvertBody(bodies[takesThird ? 2 : 0]);
  if (blank.loops.empty()) {
    Tell(BLxError(PKxCode::kUnfolderFileUnsound, kSource));
    return Failed();
  }
  // The caller's outline is replaced only once the new one has proved to have loops. From here on
  // blank is moved from, so the code below uses first.
  first = std::move(blank);
  if (!takesThird && bodies.size() >= 2)
    second = ConvertBody(bodies[1]);
  TellOfGuesses(first);
  return result;
}

// Without a style of the part's, the options hold a stand-in for the bends that have none of their own.
void PKxUnfoldAnalyzer::TellOfGuesses(PKxOutlineSet const& skin)
{
  auto const isGuess = [this](TJxFACE const& bend) { return !m_facesWithOwnStyle.contains(bend); };
  // Warns only if the part has no style and at least one middle line of a bend in the outline
  // belongs to a face without its own.
  if (!m_settings->GetSheetMetalUnfoldStyle() && std::ranges::any_of(skin.edges, [&](PKxEdge const& edge) {
        return edge.fromFaces && std::ranges::any_of(edge.faces, isGuess);
      }))
    Tell(BLxWarning(tjx::code::kKFactorGuessed, PKxCode::kProjectionSource));
}

// Keeps each problem once, compared by its text, and hands it back unchanged, so that a call can
// be wrapped in it on the way to a return or a test.
BLxResult PKxUnfoldAnalyzer::Tell(BLxResult const& problem)
{
  auto const isTheSame = [&](BLxResult const& told) { return told.Text() == problem.Text(); };
  if (!problem.IsOk() && std::ranges::none_of(m_problems, isTheSame))
    m_problems.push_back(problem);
  return problem;
}
