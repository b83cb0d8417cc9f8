/*
 * Unfolds faces of a folded body into two flat skins and keeps the curves of a sketch in step with
 * one of them. Each curve has an id in m_geometryIds that names the kernel entities it stands for;
 * DoCompute resolves these names, moves the curves whose edges it finds in the new skins and lists
 * the others as dropped. Compute ends there, while UpdateFlatPattern goes on to Redraw, which
 * deletes the dropped curves and draws the edges that have none. The data of one run travels in a
 * PKxProjectionPass, and Redraw relies on the choice of skin that DoCompute has left in it.
 */
#include "Plekt/FlatPattern/Projection/PKxFlatPatternProj.h"

#include <algorithm>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"
#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Blank/PKxSketchUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxEllipticArc2.h"
#include "host/gy/sketches/GYxSketchConstraints.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxFlatPatternProj, GYxDirectedConstraint, 1, 0xF18, "{DED39DA8-0D70-11D3-B713-0060B0FBA64A}")

namespace {

constexpr std::uint32_t kContentChanged = 0;  // the code of an event

BLxResult Failed()
{
  return BLxError(PKxCode::kProjectionFailed, PKxCode::kProjectionSource);
}

bool HasNoLength(PKxEdge const& edge, PKxOutlineSet const& outline)
{
  // A closed curve also starts and ends at one point, so equal end points alone don't mean that
  // there is nothing to draw.
  return outline.vertices[edge.start].point.isEqualTo(outline.vertices[edge.end].point) &&
         !edge.curve->isClosed();
}

// Finds the edge of a flat skin by what it stands for. Of two with one key the later counts.
class EdgeTable {
public:
  explicit EdgeTable(PKxOutlineSet const& outline)
  {
    for (std::size_t i = 0; i < outline.edges.size(); ++i) {
      PKxEdge const& edge = outline.edges[i];
      // An edge is entered under its pair of entities and under the first of them alone. The
      // second key serves ids that don't name a second entity yet.
      m_indices[edge.Entities()] = m_indices[{edge.Entities().first, {}}] = i;
      // An edge with several faces can also be found by any one of them as the entity.
      for (TJxFACE const& face : edge.faces)
        m_indices[{face, {}}] = i;
    }
  }

  // Without faces any edge for the entity will do.
  std::optional<std::size_t> Find(TJxENTITY const& entity, std::vector<TJxENTITY> faces) const
  {
    // An empty list becomes one empty face, which fits the keys without a second entity. Faces
    // that are given are tried in their order and the first hit counts; there is no falling back
    // on the entity alone.
    if (faces.empty())
      faces.emplace_back();
    for (TJxENTITY const& face : faces)
      if (auto const found = m_indices.find({entity, face}); found != m_indices.end())
        return found->second;
    return {};
  }

private:
  std::map<PKxEntityPair, std::size_t> m_indices;
};

// False, and nothing moved, when the geometry can't show the edge.
bool Move(OzeRef<GYxGeometry2> const& geometry, PKxEdge const& edge, PKxOutlineSet const& outline)
{
  // A polyline is shown by a group, and its points can only go onto a polyline with as many
  // control points. A group of 5 can't take over an edge of 6: it is dropped, and Redraw draws the
  // edge anew.
  if (auto const group = OzeCast<GYxGeometry2Group>(geometry)) {
    auto const* const wanted = dynamic_cast<KyGePolyline3d const*>(edge.curve.get());
    std::unique_ptr<KyGePolyline3d> const shown = PKxSketchUtil::MakePolylineFromGroup(*group);
    bool const fits = wanted && shown && wanted->numControlPoints() == shown->numControlPoints();
    if (fits)
      PKxSketchUtil::SetPolylineGroupPoints(*wanted, *group);
    return fits;
  }

  auto const curve = OzeCast<GYxCurve2>(geometry);
  std::unique_ptr<KyGeCurve3d> const shown = curve ? curve->MakeKyGeCurve3d() : nullptr;
  // A curve follows only an edge of its own curve type, so a line whose edge has become an arc is
  // given up. On an edge without length it would shrink to a point.
  if (!shown || shown->type() != edge.curve->type() || HasNoLength(edge, outline))
    return false;
  auto const [start, end] = curve->GetOwnPoints();
  // The last test before the first change; after it the move can't stop halfway.
  if (!start || !end)
    return false;
  GYxSketchUtil::UpdateProjectedGeometry(*edge.curve, curve);
  // The end points take the coordinates of the outline's vertices, so curves that share a vertex
  // meet in the same position.
  for (auto const& [point, vertex] : {std::pair(start, edge.start), std::pair(end, edge.end)})
    point->SetPosition({outline.vertices[vertex].point.x, outline.vertices[vertex].point.y});
  return true;
}

OzeRef<GYxPoint2> CentreOf(OzeRef<GYxCurve2> const& curve)
{
  if (auto const arc = OzeCast<GYxArc2>(curve))
    return arc->GetCenter();
  auto const ellipse = OzeCast<GYxEllipticArc2>(curve);
  return ellipse ? ellipse->GetCenter() : nullptr;
}

}  // namespace

PKxFlatPatternProj::PKxFlatPatternProj(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBody> const& body,
                                       OzeRef<GYxPlanarSketch> const& sketch)
    : GYxDirectedConstraint(fragment), m_body(body), m_sketch(sketch)
{
}

PKxFlatPatternProj::PKxFlatPatternProj(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

PKxFlatPatternProj::~PKxFlatPatternProj()
{
  // When the whole segment closes, its objects go with it and nothing is deleted one by one.
  if (GetSegment()->IsClosing())
    return;
  for (auto const& [geometry, id] : m_geometryIds)
    Oze::Delete(id);
  if (auto const attribute = m_sketch ? m_sketch->FindAttribute<PKxFlatPatternAttribute>() : nullptr)
    m_sketch->DeleteAttribute(attribute);
}

void PKxFlatPatternProj::Fields(OzeFields& fields)
{
  fields(m_faces, m_geometryIds, m_sketch);
  // Data stored before version 1 has no body; PostRestoreMigrate can take it from the part.
  if (fields.Version() >= 1)
    fields(m_body);
}

BLxResult PKxFlatPatternProj::PostRestoreMigrate(OzeMetaContext&)
{
  if (OzeRef<GYxPart> const part = GYxPart::Of(*this))
    m_body = part->GetStoredSolidBody();
  return {};
}

// ---- Its faces

void PKxFlatPatternProj::RemoveFace(OzeRef<GYxFace> const& face)
{
  // Only the first entry goes. AddFace doesn't look for duplicates, so a face that was added twice
  // is still there once.
  if (auto const entry = std::ranges::find(m_faces, face); entry != m_faces.end())
    m_faces.erase(entry);
}

bool PKxFlatPatternProj::HasKernelFace(TJxFACE const& face, TJxBODY const& body)
{
  // The question has a side effect: for an unknown face the first call answers false and notes it,
  // the second answers true. The notes are not stored with the node.
  bool const isKnown = std::ranges::count(KernelFacesIn(body), face) > 0;
  if (!isKnown)
    m_kernelFaces.push_back(face);
  return isKnown;
}

std::vector<TJxFACE> PKxFlatPatternProj::KernelFacesIn(TJxBODY const& body) const
{
  std::vector<TJxFACE> faces;
  // The order matters, as the first face stays still: the face nodes come first, the noted faces
  // after them. A node that finds no face in this body is passed over, and two nodes that lead to
  // one face give it once.
  for (OzeRef<GYxFace> const& node : m_faces)
    if (TJxFACE const face = PKxFirstFaceOf(node, body); face && std::ranges::count(faces, face) == 0)
      faces.push_back(face);
  faces.insert(faces.end(), m_kernelFaces.begin(), m_kernelFaces.end());
  return faces;
}

// ---- Its place in the graph

void PKxFlatPatternProj::GetDependencies(GYxDependencies* dependencies) const
{
  for (OzeRef<GYxFace> const& face : m_faces)
    dependencies->insert(face);
  // Unfold lays the faces out by the aligner's transform, so a change of the sketch's place calls
  // for a new compute.
  if (OzeRef<GYxTransformer> const aligner = GYxSketchUtil::SketchAligner(m_sketch)) {
    dependencies->insert(aligner);
    dependencies->insert(aligner->GetTransformOut());
  }
  AddSettings(*dependencies);
}

void PKxFlatPatternProj::AddSettings(GYxDependencies& dependencies) const
{
  // Without settings there is nothing to watch here, and Unfold answers with an error for the same
  // lack.
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  if (!settings)
    return;
  for (OzeRef<GYxNode> const& setting :
       GYxNodes{settings->GetUnfoldStyleState(), settings->GetThicknessRef(),
                settings->GetCornerReliefTypeRef(), settings->GetCornerReliefRef(),
                settings->GetBendTransitionTypeRef(), settings->GetTransitionRadiusRef()})
    dependencies.insert(setting);
  PKxStyleLibrary::AddParametersOfUnfoldStyles(GetFragment(), dependencies);
}

void PKxFlatPatternProj::GetDependents(GYxDependencies* dependents) const
{
  // A curve is reported with all its parts, since a compute moves these too.
  for (auto const& [geometry, id] : m_geometryIds)
    for (OzeRef<GYxGeometry2> const& part : PKxSketchUtil::WithAllItsParts(geometry))
      dependents->insert(part);
}

GYxNodeSet PKxFlatPatternProj::GetDeleteNominees() const
{
  GYxNodeSet nominees = GYxDirectedConstraint::GetDeleteNominees();
  // The call names the class, so that the list stays that of the drawn geometry even where a
  // derived class overrides GetDependents.
  PKxFlatPatternProj::GetDependents(&nominees);
  return nominees;
}

// It goes with its sketch, or with the last of its curves.
bool PKxFlatPatternProj::IsPurgeable(GYxNodeSet const& purged, GYxNodeSet* nominees) const
{
  GYxNodeSet drawn;
  PKxFlatPatternProj::GetDependents(&drawn);
  // Only curves can hold it back; points and groups are not asked. With two curves, one purged and
  // one nominated, it goes; if one of them is in neither set, it stays. A projection that has
  // drawn nothing goes only with its sketch.
  return purged.contains(m_sketch) ||
         (!drawn.empty() && std::ranges::all_of(drawn, [&](OzeRef<GYxNode> const& node) {
           return !OzeCast<GYxCurve2>(node) || purged.contains(node) ||
                  (nominees && nominees->contains(node));
         }));
}

void PKxFlatPatternProj::PreDeleteNotify(GYxNodeSet const& deleted)
{
  // Its own destructor deletes the ids. In the other case the ids of the deleted geometry go here,
  // and the next Redraw finds their edges undrawn.
  if (deleted.contains(OzeRefTo(this)))
    return;
  for (OzeRef<GYxNode> const& node : deleted)
    if (auto const geometry = OzeCast<GYxGeometry2>(node))
      Forget(geometry);
}

// ---- Computing

BLxResult PKxFlatPatternProj::Compute(GYxComputeContext* context)
{
  if (!m_sketch)
    return {};
  // Must come before KernelFacesIn, so that faces noted by a command don't slip into an ordinary
  // compute.
  m_kernelFaces.clear();
  TJxBODY const body = m_body ? m_body->GetModelerBody() : TJxBODY();
  PKxProjectionPass pass{{GetFragment(), body}};
  // What the pass lists as dropped is not used here: those curves keep their ids and stay in the
  // sketch until UpdateFlatPattern deletes them.
  BLxResult const result = DoCompute(pass, KernelFacesIn(body));
  UpdateDimensions();
  ReportProblems(pass, context);

  // The pattern does without a face that is lost.
  for (OzeRef<GYxFace> const& face : m_faces)
    if (!result.IsError() && face && !PKxFirstFaceOf(face, body))
      BLxHospital::DischargePatient(GetFragment()->FirstPredecessor<GYxBoundedFaceId>(face));
  return result;
}

BLxResult PKxFlatPatternProj::AddFlatPatternGeometryToSketch(OzeRef<GYxPlanarSketch> const& sketch,
                                                             OzeRef<GYxBody> const& body,
                                                             std::vector<TJxFACE> const& faces)
{
  // Unfold reads the sketch's aligner and the body from the members, so these are set first.
  m_sketch = sketch;
  m_body = body;
  m_kernelFaces.clear();
  PKxProjectionPass pass{{GetFragment(), body->GetModelerBody()}};
  BLxResult const unfolded = Unfold(pass, faces);
  // Nothing has been drawn before, so there is no match to choose a skin by, and the first is
  // drawn.
  BLxResult const drawn = CreateFlatPattern(pass.first, pass.names);
  // An error of the unfolding goes before a failed drawing, but a mere warning gives way to it.
  // When the drawing went well, the warning is answered.
  return unfolded.IsError() || drawn.IsOk() ? unfolded : drawn;
}

BLxResult PKxFlatPatternProj::UpdateFlatPattern(TJxBODY const& body)
{
  if (!m_sketch)
    return {};
  // Names and faces are resolved in the body that is passed in. The problems of this pass aren't
  // made into diagnoses; the caller has only the result.
  PKxProjectionPass pass{{GetFragment(), body}};
  BLxResult const unfolded = DoCompute(pass, KernelFacesIn(body));
  // The noted faces have been handed to the unfolding above and are used up.
  m_kernelFaces.clear();
  BLxResult const drawn = Redraw(pass);
  UpdateDimensions();
  return unfolded.IsError() || drawn.IsOk() ? unfolded : drawn;
}

BLxResult PKxFlatPatternProj::Unfold(PKxProjectionPass& pass, std::vector<TJxFACE> const& faces)
{
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  OzeRef<GYxTransformer> const aligner = GYxSketchUtil::SketchAligner(m_sketch);
  // Whatever is lacking, the skins stay without loops, which DoCompute takes as the sign to leave
  // the sketch alone.
  if (faces.empty() || !settings || !m_body || !aligner || !aligner->GetTransformOut())
    return pass.problems.emplace_back(Failed());

  // The analyzer wants the way from the folded part to the sketch, the inverse of the aligner's
  // transform.
  PKxUnfoldAnalyzer bridge(aligner->GetTransformOut()->GetTransform().inverse(), m_body);
  PKxUnfoldOptions options{.m_thickness = settings->GetThickness()};
  BLxResult result = bridge.FillOptions(options);
  if (result.IsOk())
    result = bridge.UnfoldFaces(pass.first, pass.second, faces, options);
  // This replaces the list of the pass, so a problem that is noted earlier would be lost.
  pass.problems = bridge.Problems();
  return result;
}

void PKxFlatPatternProj::ReportProblems(PKxProjectionPass const& pass, GYxComputeContext* context)
{
  for (BLxResult const& problem : pass.problems)
    PKxDiagnose::Report<PKxUnfolderDiagnosis>(context, this, problem, OzeRefTo(this), PKxCurveList(),
                                              PKxCurveList(), problem.IsError());
}

// ---- Matching the sketch with a new outline

BLxResult PKxFlatPatternProj::DoCompute(PKxProjectionPass& pass, std::vector<TJxFACE> const& faces)
{
  BLxResult const result = Unfold(pass, faces);
  // Without loops nothing was unfolded. Leaving before the matching keeps the curves where they
  // are and the dropped list empty, so a following Redraw deletes nothing.
  if (pass.first.loops.empty())
    return result;

  // Each curve goes from its id to an entity of the folded body, from there through a table to the
  // index of a flat edge, and is then moved onto that edge.
  EdgeTable const first(pass.first), second(pass.second);
  auto const follows = [&](OzeRef<GYxGeometry2> const& geometry, PKxBrepId& id) {
    // The name of a suppressed or comatose feature counts as lost, even if it would still resolve.
    TJxENTITY const entity = HasLostItsFeature(id) ? TJxENTITY() : id.ResolveFirstEntity(pass.names);
    if (!entity)
      return false;
    std::vector<TJxENTITY> const itsFaces = id.ResolveSecondEntities(pass.names);
    std::optional<std::size_t> const inFirst = first.Find(entity, itsFaces);
    std::optional<std::size_t> const index = inFirst ? inFirst : second.Find(entity, itsFaces);
    // The first skin wins where both have the edge. Move stands last in the condition below
    // because it changes the geometry: an edge that is already taken must not pull a second curve
    // onto itself.
    PKxDrawnOutline& outline = inFirst ? pass.first : pass.second;
    // Where two edges have become one, it keeps the older curve.
    if (!index || outline.geometry.contains(*index) || !Move(geometry, outline.edges[*index], outline))
      return false;
    // From now on the id names both entities, and the next compute looks for the edge by the pair
    // instead of by the first entity alone.
    if (itsFaces.empty())
      id.SetSecondEntity(pass.names, outline.edges[*index].Entities().second);
    outline.geometry[*index] = geometry;
    return true;
  };
  // An entry with a null key or without an id is listed as dropped as well, which lets Redraw
  // remove it.
  for (auto const& [geometry, id] : m_geometryIds)
    if (!geometry || !id || !follows(geometry, *id))
      pass.dropped.push_back(geometry);

  // Where an edge is lost, its name may lead to that on the other side of the sheet.
  pass.fromFirstSet = pass.first.geometry.size() >= pass.second.geometry.size();
  // The skin on which more curves were found is shown. With 12 on the first and 3 on the second,
  // the 3 are dropped, though they have been moved by now. Emptying the map keeps them from
  // counting as drawn on the other skin.
  for (auto const& [index, geometry] : std::exchange(pass.Other().geometry, {}))
    pass.dropped.push_back(geometry);
  // Sent once, after all the moves, and not at all when there was nothing to match.
  OzeNotifier::NotifyOf(OzeEvent(m_sketch, kContentChanged));
  return result;
}

bool PKxFlatPatternProj::HasLostItsFeature(PKxBrepId const& id) const
{
  // A node that isn't there, or is no feature, doesn't count as lost here; whether the name still
  // leads anywhere is left to resolving it.
  OzeRef<GYxNode> const feature = m_body->GetFragment()->GetNode(id.GetFirstFeatureId());
  return feature && feature->IsFeature() && (!feature->IsUnsuppressed() || feature->IsComatose());
}

void PKxFlatPatternProj::UpdateDimensions()
{
  constexpr double kRounding = 1e-10;
  for (OzeRef<GYxConstraint> const& constraint : m_sketch->GetConstraints()) {
    auto const distance = OzeCast<GYxDistance2>(constraint);
    // Only dimensions that tell a length are rewritten; the others are left to Solve, which
    // applies them to the moved outline and therefore comes last. A value with a root is rewritten
    // in any case, another only if it is off by more than the rounding: 25 against 25.00000000001
    // stays.
    OzeRef<GYxReal> const told = distance && distance->OnlyTells() ? distance->GetDistance() : nullptr;
    if (told && (told->GetRoot() || std::abs(told->GetValue() - distance->Measure()) > kRounding))
      (void)GYxUnitUtil::EditReal(distance->Measure(), told);
  }
  (void)m_sketch->Solve();  // dimensions that disagree are told by the sketch itself
}

// ---- Drawing

BLxResult PKxFlatPatternProj::Redraw(PKxProjectionPass& pass)
{
  // The ids are found by their geometry, so they go before it is deleted.
  for (OzeRef<GYxGeometry2> const& geometry : pass.dropped)
    Forget(geometry);
  PKxSketchUtil::DeleteSketchGeometry(pass.dropped, m_sketch);
  // Matched() has its meaning from DoCompute, and the curves moved there are already in its map,
  // so only the gaps are drawn.
  return CreateFlatPattern(pass.Matched(), pass.names);
}

BLxResult PKxFlatPatternProj::CreateFlatPattern(PKxDrawnOutline& outline, PKxBrepNames& names)
{
  BLxResult result;
  for (std::size_t i = 0; i < outline.edges.size(); ++i) {
    PKxEdge const& edge = outline.edges[i];
    // An edge without length is no failure; it just gets no geometry, and later lookups by its
    // index find nothing.
    if (outline.geometry.contains(i) || HasNoLength(edge, outline))
      continue;
    if (OzeRef<GYxGeometry2> const geometry = Draw(edge, outline)) {
      AddGeometry(edge.Entities(), geometry, names);
      outline.geometry[i] = geometry;
    } else {
      result.KeepFirst(Failed());
    }
  }
  return result;
}

OzeRef<GYxGeometry2> PKxFlatPatternProj::Draw(PKxEdge const& edge, PKxOutlineSet const& outline)
{
  auto const start = PKxSketchUtil::AddReferencePoint(m_sketch, outline.vertices[edge.start].point);
  auto const end = PKxSketchUtil::AddReferencePoint(m_sketch, outline.vertices[edge.end].point);
  // A polyline becomes a group, the form that Move expects when it compares control points.
  if (auto const* polyline = dynamic_cast<KyGePolyline3d const*>(edge.curve.get()))
    return PKxSketchUtil::MakeReferencePolylineGroup(*polyline, start, end, m_sketch);

  OzeRef<GYxCurve2> const curve = GYxSketchUtil::MakeGYCurve(*edge.curve, start, end, m_sketch);
  // Without their curve the two new points would be left lying in the sketch.
  if (!curve)
    m_sketch->DeleteGeometries({start, end});
  PKxFlatPatternSketchAttribute::MarkOnce(CentreOf(curve), PKxFlatPatternSketchAttribute::kArcCentre);
  return curve;
}

// A curve that stands for nothing gets an id without names: it is dropped at the next compute, not drawn
// twice.
void PKxFlatPatternProj::AddGeometry(PKxEntityPair const& source, OzeRef<GYxGeometry2> const& geometry,
                                     PKxBrepNames& names)
{
  auto const id = OzeNew<PKxBrepId>(this);
  id->SetFirstEntity(names, source.first);
  id->SetSecondEntity(names, source.second);
  m_geometryIds[geometry] = id;
}

void PKxFlatPatternProj::Forget(OzeRef<GYxGeometry2> const& geometry)
{
  // The entry leaves the map before its id is deleted. Geometry without an entry, such as a part
  // of a group in PreDeleteNotify, is passed over.
  if (auto const entry = m_geometryIds.extract(geometry))
    Oze::Delete(entry.mapped());
}

std::vector<OzeRef<GYxGeometry2>> PKxFlatPatternProj::GetGeometries() const
{
  std::vector<OzeRef<GYxGeometry2>> geometries;
  for (auto const& [geometry, id] : m_geometryIds)
    if (geometry)
      geometries.push_back(geometry);
  return geometries;
}

TJxENTITY PKxFlatPatternProj::FindSource(OzeRef<GYxGeometry2> const& geometry,
                                         PKxBrepNames const& names) const
{
  // The answer is empty for geometry that isn't ours and for an entry without an id.
  auto const entry = m_geometryIds.find(geometry);
  return entry != m_geometryIds.end() && entry->second ? entry->second->ResolveFirstEntity(names)
                                                       : TJxENTITY();
}

// ---- Bend wires

TJxBODY PKxFlatPatternProj::MakeBendWire(OzeRef<GYxGeometry2> const& geometry) const
{
  // Polyline groups and curves that lack an end point give an empty body, which the callers test
  // for.
  auto const curve = OzeCast<GYxCurve2>(geometry);
  if (!curve || !curve->GetStartPoint() || !curve->GetEndPoint())
    return {};
  KyGePoint3d const start = curve->GetStartPoint()->GetPosition3d(),
                    end = curve->GetEndPoint()->GetPosition3d();
  TJxBODY wire;
  if (!start.isEqualTo(end))
    (void)tjx::build_wire(false, {start, end}, {}, wire, tjx::PartitionOfOzeSegmented(this));
  return wire;
}

void PKxFlatPatternProj::UpdateBendWires(PKxDrawnOutline const& outline)
{
  auto const attribute = m_sketch ? m_sketch->FindAttribute<PKxFlatPatternAttribute>() : nullptr;
  if (!attribute || !attribute->GetBodySet())
    return;
  // The loops make up the outline and its openings, so a drawn edge in none of them is a line of a
  // bend.
  std::set<std::size_t> inLoops;
  for (PKxDMLoop const& loop : outline.loops)
    inLoops.insert(loop.edges.begin(), loop.edges.end());

  std::vector<TJxBODY> wires;
  for (auto const& [index, geometry] : outline.geometry) {
    if (TJxBODY const wire = inLoops.contains(index) ? TJxBODY() : MakeBendWire(geometry)) {
      // The wire keeps a link to the folded entity that its curve stands for.
      WDxNameUtil::MakeWireProgenitorEntityAttribute(wire, outline.edges[index].Entities().first);
      wires.push_back(wire);
    }
  }
  // The set is replaced as a whole, also by an empty list, so no wire of a vanished line remains.
  attribute->GetBodySet()->SetBodies(wires);
}
