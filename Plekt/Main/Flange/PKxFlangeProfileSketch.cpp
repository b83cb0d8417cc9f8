// How commands complete a flange profile with its sketch and wire, and move it to other edges.

#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Util/Sheet/PKxSheetEdge.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxWorkGeometry.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxLine3.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/queries/TJxKinds.h"

namespace {

// From this birthday on, an extent lends its edge node to the profile.
constexpr std::int32_t kFirstExtentSharingItsEdge = 3;

// The oldest flanges have no plane of their own: their sketch lies on one that is turned about the edge.
//
//   face id -> face -> edge line id -> line ----+
//                     face plane id -> plane ---+-> turned plane -> aligner
//
// Empty unless the whole chain is there.
GYxNodeSet ReferenceGeometryOf(GYxPlaneAligner const& aligner)
{
  // Walks the chain backwards from the aligner's plane, asking at each step for a predecessor of
  // the expected type. A sketch that lies on the profile's own plane therefore ends at the first
  // test.
  GYxFragment const& graph = *aligner.GetFragment();
  auto const turned = graph.ImmediatePredecessor<GYxLinePlaneAnglePlane>(aligner.PlaneInput());
  if (!turned)
    return {};
  auto const planeId = graph.ImmediatePredecessor<GYxFacePlaneId>(turned->GetRefPlane());
  auto const lineId = graph.ImmediatePredecessor<GYxEdgeFaceLineId>(turned->GetRefLine());
  auto const faceId = lineId ? graph.ImmediatePredecessor<GYxFaceId>(lineId->GetFace()) : nullptr;
  if (!planeId || !faceId)
    return {};
  return {aligner.PlaneInput(),
          turned,
          turned->GetRefLine(),
          turned->GetRefPlane(),
          planeId,
          planeId->GetVector(),
          lineId,
          lineId->GetFace(),
          faceId};
}

}  // namespace

// Without `withProfile` the caller's profile reference is left alone and no wire set is made.
BLxResult PKxFlangeProfile::CreateSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                                   OzeRef<GYxProfile>& profile,
                                                   OzeRef<GYxPlanarSketch>& sketch, bool withProfile)
{
  Shape shape;
  if (BLxResult prepared = PrepareShape({edge}, part, Form::kOutline, shape); !prepared.IsOk())
    return prepared;

  StandOn(edge, part);
  // Made before the sketch, because CreateProfileGeometry puts the loop of lines into the profile.
  // Its 2D wires can be built only after that, as the last step.
  if (withProfile) {
    m_wireSet = OzeNew<GYxWireSet>(part, GetFragment());
    profile = OzeNew<GYxProfile>(part, GetFragment(), m_wireSet);
  }
  sketch = CreateSketch(shape, withProfile ? profile : nullptr);
  return withProfile ? profile->BuildWire2dSet() : BLxResult();
}

// The new wire holds the bare side line. Its tags come from the sketch's corners, which exist only
// now, so names and bend are added by the next Compute.
BLxResult PKxFlangeProfile::CreateSketchAndWire(std::vector<TJxEDGE> const& edges,
                                                OzeRef<GYxPart> const& part, OzeRef<GYxWire3d>& wire,
                                                OzeRef<GYxPlanarSketch>& sketch)
{
  Shape shape;
  if (BLxResult prepared = PrepareShape(edges, part, Form::kSideLine, shape); !prepared.IsOk())
    return prepared;

  StandOn(edges.front(), part);
  sketch = CreateSketch(shape, nullptr);
  wire = m_wire = OzeNew<GYxWire3d>(part, GetFragment(), shape.wire);
  m_offsetDir = OzeNew<GYxVector3>(part, GetFragment(), shape.offsetDir);
  // CreateSketch has announced the dependencies already, but before the wire and the offset
  // direction existed. Without this call the graph would not learn of these two outputs.
  GetFragment()->DependencyChange(this);
  return {};
}

BLxResult PKxFlangeProfile::EditSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                                 OzeRef<GYxProfile> const& profile,
                                                 OzeRef<GYxPlanarSketch> const& sketch, bool withProfile)
{
  // Without `withProfile`, lines that have to be drawn anew are not put into any loop.
  return MoveToEdges({edge}, part, Form::kOutline, sketch, withProfile ? profile : nullptr);
}

// The wire stays as it is until the next compute.
BLxResult PKxFlangeProfile::EditSketchAndWire(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part,
                                              OzeRef<GYxPlanarSketch> const& sketch)
{
  return MoveToEdges(edges, part, Form::kSideLine, sketch, nullptr);
}

BLxResult PKxFlangeProfile::PrepareShape(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part,
                                         Form form, Shape& shape)
{
  // The thickness is tested here because the edge check dereferences it before CheckInputs has
  // run. Failures with kNotFound only return; they leave the health of the profile alone.
  if (edges.empty() || !part || !m_thickness || !tjx::is_LinearEdge(edges.front()))
    return PKxCode::kNotFound;
  BLxResult checked = ValidateSheetMetalEdge(edges.front(), m_thickness->GetValue());
  // CheckInputs runs even when the edge is refused, but the edge's failure is the one reported
  // then.
  if (!checked.KeepFirst(CheckInputs()).IsOk())
    return Refuse(checked, edges.front(), nullptr);
  // StandOn needs the body for the edge's identifier, at a time when the graph is already being
  // changed. Asking now lets the command fail before that.
  if (!BodyOf(edges.front(), part))
    return PKxCode::kNotFound;
  return BuildShape(edges, form, shape);
}

// The part's answer wins; otherwise it is the first body of the body set, or null when there is
// none.
OzeRef<GYxBody> PKxFlangeProfile::BodyOf(TJxEDGE const& edge, OzeRef<GYxPart> const& part) const
{
  if (OzeRef<GYxBody> body = part->GetBody(edge))
    return body;
  return m_bodySet && !m_bodySet->GetBodies().empty() ? m_bodySet->GetBodies().front() : nullptr;
}

// Exchanges its edge node. The former one goes with its identifier, unless somebody else reads it.
void PKxFlangeProfile::StandOn(TJxEDGE const& edge, OzeRef<GYxPart> const& part)
{
  OzeRef<GYxEdge> const former = m_edge;
  // A sharing extent already has a node for the edge, so the profile reads the same one. Otherwise
  // it gets a matched edge of its own, fed by an identifier that is made from the edge and its
  // body.
  if (m_extent && m_extent->GetBirthday() >= kFirstExtentSharingItsEdge && m_extent->GetEdge()) {
    m_edge = m_extent->GetEdge();
  } else {
    auto const matched = OzeNew<GYxMatchedEdge>(part, GetFragment());
    OzeNew<GYxEdgeId>(part, GetFragment(), BodyOf(edge, part), edge, matched);
    m_edge = matched;
  }
  // The graph must know the new edge node before the former one is disconnected below. When the
  // extent's node was in use already, former and new are the same and nothing may be cut.
  GetFragment()->DependencyChange(this);
  MarkEdited();

  if (former && former != m_edge)
    GYxFeatureUtil::DisconnectNodes({former, GetFragment()->ImmediatePredecessor<GYxEdgeId>(former)}, {this});
}

OzeRef<GYxPlanarSketch> PKxFlangeProfile::CreateSketch(Shape const& shape, OzeRef<GYxProfile> const& profile)
{
  // The sketch is made on this plane, and the corners are converted to its coordinates, so it
  // comes first.
  m_sketchPlane = OzeNew<GYxPlane>(this, GetFragment(), shape.plane);
  OzeRef<GYxPlanarSketch> sketch = GYxSketchUtil::MakeSketch(m_sketchPlane);
  CreateProfileGeometry(shape, sketch, profile);
  m_dimensionPoints = shape.dimensionPoints;
  GetFragment()->DependencyChange(this);
  return sketch;
}

void PKxFlangeProfile::CreateProfileGeometry(Shape const& shape, OzeRef<GYxPlanarSketch> const& sketch,
                                             OzeRef<GYxProfile> const& profile)
{
  // The points are refilled in the order of the corners. MoveSketchTo matches them by index, and
  // TagWire takes the first and the last as the ends of the side line.
  m_wirePoints.clear();
  for (KyGePoint3d const& corner : shape.corners)
    m_wirePoints.push_back(GYxSketchUtil::AddPoint(sketch, corner.convert2d(shape.plane)));

  // The polygon must close: its line from the last corner back to the first is the one that
  // LineBetween finds for the side line's tag.
  std::vector<OzeRef<GYxCurve2>> const lines = GYxSketchUtil::AddPolygon(sketch, m_wirePoints);
  for (OzeRef<GYxCurve2> const& line : lines)
    for (OzeRef<GYxPoint2> const& end : line->GetAllPointUses())
      sketch->AddConstraint(OzeNew<GYxCoincident2>(sketch, GetFragment(), line, end));
  if (profile)
    profile->AddLoop(GYxSketchUtil::MakeLoop(lines));
}

BLxResult PKxFlangeProfile::MoveToEdges(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part,
                                        Form form, OzeRef<GYxPlanarSketch> const& sketch,
                                        OzeRef<GYxProfile> const& profile)
{
  // Looked up before anything is changed, since an old sketch can't be put on another plane
  // without its aligner.
  auto const aligner = OzeCast<GYxPlaneAligner>(GYxSketchUtil::SketchAligner(sketch));
  if (!aligner)
    return PKxCode::kNotFound;
  Shape shape;
  if (BLxResult prepared = PrepareShape(edges, part, form, shape); !prepared.IsOk())
    return prepared;

  StandOn(edges.front(), part);
  // Only a profile that still lacks its own plane comes through here. Its old drawing is cleared
  // first, so Corners finds none below and the outline is drawn anew.
  if (!m_sketchPlane) {
    GYxSketchUtil::Clear(*sketch, profile);
    m_sketchPlane = OzeNew<GYxPlane>(part, GetFragment(), shape.plane);
    VacuumNodes(*aligner, sketch);
  }
  // With all four corners present, the existing points are kept and merely moved, so their tags
  // and whatever else refers to them survive the change of edge.
  if (!Corners())
    CreateProfileGeometry(shape, sketch, profile);
  MoveSketchTo(shape);

  m_dimensionPoints = shape.dimensionPoints;
  // BuildShape returns before it fills in the direction of an outline, so writing it for that form
  // would overwrite a good value with an unset one.
  if (m_offsetDir && form == Form::kSideLine)
    m_offsetDir->SetVector(shape.offsetDir);
  GetFragment()->DependencyChange(this);
  return {};
}

// Puts the sketch of an old flange on the profile's own plane, and drops what held it before.
void PKxFlangeProfile::VacuumNodes(GYxPlaneAligner& aligner, OzeRef<GYxPlanarSketch> const& sketch)
{
  // Collected before the plane is exchanged: the search starts at the aligner's plane input and
  // would find nothing from the new one.
  GYxNodeSet const stale = ReferenceGeometryOf(aligner);
  aligner.EditPlaneInput(m_sketchPlane);
  GYxFeatureUtil::DisconnectNodes(stale, {sketch, &aligner});
}
