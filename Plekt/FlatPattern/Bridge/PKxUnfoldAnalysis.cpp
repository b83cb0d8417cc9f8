// From the kernel's faces and edges to the records of the model file.

#include <algorithm>
#include <numbers>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldAnalyzer.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr double kChordTolerance = 0.001;  // in the blank
// Bounds for the sampling of a curve. The lower one leaves at least one point between the two
// ends.
constexpr int kFewestSamples = 3, kMostSamples = 100;

// Round corner reliefs of this birthday and later have a shape of their own.
constexpr std::int32_t kNewRoundRelief = 11, kNewRoundVariant = 4;

bool Has(TJxEDGE const& edge, TJxAttribType mark)
{
  return static_cast<bool>(tjx::get_attrib(edge, mark));
}

// The blank stretches the inside of a bend, up to the length of its outside.
double ChordToleranceAt(TJxEDGE const& edge, double thickness)
{
  // The allowed chord error shrinks by the largest stretch among the faces at the edge. With a
  // radius of 1 and a thickness of 1 the factor is 1 / 2, so 0.001 becomes 0.0005. Faces without
  // an axis don't count, and an edge with none but those keeps the full tolerance.
  double leastStretched = 1;
  for (TJxFACE const& face : tjx::get_all_faces(edge)) {
    KyGePoint3d onAxis;
    KyGeVector3d axis;
    if (!tjx::get_face_axis(face, onAxis, axis))
      continue;
    double const radius = (tjx::edge_mid_position(edge) - onAxis).orthoProject(axis).length();
    leastStretched = std::min(leastStretched, radius / (radius + thickness));
  }
  return kChordTolerance * leastStretched;
}

// The face is one of a punch, or of another template of the user's: what those form is not unfolded.
bool IsEntityFromPatternedFeature(GYxBody const& body, TJxFACE const& face)
{
  OzeRef<GYxFeature> const maker =
      GYxFeatureUtil::GetFeature(WDxNameUtil::GetOwnerFeature(face), body.GetFragment());
  // A face without a known feature has no template either, and so counts as an ordinary one.
  OzeRef<GYxTemplate> const kind = maker ? maker->GetTemplate() : nullptr;
  return kind && kind->FindAttribute<GYxTemplateInfoAttribute>();
}

}  // namespace

// AddEdge asks for a relief contour only where one of these three marks is set, and ReliefOf then
// tells them apart.
bool PKxIsReliefEdge(TJxEDGE const& edge)
{
  return Has(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE()) ||
         Has(edge, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()) ||
         Has(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
}

// Fills the model with one folded body. If the stationary face isn't among the body's faces, its
// place stays empty, and writing the model fails later on.
BLxResult PKxUnfoldAnalyzer::AnalyzeBody(TJxFACE const& stationary)
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(m_body->GetModelerBody());
  auto const place = std::ranges::find(faces, stationary);
  m_model = {.bodies = {{"V", std::nullopt}}};
  if (place != faces.end())
    Record().stationaryFace = place - faces.begin();

  // Vertices go first, as AddEdge looks up the ends of each edge in m_ids and would throw for one
  // that is missing.
  AddVertices(faces);
  BLxResult result;
  // Faces made by a user's template still give their loops and edges, but neither a surface nor a
  // bend allowance. The loop goes on after a problem, so all the faces are recorded.
  for (TJxFACE const& face : faces)
    result.KeepFirst(AddFace(face, !IsEntityFromPatternedFeature(*m_body, face)));
  return result;
}

// Records the given faces alone, as a flat form, which is written without version and thickness.
// Here every face gets its surface, whatever feature made it.
BLxResult PKxUnfoldAnalyzer::AnalyzeFaces(std::vector<TJxFACE> const& faces)
{
  m_model = {.flatForm = true, .bodies = {{"F"}}};
  AddVertices(faces);
  BLxResult result;
  for (TJxFACE const& face : faces)
    result.KeepFirst(AddFace(face, true));
  return result;
}

void PKxUnfoldAnalyzer::AddVertices(std::vector<TJxFACE> const& faces)
{
  // The map holds both vertices, with the ids of their points, and edges, with the ids of their
  // records. Clearing it starts the numbering of a new model, so this must come before the first
  // AddFace.
  m_ids.clear();
  for (TJxFACE const& face : faces)
    for (TJxEDGE const& edge : tjx::get_all_edges(face))
      for (TJxVERTEX const& vertex : {tjx::get_start_vertex(edge), tjx::get_end_vertex(edge)})
        if (!m_ids.contains(vertex))
          m_ids[vertex] = AddAuxPoint(m_transform * tjx::get_position(vertex));
}

// The caller transforms the point beforehand. Equal points aren't merged: each call makes a new
// id, which is the index in the body's points.
std::size_t PKxUnfoldAnalyzer::AddAuxPoint(KyGePoint3d const& point)
{
  Record().points.push_back(point);
  return Record().points.size() - 1;
}

// ---- Faces

BLxResult PKxUnfoldAnalyzer::AddFace(TJxFACE const& face, bool withSurface)
{
  // The reference stays valid to the end of the method, because the calls below add edges and
  // points but no further face.
  PKxDMFaceRecord& record = Record().faces.emplace_back();
  record.face = face;
  for (TJxLOOP const& loop : tjx::get_all_loops(face)) {
    PKxDMIds& ids = record.loops.emplace_back().edgeIds;
    // An edge shared by two faces is entered under the same id in the loops of both, which is how
    // the records show that the faces are joined.
    for (TJxCOEDGE const& coedge : tjx::get_all_coedges(loop))
      ids.push_back(AddEdge(tjx::get_edge(coedge)));
  }
  if (!withSurface)
    return {};
  SetFaceGeometry(record);
  return SetFaceBendAllowance(record);
}

void PKxUnfoldAnalyzer::SetFaceGeometry(PKxDMFaceRecord& record)
{
  TJxSurfaceDefinition const surface = tjx::make_surface(record.face);
  // A reversed face looks against the normal of its surface, so this sign enters the plane's
  // normal and the sense of a cylinder or cone.
  std::int32_t const side = tjx::is_ReverseFace(record.face) ? -1 : 1;
  if (auto const* plane = std::get_if<KyGePlane>(&surface)) {
    record.type = PKxDMFaceRecord::kPlane;
    record.axis = m_transform * plane->normal() * side;
  } else if (auto const* cylinder = std::get_if<KyGeCylinder>(&surface)) {
    record.type = PKxDMFaceRecord::kCylinder;
    // The sense is 1 where the face looks away from the axis and -1 where it looks towards it. An
    // inward normal on a reversed face gives -(-1) = 1.
    record.sense = cylinder->isOuterNormal ? side : -side;
    record.origin = m_transform * cylinder->origin;
    record.axis = m_transform * cylinder->axisOfSymmetry;
    record.radius = cylinder->radius;
  } else if (auto const* cone = std::get_if<KyGeCone>(&surface)) {
    record.type = PKxDMFaceRecord::kCone;
    record.sense = cone->isOuterNormal ? side : -side;
    record.origin = m_transform * cone->apex;
    // The sense must be set by now. Since side times side is 1, the product depends only on
    // isOuterNormal and the sign of the half angle: an outer normal with 0.5 flips the axis, and
    // so does an inner one with -0.5. The sign is thus held by the axis, and the angle is stored
    // without it.
    record.axis = m_transform * cone->axisOfSymmetry * (record.sense * side * cone->halfAngle > 0 ? -1 : 1);
    record.halfAngle = std::abs(cone->halfAngle);
  } else if (auto const* nurbs = std::get_if<KyGeNurbSurface>(&surface)) {
    SetNurbs(record, *nurbs);
  }
}

void PKxUnfoldAnalyzer::SetNurbs(PKxDMFaceRecord& record, KyGeNurbSurface const& surface)
{
  record.type = PKxDMFaceRecord::kNurbs;
  record.nurbs.definition = surface;
  KyArray<KyGePoint3d> const& feet = surface.feet;
  // Control points and feet are taken in pairs, so the surface needs at least as many control
  // points as feet. Both go into the body's points, and the record holds their ids only.
  for (std::size_t i = 0; i < feet.size(); ++i) {
    record.nurbs.controlPoints.push_back(AddAuxPoint(m_transform * surface.controlPoints[i]));
    record.nurbs.surfacePoints.push_back(AddAuxPoint(m_transform * feet[i]));
  }

  // Only a normal that is exactly opposed counts as such: the readers of these files rely on it.
  KyGeVector3d const spanned =
      (feet[surface.countV - 1] - feet[0]).crossProduct(feet[surface.countV] - feet[0]);
  // With a countV of 4, the two spans run from foot 0 to foot 3, the last of its row, and to foot
  // 4, the first of the next row. This needs at least two rows. An angle of 179 degrees still
  // gives 1.
  double const angle = surface.normals[surface.countV].angleTo(spanned);
  record.nurbs.orientation = angle < std::numbers::pi ? 1 : -1;
}

// A bend whose style is lost gets the part's, and the user hears of it.
BLxResult PKxUnfoldAnalyzer::SetFaceBendAllowance(PKxDMFaceRecord& record)
{
  bool found = false;
  OzeRef<PKxSheetMetalUnfoldStyle> style;
  // A failure here doesn't stop the analysis. Tell drops repeated texts, so many such bends give
  // the user a single warning.
  if (!Tell(PKxFlatPatternUtils::GetLocalUnfoldSettings(m_body, record.face, found, style)).IsOk())
    Tell(BLxWarning(tjx::code::kKFactorGuessed, PKxCode::kProjectionSource));
  if (!found || !style)
    return {};
  // TellOfGuesses leaves out the bends remembered here, as their allowance comes from a style of
  // their own.
  m_facesWithOwnStyle.insert(record.face);
  return m_allowances.Convert(style, record.bendAllowance);
}

// ---- Edges

std::size_t PKxUnfoldAnalyzer::AddEdge(TJxEDGE const& edge)
{
  // The size is read before the record is added, so it is the index the new record will get. An
  // edge met again from its second face returns that id and adds nothing.
  auto const [id, isNew] = m_ids.try_emplace(edge, Record().edges.size());
  if (!isNew)
    return id->second;

  PKxDMEdgeRecord& record = Record().edges.emplace_back();
  record.start = m_ids.at(tjx::get_start_vertex(edge));
  record.end = m_ids.at(tjx::get_end_vertex(edge));
  record.kernelEdges = {edge};
  // The relief is set only on marked edges. On others the contour keeps its initial values.
  if (PKxIsReliefEdge(edge))
    record.contour = ReliefOf(edge);
  // The curve is transformed before it is recorded, so centre, radius and samples match the points
  // of the vertices. Without a curve the record keeps its initial type.
  if (std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(edge))
    SetCurve(record, curve->transformBy(m_transform));
  return id->second;
}

// A line needs no more than its ends. An arc adds its centre to the points. Any other curve is
// sampled, which reads the first kernel edge, so AddEdge has to store that beforehand.
void PKxUnfoldAnalyzer::SetCurve(PKxDMEdgeRecord& record, KyGeCurve3d const& curve)
{
  if (curve.type() == KyGe::kLineSeg3d) {
    record.type = PKxDMEdgeRecord::kLine;
  } else if (auto const* arc = dynamic_cast<KyGeCircArc3d const*>(&curve)) {
    record.type = PKxDMEdgeRecord::kArc;
    record.center = AddAuxPoint(arc->center());
    record.normal = arc->normal();
    record.radius = arc->radius();
  } else {
    record.type = PKxDMEdgeRecord::kSampled;
    double const chordTolerance = ChordToleranceAt(record.kernelEdges.front(), m_settings->GetThickness());
    KyArray<KyGePoint3d> samples;
    curve.getSamplePoints(curve.interval().lowerBound(), curve.interval().upperBound(), chordTolerance,
                          samples);
    // Sampling by tolerance may give too few points or too many. Two samples are replaced by 3 and
    // 150 by 100, while 101 are still kept.
    if (std::ssize(samples) < kFewestSamples || std::ssize(samples) > kMostSamples + 1)
      curve.getSamplePoints(std::ssize(samples) < kFewestSamples ? kFewestSamples : kMostSamples, samples);
    // The first and last samples are the ends, which the record already has as vertices, so 3
    // samples leave one inner point.
    for (std::size_t i = 1; i + 1 < samples.size(); ++i)
      record.polyPoints.push_back(AddAuxPoint(samples[i]));
  }
}

PKxContourRecord PKxUnfoldAnalyzer::ReliefOf(TJxEDGE const& edge) const
{
  GYxFragment const& folded = *m_body->GetFragment();
  // Starts from the contour of the options, which must be in m_contourDefaults before the
  // analysis. The marks are then handled in turn, and where an edge has several, the later one
  // sets the bend kind.
  PKxContourRecord relief = m_contourDefaults;
  if (Has(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE()))
    relief.m_bendKind = PKxContourRecord::kNoBendRelief;

  PKxFlatPatternUtils::TransitionKind transition{};
  double radius = 0;
  if (Has(edge, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()) &&
      PKxFlatPatternUtils::GetBendDataOfEdge(folded, edge, transition, radius)) {
    relief.m_bendKind = transition;
    relief.m_bendValue1a = radius;
  }

  if (Has(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE())) {
    std::int32_t type = 0, birthday = -1;
    double size = 0;
    // If the corner's own data can't be had, the type and size of the part's settings are used.
    if (!PKxFlatPatternUtils::GetCornerDataOfEdge(folded, edge, type, size, birthday)) {
      type = m_settings->GetCornerReliefType();
      size = m_settings->GetCornerRelief();
    }
    relief.m_bendKind = PKxContourRecord::kNoTransition;
    // Birthday 10 gives variant 0 and birthday 11 gives variant 4. The starting value of -1 counts
    // as old.
    relief.SetCornerRelief(type, size, birthday < kNewRoundRelief ? 0 : kNewRoundVariant);
  }
  return relief;
}
