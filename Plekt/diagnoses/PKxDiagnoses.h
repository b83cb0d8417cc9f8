#pragma once

#include "Plekt/diagnoses/PKxClashAdvice.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxDiagnosisRecord.h"
#include "Plekt/diagnoses/PKxResultArgsHolder.h"

// The records by which the module tells the user what is wrong and where. PKxDiagnose.h tells how to post
// them. A PKxCurveList is made from edges, groups of edges, a body or curves. The records without a
// constructor of their own are found in documents only.

// ---- Features

// No two edges between which a bend could lie.
class PKxDiagBendNoParallelEdges : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagBendNoParallelEdges)
  PKxDiagBendNoParallelEdges(OzeRefBase const& patient, PKxCurveList edgeGroups, bool isError);
};

// The two flanges of a corner run into each other.
class PKxDiagCornerInterferenceWarning : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagCornerInterferenceWarning)
  PKxDiagCornerInterferenceWarning(BLxResult const& result, OzeRefBase const& patient, PKxCurveList curves);
};

// The chosen kind of double bend does not fit between the plates.
class PKxDiagDoubleBendInvalidType : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagDoubleBendInvalidType)
  PKxDiagDoubleBendInvalidType(OzeRefBase const& patient, PKxCurveList body, BLxResult const& result);
};

// Points that bound a flange along its edge are lost.
class PKxDiagExtentFailure : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagExtentFailure)
  PKxDiagExtentFailure(OzeRefBase const& patient, std::vector<OzeRefBase> objects, BLxResult const& result);

  std::vector<OzeRefBase> const& GetObjects() const { return m_content.objects; }
};

class PKxDiagFeatureNoEdges : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagFeatureNoEdges)
};

// New material runs into the sheet, along these curves.
class PKxDiagFlangeSelfIntersect : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagFlangeSelfIntersect)
  // `met`: whose sheet that is, such as L"Flange2, Hem1".
  PKxDiagFlangeSelfIntersect(OzeRefBase const& patient, PKxCurveList curves, bool isError,
                             std::wstring met = {}, PKxClashAdvice advice = PKxClashAdvice::kNone);

  // None after a reload: it is not stored, and nor is whose sheet that is.
  PKxClashAdvice GetAdvice() const { return m_advice; }

private:
  std::vector<std::wstring> Arguments() const override;

  std::wstring m_met;
  PKxClashAdvice m_advice = PKxClashAdvice::kNone;
};

class PKxDiagHemInvalidInput : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagHemInvalidInput)
  PKxDiagHemInvalidInput(OzeRefBase const& patient, PKxCurveList body, BLxResult const& result, bool isError);
};

// The feature cannot work on these edges; the result says why.
class PKxDiagInvalidEdges : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagInvalidEdges)
  PKxDiagInvalidEdges(OzeRefBase const& patient, BLxResult const& result, PKxCurveList edges);

  BLxStringResource GetName() const override;
};

class PKxDiagInvalidInputBodies : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagInvalidInputBodies)
  PKxDiagInvalidInputBodies(OzeRefBase const& object, BLxResult const& result);
};

class PKxDiagLoftedFlangeThickenFailure : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagLoftedFlangeThickenFailure)
  // With a reason that it knows, it tells that in place of its own text.
  PKxDiagLoftedFlangeThickenFailure(OzeRefBase const& patient, bool isError, PKxCurveList highlight,
                                    PKxCurveList others, BLxResult const& reason = {});

  std::vector<KyGeCurve3d*> GetHighlightCurves() const { return GetCurves(); }
  std::vector<KyGeCurve3d*> GetOtherCurves() const { return m_content.otherCurves.Pointers(); }
};

// The path of a contour flange or roll cannot be followed.
class PKxDiagPathInvalid : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagPathInvalid)
  PKxDiagPathInvalid(OzeRefBase const& patient, BLxResult const& result, PKxCurveList firstEdges,
                     PKxCurveList secondEdges, std::vector<KyGePoint3d> points, bool flag);

  std::vector<KyGeCurve3d*> GetOtherCurves() const { return m_content.otherCurves.Pointers(); }
  std::vector<KyGePoint3d> const& GetPoints() const { return m_content.points; }
  bool GetFlag() const { return m_content.flag; }
};

class PKxDiagPathLoopClosed : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagPathLoopClosed)
  PKxDiagPathLoopClosed(OzeRefBase const& patient, PKxCurveList body, BLxResult const& result);
};

// The profile of a contour flange no longer touches its edge; the sketch is what has to be edited.
class PKxDiagProfileDetached : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagProfileDetached)
  PKxDiagProfileDetached(OzeRefBase const& loop, OzeRefBase const& sketch, BLxResult const& result);
};

// ---- Styles

// A style gives no usable value for a bend. The poster adds the arguments of the result's text before
// posting.
class PKxDiagStyleError : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagStyleError)
  // `owner`: the settings of the part, or empty.
  PKxDiagStyleError(BLxResult const& result, OzeRefBase const& style, OzeRefBase const& owner);

  PKxResultArgsHolder& GetArgsHolder() { return m_arguments; }
  std::wstring GetDescription() const override;

private:
  PKxResultArgsHolder m_arguments;
};

// The patient is an unfold style state.
class PKxDiagUnfoldStyleNotFound : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagUnfoldStyleNotFound)

private:
  std::vector<std::wstring> Arguments() const override;
};

// The unfold style has no flat length for a bend of this radius and angle.
class PKxDiagUnfoldStyleValueInvalid : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagUnfoldStyleValueInvalid)
  PKxDiagUnfoldStyleValueInvalid(OzeRefBase const& patient, std::wstring styleName, BLxResult const& result,
                                 double length, double angle);

private:
  std::vector<std::wstring> Arguments() const override;

  std::wstring m_styleName;
  double m_angle = 0;
  double m_length = 0;
};

// ---- The flat pattern

// The face that is to lie up is lost.
class PKxDiagASideError : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagASideError)
  PKxDiagASideError(BLxResult const& result, OzeRefBase const& patient);
};

class PKxDiagASideMergeError : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagASideMergeError)
};

// These three are shown at the flat pattern's part.
class PKxDiagFlatPatternMultibody : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagFlatPatternMultibody)
  PKxDiagFlatPatternMultibody(BLxResult const& result, OzeRefBase const& flatPattern);
};

class PKxDiagFlatPatternNoSolidBody : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagFlatPatternNoSolidBody)
  PKxDiagFlatPatternNoSolidBody(BLxResult const& result, OzeRefBase const& flatPattern);
};

class PKxDiagFlatPatternRuleOverride : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagFlatPatternRuleOverride)
  PKxDiagFlatPatternRuleOverride(BLxResult const& result, OzeRefBase const& flatPattern);
};

class PKxDiagUnfoldReplacementFailed : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxDiagUnfoldReplacementFailed)
};

// The kernel could not unfold, or not replace a relief in the blank. The poster adds the arguments of the
// result's text before posting.
class PKxUnfolderDiagnosis : public PKxDiagnosisRecord {
  PKX_DIAGNOSIS(PKxUnfolderDiagnosis)
  PKxUnfolderDiagnosis(BLxResult const& result, OzeRefBase const& patient, PKxCurveList firstCurves,
                       PKxCurveList secondCurves, bool flag);

  PKxResultArgsHolder& GetArgsHolder() { return m_arguments; }
  std::vector<KyGeCurve3d*> GetCurves1() const { return GetCurves(); }
  std::vector<KyGeCurve3d*> GetCurves2() const { return m_content.otherCurves.Pointers(); }
  // Not stored: true after a reload.
  bool GetFlag() const { return m_content.flag; }
  std::wstring GetDescription() const override;

private:
  PKxResultArgsHolder m_arguments;
};
