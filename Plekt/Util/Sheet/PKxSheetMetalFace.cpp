/*
 * Recognises the side face of a sheet: a planar outline that is a strip one thickness wide, closed
 * at both ends by a bound that runs through the sheet. Both constructors go through
 * AnalyzeContour, which traces the face or takes the bounds given, and lets StripTest find the two
 * thickness bounds. The later queries do index arithmetic on m_firstThickness and
 * m_secondThickness, which are -1 unless it is a side face. A quick analysis sets them but keeps
 * no bounds, so queries about bounds need a full one.
 */
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"

#include <algorithm>
#include <optional>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// A short spline that is straight after all, as where an oblique cut goes through the sheet, counts as a
// line.
PKxEdgeBounds BoundOf(TJxCOEDGE const& coedge, double thickness)
{
  constexpr double kSampleStep = 1000 * tjx::get_resabs();
  TJxEDGE const edge = tjx::get_edge(coedge);
  PKxEdgeBounds bound(coedge);
  if (!tjx::is_IntcurveEdge(edge))
    return bound;
  double const length = tjx::edge_length(edge);
  // With a thickness of 0.2, a spline longer than 0.4 is not taken for a line, which also limits
  // the number of samples.
  if (length > 2 * thickness || length < kSampleStep)
    return bound;

  auto chord = std::make_unique<KyGeLineSeg3d>(bound.GetStartPoint(), bound.GetEndPoint());
  KyArray<KyGePoint3d> samples;
  bound.GetCurve()->getSamplePoints(static_cast<int>(length / kSampleStep) + 2, samples);
  KyGeTol const slim(chord->length() * tjx::get_resabs());
  if (std::ranges::all_of(samples, [&](KyGePoint3d const& sample) { return chord->isOn(sample, slim); }))
    return PKxEdgeBounds(coedge, std::move(chord));
  return bound;
}

// `next` goes on where `bound` ends, on the same line, circle or ellipse.
bool Continues(PKxEdgeBounds const& bound, PKxEdgeBounds const& next)
{
  KyGeCurve3d const* curve = bound.GetCurve();
  // Both vectors point out of their bounds, so they are opposite where the path goes straight on.
  // The tolerance is the default in force, which the callers of TraceOutline set to kResolution.
  if (curve == nullptr || next.GetCurve() == nullptr || curve->type() != next.GetCurve()->type() ||
      !bound.GetEndVector().isCodirectionalTo(-next.GetStartVector()))
    return false;
  if (bound.IsLinearBounds())
    return true;
  // Arcs of radius 1 and 2 can meet with one tangent, so points of the next curve must also lie on
  // the whole of this one.
  auto const isOnWholeCurve = [&](double share) {
    KyGePoint3d const point = next.GetCurve()->evalShare(share);
    return curve->evalPoint(curve->paramOf(point)).isEqualTo(point);
  };
  return !curve->isKindOf(KyGe::kSplineEnt3d) &&
         std::ranges::all_of(std::array{0.25, 0.5, 1.0}, isOnWholeCurve);
}

// The outline of a face with an even number of bounds, asked whether it is a strip. Indices go round.
class StripTest {
public:
  StripTest(PKxContour const& outline, double thickness, KyGeVector3d const& normal)
      : m_outline(outline), m_thickness(thickness), m_normal(normal)
  {
  }

  bool IsSquare() const
  {
    return m_count == 4 && std::ranges::all_of(std::array{0, 1, 2, 3}, [&](int i) {
             return At(i).IsLinearBounds() && SpansThickness(i);
           });
  }

  // The second lies half the outline further on.
  std::optional<int> FirstThicknessIndex() const
  {
    if (IsSquare())
      return 0;
    std::vector<int> ends;
    // Only a bound at which the outline turns left about the normal can close the strip. A strip 5
    // by 0.2 that starts with a long side has its ends at 1 and 3, half of 4 apart, and gives 1.
    for (int i = 0; i < m_count; ++i)
      if (SpansThickness(i) &&
          Leaving(i - 1).crossProduct(Leaving(i)).dotProduct(m_normal) > tjx::get_resabs())
        ends.push_back(i);
    if (ends.size() != 2 || ends[1] - ends[0] != m_count / 2)
      return std::nullopt;
    // Walks away from the first end on both sides at once: with six bounds and ends 1 and 4, it
    // compares 2 with 0 and 3 with 5.
    for (int step = 1; step < m_count / 2; ++step)
      if (!AreSidesOfSheet(ends[0] + step, ends[0] - step))
        return std::nullopt;
    return ends[0];
  }

private:
  PKxEdgeBounds const& At(int i) const { return m_outline[(i + m_count) % m_count]; }
  KyGeVector3d Entering(int i) const { return -At(i).GetStartVector().normal(); }
  KyGeVector3d Leaving(int i) const { return At(i).GetEndVector().normal(); }

  // The rim of a pipe does, whose ends lie only a slot apart.
  bool GoesFarAfield(int i) const
  {
    // On a slit ring of radius 1 the ends may be 0.2 apart, but the middle is about 2 from the
    // start.
    KyGeCurve3d const* const curve = At(i).GetCurve();
    return curve && curve->evalShare(0.5).distanceTo(At(i).GetStartPoint()) > m_thickness;
  }

  bool SpansThickness(int i) const
  {
    return IsSameLength(At(i).GetStartPoint().distanceTo(At(i).GetEndPoint()), m_thickness) &&
           !GoesFarAfield(i) && Leaving(i - 1).isPerpendicularTo(Entering(i)) &&
           Leaving(i).isPerpendicularTo(Entering(i + 1));
  }

  // Where one starts and the other ends they run parallel, one thickness apart.
  bool AreSidesOfSheet(int forth, int back) const
  {
    // The part along the sheet is taken out, so sides whose joints are shifted along it still
    // measure the thickness.
    KyGeVector3d const across =
        (At(back).GetEndPoint() - At(forth).GetStartPoint()).orthoProject(Entering(forth));
    return Entering(forth).isParallelTo(Leaving(back)) && IsSameLength(across.length(), m_thickness);
  }

  PKxContour const& m_outline;
  int const m_count = static_cast<int>(m_outline.size());
  double const m_thickness;
  KyGeVector3d const m_normal;
};

}  // namespace

PKxSheetMetalFace::PKxSheetMetalFace(TJxFACE const& face, double thickness, bool quick)
    : m_face(face), m_thickness(thickness)
{
  AnalyzeContour(quick);
}

PKxSheetMetalFace::PKxSheetMetalFace(PKxContour bounds, double thickness, KyGeVector3d const& normal)
    : m_thickness(thickness), m_bounds(std::move(bounds)), m_normal(normal)
{
  AnalyzeContour(false);
}

bool PKxSheetMetalFace::AnalyzeContour(bool quick)
{
  m_firstThickness = m_secondThickness = -1;
  if (m_face && quick)
    return BuildEdgeBoundsFromLoop();

  // In force to the end of the function: Continues and StripTest compare directions without a
  // tolerance of their own.
  KyGeTolScope const precise(kResolution);
  if (m_face) {
    m_bounds = TraceOutline();
  } else {
    // The last one found wins: the corner's normal over the arc's, and either over the one handed
    // in.
    for (KyGeVector3d const& normal : {NormalOfFirstArc(m_bounds), NormalAtFirstCorner(m_bounds)})
      if (!normal.isZeroLength())
        m_normal = normal;
  }
  Classify(m_bounds);
  if (m_sideFace && RunsSmoothlyIntoNeighbour()) {
    m_sideFace = false;
    m_firstThickness = m_secondThickness = -1;
  }
  return m_valid;
}

bool PKxSheetMetalFace::BuildEdgeBoundsFromLoop()
{
  KyGeTolScope const precise(kResolution);
  Classify(TraceOutline());
  return m_valid && tjx::get_all_coedges(tjx::get_outer_loop(m_face)).size() > 1;
}

// Empty for a curved face.
PKxContour PKxSheetMetalFace::TraceOutline()
{
  if (!tjx::is_PlanarFace(m_face))
    return {};
  m_normal = tjx::plane_normal(m_face);

  PKxContour outline;
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(tjx::get_outer_loop(m_face))) {
    PKxEdgeBounds const bound = BoundOf(coedge, m_thickness);
    if (!outline.empty() && Continues(outline.back(), bound))
      outline.back().ExtendTo(false, bound.GetEndPoint());
    else
      outline.push_back(bound);
  }
  // The loop may start in the middle of a bound.
  if (outline.size() > 1 && Continues(outline.back(), outline.front())) {
    // The size test above keeps a single closed bound from being merged with itself and lost.
    outline.front().ExtendTo(true, outline.back().GetStartPoint());
    outline.pop_back();
  }
  return outline;
}

void PKxSheetMetalFace::Classify(PKxContour const& outline)
{
  m_valid = IsClosed(outline, kResolution) && !m_normal.isZeroLength();
  m_sideFace = false;
  if (!m_valid || outline.size() % 2 != 0)
    return;
  if (std::optional<int> const first = StripTest(outline, m_thickness, m_normal).FirstThicknessIndex()) {
    m_sideFace = true;
    m_firstThickness = *first;
    m_secondThickness = *first + static_cast<int>(outline.size()) / 2;
  }
}

// As a piece of broad face does that happens to be one thickness wide, next to a bend. Either pair of a
// square's bounds may be the one that runs through the sheet, where it may go on.
bool PKxSheetMetalFace::RunsSmoothlyIntoNeighbour() const
{
  if (StripTest(m_bounds, m_thickness, m_normal).IsSquare())
    return PKxQueryUtil::RunsIntoBend(m_face, m_thickness);
  for (int i = 0; i < Count(); ++i)
    if (!IsThicknessIndex(i) && tjx::is_blend_smooth(GetEdge(i)))
      return true;
  return false;
}

bool PKxSheetMetalFace::IsRectangularSideFace() const
{
  return m_sideFace && Count() == 4 && m_bounds[m_firstThickness + 1].IsLinearBounds();
}

TJxEDGE PKxSheetMetalFace::GetEdge(int index) const
{
  return index >= 0 && index < Count() ? tjx::get_edge(m_bounds[index].GetCoedge()) : TJxEDGE();
}

// The middle is asked too: both ends of one half of a circle lie on the other.
bool PKxSheetMetalFace::Carries(int index, TJxEDGE const& edge) const
{
  PKxEdgeBounds const& bound = m_bounds[index];
  bool const sameKind = (bound.IsLinearBounds() && tjx::is_LinearEdge(edge)) ||
                        (bound.IsCircularBounds() && tjx::is_CircularEdge(edge));
  return sameKind &&
         std::ranges::all_of(std::array{tjx::edge_start_position(edge), tjx::edge_mid_position(edge),
                                        tjx::edge_end_position(edge)},
                             [&](KyGePoint3d const& point) { return bound.GetCurve()->isOn(point); });
}

int PKxSheetMetalFace::GetEdgeIndex(TJxEDGE const& edge) const
{
  // Geometry is compared, not handles, because one bound can stand for several merged edges.
  for (int i = 0; i < Count(); ++i)
    if (Carries(i, edge))
      return i;
  return -1;
}

int PKxSheetMetalFace::GetOppositeIndex(int index) const
{
  if (!m_sideFace || index < 0 || index >= Count())
    return -1;
  // A reflection about the first thickness bound. With six bounds and the first at 1, 0 pairs with
  // 2 and 3 with 5, while 1 and 4 map to themselves.
  return (2 * m_firstThickness - index + Count()) % Count();
}

bool PKxSheetMetalFace::GetThicknessEdgeIndices(int& first, int& second) const
{
  first = m_firstThickness;
  second = m_secondThickness;
  return m_sideFace;
}

BLxResult PKxSheetMetalFace::GetPlane(KyGePlane& plane) const
{
  if (!m_valid)
    return PKxCode::kNotFound;
  if (tjx::is_PlanarFace(m_face)) {
    plane = KyGePlane(tjx::get_point_on_face_boundary(m_face), m_normal);
  } else if (m_sideFace && m_firstThickness < Count()) {
    PKxEdgeBounds const& across = m_bounds[m_firstThickness];
    plane = KyGePlane(across.GetStartPoint(),
                      across.GetEndVector().crossProduct(m_bounds[m_firstThickness + 1].GetStartVector()));
  } else if (Count() >= 2) {
    plane = KyGePlane(m_bounds.front().GetStartPoint(), m_normal);
  } else {
    return PKxCode::kNotFound;
  }
  return {};
}

BLxResult PKxSheetMetalFace::GetMidPlane(KyGePlane& plane) const
{
  // The plane stored by GetSideFaceSection is handed out even with a failure status; a rectangular
  // strip replaces it with the plane halfway across.
  plane = m_plane;
  KyGeLineSeg3d across;
  if (!IsRectangularSideFace() || !m_bounds[m_firstThickness].GetLineSegment(across))
    return PKxCode::kNotFound;
  plane = KyGePlane(across.midPoint(), across.direction());
  return {};
}

BLxResult PKxSheetMetalFace::GetMidPlaneAtEdge(TJxEDGE const& edge, KyGePlane& plane) const
{
  TJxFACE const broadFace = tjx::get_adjacent_face(edge, m_face);
  if (!tjx::is_PlanarFace(broadFace))
    return PKxCode::kNotFound;
  KyGeVector3d const normal = tjx::plane_normal(broadFace);
  // Half a thickness against the broad face's normal: for a face at height 0.2 that looks up, and
  // a thickness of 0.2, the plane is at 0.1.
  plane = KyGePlane(tjx::edge_start_position(edge) - normal * (m_thickness / 2), normal);
  return {};
}

bool PKxSheetMetalFace::GetMidLine(KyGePoint3d& start, KyGePoint3d& end) const
{
  // After a quick analysis the index is set but there are no bounds; the second test catches that.
  if (!m_sideFace || m_secondThickness >= Count())
    return false;
  start = m_bounds[m_secondThickness].GetMidPoint();
  end = m_bounds[m_firstThickness].GetMidPoint();
  // The line runs the same way as the first bound that isn't a thickness bound. With the first
  // thickness at 1 that is bound 0, from 3 to 1; with it at 0 that is bound 1, from 0 to 2, hence
  // the swap.
  if (m_firstThickness == 0)
    std::swap(start, end);
  return true;
}

// From the end of a bound across the sheet to the start of its opposite.
PKxEdgeBounds PKxSheetMetalFace::ConnectorAfter(int index) const
{
  if (int const next = (index + 1) % Count(); IsThicknessIndex(next))
    return m_bounds[next];
  return PKxEdgeBounds(
      KyGeLineSeg3d(m_bounds[index].GetEndPoint(), m_bounds[GetOppositeIndex(index)].GetStartPoint()));
}

BLxResult PKxSheetMetalFace::GetSideFaceSection(TJxEDGE const& edge, PKxSheetMetalFace& section) const
{
  int const index = GetEdgeIndex(edge);
  // In a square the pair at 0 and 2 was an arbitrary choice. An edge on one of them is handled by
  // a copy with 1 and 3 as thickness bounds, where the same index is a side, so this recurses only
  // once.
  if (m_sideFace && index % 2 == 0 && IsThicknessIndex(index) &&
      StripTest(m_bounds, m_thickness, m_normal).IsSquare()) {
    PKxSheetMetalFace turned = *this;  // to the other pair of bounds
    turned.m_firstThickness = 1;
    turned.m_secondThickness = 3;
    return turned.GetSideFaceSection(edge, section);
  }
  int const opposite = GetOppositeIndex(index);
  if (opposite < 0 || IsThicknessIndex(index))
    return PKxCode::kNotFound;

  // With six bounds, the first thickness at 1 and the edge on 2, the piece is bound 2, a line
  // across, bound 0 and bound 1.
  PKxSheetMetalFace piece(
      {m_bounds[index], ConnectorAfter(index), m_bounds[opposite], ConnectorAfter(opposite)}, m_thickness,
      m_normal);
  // Set after construction, so that the constructor analyses these four bounds and doesn't trace
  // the whole face.
  piece.m_face = m_face;
  if (piece.m_sideFace) {  // the connectors, also of a square
    piece.m_firstThickness = 1;
    piece.m_secondThickness = 3;
  }
  (void)piece.GetMidPlaneAtEdge(edge, piece.m_plane);  // a bend has none
  // Assigned last: on failure section is unchanged.
  section = std::move(piece);
  return {};
}
