/*
 * Unrolls or rolls up a contour roll as a single wrapped strip. `Map` finds a junction at each end
 * that still has edges, parts the body there, gives the roll's zones the wrap and lets the zones
 * linked to a junction follow it rigidly. The end that stays is held by undoing the wrap's motion
 * there. Before anything is settled in the body, `Map` requires that nothing on the side of the
 * roll hinders it; `FacesThatHoldIt` lists the faces that do.
 */
#include "host/tjx/occ/sheet/Roll.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/sheet/SheetMap.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

namespace tjx::occ {
namespace {

Wrap WrapAlong(KyGeCircArc3d const& arc, Wrap::Sense sense)
{
  // Without a radius the outward direction below would be undefined, and without a sweep the strip
  // would have no length.
  Require(arc.radius() > get_resabs() && arc.endAng() - arc.startAng() > get_resnor(), code::kImpossibleBend);
  // The arc's normal crossed with this gives the tangent at the start. With the normal along z and
  // the start on the x side that is y, the way the arc runs.
  KyGeVector3d const outward = (arc.startPoint() - arc.center()).normal();
  return {sense,
          KyGe::ToOcc(arc.startPoint()).XYZ(),
          KyGe::ToOcc(arc.normal().crossProduct(outward)).XYZ(),
          KyGe::ToOcc(outward).XYZ(),
          arc.radius(),
          arc.endAng() - arc.startAng()};
}

double PlaceAlong(Wrap const& wrap, KyGePoint3d const& point)
{
  return wrap.Local(KyGe::ToOcc(point).XYZ()).X();
}

// Its marks would no longer say where it lies.
void RequireNoOtherRoll(SheetParting const& parting, std::set<int> const& zones, TJxFACE const& ofRoll)
{
  std::string const roll = get_contour_roll_face_robustID_data(ofRoll);
  for (TJxFACE const& face : get_all_faces(get_body(ofRoll)))
    if (has_contour_roll_data(face) && !has_contour_roll_data(face, roll))
      Require(!zones.contains(parting.SiteOfOriginal(ShapeOf(face)).zone), code::kRollHeld);
}

}  // namespace

Roll::Roll(std::vector<TJxFACE> faces, KyGeCircArc3d const& arc, Wrap::Sense next)
    : m_faces(std::move(faces)), m_wrap(WrapAlong(arc, next))
{
  // `Map` and others read `m_faces.front()` unchecked, so an empty list has to end here.
  Require(!m_faces.empty(), code::kNoRoll);
  std::ranges::for_each(m_faces, RequireAlive);
}

Roll Roll::Of(TJxFACE const& face, Wrap::Sense next)
{
  KyGeCircArc3d arc;
  Require(get_contour_roll_arc(face, arc), code::kNoRoll);
  std::vector<TJxFACE> faces;
  get_all_faces_from_same_cr(get_body(face), face, faces);
  // The faces at the ends bear the roll's marks too, but the strip is only what lies between them.
  std::erase_if(faces, has_contour_roll_extent_face_data);
  return {faces, arc, next};
}

Roll::End Roll::EndNearest(TJxEDGE const& edge) const
{
  // With a flat length of 10, an edge whose middle is at 4 belongs to the start and one at 5 or
  // more to the end.
  return PlaceAlong(m_wrap, edge_mid_position(edge)) < m_wrap.FlatLength() / 2 ? kStart : kEnd;
}

std::vector<TJxEDGE> Roll::EdgesAt(End end) const
{
  auto const isAtEnd = [&](KyGePoint3d const& point) {
    return std::abs(PlaceAlong(m_wrap, point) - PlaceOf(end)) < get_resabs();
  };
  std::vector<TJxEDGE> edges;
  // The middle is tested as well, because a curved edge can start and finish in the end and still
  // bow away from it.
  for (TJxFACE const& face : m_faces)
    for (TJxEDGE const& edge : get_all_edges(face))
      if (isAtEnd(edge_start_position(edge)) && isAtEnd(edge_end_position(edge)) &&
          isAtEnd(edge_mid_position(edge)))
        edges.push_back(edge);
  return edges;
}

// The rectangle round the whole section; it has no lines when the end was cut off.
Junction Roll::JunctionAt(End end) const
{
  constexpr int kSteps = 32;  // the points at which the parting asks
  Shapes lines;
  Bnd_Box section;
  for (TJxEDGE const& edge : EdgesAt(end)) {
    lines.push_back(ShapeOf(edge));
    BRepAdaptor_Curve const curve(ShapeOf(edge));
    for (int step = 0; step <= kSteps; ++step) {
      double const at = std::lerp(curve.FirstParameter(), curve.LastParameter(), double(step) / kSteps);
      // Taken in the wrap's own coordinates, so Y runs the way of `Along()` and Z through the
      // depth of the section, whether the roll is flat or curved now.
      section.Add(gp_Pnt(m_wrap.Local(curve.Value(at).XYZ())));
    }
  }
  if (lines.empty())
    return {};

  Wrap asItLies = m_wrap;
  // `Image` says where the wrap takes a place, but the junction is needed where the sheet lies
  // before that. So the sense is turned round: a roll about to fold is still flat, and its section
  // points `outward` at both ends; one about to be flattened has turned by its end, hence
  // `RadialAt`.
  asItLies.sense = m_wrap.sense == Wrap::Fold ? Wrap::Flatten : Wrap::Fold;
  gp_Pnt const low = section.CornerMin(), high = section.CornerMax();
  return {asItLies.Image({PlaceOf(end), 0, (low.Z() + high.Z()) / 2}),
          m_wrap.Along(),
          m_wrap.sense == Wrap::Fold ? m_wrap.outward : m_wrap.RadialAt(PlaceOf(end)),
          high.Z() - low.Z(),
          low.Y(),
          high.Y(),
          lines};
}

void Roll::Map(End stays, TJxTagManager* tags) const
{
  // Applied after the wrap, this cancels its motion at the end that stays, so the junction there
  // gets the identity and the other end the difference between the two.
  gp_Trsf const held = m_wrap.MotionAt(PlaceOf(stays)).Inverted();
  SheetLayout layout{.wrapsHaveOwnStart = true};
  std::vector<Junction> junctions;
  for (End const end : {kStart, kEnd})
    if (Junction junction = JunctionAt(end); !junction.lines.empty()) {
      // Both lists grow together, because `link.junction` serves as an index into either. An end
      // without edges is left out of both.
      junctions.push_back(std::move(junction));
      layout.junctions.push_back({{}, end == stays ? gp_Trsf() : held * m_wrap.MotionAt(PlaceOf(end))});
    }

  TJxBODY const body = get_body(m_faces.front());
  SheetParting const parting(ShapeOf(body), junctions);
  Require(parting.BrokenFaces().empty());
  std::set<int> rolled;
  for (TJxFACE const& face : m_faces)
    rolled.insert(parting.SiteOfOriginal(ShapeOf(face)).zone);
  // Each face of the roll has to lie in a zone. One that counted as part of a junction would get
  // no wrap.
  Require(!rolled.contains(kNone));
  Require(LieWithinEnds(parting, rolled, m_wrap), code::kRollHeld);
  RequireNoOtherRoll(parting, rolled, m_faces.front());

  layout.zones.resize(parting.ZoneCount());
  for (int const zone : rolled)
    layout.zones[zone] = {m_wrap, held};
  std::map<int, int> junctionOfZone;
  for (SheetParting::Link const& link : parting.Links())
    if (!rolled.contains(link.zone)) {
      // For a zone met before, `try_emplace` gives back the junction noted first. A zone linked to
      // junction 0 and later to 1 would have to follow two motions, so it ends the mapping; a
      // second link to 0 does no harm.
      Require(junctionOfZone.try_emplace(link.zone, link.junction).first->second == link.junction,
              code::kClosedRing);
      layout.zones[link.zone] = layout.junctions[link.junction];
    }

  SettleSheet(body, parting, layout, MapSheet(body, parting, layout), tags);
  // Only after the sheet is settled, since settling moves the marks of the end faces.
  PassArcToEndFaces();
}

std::vector<TJxFACE> Roll::FacesThatHoldIt() const
{
  std::string const roll = get_contour_roll_face_robustID_data(m_faces.front());
  std::set<TJxEDGE> ends;
  for (End const end : {kStart, kEnd})
    std::ranges::copy(EdgesAt(end), std::inserter(ends, ends.end()));
  auto const isBeyond = [&](TJxVERTEX const& vertex) {
    return m_wrap.Beyond(KyGe::ToOcc(get_position(vertex)).XYZ()) >= get_resfit();
  };

  std::set<TJxFACE> holders;
  for (TJxFACE const& face : m_faces)
    for (TJxEDGE const& edge : get_all_edges(face)) {
      // Sheet that continues across an end belongs there, so the edges at the ends give a null
      // face, which the next test drops.
      TJxFACE const next = ends.contains(edge) ? TJxFACE() : get_adjacent_face(edge, face);
      // A neighbour from another roll counts wherever it lies, a plain one only if one of its
      // corners reaches beyond the ends.
      if (next && !has_contour_roll_data(next, roll) &&
          (has_contour_roll_data(next) || std::ranges::any_of(get_all_vertices(next), isBeyond)))
        holders.insert(next);
    }
  return {holders.begin(), holders.end()};
}

// Their marks have moved with the ends.
void Roll::PassArcToEndFaces() const
{
  KyGeCircArc3d arc;
  std::vector<TJxFACE> faces;
  get_all_faces_from_same_cr(get_body(m_faces.front()), m_faces.front(), faces);
  // Keeps just the faces at the ends, the opposite choice to that in `Of`.
  std::erase_if(faces, std::not_fn(has_contour_roll_extent_face_data));
  if (get_contour_roll_arc(m_faces.front(), arc))
    Require(tag_contour_roll_arc(faces, arc));
}

}  // namespace tjx::occ
