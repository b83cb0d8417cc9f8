#include "Plekt/FlatPattern/PKxUnfoldProblems.h"

#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/core/GYxFragment.h"
#include "host/tjx/TJxUnfold.h"

void PKxUnfoldProblems::AddReportsOf(TJxUnfold& unfolder, BLxResult const& outcome)
{
  std::size_t const before = m_problems.size();
  if (outcome == tjx::code::kFlatOverlaps) {
    Problem overlap{outcome};
    unfolder.get_interfering_geom(overlap.firstCurves, overlap.secondCurves);
    Add(std::move(overlap));
  }
  for (;;) {
    Problem problem;
    std::vector<TJxENTITY> entities;
    problem.result = unfolder.get_error_report(entities, problem.isError);
    if (problem.result.IsOk())
      break;
    if (problem.result == tjx::code::kClosedRing)
      unfolder.get_separation_failure_data(problem.firstCurves);
    if (problem.firstCurves.empty())
      unfolder.get_error_geom(entities, problem.firstCurves, problem.secondCurves);
    Add(std::move(problem));
  }
  if (!outcome.IsOk() && m_problems.size() == before)
    Add({outcome, {}, {}, !outcome.IsWarning()});
}

void PKxUnfoldProblems::AddRecordsOf(BLxResultMessageParent const& messages)
{
  for (auto const& message : messages.PendingMessages())
    if (BLxDiagnosis* const record = message->GetDiagnosis())
      m_records.emplace_back(record);
}

void PKxUnfoldProblems::TransformBy(KyGeMatrix3d const& motion)
{
  for (Problem& problem : m_problems)
    for (auto* curves : {&problem.firstCurves, &problem.secondCurves})
      for (std::unique_ptr<KyGeCurve3d> const& curve : *curves)
        curve->transformBy(motion);
}

void PKxUnfoldProblems::Post(GYxComputeContext* context, OzeRef<GYxNode> const& feature)
{
  if (IsEmpty() || !GYxDiagnosis::OkToCreate(context))
    return;
  auto const group = PKxDiagnose::New<PKxFlatpatternComputeErrors>(feature->GetFragment()->GetContainer());
  for (Problem& problem : m_problems) {
    auto const record =
        PKxDiagnose::New<PKxUnfolderDiagnosis>(problem.result, feature, std::move(problem.firstCurves),
                                               std::move(problem.secondCurves), problem.isError);
    if (problem.message != 0)
      record->GetArgsHolder().AddMessageArg(problem.message);
    if (problem.length)
      record->GetArgsHolder().AddLengthArg(*problem.length);
    record->RecordMessage();
    group->AddChild(record.Get());
  }
  for (OzeRef<BLxDiagnosis> const& record : m_records)
    group->AddChild(record.Get());
  feature->GetFragment()->AddDiagnosis(feature, group.Get());
  BLxHospital::AdmitPatient(feature, group.Get());
}
