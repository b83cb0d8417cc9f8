/*
 * Flattens the requested contour rolls one after another and answers questions about them. Each
 * set_unbend call stores a request, even if its roll could not be found, so that requests keep
 * their numbers and compute can reject the incomplete one. Compute reads a roll's arc from the
 * marks on its faces, gives it the requested radius and maps the roll flat from the end that
 * stays. The later queries start again from the stored faces and the marks they carry.
 */
#include "host/tjx/sheet/TJxUnbendPart.h"

#include <algorithm>
#include <iterator>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/Roll.h"
#include "host/tjx/queries/TJxSearch.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

void MarkUnrolled(TJxFACE const& face)
{
  // Both lists are gathered before the first mark is set, so marking cannot influence what is
  // found.
  std::vector<TJxFACE> faces;
  std::vector<TJxEDGE> edges;
  get_all_faces_from_same_cr(get_body(face), face, faces);
  get_all_extent_edges_from_same_cr(get_body(face), face, edges);
  for (TJxFACE const& ofRoll : faces)
    apply_unroll_attrib(ofRoll);
  for (TJxEDGE const& atEnd : edges)
    apply_unroll_attrib(atEnd);
}

}  // namespace

TJxUnbendPart::TJxUnbendPart(TJxBODY const& body, TJxTagManager* tags) : m_body(body), m_tags(tags) {}

void TJxUnbendPart::set_unbend(std::vector<TJxFACE> const& roll, std::vector<TJxEDGE> const& fixedEnd,
                               std::vector<TJxEDGE> const& otherEnd, double radius)
{
  bool const startStays = Ask(true, [&] {
    Require(!roll.empty() && !(fixedEnd.empty() && otherEnd.empty()));
    Roll const rolled = Roll::Of(roll.front(), Wrap::Flatten);
    // The first edge of a list decides. With only the other end given the test is turned round: if
    // that edge is nearest the roll's end, it is the start that stays.
    return fixedEnd.empty() ? rolled.EndNearest(otherEnd.front()) == Roll::kEnd
                            : rolled.EndNearest(fixedEnd.front()) == Roll::kStart;
  });
  m_rolls.push_back({roll, radius, startStays});
}

void TJxUnbendPart::set_unbend(KyGePoint3d const& arcStart, KyGeVector3d const& toCentre,
                               KyGeVector3d const& tangent, double radius, double angle,
                               KyArray<KyGePoint3d> const& onRoll)
{
  KyGeVector3d const outward = -toCentre.normal();
  // The centre lies one radius from the arc's start, opposite to outward. For a start at the
  // origin, a centre towards +z, a tangent along +x and radius 50 it is (0, 0, 50), and the arc's
  // normal is -y.
  KyGeCircArc3d const wanted(arcStart - outward * radius, outward.crossProduct(tangent).normal(), outward,
                             radius, 0, angle);
  auto const hasThatArc = [&](TJxFACE const& face) {
    KyGeCircArc3d arc;
    return get_contour_roll_arc(face, arc) && arc.isEqualTo(wanted);
  };
  // Stored before the search: if no face carries the wanted arc, the list of faces stays empty and
  // compute answers kNoRoll.
  Request& request = m_rolls.emplace_back(Request{.radius = radius});
  (void)Attempt([&] {
    Require(!onRoll.empty());
    std::vector<TJxFACE> const near = find_faces_near(m_body, {onRoll.front(), onRoll.front()}, get_resfit());
    if (auto const face = std::ranges::find_if(near, hasThatArc); face != near.end())
      request.faces = Roll::Of(*face, Wrap::Flatten).Faces();
  });
}

BLxResult TJxUnbendPart::compute()
{
  return Operate({m_body}, [&] {
    RequireAlive(m_body);
    for (auto const& [faces, radius, startStays] : m_rolls) {
      KyGeCircArc3d arc;
      // Checked for each roll just before its turn, as the rolls before it have already changed
      // the body. A roll marked as unrolled is refused.
      Require(!faces.empty() && get_body(faces.front()) == m_body && !is_unrolled_entity(faces.front()) &&
                  get_contour_roll_arc(faces.front(), arc),
              code::kNoRoll);
      // The marks get the new radius before the faces are moved, so later readings of the arc,
      // such as the centre planes, agree with the length of the flat run.
      Require(tag_contour_roll_arc(faces, arc.setRadius(radius)));
      Roll(faces, arc, Wrap::Flatten).Map(startStays ? Roll::kStart : Roll::kEnd, m_tags);
      if (m_forRefold)
        MarkUnrolled(faces.front());
    }
  });
}

std::vector<TJxFACE> TJxUnbendPart::get_holding_faces() const
{
  std::vector<TJxFACE> holding;
  for (Request const& roll : m_rolls)
    (void)Attempt([&] {
      // A request without faces makes at throw inside Attempt, where front would be undefined; the
      // other rolls are still asked.
      std::ranges::copy(Roll::Of(roll.faces.at(0), Wrap::Flatten).FacesThatHoldIt(),
                        std::back_inserter(holding));
    });
  return holding;
}

std::vector<TJxFACE> TJxUnbendPart::get_unbent_faces() const
{
  std::vector<TJxFACE> faces;
  for (Request const& roll : m_rolls)
    faces.insert(faces.end(), roll.faces.begin(), roll.faces.end());
  return faces;
}

void TJxUnbendPart::get_bend_center_planes(std::vector<KyGePlane>& planes) const
{
  for (Request const& roll : m_rolls)
    if (!roll.faces.empty())
      get_bend_center_planes(roll.faces.front(), planes);
}

void TJxUnbendPart::get_bend_center_planes(TJxFACE const& face, std::vector<KyGePlane>& planes)
{
  KyGeCircArc3d arc;
  if (!get_contour_roll_arc(face, arc))
    return;
  KyGeVector3d const along = arc.normal().crossProduct(arc.startPoint() - arc.center()).normal();
  // The flat run leaves the arc's start along its tangent, so its middle is half the arc length
  // on: 39.27 for radius 50 and a quarter turn.
  planes.emplace_back(arc.startPoint() + along * (arc.radius() * (arc.endAng() - arc.startAng()) / 2), along);
}

void TJxUnbendPart::get_junction_edges(std::size_t roll, std::vector<TJxEDGE>& fixedEnd,
                                       std::vector<TJxEDGE>& otherEnd) const
{
  if (roll >= m_rolls.size() || m_rolls[roll].faces.empty())
    return;
  bool const startStays = m_rolls[roll].startStays;
  // The static overload sorts by the roll's own start and end; swapping the two lists turns that
  // into the end that stayed and the other.
  get_junction_edges(m_rolls[roll].faces.front(), startStays ? fixedEnd : otherEnd,
                     startStays ? otherEnd : fixedEnd);
}

void TJxUnbendPart::get_junction_edges(TJxFACE const& face, std::vector<TJxEDGE>& start,
                                       std::vector<TJxEDGE>& end)
{
  (void)Attempt([&] {
    // The roll lies flat by now, so it is read as something to fold, whereas set_unbend reads it
    // as something to flatten.
    Roll const flat = Roll::Of(face, Wrap::Fold);
    std::ranges::copy(flat.EdgesAt(Roll::kStart), std::back_inserter(start));
    std::ranges::copy(flat.EdgesAt(Roll::kEnd), std::back_inserter(end));
  });
}
