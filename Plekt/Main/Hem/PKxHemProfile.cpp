// The hem profile in the graph and in documents, and the sketch that it keeps.

#include "Plekt/Main/Hem/PKxHemProfile.h"

#include <numbers>

#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxSheetEdge.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxHemCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Main/PKxHemProfile";

// The versions of the record, by what each brought.
enum Version : std::uint16_t { kWithBodyRules = 1, kWithMatchedBody = 2 };

KyGePoint2d StartOf(KyGeCurve2d const& curve)
{
  KyGePoint2d start;
  curve.hasStartPoint(start);
  return start;
}

// The arcs of a sketch run counter-clockwise, so a clockwise one is drawn from its end.
bool IsDrawnBackwards(KyGeCurve2d const& curve)
{
  auto const* const arc = dynamic_cast<KyGeCircArc2d const*>(&curve);
  return arc && arc->isClockWise();
}

std::vector<OzeRef<GYxCurve2>> CurvesOf(GYxPlanarSketch const& sketch)
{
  std::vector<OzeRef<GYxCurve2>> curves;
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries())
    if (auto const curve = OzeCast<GYxCurve2>(geometry))
      curves.push_back(curve);
  return curves;
}

}  // namespace

OZE_CLASS(PKxHemProfile, GYxDirectedConstraint, kWithMatchedBody, 0xF18,
          "{914B3439-6FE9-11D4-AA4D-0060B0EFCC9D}")
OZE_CLASS(PKxDoubleHemProfile, PKxHemProfile, 0, 0xF18, "{77C03471-85EF-11D4-AA51-0060B0EFCC9D}")
OZE_CLASS(PKxRolledHemProfile, PKxHemProfile, 0, 0xF18, "{FD4843EB-7D2E-11D4-AA50-0060B0EFCC9D}")
OZE_CLASS(PKxTearDropHemProfile, PKxHemProfile, 0, 0xF18, "{72E8B3EB-7948-11D4-AA50-0060B0EFCC9D}")

// ---- In the graph

PKxHemProfile::PKxHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters,
                             PKxHemType type)
    : GYxDirectedConstraint(fragment),
      m_length(parameters.length),
      m_gap(parameters.gap),
      m_angle(parameters.angle),
      m_thickness(parameters.thickness),
      m_radius(parameters.radius),
      m_reverseSide(parameters.reverseSide),
      m_type(type)
{
}

void PKxHemProfile::SetMatchedBody(OzeRef<GYxMatchedBody> const& body)
{
  m_matchedBody = body;
  if (GetFragment())
    GetFragment()->DependencyChange(this);
}

void PKxHemProfile::GetDependencies(GYxDependencies* dependencies) const
{
  GYxDirectedConstraint::GetDependencies(dependencies);
  dependencies->insert(
      {m_length, m_gap, m_angle, m_thickness, m_radius, m_reverseSide, m_edge, m_matchedBody});
}

void PKxHemProfile::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert({m_sketchPlane, GetSketch()});
}

GYxNodeSet PKxHemProfile::GetDeleteNominees() const
{
  GYxNodeSet nominees = GYxDirectedConstraint::GetDeleteNominees();
  for (OzeRef<GYxPoint2> const& point : m_points)
    nominees.insert(point);
  return nominees;
}

BLxResult PKxHemProfile::Compute(GYxComputeContext* context)
{
  SetHealthy();
  PropagateHealthToSelf();
  std::vector<TJxEDGE> edges;
  if (!m_edge || !m_edge->GetEdge(context, edges) || m_edge->IsComatose()) {
    SetComatose();
    return PKxCode::kNotFound;
  }
  if (!HasSection())
    return {};

  KyGePlane plane;
  Loop loop;
  BLxResult result = BuildLoop(edges.front(), plane, loop);
  if (result.IsOk())
    result = UpdateSketch(plane, loop);
  if (result.IsOk())
    return result;
  SetComatose();
  PKxDiagnose::Report<PKxDiagInvalidEdges>(context, this, OzeRefBase(), result, edges);
  return PKxCode::kNotFound;
}

// ---- Its edge

BLxResult PKxHemProfile::CreateSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                                OzeRef<GYxProfile>& profile, OzeRef<GYxPlanarSketch>& sketch)
{
  KyGePlane plane;
  Loop loop;
  if (BLxResult placed = StandOn(edge, *part, plane, loop); !placed.IsOk())
    return placed;
  m_sketchPlane = OzeNew<GYxPlane>(this, GetFragment(), plane);
  m_wireSet = OzeNew<GYxWireSet>(this, GetFragment());
  sketch = GYxSketchUtil::MakeSketch(m_sketchPlane);
  profile = OzeNew<GYxProfile>(this, GetFragment(), m_wireSet);
  AddSketchGeometry(loop, sketch, *profile);
  return profile->BuildWire2dSet();
}

BLxResult PKxHemProfile::EditSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part)
{
  KyGePlane plane;
  Loop loop;
  BLxResult const placed = StandOn(edge, *part, plane, loop);
  return placed.IsOk() ? UpdateSketch(plane, loop) : placed;
}

// Parameters that give no section yet get a roll in its place, so that there is a sketch to correct.
BLxResult PKxHemProfile::BuildLoop(TJxEDGE const& edge, KyGePlane& plane, Loop& loop) const
{
  PKxHemSection const section = HasSection() ? Section() : SectionWith(Section().thickness, std::numbers::pi);
  if (!tjx::is_LinearEdge(edge))
    return BLxError(PKxCode::kHemWithoutStraightEdge, kSource);
  if (BLxResult valid = ValidateSheetMetalEdge(edge, section.thickness); !valid.IsOk())
    return valid;
  bool const built = PKxProfileUtil::BuildHemProfile(edge, section, plane, loop).IsOk();
  return built ? BLxResult() : BLxError(PKxCode::kHemNeedsSheetEdge, kSource);
}

BLxResult PKxHemProfile::StandOn(TJxEDGE const& edge, GYxPart const& part, KyGePlane& plane, Loop& loop)
{
  if (BLxResult built = BuildLoop(edge, plane, loop); !built.IsOk())
    return built;
  if (OzeRef<GYxBody> const body = part.GetBody(edge))
    m_body = body;
  if (!m_body)
    return BLxError(PKxCode::kHemNeedsSheetEdge, kSource);

  DeleteEdgeInputs();
  m_edge = OzeNew<GYxMatchedEdge>(this, GetFragment());
  OzeNew<GYxEdgeId>(this, GetFragment(), m_body, edge, m_edge);
  GetFragment()->DependencyChange(this);
  MarkEdited();
  return {};
}

void PKxHemProfile::DeleteEdgeInputs()
{
  if (m_edge)
    (void)GYxFeatureUtil::DeleteNodes({m_edge, GetFragment()->ImmediatePredecessor<GYxEdgeId>(m_edge)}, true);
}

// ---- Its sketch

OzeRef<GYxPlanarSketch> PKxHemProfile::GetSketch() const
{
  for (OzeRef<GYxPoint2> const& point : m_points)
    if (point && point->GetPlanarSketch())
      return point->GetPlanarSketch();
  return {};
}

std::vector<KyGePoint3d> PKxHemProfile::Corners(KyGeMatrix3d const& frame) const
{
  std::vector<KyGePoint3d> corners;
  for (OzeRef<GYxPoint2> const& point : m_points)
    if (point)
      corners.push_back(frame * KyGePoint3d(point->GetPosition().x, point->GetPosition().y, 0));
  return corners;
}

// The corners come first: the face that meets the sheet is found by the numbers of the first two.
void PKxHemProfile::AddSketchGeometry(Loop const& loop, OzeRef<GYxPlanarSketch> const& sketch,
                                      GYxProfile& profile)
{
  m_points.clear();
  for (auto const& curve : loop)
    m_points.push_back(GYxSketchUtil::AddPoint(sketch, StartOf(*curve)));

  std::vector<OzeRef<GYxCurve2>> drawn;
  for (std::size_t i = 0; i < loop.size(); ++i) {
    OzeRef<GYxPoint2> from = m_points[i], to = m_points[(i + 1) % loop.size()];
    if (IsDrawnBackwards(*loop[i]))
      std::swap(from, to);
    if (auto const* const arc = dynamic_cast<KyGeCircArc2d const*>(loop[i].get()))
      drawn.emplace_back(GYxSketchUtil::AddArc(sketch, arc->center(), from, to));
    else
      drawn.emplace_back(GYxSketchUtil::AddLine(sketch, from, to));
    for (OzeRef<GYxPoint2> const& end : {from, to})
      sketch->AddConstraint(OzeNew<GYxCoincident2>(sketch, GetFragment(), drawn.back(), end));
  }
  profile.AddLoop(GYxSketchUtil::MakeLoop(drawn));
  GetFragment()->DependencyChange(this);
}

BLxResult PKxHemProfile::UpdateSketch(KyGePlane const& plane, Loop const& loop)
{
  OzeRef<GYxPlanarSketch> const sketch = GetSketch();
  auto const aligner = OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(sketch));
  auto const profile = sketch ? GetFragment()->ImmediateSuccessor<GYxProfile>(sketch) : nullptr;
  if (!aligner || !profile || !m_sketchPlane)
    return BLxError(PKxCode::kHemInputMissing, kSource);

  m_sketchPlane->SetPlane(plane);
  BLxResult const placed = aligner->InitialCompute();
  sketch->ResetTransform(aligner->GetTransformOut());
  if (!MoveSketchGeometry(loop)) {
    GYxSketchUtil::Clear(*sketch, profile);
    AddSketchGeometry(loop, sketch, *profile);
  }
  return placed;
}

// False when the sketch has other curves than the loop: a straight run has come or gone, or the side changed.
bool PKxHemProfile::MoveSketchGeometry(Loop const& loop)
{
  std::vector<OzeRef<GYxCurve2>> const drawn = CurvesOf(*GetSketch());
  if (drawn.size() != loop.size() || m_points.size() != loop.size())
    return false;
  for (std::size_t i = 0; i < loop.size(); ++i) {
    auto const* const arc = dynamic_cast<KyGeCircArc2d const*>(loop[i].get());
    auto const drawnArc = OzeCast<GYxArc2>(drawn[i]);
    auto const start = IsDrawnBackwards(*loop[i]) ? drawn[i]->GetEndPoint() : drawn[i]->GetStartPoint();
    if (!start || start != m_points[i] || bool(arc) != (drawnArc && drawnArc->GetCenter()))
      return false;
    start->SetPosition(StartOf(*loop[i]));
    if (arc) {
      drawnArc->GetCenter()->SetPosition(arc->center());
      drawnArc->SetRadius(arc->radius());
    }
  }
  return true;
}

// ---- In documents

void PKxHemProfile::Fields(OzeFields& fields)
{
  fields(m_length, m_gap, m_angle, m_thickness, m_radius, m_reverseSide, m_edge, m_body, m_sketchPlane,
         m_wireSet, m_points, m_type);
  if (fields.Version() >= kWithMatchedBody)
    fields(m_matchedBody);
}

BLxResult PKxHemProfile::PostRestoreMigrate(OzeMetaContext& context)
{
  if (context.GetMT()->GetVersion() < kWithBodyRules)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), 0)->Add(this);
  if (OzeSegmentMigrator* const migrator = OzeSegmentMigrator::Get(L"PKxAddBodySetDependencyMigrator"))
    Oze::SegmentMigrationContextOzeRef(GetSegment(), migrator)->Add(this);
  return {};
}
