// A bend that is narrower than its plate stands beside a notch, and often beside an ear that sticks out
// beyond its line. A copy of the plate's outline is split on that line, and followed from the bend's end:
//
//         bend        +-----+
//   ===========+      | ear |       Along the line lie the start, the near and the far vertex. The notch is
//        start |      +- - -+ far   filled up to the line, and the ear goes.
//              +------+ near|
//     plate      notch      |
#include <algorithm>

#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxBendTools.h"

namespace PKxOlderCorner {
namespace {

constexpr std::uint32_t kContinuationNumber = 200, kFaceOnBendLine = 2;

// Works for one end of one bend. `Begin` has to come first and return true, as it sets the outline
// and the hits that the rest reads. `FillNotch` then notes the point reached, from which
// `BuildContinuation` starts. The solids go into the caller's extension. Corner, bend, shop and
// extension are held by reference and must outlive the object.
class PlateExtension {
public:
  PlateExtension(Corner const& corner, Bend const& bend, std::uint32_t number, Workshop& shop,
                 Extension& extension)
      : m_corner(corner),
        m_settings(corner.settings),
        m_bend(bend),
        m_number(number),
        m_shop(shop),
        m_made(extension),
        m_through(bend.normal * -bend.thickness),
        m_forward(tjx::get_end_vertex(tjx::find_coedge(bend.edge, bend.plate)) == bend.vertex)
  {
  }

  // False after a failure, and when there is nothing to do: without the corner tool, an outline stays
  // that turns square at the start.
  bool Begin(KyGePoint3d const& start, BLxResult& result)
  {
    m_start = start;
    result = SplitOutline();
    // When there is nothing to do, the result is still a success, so a caller can hand it on as it
    // is.
    return result.IsOk() && (m_settings.usesCornerTool || !m_turnsSquare);
  }

  void FillNotch()
  {
    std::vector<TJxVERTEX> ahead;
    for (TJxRayHit const& hit : m_hits) {
      // The ray begins on the outline itself, so a hit at the start doesn't count as a vertex
      // ahead.
      if (tjx::is_VERTEX(hit.entity) && hit.distance > tjx::get_resabs())
        ahead.emplace_back(hit.entity);
    }
    // `ahead[0]` is the near vertex and `ahead[1]` the far one. If no solid comes about, the point
    // reached is left unset, and no further bend is looked for.
    if (m_turnsSquare && ahead.size() >= 2) {
      m_made.tools.addition = SolidInNotch(ahead[0]);
      // With the notch filled, the sheet is closed along the line as far as the ear's far side.
      if (m_made.tools.addition)
        m_made.reached = tjx::get_position(ahead[1]);
    } else if (m_hits.size() >= 2) {
      // Without a square notch, the last vertex counts if the ray also ends on it. If it ends
      // elsewhere, as in the middle of an edge, the start itself is the point reached. Fewer than
      // two hits set nothing.
      m_made.reached =
          ahead.empty() || m_hits.back().entity != ahead.back() ? m_start : tjx::get_position(ahead.back());
    }
  }

  BLxResult RemoveEars(KyGePoint3d const& limit)
  {
    std::vector<TJxFACE> ears;
    // Only the stretch of outline between the start and the limit is searched, so pieces at other
    // corners of the plate stay.
    for (TJxCOEDGE const& coedge : OutlineUpTo(tjx::find_vertex_at_point(m_outline, limit, kSamePlace))) {
      for (TJxFACE const& piece : tjx::get_all_faces(tjx::get_end_vertex(coedge))) {
        // An ear is a piece beyond the line that the bend's line touches. Several vertices can
        // lead to the same piece, hence the test for duplicates.
        if (piece != m_inner && !PKxCornerUtil::ContainsFace(ears, piece) && !HitsOn(piece).empty())
          ears.push_back(piece);
      }
    }
    for (TJxFACE const& ear : ears) {
      TJxBODY solid;
      // From the plate's skin right through the sheet.
      if (!SweepOutline(ear, m_through, solid).IsOk())
        return PKxCode::kNotFound;
      if (m_made.tools.removal)
        Tag(solid, -m_bend.across);
      else
        m_shop.TagExtruded(solid, m_through);
      if (BLxResult added = Remove(solid); !added.IsOk())
        return added;
    }
    return {};
  }

  // The piece of another bend that stands on the ear; empty when there is none.
  TJxBODY BuildContinuation() const
  {
    // Without a point reached there is no further bend, so `reached` can be read without a test
    // below.
    std::optional<Bend> const further = FurtherBend();
    if (!further)
      return {};
    KyGePoint3d const from = *m_made.reached, to = further->start;
    BLxResultMessageParent attempt;
    TJxBODY piece;
    // The section of the sheet on the bend's near edge, as a closed rectangle one thickness deep,
    // is turned about the bend's axis through its full angle.
    if (!tjx::build_wire(true, {from, to, to + m_through, from + m_through}, {}, piece).IsOk() ||
        !tjx::sweep_profile_axis(piece, further->axis.pointOnLine(),
                                 further->across.crossProduct(further->inward), further->angle)
             .IsOk()) {
      // A continuation that can't be built is not an error: its messages are dropped, and the seam
      // goes on without it.
      attempt.AbortMessages();
      return {};
    }
    TagContinuation(piece, *further);
    return piece;
  }

  BLxResult Remove(TJxBODY const& piece) const
  {
    TJxBODY& removal = m_made.tools.removal;
    // The first piece becomes the removal itself, and later ones are united with it. An empty
    // piece changes nothing, so a missing continuation may be passed in.
    if (removal && piece)
      return tjx::unite(piece, removal);
    removal = removal ? removal : piece;
    return {};
  }

private:
  BLxResult SplitOutline()
  {
    std::vector<TJxFACE> faces;
    std::vector<TJxEDGE> made;
    BLxResult result = PKxUtil::MakeOuterLoopWire(m_bend.plate, m_outline, false);
    if (!result.KeepFirst(tjx::cover_wires(m_outline, &faces)).IsOk())
      return result;
    // The loops of the copy then run the same way round as the plate's, which `Step` needs because
    // `m_forward` was read from the plate.
    tjx::adjust_face_normal(m_outline, m_bend.normal);
    // The splitting plane holds the bend's line and stands square on the plate, so the copy is
    // parted into the inner piece and the ears.
    if (result = tjx::imprint_faces(m_outline, {m_start, m_bend.across}, tjx::get_all_faces(m_outline), made);
        !result.IsOk())
      return result;

    // The copy has edges of its own, so the bend's edge has to be found again by its place.
    m_first =
        tjx::get_coedge(tjx::find_edge_at_point(m_outline, tjx::edge_mid_position(m_bend.edge), kSamePlace));
    m_inner = tjx::get_face(m_first);
    // From the bend's edge to the start. This can be more than one coedge where the plate goes on
    // straight beyond the bend.
    std::vector<TJxCOEDGE> const before =
        OutlineUpTo(tjx::find_vertex_at_point(m_outline, m_start, kSamePlace));
    // Nothing before the start means that the bend's edge doesn't lead up to it; there would be no
    // last coedge to step on from.
    if (before.empty())
      return PKxCode::kNotFound;
    // From now on the walks begin at the start and no longer at the bend.
    m_first = Step(before.back());
    // The direction in which the walk leaves the start. Against the loop's sense that is the end
    // direction of the coedge, reversed.
    KyGeVector3d const leaving =
        m_forward ? tjx::coedge_start_direction(m_first) : -tjx::coedge_end_direction(m_first);
    // `across` points out of the plate, so its opposite leads straight back into it, as the side
    // of a notch does.
    m_turnsSquare = leaving.isEqualTo(-m_bend.across, kResolution);
    m_hits = HitsOn(m_inner);
    return {};
  }

  std::vector<TJxRayHit> HitsOn(TJxFACE const& face) const
  {
    return tjx::ray_test_entity(m_start, m_bend.along, tjx::get_resabs(), 0, face);
  }

  // Goes towards the corner whichever way the loop runs.
  TJxCOEDGE Step(TJxCOEDGE const& coedge) const
  {
    return m_forward ? tjx::get_next_coedge(coedge) : tjx::get_previous_coedge(coedge);
  }

  // All of it when the vertex is not on it.
  std::vector<TJxCOEDGE> OutlineUpTo(TJxVERTEX const& vertex) const
  {
    std::vector<TJxCOEDGE> passed;
    // Ends after one round at the latest, and also where a wire has no further coedge.
    for (TJxCOEDGE coedge = m_first; coedge && (passed.empty() || coedge != m_first); coedge = Step(coedge)) {
      // Compares the vertex at which the walk enters a coedge, so the one that begins at the
      // vertex is left out.
      if ((m_forward ? tjx::get_start_vertex(coedge) : tjx::get_end_vertex(coedge)) == vertex)
        break;
      passed.push_back(coedge);
    }
    return passed;
  }

  // Empty when the outline up to there makes no notch.
  TJxBODY SolidInNotch(TJxVERTEX const& near) const
  {
    std::vector<std::unique_ptr<KyGeCurve3d>> curves;
    for (TJxCOEDGE const& coedge : OutlineUpTo(near))
      curves.push_back(tjx::make_curve3d(tjx::get_edge(coedge)));
    // The line from the near vertex back to the start closes the notch.
    curves.push_back(std::make_unique<KyGeLineSeg3d>(tjx::get_position(near), m_start));
    // Plain pointers into `curves`, which keeps the ownership and has to live until the wire is
    // built.
    std::vector<KyGeCurve3d*> chain(curves.size());
    std::ranges::transform(curves, chain.begin(), [](auto const& curve) { return curve.get(); });

    BLxResultMessageParent attempt;
    TJxBODY solid;
    // The body is first the wire and then, after the sweep, the solid. An open or self-crossing
    // outline encloses no notch, which is an answer and not a failure, so the messages go.
    if (!PKxProfileUtil::BuildWireFromCurves(chain, {}, solid).IsOk() || !tjx::is_closed_wire(solid) ||
        tjx::is_wire_self_intersecting(solid) || !tjx::sweep_profile_vec(solid, m_through).IsOk()) {
      attempt.AbortMessages();
      return {};
    }
    // After filling, the side on the bend's line looks out of the plate, along `across`.
    Tag(solid, m_bend.across);
    return solid;
  }

  // From the point reached to its end beyond the line.
  std::optional<Bend> FurtherBend() const
  {
    if (!m_made.reached)
      return std::nullopt;
    for (TJxEDGE const& edge : tjx::get_all_edges(m_bend.plate)) {
      TJxFACE const face = tjx::get_adjacent_face(edge, m_bend.plate);
      KyGeLineSeg3d const line(tjx::edge_start_position(edge), tjx::edge_end_position(edge));
      // Looks for a bend of the same plate whose edge passes through the point reached.
      if (!tjx::is_CylindricalFace(face) || !tjx::is_blend_smooth(edge) ||
          !line.isOn(*m_made.reached, {kSamePlace}))
        continue;
      // Of the edge's two ends, the one lying further out along `across`.
      TJxVERTEX const end = line.direction().dotProduct(m_bend.across) > 0 ? tjx::get_end_vertex(edge)
                                                                           : tjx::get_start_vertex(edge);
      // What remains after taking out this plate is the flange on the bend's other side.
      std::vector<TJxFACE> plates = PKxCornerUtil::GetSmoothNeighbourFaces(face);
      std::erase(plates, m_bend.plate);
      // A bend that ends on the line or before it has nothing on the ear, and the search goes on.
      if (!plates.empty() && (tjx::get_position(end) - m_start).dotProduct(m_bend.across) > kSamePlace)
        return Bend(m_bend.plate, edge, end, plates.front(), m_bend.thickness);
    }
    return std::nullopt;
  }

  // ---- Names and marks

  void Tag(TJxBODY const& solid, KyGeVector3d const& exposed) const
  {
    // Older seams keep the plain names, as later features may refer to them.
    if (m_settings.birthday < Since::kFlangeNames)
      m_shop.TagExtruded(solid, m_through);
    else
      TagExtensionToolBodyFaces(solid, exposed);
  }

  // Its other faces lie within the sheet, or outside it, once it is applied.
  void TagExtensionToolBodyFaces(TJxBODY const& solid, KyGeVector3d const& exposed) const
  {
    for (TJxFACE const& face : tjx::get_all_faces(solid)) {
      KyGeVector3d const normal = tjx::plane_normal(face);
      if (normal.isCodirectionalTo(m_bend.normal, kResolution))
        m_shop.tags.TagFlangeModifiedFace(face, m_bend.plate);
      else if (normal.isCodirectionalTo(-m_bend.normal, kResolution))
        m_shop.tags.TagFlangeModifiedFace(
            face, tjx::find_partner_face(m_bend.plate, m_bend.edge, m_bend.thickness));
      else if (normal.isCodirectionalTo(exposed, kResolution))
        m_shop.TagLateral(face, m_number, kFaceOnBendLine);
    }
  }

  void TagContinuation(TJxBODY const& piece, Bend const& further) const
  {
    std::uint32_t number = kContinuationNumber;
    // The outward directions of the piece's two end faces: the first looks back to the plate, the
    // second is `across` carried through the turn. For a bend of 90 degrees the second equals
    // `inward`.
    KyGeVector3d const near = -further.across, far = further.Turn() * further.across;
    if (m_settings.birthday < Since::kBothBendTools)
      PKxNameUtil::TagCornerToolBody(m_shop.feature, piece, near, far, number, false);
    else
      PKxNameUtil::TagCornerReliefToolBody(
          m_shop.feature, piece, near, far, number, false, !m_corner.hasThreeBends || m_corner.IsSymmetric(),
          m_settings.relief.type, m_settings.relief.size, m_settings.birthday);
    NoteTurn(piece, further);
    if (!m_corner.hasThreeBends || !m_corner.IsSymmetric())
      return;
    // The edges that are not straight are the arcs of the turn, and those carry the mark for the
    // relief.
    for (TJxEDGE const& edge : tjx::get_all_edges(piece)) {
      if (!tjx::is_LinearEdge(edge))
        tjx::set_ombrelcorner_attrib(edge, m_settings.ombrelRelief.type, m_settings.ombrelRelief.size,
                                     m_settings.birthday);
    }
  }

  Corner const& m_corner;
  Settings const& m_settings;
  Bend const& m_bend;
  std::uint32_t m_number;
  Workshop& m_shop;
  Extension& m_made;
  // From the plate's skin to the opposite one; the solids made here are swept along it or have it
  // as their depth.
  KyGeVector3d m_through;
  bool m_forward;  // the plate's loop runs towards the corner

  KyGePoint3d m_start;
  // A covered copy of the plate's outer loop. Splitting it leaves the part itself untouched.
  TJxBODY m_outline;
  TJxFACE m_inner;    // its piece that the bend stands on
  TJxCOEDGE m_first;  // of that, from the start on
  bool m_turnsSquare = false;
  std::vector<TJxRayHit> m_hits;  // of the bend's line on that piece, from the start on
};

// ---- Corners of three bends

// The arc at the near end of the middle bend, on one skin.
TJxEDGE FindNearestBendFaceAndEdge(std::vector<TJxFACE> const& path, TJxVERTEX const& vertex)
{
  std::vector<TJxEDGE> arcs;
  // In a path over three bends, index 2 and 4 are the plates on either side of the middle bend, so
  // this is meant for such paths alone.
  for (TJxFACE const& bend : PKxCornerUtil::GetBendFacesAndNeighbours(path[2], path[4]))
    std::ranges::copy_if(tjx::get_all_edges(bend), std::back_inserter(arcs), tjx::is_EllipticalEdge);
  auto const distance = [&](TJxEDGE const& arc) { return tjx::find_distance_between(arc, vertex); };
  return arcs.empty() ? TJxEDGE() : std::ranges::min(arcs, {}, distance);
}

// A pattern of the seam gets the marks with the face between the two arcs. The seam itself doesn't need that.
void CacheAdjacentFaceSheet(std::array<TJxEDGE, 2> const& arcs, Workshop const& shop)
{
  BLxResultMessageParent attempt;
  for (TJxFACE const& face : tjx::get_ordered_faces_on_edge(arcs[0])) {
    if (TJxBODY sheet; shop.cache && tjx::find_coedge(arcs[1], face) &&
                       tjx::make_sheet_from_face(face, sheet).IsOk() && tjx::make_body_2d(sheet).IsOk())
      (void)shop.PushToolBodyToCache(sheet, kJoin);
  }
  attempt.AbortMessages();
}

void MarkMiddleBend(Corner const& corner, TJxVERTEX const& vertex, Workshop const& shop)
{
  // One arc for each skin, from the path that runs on it. If either is missing, neither gets a
  // mark.
  std::array const arcs{FindNearestBendFaceAndEdge(corner.paths[0], vertex),
                        FindNearestBendFaceAndEdge(corner.paths[1], vertex)};
  if (!arcs[0] || !arcs[1])
    return;
  Settings const& settings = corner.settings;
  for (TJxEDGE const& arc : arcs) {
    // Leaves the loop at once for the other types: their arcs get no marks, but the sheet still
    // goes into the cache.
    if (!corner.IsSymmetric())
      break;
    // Older seams get the second mark alone.
    if (settings.birthday >= Since::kBothBendTools)
      tjx::set_corner_attrib(arc, settings.relief.type, settings.relief.size, settings.birthday);
    tjx::set_ombrelcorner_attrib(arc, settings.ombrelRelief.type, settings.ombrelRelief.size,
                                 settings.birthday);
  }
  CacheAdjacentFaceSheet(arcs, shop);
}

}  // namespace

// For a bend on the common base. It starts at the bend's own end, and the other vertex limits the
// search for ears.
BLxResult BuildFlangeExtensionToolBody(Corner const& corner, Bend const& bend, TJxVERTEX const& otherVertex,
                                       std::uint32_t number, Workshop& shop, Extension& extension)
{
  PlateExtension plate(corner, bend, number, shop, extension);
  if (BLxResult result; !plate.Begin(bend.start, result))
    return result;
  plate.FillNotch();
  return plate.RemoveEars(tjx::get_position(otherVertex));
}

BLxResult BuildFlangeExtensionToolBody(Corner const& corner, CornerEnd const& end, std::uint32_t number,
                                       Workshop& shop, Extension& extension)
{
  PlateExtension plate(corner, end.bend, number, shop, extension);
  // Leaves early without marking the middle bend, also when there was simply nothing to do.
  if (BLxResult result; !plate.Begin(tjx::get_position(end.plateEnd), result))
    return result;
  plate.FillNotch();
  // Has to follow `FillNotch`, which sets the point where the further bend's piece begins.
  TJxBODY const continuation = plate.BuildContinuation();
  // The limit is the point of the leaving edge that lies furthest back into the plate.
  BLxResult result = plate.RemoveEars(tjx::get_entity_extrema(end.leavingEdge, -end.bend.across));
  // The continuation is added even when removing the ears failed; the earlier error is the one
  // returned.
  result.KeepFirst(plate.Remove(continuation));
  if (corner.hasThreeBends)
    MarkMiddleBend(corner, end.plateEnd, shop);
  return result;
}

}  // namespace PKxOlderCorner
