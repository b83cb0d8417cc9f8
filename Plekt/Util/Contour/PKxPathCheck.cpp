/*
 * Checks a wire against one requirement after another and gathers the faults. Each Require method
 * that finds one goes through Post, which keeps the reason as the result and, when there is a
 * profile, records it there and lowers the profile's state. A fault does not stop later checks, so
 * the last one is what Finish returns. Finish comes at the end, once, because it also bundles the
 * records.
 */
#include "Plekt/Util/Contour/PKxPathCheck.h"

#include <algorithm>

#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxDiagSketchInputFailures.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

bool IsTooTight(TJxEDGE const& edge, double thickness, KyGeVector3d const& side)
{
  std::unique_ptr<KyGeEllipArc3d> const arc = tjx::make_ellipse(edge);
  // An arc whose radius just equals the thickness does not pass here: the sheet's inner side would
  // shrink to a point.
  if (!arc || arc->majorRadius() > thickness + tjx::get_resabs())
    return false;
  TJxCOEDGE const run = tjx::get_coedge(edge);
  // The sheet hurts an arc only on the side of its centre. Running along +x with the side +z, the
  // sheet lies towards -y; a centre at -y from the start gives a positive product and is too
  // tight, one at +y is not.
  KyGeVector3d const toSheet = tjx::coedge_start_direction(run).crossProduct(side);
  return toSheet.dotProduct(arc->center() - tjx::coedge_start_position(run)) > 0;
}

std::size_t CountFacesBoundedBy(TJxBODY const& section)
{
  // Covering changes the body, and the wire under check must stay a wire.
  TJxBODY copy;
  std::vector<TJxFACE> faces;
  if (tjx::copy_body(section, copy).IsOk())
    (void)tjx::cover_wires(copy, &faces);
  return faces.size();
}

}  // namespace

PKxPathCheck::PKxPathCheck(TJxBODY wire, OzeRef<GYxDirectedConstraint> profile,
                           OzeRef<GYxPlanarSketch> sketch, char const* source)
    : m_wire(std::move(wire)), m_profile(std::move(profile)), m_sketch(std::move(sketch)), m_source(source)
{
}

PKxPathCheck::~PKxPathCheck() = default;

template <class Record, class... Arguments>
void PKxPathCheck::Post(BLxResult const& reason, Arguments const&... arguments)
{
  // Set before the profile is looked at, so a check without one still answers its fault.
  m_result = reason;
  if (!m_profile)
    return;
  m_records.push_back(PKxDiagnose::New<Record>(m_sketch, arguments...).Get());
  m_profile->GetFragment()->AddDiagnosis(m_profile, m_records.back());
  // A warning only makes the profile sick, and never softens a comatose state that an earlier
  // fault has set.
  if (!reason.IsWarning())
    m_profile->SetComatose();
  else if (!m_profile->IsComatose())
    m_profile->SetSick();
}

void PKxPathCheck::Reject(BLxResult const& reason, std::vector<TJxEDGE> const& edges,
                          std::vector<KyGePoint3d> const& points)
{
  Post<PKxDiagPathInvalid>(reason, reason, m_wire, edges, points, false);
}

void PKxPathCheck::RejectSection(std::uint32_t code, std::vector<TJxEDGE> const& edges,
                                 std::vector<KyGePoint3d> const& points)
{
  BLxResult const reason = BLxError(code, m_source);
  Post<PKxDiagPathInvalid>(reason, reason, m_wire, edges, points, true);
}

void PKxPathCheck::RequireOpen(std::uint32_t code)
{
  if (!tjx::is_closed_wire(m_wire))
    return;
  BLxResult const reason = BLxError(code, m_source);
  Post<PKxDiagPathLoopClosed>(reason, m_wire, reason);
}

void PKxPathCheck::RequireRoomInArcs(double thickness, KyGeVector3d const& side, std::uint32_t code)
{
  std::vector<TJxEDGE> tight = tjx::get_all_edges(m_wire);
  // What is left are the arcs without room, and they share one record.
  std::erase_if(tight, [&](TJxEDGE const& edge) { return !IsTooTight(edge, thickness, side); });
  if (!tight.empty())
    Reject(BLxError(code, m_source), tight);
}

void PKxPathCheck::RequireNoSplines(std::uint32_t code)
{
  std::vector<TJxEDGE> splines = tjx::get_all_edges(m_wire);
  std::erase_if(splines, std::not_fn(tjx::is_IntcurveEdge));
  if (!splines.empty())
    Reject(BLxError(code, m_source), splines);
}

void PKxPathCheck::RequireNoCrossing(std::uint32_t code)
{
  if (tjx::is_wire_self_intersecting(m_wire))
    RejectSection(code);
}

void PKxPathCheck::RequireSoundSection(std::uint32_t code)
{
  std::vector<TJxENTITY> faulty;
  BLxResult const checked = tjx::check_entity(m_wire, faulty);
  std::vector<TJxEDGE> edges;
  std::vector<KyGePoint3d> points;
  // Faulty edges and vertices can be shown in the record. Entities of other kinds add nothing to
  // it, but still cause the rejection below.
  for (TJxENTITY const& entity : faulty) {
    if (tjx::is_EDGE(entity))
      edges.emplace_back(entity);
    else if (tjx::is_VERTEX(entity))
      points.push_back(tjx::get_position(TJxVERTEX(entity)));
  }
  if (!checked.IsOk() || !faulty.empty())
    RejectSection(code, edges, points);
  // Asked even after a rejection above, so one section may leave two records. A sound section
  // bounds a single face; two mean that it falls apart into separate regions.
  if (tjx::is_wire_self_intersecting(m_wire) || CountFacesBoundedBy(m_wire) > 1)
    RejectSection(code);
}

BLxResult PKxPathCheck::Finish()
{
  // Records exist only when there is a profile, so it can be used here without a test. A lone
  // record stands by itself, while two or more also get a common parent.
  if (m_records.size() > 1) {
    auto const group = PKxDiagnose::New<GYxDiagSketchInputFailures>(m_sketch);
    for (BLxDiagnosis* record : m_records)
      group->AddChild(record);
    m_profile->GetFragment()->AddDiagnosis(m_profile, group.Get());
  }
  return m_result;
}
