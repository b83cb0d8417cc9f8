/*
 * Answers geometric questions about a sheet of known thickness: which face at an edge is broad and
 * which is the side, what happens at a corner, and how far two pieces of one line overlap. To tell
 * faces apart, GetSheetMetalFaces checks their count and angle and hands over to WidthProbe, which
 * first probes points a little over a thickness inside each face and compares outlines only where
 * that leaves the matter open. NeedsClearanceAt builds on the corner classification. The functions
 * keep nothing between calls.
 */
#include "Plekt/Util/Sheet/PKxQueryUtil.h"

#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr char kFile[] = "Util/PKxQueryUtil";

// The other coedges of the face that come within a thickness of the edge.
std::vector<TJxCOEDGE> CoedgesBeside(TJxEDGE const& edge, TJxFACE const& face, double thickness)
{
  std::vector<TJxCOEDGE> coedges;
  // The search covers the whole body, so hits on other faces are dropped by asking for a coedge in
  // this one. The added resolution keeps an edge exactly one thickness away within reach.
  for (TJxEDGE const& other :
       tjx::find_edges_near(tjx::get_body(face), tjx::get_entity_box(edge), thickness + tjx::get_resabs()))
    if (TJxCOEDGE const coedge = tjx::find_coedge(other, face); coedge && other != edge)
      coedges.push_back(coedge);
  return coedges;
}

bool IsDrawnSkin(TJxFACE const& face)
{
  std::vector<TJxFACE> skins;
  WDxNameUtil::GetFrontFace(tjx::get_body(face), skins);
  WDxNameUtil::GetBackFace(tjx::get_body(face), skins);
  return std::ranges::count(skins, face) > 0;
}

// Two faces at right angles, each probed a little more than one thickness away from their edge.
class WidthProbe {
public:
  WidthProbe(TJxEDGE const& edge, std::vector<TJxFACE> faces, double thickness)
      : m_edge(edge), m_faces(std::move(faces)), m_thickness(thickness)
  {
    for (int i : {0, 1})
      m_normals[i] = tjx::face_normal(m_faces[i], tjx::edge_mid_position(edge));
  }

  bool AreAtRightAngles() const { return m_normals[0].isPerpendicularTo(m_normals[1], kResolution); }

  BLxResult Decide(TJxFACE& broadFace, TJxFACE& sideFace)
  {
    auto const take = [&](int side) {
      sideFace = m_faces[side];
      broadFace = m_faces[1 - side];
      return BLxResult();
    };
    ProbeAt(tjx::edge_mid_position(m_edge));
    // ProbeAlongEdge may overwrite m_found with the findings at a better place than the middle,
    // and the tests below read that new state.
    if (IsNarrowPlane(0) && IsNarrowPlane(1) && !ProbeAlongEdge())
      return PKxCode::kNotFound;
    if (IsNarrowPlane(0) != IsNarrowPlane(1))
      return take(IsNarrowPlane(0) ? 0 : 1);
    // Both planar tests agree here. If neither face is a narrow plane and a probe still fell
    // outside, it belongs to a curved face: the answer is success, with both outputs left empty.
    if (!IsNarrowPlane(0) && IsEitherNarrow())
      return {};

    auto const isStrip = [&](TJxFACE const& face) {
      return tjx::is_PlanarFace(face) && PKxQueryUtil::HasOppositeCoedge(m_edge, face, m_thickness);
    };
    if (std::ranges::all_of(m_faces, isStrip)) {
      TJxFACE const broad = PKxQueryUtil::FindBroadStrip(m_edge, m_thickness);
      return broad ? take(broad == m_faces[0] ? 1 : 0) : PKxCode::kNotFound;
    }
    auto const side = std::ranges::find_if(m_faces, isStrip);
    return side != m_faces.end() ? take(static_cast<int>(side - m_faces.begin())) : PKxCode::kNotFound;
  }

private:
  void ProbeAt(KyGePoint3d const& point)
  {
    constexpr double kReach = 1.01;
    // Against the other face's normal the point moves into this face. With a thickness of 0.2 it
    // lies 0.202 in: outside a strip 0.2 wide, inside a broad face.
    for (int i : {0, 1})
      m_found[i] = tjx::point_in_face(point - m_normals[1 - i] * (m_thickness * kReach), m_faces[i]);
  }

  // The broad face is narrow at the middle, perhaps for a hole: look for a place where it is not. False when
  // both faces turn out wide.
  bool ProbeAlongEdge()
  {
    constexpr int kProbes = 10;
    KyArray<KyGePoint3d> samples;
    if (auto const curve = tjx::make_curve3d(m_edge))
      curve->getSamplePoints(kProbes, samples);
    for (KyGePoint3d const& sample : samples) {
      ProbeAt(sample);
      if (!IsEitherNarrow())
        return false;
      // One probe is outside, or the loop would have returned; with the other inside, the two
      // faces can be told apart.
      if (std::ranges::count(m_found, tjx::kPointInside) > 0)
        break;
    }
    return true;
  }

  bool IsEitherNarrow() const { return std::ranges::count(m_found, tjx::kPointOutside) > 0; }
  bool IsNarrowPlane(int i) const
  {
    return m_found[i] == tjx::kPointOutside && tjx::is_PlanarFace(m_faces[i]);
  }

  TJxEDGE m_edge;
  std::vector<TJxFACE> m_faces;
  double m_thickness;
  std::array<KyGeVector3d, 2> m_normals;
  std::array<tjx::PointFaceContainment, 2> m_found{};
};

}  // namespace

BLxResult PKxQueryUtil::GetSheetMetalFaces(TJxEDGE const& edge, double thickness, TJxFACE& broadFace,
                                           TJxFACE& sideFace, bool allowNonPlanar)
{
  broadFace = sideFace = {};
  if (!edge)
    return PKxCode::kNotFound;
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  if (faces.size() != 2)
    return BLxError(PKxCode::kEdgeWithoutTwoFaces, kFile);
  if (!allowNonPlanar && !std::ranges::all_of(faces, tjx::is_PlanarFace))
    return PKxCode::kNotFound;

  // WidthProbe indexes two faces, and its probe points stay in a planar face only when the two
  // stand at right angles, so both are checked before Decide.
  WidthProbe probe(edge, faces, thickness);
  if (!probe.AreAtRightAngles())
    return BLxError(PKxCode::kNotSheetEdge, kFile);
  return probe.Decide(broadFace, sideFace);
}

bool PKxQueryUtil::RunsIntoBend(TJxFACE const& face, double thickness)
{
  return std::ranges::any_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
    TJxFACE twin;
    return tjx::is_blend_smooth(edge) &&
           PKxUtil::TestCurvedFace(tjx::get_adjacent_face(edge, face), thickness, twin);
  });
}

TJxFACE PKxQueryUtil::FindBroadStrip(TJxEDGE const& edge, double thickness)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  auto const isBend = [&](TJxFACE const& face) { return RunsIntoBend(face, thickness); };
  if (auto const broad = std::ranges::find_if(faces, isBend); broad != faces.end())
    return *broad;
  if (auto const broad = std::ranges::find_if(faces, IsDrawnSkin); broad != faces.end())
    return *broad;
  // Nothing tells the two apart here, so the first is taken. With a thickness of 0.2, an edge of
  // length 5 gets it, and one of length 0.2 gets nothing.
  return IsSameLength(tjx::edge_length(edge), thickness) ? TJxFACE() : faces.front();
}

bool PKxQueryUtil::HasOppositeCoedge(TJxEDGE const& edge, TJxFACE const& face, double thickness)
{
  TJxCOEDGE const coedge = tjx::find_coedge(edge, face);
  auto const areAcross = [&](KyGePoint3d const& a, KyGePoint3d const& b) {
    return !a.isEqualTo(b, kResolution) && IsSameLength(a.distanceTo(b), thickness);
  };
  return coedge && std::ranges::any_of(CoedgesBeside(edge, face, thickness), [&](TJxCOEDGE const& other) {
           // Opposite coedges of a loop run opposite ways, so start is paired with end. In a strip
           // 5 by 0.2, the coedge from (0,0) to (5,0) faces the one from (5,0.2) to (0,0.2), and
           // all three pairs are 0.2 apart.
           return areAcross(tjx::coedge_mid_position(coedge), tjx::coedge_mid_position(other)) &&
                  areAcross(tjx::coedge_start_position(coedge), tjx::coedge_end_position(other)) &&
                  areAcross(tjx::coedge_end_position(coedge), tjx::coedge_start_position(other));
         });
}

bool PKxQueryUtil::IsSideFace(TJxFACE const& face, TJxEDGE const& edge, double thickness)
{
  PKxEdgeBounds const own(tjx::find_coedge(edge, face));
  // The curve of own is used below without a null test, which relies on this check.
  if (!own.IsLinearBounds() && !own.IsCircularBounds())
    return false;
  // Start and end vectors both point out of their bound. For a bound from (0,0) to (5,0) the start
  // vector points along (-1,0), as does the end vector of one from (5,0.2) to (0,0.2). The ends
  // need not match, as the distance is taken between the curves.
  return std::ranges::any_of(CoedgesBeside(edge, face, thickness), [&](TJxCOEDGE const& coedge) {
    PKxEdgeBounds const other(coedge);
    // An arc that runs back along another ends where that one starts.
    return other.GetCurve() != nullptr && other.GetCurve()->type() == own.GetCurve()->type() &&
           (own.GetStartVector().isCodirectionalTo(other.GetEndVector(), kResolution) ||
            own.GetStartVector().isCodirectionalTo(-other.GetStartVector(), kResolution)) &&
           IsSameLength(own.GetCurve()->distanceTo(*other.GetCurve()), thickness);
  });
}

bool PKxQueryUtil::GetFacePlane(TJxFACE const& face, KyGePlane& plane)
{
  if (!tjx::is_PlanarFace(face))
    return false;
  plane = tjx::make_plane(tjx::get_geometry(face));
  return true;
}

bool PKxQueryUtil::LiesBetweenSquarePlanes(TJxEDGE const& edge)
{
  std::vector<TJxFACE> const faces = tjx::get_ordered_faces_on_edge(edge);
  return faces.size() == 2 &&
         tjx::plane_normal(faces[0]).isPerpendicularTo(tjx::plane_normal(faces[1]), kResolution);
}

PKxQueryUtil::SheetCorner PKxQueryUtil::ClassifySheetEdge(TJxVERTEX const& vertex, TJxEDGE const& edge,
                                                          double thickness, bool findBends)
{
  if (!LiesBetweenSquarePlanes(edge))
    return kNoCorner;
  std::vector<TJxEDGE> others = tjx::get_all_edges(vertex);
  std::erase(others, edge);
  // A mark decides before any lengths are compared, whatever findBends says.
  if (std::ranges::any_of(others, [](TJxEDGE const& other) {
        return bool(tjx::get_attrib(other, tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()));
      }))
    return kBendCorner;

  std::vector<TJxEDGE> through;
  std::ranges::copy_if(others, std::back_inserter(through), [&](TJxEDGE const& other) {
    return IsSameLength(tjx::edge_length(other), thickness);
  });
  if (through.empty())
    return kNoCorner;
  if (through.size() > 2)
    return kConvexCorner;
  // At a plain plate corner one edge of thickness length leaves besides the edge itself. It isn't
  // concave, and without a smooth one the corner is convex.
  if (std::ranges::none_of(through, tjx::is_edge_concave))
    return std::ranges::any_of(through, tjx::is_blend_smooth) ? kRoundedCorner : kConvexCorner;
  bool const bendBegins =
      through.size() == 1 && others.size() == 3 && std::ranges::any_of(others, tjx::is_blend_smooth);
  return findBends && bendBegins ? kBendCorner : kConcaveCorner;
}

bool PKxQueryUtil::BendGoesOnAt(TJxVERTEX const& vertex, TJxEDGE const& edge)
{
  return std::ranges::any_of(tjx::get_all_edges(vertex), [&](TJxEDGE const& other) {
    // Both edges share the vertex, so parallel means on one line; which way each runs doesn't
    // matter.
    return other != edge && tjx::is_LinearEdge(other) && tjx::is_blend_smooth(other) &&
           tjx::edge_mid_direction(other).isParallelTo(tjx::edge_mid_direction(edge), kResolution);
  });
}

bool PKxQueryUtil::NeedsClearanceAt(TJxVERTEX const& vertex, TJxEDGE const& edge, KyGeVector3d const& outward,
                                    double thickness)
{
  // findBends can stay false: an unmarked bend then comes back as a concave corner, which passes
  // the same test.
  SheetCorner const corner = ClassifySheetEdge(vertex, edge, thickness, false);
  if (corner != kConcaveCorner && corner != kBendCorner)
    return false;
  if (BendGoesOnAt(vertex, edge))
    return true;
  PKxSheetMetalFace beyond;
  TJxENTITY hit;
  return PKxUtil::FindSideFaceAtEdge(edge, tjx::get_position(vertex), outward, thickness, beyond, hit) >
         tjx::get_resabs();
}

void PKxQueryUtil::GetCommonExtent(TJxCOEDGE const& coedge, TJxEDGE const& edge, KyGePoint3d& start,
                                   double& length)
{
  KyGePoint3d const a0 = tjx::coedge_start_position(coedge);
  KyGePoint3d const a1 = tjx::coedge_end_position(coedge);
  KyGePoint3d b0 = tjx::edge_start_position(edge);
  KyGePoint3d b1 = tjx::edge_end_position(edge);
  // Without the swap, an edge that runs against the coedge would give a negative length even where
  // they overlap.
  if ((b1 - b0).dotProduct(a1 - a0) < 0)
    std::swap(b0, b1);
  GetSpanDistance(a0, a1, b0, b1, (a1 - a0).normal(), start, length);
}

void PKxQueryUtil::GetSpanDistance(KyGePoint3d const& a0, KyGePoint3d const& a1, KyGePoint3d const& b0,
                                   KyGePoint3d const& b1, KyGeVector3d const& direction, KyGePoint3d& start,
                                   double& length)
{
  // direction must be of unit length, and b0 must come before b1 along it. For a from 0 to 10, b
  // from 4 to 15 gives start 4 and length 6; b from 12 to 15 gives 10 - 12 = -2, a gap of 2.
  double const from = std::max(0.0, direction.dotProduct(b0 - a0));
  double const to = std::min(direction.dotProduct(a1 - a0), direction.dotProduct(b1 - a0));
  start = a0 + direction * from;
  length = to - from;
}
