// A round or square relief is one solid in the flat. The bends have their share of it by their outlines; the
// base loses what of it lies in the base, and each flange what of it comes to lie there when it is folded.
#include <numbers>

#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxOlderCorner {
namespace {

// Far enough from the start to be told apart in the shop's counter, which Run sets to this value.
constexpr std::uint32_t kFirstReliefNumber = 130;

// TrackFlanges writes these values, 1 and 2, and BuildCornerReliefSideTool looks for them, so both
// have to take them from here.
std::uint32_t TrackingValueOf(std::size_t side)
{
  return static_cast<std::uint32_t>(side) + 1;
}

// Edges are remembered by position, because the edge of a tool is not the one found in the body
// after the cut. MarkReliefEdgesBetweenPoints looks them up again.
std::pair<KyGePoint3d, KyGePoint3d> EndsOf(TJxEDGE const& edge)
{
  return {tjx::edge_start_position(edge), tjx::edge_end_position(edge)};
}

// The edge of a corner relief is that and nothing else.
void MarkReliefEdge(TJxEDGE const& edge, Settings::Relief const& relief, std::int32_t birthday, bool isCut)
{
  // Marks from an earlier role are taken off first, or the edge would answer to two kinds at once.
  for (TJxAttribType const type :
       {tjx::get_ATTRIB_TJX_NoBendRelief_TYPE(), tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()})
    tjx::lose_entity(tjx::get_attrib(edge, type));
  tjx::set_corner_attrib(edge, relief.type, relief.size, birthday);
  // The extra mark is for round and square reliefs that were really cut; a tear or an edge that
  // was merely collected goes without.
  if (isCut && (PKxCornerUtil::IsRoundRelief(relief.type) || PKxCornerUtil::IsSquareRelief(relief.type)))
    tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_FoldedRelief_TYPE());
}

// Made for one run. It keeps references to the corner and the shop, and works on the body of the
// first side, in which both flanges must be found.
class ReliefCut {
public:
  ReliefCut(Corner const& corner, Workshop& shop)
      : m_corner(corner),
        m_base(*corner.base),
        m_relief(corner.settings.relief),
        m_body(corner.sides[0].body),
        m_normal(m_base.bends[0].normal),
        m_isTear(m_relief.type == PKxReliefType::kCornerTear),
        m_shop(shop)
  {
  }

  // All pieces are made before the first is subtracted, so the plates are still whole when they
  // are looked up and swept. No base at the corner point, or a tear at an uneven corner, means no
  // cut and no error.
  BLxResult Run(KyGePoint3d const& cornerPoint, EdgeEnds& edges)
  {
    TJxFACE const base = BaseAt(cornerPoint);
    if (!base || (m_isTear && !m_corner.IsSymmetric()))
      return {};
    BLxResult result = BuildSolid(cornerPoint);
    if (result.IsOk())
      result = AddPiece(base, {});
    // Set before Subtract tags anything, so the counter starts from the same value however far
    // earlier steps had moved it.
    if (!m_isTear && m_corner.settings.birthday >= Since::kFixedReliefTags)
      m_shop.counter = kFirstReliefNumber;
    // A tear stays in the base, so the flanges are passed over.
    for (std::size_t side = 0; side < 2 && !m_isTear && result.IsOk(); ++side)
      result = BuildCornerReliefSideTool(side);
    for (std::size_t i = 0; i < m_pieces.size() && result.IsOk(); ++i)
      result = Subtract(m_pieces[i], edges);
    return result;
  }

private:
  TJxFACE BaseAt(KyGePoint3d const& point) const
  {
    // Parallel allows either skin of the base. AddPiece sweeps against the normal of the face it
    // is given, so both lead into the sheet.
    for (TJxFACE const& face : tjx::get_all_faces(tjx::find_vertex_at_point(m_body, point, kSamePlace))) {
      if (tjx::plane_normal(face).isParallelTo(m_normal, kResolution))
        return face;
    }
    return {};
  }

  BLxResult BuildSolid(KyGePoint3d const& cornerPoint)
  {
    KyGePoint3d const& centre = m_base.reliefCentre;
    BLxResult outlined;
    if (m_isTear) {
      // The triangle needs both starts that BuildWarpedWalls has stored.
      outlined = tjx::build_wire(true, {cornerPoint, m_base.warpedEdgeStart[0], m_base.warpedEdgeStart[1]},
                                 {}, m_solid);
    } else if (PKxCornerUtil::IsRoundRelief(m_relief.type)) {
      // Its seam lies opposite the base, where there is no sheet.
      KyGeCircArc3d const circle(centre, m_normal, (m_base.bends[0].along + m_base.bends[1].along).normal(),
                                 m_relief.size / 2, 0, 2 * std::numbers::pi);
      outlined = tjx::build_wire(true, {circle.startPoint()}, {&circle}, m_solid);
    } else {
      // The sum and difference of two directions of equal length are square to each other, so this
      // is a true square at any angle between the bends. Size 10 gives half diagonals of 7.07 and
      // sides of 10.
      double const reach = m_relief.size / std::numbers::sqrt2;
      KyGeVector3d const u = (m_base.bends[0].along + m_base.bends[1].along).normal() * reach,
                         w = (m_base.bends[0].along - m_base.bends[1].along).normal() * reach;
      outlined = tjx::build_wire(true, {centre + u, centre + w, centre - u, centre - w}, {}, m_solid);
    }
    return outlined.IsOk() ? tjx::sweep_profile_vec(m_solid, m_normal * -m_corner.settings.thickness)
                           : PKxCode::kNotFound;
  }

  BLxResult BuildCornerReliefSideTool(std::size_t side)
  {
    Bend const& bend = m_base.bends[side];
    for (TJxFACE const& face : tjx::get_all_faces(m_body)) {
      // Read from right to left: the solid is first moved back by the flat length of the bend,
      // then turned with it. With a flat length of 8, what lies 12 beyond the bend line comes to
      // lie 4 up the flange. A flange without its tracking value is passed over silently.
      if (PKxCornerUtil::HasEdgeTrackValue(face, TrackingValueOf(side)))
        return AddPiece(face, bend.Turn() * KyGeMatrix3d::translation(bend.across * -bend.flatLength));
    }
    return {};
  }

  // What of the solid lies in the plate after that motion, if anything.
  BLxResult AddPiece(TJxFACE const& plate, KyGeMatrix3d const& folding)
  {
    TJxBODY piece, plateSolid;
    BLxResult result =
        SweepOutline(plate, tjx::plane_normal(plate) * -m_corner.settings.thickness, plateSolid);
    // The motion and the intersection change the body they work on, and the whole solid is needed
    // again for the next plate.
    result.KeepFirst(tjx::copy_body(m_solid, piece));
    result.KeepFirst(tjx::transform_body(piece, folding));
    if (!result.IsOk())
      return result;
    // The edges of the outline have brought their marks along, which are not the relief's.
    tjx::strip_tj_attribs(plateSolid);
    // A piece without a lump means the relief doesn't reach this plate, which is no failure.
    if (result = tjx::intersect(plateSolid, piece); result.IsOk() && tjx::get_lump(piece))
      m_pieces.push_back(piece);
    return result;
  }

  BLxResult Subtract(TJxBODY const& piece, EdgeEnds& edges)
  {
    // Tags, marks, end points and the cache all need the piece as it is before the subtraction. If
    // caching fails, the body stays uncut.
    m_shop.TagAllLateral(piece);
    for (TJxEDGE const& edge : m_isTear ? std::vector<TJxEDGE>() : tjx::get_all_edges(piece)) {
      MarkReliefEdge(edge, m_relief, m_corner.settings.birthday, true);
      edges.push_back(EndsOf(edge));
    }
    BLxResult const cached = m_shop.PushToolBodyToCache(piece, kCut);
    return cached.IsOk() ? tjx::subtract(piece, m_body) : cached;
  }

  Corner const& m_corner;
  Base const& m_base;
  Settings::Relief m_relief;
  TJxBODY m_body;
  KyGeVector3d m_normal;
  bool m_isTear;
  Workshop& m_shop;

  TJxBODY m_solid;  // the whole relief, under the plane of the base
  std::vector<TJxBODY> m_pieces;
};

}  // namespace

// Has to run before ApplyCornerRelief, or no flange is recognised and the relief is cut from the
// base alone.
void TrackFlanges(Base const& base)
{
  for (std::size_t side : {0, 1})
    PKxCornerUtil::SetTrackingValue(base.bends[side].flange, TrackingValueOf(side));
}

// Other types, trimming to the bend among them, leave the plates as they are and count as success.
BLxResult ApplyCornerRelief(Corner const& corner, KyGePoint3d const& cornerPoint, Workshop& shop,
                            EdgeEnds& edges)
{
  PKxReliefType::Value const type = corner.settings.relief.type;
  if (!PKxCornerUtil::IsRoundRelief(type) && !PKxCornerUtil::IsSquareRelief(type) &&
      type != PKxReliefType::kCornerTear)
    return {};
  return ReliefCut(corner, shop).Run(cornerPoint, edges);
}

void CollectFacingEdgePoints(TJxBODY const& tool, KyGeVector3d const& direction, EdgeEnds& edges)
{
  // One average point decides for a whole face, so a warped one counts by its middle. Straight
  // edges are left out, and an edge between two facing faces is listed twice.
  for (TJxFACE const& face : tjx::get_all_faces(tool)) {
    if (tjx::is_CylindricalFace(face) ||
        tjx::face_normal(face, tjx::average_point(face)).dotProduct(direction) <= tjx::get_resabs())
      continue;
    for (TJxEDGE const& edge : tjx::get_all_edges(face)) {
      if (!tjx::is_LinearEdge(edge))
        edges.push_back(EndsOf(edge));
    }
  }
}

void CollectBaseCornerPoints(Bend const& bend, EdgeEnds& edges)
{
  TJxBODY const body = tjx::get_body(bend.face);
  // Once on the skin of the bend edge and once on the opposite one, a thickness below.
  for (KyGeVector3d const& down : {KyGeVector3d(), bend.normal * -bend.thickness}) {
    TJxEDGE const junction =
        tjx::find_edge_at_point(body, tjx::edge_mid_position(bend.edge) + down, kSamePlace);
    TJxVERTEX const vertex = tjx::find_vertex_at_point(body, bend.start + down, kSamePlace);
    // The junction borders the plate and the bend. Of the two edges that go on from the corner,
    // the one on the cylinder is the end of the bend.
    for (TJxCOEDGE const& coedge : tjx::get_all_coedges(junction)) {
      TJxCOEDGE const end = tjx::get_adjacent_coedge(coedge, vertex);
      if (end && tjx::is_CylindricalFace(tjx::get_face(end)))
        edges.push_back(EndsOf(tjx::get_edge(end)));
    }
  }
}

void MarkReliefEdgesBetweenPoints(TJxBODY const& body, EdgeEnds const& edges, Settings::Relief const& relief,
                                  std::int32_t birthday, bool isCut)
{
  for (auto const& [from, to] : edges) {
    // A pair whose edge was split or removed since it was collected finds nothing and is skipped.
    TJxEDGE const edge = tjx::find_common_edge(tjx::find_vertex_at_point(body, from, kSamePlace),
                                               tjx::find_vertex_at_point(body, to, kSamePlace));
    if (edge)
      MarkReliefEdge(edge, relief, birthday, isCut);
  }
}

void SetCornerAttribOnIntcurveEdges(TJxBODY const& body, Settings::Relief const& relief,
                                    std::int32_t birthday)
{
  // Takes in each such curve of the body, whichever step made it, and leaves existing marks in
  // place.
  for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
    if (tjx::is_IntcurveEdge(edge))
      tjx::set_corner_attrib(edge, relief.type, relief.size, birthday);
  }
}

void SetSmoothBendEdgeOnIntcurveEdges(TJxBODY const& body, Settings::Transition const& transition)
{
  // The same choice of edges as for the corner mark, but with the type and radius of the
  // transition.
  for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
    if (tjx::is_IntcurveEdge(edge))
      tjx::set_smoothbendedge_attrib(edge, transition.type, transition.radius);
  }
}

}  // namespace PKxOlderCorner
