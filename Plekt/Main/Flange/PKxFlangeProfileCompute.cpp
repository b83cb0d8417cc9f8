// From the edge and the parameters to the outline and the profile wire.

#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetEdge.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDiSketchTagTable.h"
#include "host/wd/WDxNameUtil.h"

#include <cmath>
#include <numbers>

namespace {

constexpr char kFile[] = "Main/PKxFlangeProfile";

// Null when the two points share no curve. The first list is kept in a local because the search
// returns an iterator into it.
OzeRef<GYxCurve2> LineBetween(GYxPoint2 const& a, GYxPoint2 const& b)
{
  std::vector<OzeRef<GYxCurve2>> const atA = a.GetCurveUses();
  auto const shared = std::ranges::find_first_of(atA, b.GetCurveUses());
  return shared == atA.end() ? nullptr : *shared;
}

}  // namespace

// The result is built up in a local Shape: checks first, then BuildShape, then FinishWire for the
// bend. Only Publish writes it into the nodes, so an early return leaves sketch, wire and offset
// direction as they were.
BLxResult PKxFlangeProfile::Compute(GYxComputeContext* context)
{
  SetHealthy();
  // Cleared up front, so that a run that fails keeps no dimension points from an earlier one.
  m_dimensionPoints.clear();
  // A command constructs the profile before it has a plane and an edge. Until then a compute
  // succeeds without doing anything, instead of reporting lost inputs.
  bool const isCompleted = m_reliefWidth && m_sketchPlane && (m_edge || m_edgeSet);
  if (!isCompleted)
    return {};
  PropagateHealthToSelf();
  if (IsComatose())
    return PKxCode::kNotFound;

  // Birthday -1 gives the outline, 0 and later the side line. An outline can stand on one edge
  // only, hence the test for more than one below.
  Form const form = GetBirthday() < kFirstWithSideLine ? Form::kOutline : Form::kSideLine;
  std::vector<TJxEDGE> const edges = FindEdges(context);
  // A profile without corner points passes. Once it has some, Corners must deliver all four, or
  // the sketch counts as damaged.
  bool const sketchIsWhole = m_wirePoints.empty() || Corners();
  if (edges.empty() || (form == Form::kOutline && edges.size() > 1) || !sketchIsWhole) {
    SetComatose();
    return PKxCode::kNotFound;
  }

  Shape shape;
  // Has to come first: the steps below dereference thickness, distance and angle, and rely on its
  // result to stop them when one is missing.
  BLxResult result = CheckInputs();
  if (result.IsOk() && !m_extent)
    result = ValidateSheetMetalEdge(edges.front(), m_thickness->GetValue());
  // The wire is still the bare side line after this step; the bend follows in FinishWire.
  if (result.IsOk())
    result = BuildShape(edges, form, shape);
  if (!result.IsOk())
    return Refuse(result, edges.front(), context);

  if (shape.wire && m_wire && !m_wirePoints.empty())
    result = FinishWire(edges, shape);
  // No radius would fit, so the radius is not to blame.
  if (result == PKxCode::kProfileNotRounded && m_heightType != PKxFlangeUtil::kToPoint &&
      std::abs(m_distance->GetValue()) < tjx::get_resabs())
    result = BLxError(PKxCode::kWallWithoutHeight, kFile);
  // A warning is no reason to refuse: the shape is published all the same, and the caller gets the
  // warning as the result.
  if (!result.IsOk() && !result.IsWarning())
    return Refuse(result, edges.front(), context);

  Publish(shape, context);
  return result;
}

// ---- Inputs

// A bend that touches the side of the sheet turns by a right angle at least; reversed, at most.
bool PKxFlangeProfile::ValidateInputs() const
{
  if (!m_bendTangentToSide || !m_bendTangentToSide->GetValue())
    return true;
  // The sign of the angle doesn't matter. At 120 degrees this is +30 degrees, which passes
  // unreversed and fails reversed; at 60 degrees it is the other way round. Exactly 90 degrees
  // gives 0 and passes both ways, thanks to the tolerance.
  double const beyondSquare = std::abs(m_angle->GetValue()) - std::numbers::pi / 2;
  return (IsReversed() ? -beyondSquare : beyondSquare) > -tjx::get_resnor();
}

BLxResult PKxFlangeProfile::CheckInputs() const
{
  // Options dereferences the point for this height type, so it must be there. The distance is
  // required even then, as Options reads it in either case.
  bool const lostItsPoint = m_heightType == PKxFlangeUtil::kToPoint && !m_toPoint;
  if (!m_distance || !m_angle || !m_thickness || lostItsPoint)
    return BLxError(kGeometryLost, kFile);
  // ValidateInputs reads the angle unchecked, so it may run only after the null tests above.
  return ValidateInputs() ? BLxResult() : BLxError(PKxCode::kWrongSideForTangentBend, kFile);
}

// None when one of the nodes that name them has lost all.
std::vector<TJxEDGE> PKxFlangeProfile::FindEdges(GYxComputeContext* context) const
{
  // The profile's own edge comes before those of the edge set. The order matters, because callers
  // take the plane, the outline and the sheet's faces from the first edge.
  std::vector<TJxEDGE> edges;
  if (m_edge)
    m_edge->GetEdge(context, edges);
  std::vector<std::vector<TJxEDGE>> lists;
  if (m_edgeSet)
    m_edgeSet->GetEdgeLists(lists);
  // Tested after both lookups, so that a node which turns comatose during its lookup is noticed
  // too. One such node discards the edges of the other as well.
  if ((m_edge && m_edge->IsComatose()) || (m_edgeSet && m_edgeSet->IsComatose()))
    return {};

  for (std::vector<TJxEDGE> const& list : lists)
    edges.insert(edges.end(), list.begin(), list.end());
  return edges;
}

// Call it only after CheckInputs has passed, since angle, distance and point are dereferenced
// here. A missing offset or relief width counts as 0.
PKxFlangeOptions PKxFlangeProfile::Options() const
{
  bool const toPoint = m_heightType == PKxFlangeUtil::kToPoint;
  PKxFlangeOptions const options{.angle = m_angle->GetValue(),
                                 .distance = m_distance->GetValue(),
                                 .reverse = IsReversed(),
                                 .bendLocation = m_bendLocation,
                                 .heightType = m_heightType,
                                 .heightDistanceAligned = m_heightDistanceAligned,
                                 .toPoint = toPoint ? m_toPoint->GetPoint() : KyGePoint3d::kOrigin,
                                 .toOffset = toPoint && m_toOffset ? m_toOffset->GetValue() : 0,
                                 .relief = GetBirthday() < kFirstWithSideLine,
                                 .reliefWidth = m_reliefWidth ? m_reliefWidth->GetValue() : 0,
                                 .offsetDirection = OffsetsAgainstDirection()};
  // Flanges older than birthday 3 keep the sign of their angle. The test uses kCurrentBirthday, as
  // does the one for updateTags in FinishWire: raising that constant would move flanges of
  // birthday 3 onto the older path too.
  return GetBirthday() < kCurrentBirthday ? options : PKxFlangeUtil::ByPositiveAngle(options);
}

// ---- Geometry

BLxResult PKxFlangeProfile::BuildShape(std::vector<TJxEDGE> const& edges, Form form, Shape& shape) const
{
  // The outline stands on the first edge alone, while the side line below is given all edges.
  TJxEDGE const& edge = edges.front();
  std::vector<KyGePoint3d> ends;
  if (!m_extent)
    ends = {tjx::edge_start_position(edge), tjx::edge_end_position(edge)};
  else if (BLxResult placed = m_extent->ComputeExtents(edge, ends); !placed.IsOk())
    return placed;

  double const thickness = m_thickness->GetValue();
  double const radius = PKxUtil::GetClampedRealValue(m_radius);
  PKxFlangeOptions options = Options();
  BLxResult const outline = PKxFlangeUtil::BuildFlangeWire(edge, thickness, radius, ends[0], ends[1], options,
                                                           shape.plane, shape.corners, shape.dimensionPoints);
  if (!outline.IsOk() || form == Form::kOutline)
    return outline;

  // The relief belongs to the outline. Compute asks for a side line only from birthday 0 on, where
  // it is off already, but the commands choose the form without looking at the birthday.
  options.relief = false;
  // These three are thrown away. The sketch keeps the plane, corners and dimension points of the
  // outline; the second build contributes just the wire and its offset direction.
  KyGePlane acrossEdge;
  std::vector<KyGePoint3d> sidePoints, dimensionPoints;
  return PKxFlangeUtil::BuildFlangeLineWire(tjx::PartitionOfOzeSegmented(this), edges, thickness, radius,
                                            ends[0], ends[1], options, acrossEdge, sidePoints,
                                            shape.offsetDir, shape.wire, dimensionPoints);
}

// The side line gets the tags of its image in the sketch; all faces of the flange are named after them.
void PKxFlangeProfile::TagWire(TJxBODY const& sideLine) const
{
  // Geometry that is missing or has no tag of its own is passed over, and its entity stays unnamed
  // by this step.
  auto const tag = [&](TJxENTITY const& entity, OzeRef<GYxGeometry2> const& geometry) {
    if (geometry && geometry->GetProfileTag() != WDxGenTag())
      WDxNameUtil::MakeGenTagAttrib(
          entity, {}, WDiSketchTagTable::Translate(GetSketchTagTable(), geometry->GetProfileTag()));
  };
  // The side line runs from corner 0 to corner 3, so the first and last wire points name its ends,
  // and the line between them names its edge. The list of points must not be empty; Compute sees
  // to that.
  TJxCOEDGE const line = tjx::get_all_coedges(sideLine).front();
  tag(tjx::get_edge(line), LineBetween(*m_wirePoints.front(), *m_wirePoints.back()));
  tag(tjx::get_start_vertex(line), m_wirePoints.front());
  tag(tjx::get_end_vertex(line), m_wirePoints.back());
}

// Joins the side line to the sheet by its bend.
BLxResult PKxFlangeProfile::FinishWire(std::vector<TJxEDGE> const& edges, Shape& shape) const
{
  // Must precede the rest, as it needs the bare side line, which the steps below turn into the
  // finished profile.
  TagWire(shape.wire);

  double const thickness = m_thickness->GetValue();
  TJxFACE broadFace, sideFace;
  BLxResult const faces =
      PKxQueryUtil::GetSheetMetalFaces(edges.front(), thickness, broadFace, sideFace, false);
  if (!faces.IsOk() || !broadFace || !sideFace)
    return BLxError(PKxCode::kNotSheetEdge, kFile);
  // Birthday 0 with several edges doesn't go this way: it takes the path below, without joggle and
  // without updated tags.
  if (GetBirthday() < kFirstWithBend && edges.size() == 1)
    return ThickenSideLine(edges.front(), broadFace, shape);

  TJxCOEDGE const base = tjx::find_coedge(edges.front(), broadFace);
  std::int32_t const offsetKind = m_offsetDirectionType ? m_offsetDirectionType->GetValue() : 0;
  bool const joggle = tjx::is_PlanarFace(broadFace) && GetBirthday() >= kFirstWithBend;
  return PKxFlangeUtil::BuildWallProfile(base, thickness, PKxUtil::GetClampedRealValue(m_radius), Options(),
                                         offsetKind, shape.offsetDir, shape.wire, joggle,
                                         /*updateTags=*/GetBirthday() >= kCurrentBirthday);
}

// Flanges from before the bend was in the wire: their plate is extruded from the closed section of the wall.
BLxResult PKxFlangeProfile::ThickenSideLine(TJxEDGE const& edge, TJxFACE const& broadFace, Shape& shape) const
{
  TJxCOEDGE const line = tjx::get_all_coedges(shape.wire).front();
  KyGePoint3d const start = tjx::coedge_start_position(line);
  KyGePoint3d const onSheet = tjx::edge_start_position(edge);
  // Tells which end of the side line is next to the sheet. With the edge starting at the origin
  // and the line running from z = 1 to z = 11, 11 > 1 makes it the start.
  bool const nearAtStart = tjx::coedge_end_position(line).distanceTo(onSheet) > start.distanceTo(onSheet);

  KyGeVector3d const baseNormal = tjx::face_normal(broadFace, tjx::edge_mid_position(edge));
  // A line running against the normal of the broad face swaps the names of front and back; one at
  // right angles to it gives 0 and doesn't. A tangent bend overrides this first, then a plane
  // through the edge, which swaps when both direction flags agree.
  bool swapFrontBack = tjx::coedge_start_direction(line).dotProduct(baseNormal) <= -tjx::get_resabs();
  if (m_bendTangentToSide && m_bendTangentToSide->GetValue())
    swapFrontBack = true;
  else if (m_bendLocation == PKxFlangeUtil::kPlaneThroughEdge)
    swapFrontBack = IsReversed() == OffsetsAgainstDirection();

  std::vector<KyGePoint3d> offsetPoints;
  TJxBODY section;
  BLxResult result =
      tjx::offset_wire(shape.wire, shape.offsetDir, m_thickness->GetValue(), offsetPoints, section);
  if (!result.IsOk() || !section)
    return result.KeepFirst(PKxCode::kNotFound);

  // Reads the side line and its section together, so the wire in the shape may be replaced only
  // afterwards.
  PKxNameUtil::TagProfileWireEdges({}, start, offsetPoints, shape.wire, section, GetSketchTagTable(),
                                   swapFrontBack, nearAtStart, false);
  shape.wire = section;
  return {};
}

// ---- Outputs

void PKxFlangeProfile::MoveSketchTo(Shape const& shape)
{
  // Plane, then transform, then points: the corners are converted with the new plane, so the
  // sketch must already lie on it. The aligner is computed by hand here to have its transform at
  // once.
  m_sketchPlane->SetPlane(shape.plane);
  if (auto const aligner = OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(GetSketch()))) {
    aligner->InitialCompute();
    GetSketch()->ResetTransform(aligner->GetTransformOut());
  }
  for (std::size_t i = 0; i < std::min(shape.corners.size(), m_wirePoints.size()); ++i)
    m_wirePoints[i]->SetPosition(shape.corners[i].convert2d(shape.plane));
}

void PKxFlangeProfile::Publish(Shape const& shape, GYxComputeContext* context)
{
  // Everything that can fail is over by now. Without corner points there is no sketch to move, and
  // the wire isn't written either.
  m_dimensionPoints = shape.dimensionPoints;
  if (m_offsetDir)
    m_offsetDir->SetVector(shape.offsetDir);
  if (m_wirePoints.empty())
    return;

  MoveSketchTo(shape);
  if (!m_wire)
    return;
  if (shape.wire)
    m_wire->SetModelerBody(shape.wire);
  // The sketch is an input here. Left stale, it would compute later and have the flange built a second time.
  if (context)
    GetFragment()->ComputeMinimum(*context, GetSketch());
}

// The record of the edge tells the reason and shows where. It stands alone when the edge itself is at fault.
BLxResult PKxFlangeProfile::Refuse(BLxResult const& reason, TJxEDGE const& edge, GYxComputeContext* context)
{
  // Commands come here without a context and then get a diagnosis in any case; a compute asks
  // first whether it may create one. The reason is handed back unchanged, so that callers can
  // return the call itself.
  SetComatose();
  if (context && !GYxDiagnosis::OkToCreate(context))
    return reason;

  OzeRef<BLxDiagnosis> record = PKxDiagnose::New<PKxDiagInvalidEdges>(this, reason, std::vector{edge});
  if (reason != PKxCode::kNotSheetEdge && reason != PKxCode::kEdgeWithoutTwoFaces) {
    auto const inputFailures = PKxDiagnose::New<PKxDiagFeatureInputFailures>(nullptr, true);
    inputFailures->AddChild(record.Get());
    record = inputFailures;
  }
  PKxDiagnose::Report(record, this);
  return reason;
}
