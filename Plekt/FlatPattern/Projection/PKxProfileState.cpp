/*
 * Keeps the loops of a sketch and builds closed wire bodies from them. Loops are added outer one
 * first, and their geometry is put in order as it is appended, though each curve keeps its own
 * direction. BuildLoopWires then sorts a loop's curves into chains, turns them head to tail, makes
 * a wire of each chain and names its edges. That naming pairs coedges and links by index, so both
 * must keep the same order and count.
 */
#include "Plekt/FlatPattern/Projection/PKxProfileState.h"

#include <algorithm>

#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "Plekt/diagnoses/PKxProjectionCodes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxEdgeCurveAttribute.h"
#include "host/gy/sketches/GYxGeometry2Group.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDiSketchTagTable.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(PKxProfileLoop, GYxObject, 0, 0xF18, "{872AC9CA-54CC-11D3-B71B-0060B0FBA64A}")
OZE_CLASS(PKxProfileState, GYxState, 1, 0xF18, "{E1913A46-54CE-11D3-B71B-0060B0FBA64A}")

namespace {

using Geometries = std::vector<OzeRef<GYxGeometry2>>;

Geometries PiecesOf(OzeRef<GYxGeometry2> const& geometry)
{
  auto const group = OzeCast<GYxGeometry2Group>(geometry);
  return group ? group->GetMembers(true) : Geometries{geometry};
}

// The first of the pieces starts where one of the others begins or ends.
bool StartsAt(Geometries const& pieces, Geometries const& others)
{
  auto const startOf = [](OzeRef<GYxGeometry2> const& piece) {
    auto const curve = OzeCast<GYxCurve2>(piece);
    return curve ? curve->GetStartPoint() : nullptr;
  };
  if (pieces.empty() || others.empty() || !startOf(pieces.front()))
    return false;
  auto const last = OzeCast<GYxCurve2>(others.back());
  auto const meets = [place = startOf(pieces.front())->GetPosition()](OzeRef<GYxPoint2> const& point) {
    return point && point->GetPosition().isEqualTo(place);
  };
  // Only the two outer ends of the others count: the start of the first and the end of the last.
  return meets(startOf(others.front())) || (last && meets(last->GetEndPoint()));
}

// A curve of the sketch as a wire runs along it.
struct Link {
  // Points and curve must turn together: TurnIntoLine compares the points, but WireOf evaluates
  // the curve. The sketch node keeps its direction.
  void Turn()
  {
    std::swap(from, to);
    curve->reverseParam();
  }

  OzeRef<GYxCurve2> node;
  std::shared_ptr<KyGeCurve3d> curve;
  OzeRef<GYxPoint2> from, to;  // a circle has none
};
using Chain = std::vector<Link>;

// Turns each link but the first to start where the one before ends. Both sides of a slit fit either way
// round, so only the whole chain tells.
bool TurnIntoLine(Chain& chain)
{
  for (std::size_t i = 1; i < chain.size(); ++i) {
    KyGePoint2d const reached = chain[i - 1].to->GetPosition();
    // With (10,0) reached, a link from (10,5) to (10,0) has distances 5 and 0, so it is turned. At
    // equal distances it stays as it is.
    if (reached.distanceTo(chain[i].to->GetPosition()) < reached.distanceTo(chain[i].from->GetPosition()))
      chain[i].Turn();
    if (!reached.isEqualTo(chain[i].from->GetPosition()))
      return false;
  }
  return chain.back().to->GetPosition().isEqualTo(chain.front().from->GetPosition());
}

// Each closed curve by itself, then all others together. Curves without length are left out.
std::vector<Chain> ChainsOf(PKxProfileLoop const& loop)
{
  std::vector<Chain> chains;
  Chain open;
  for (OzeRef<GYxGeometry2> const& geometry : loop.GetGeometry()) {
    for (OzeRef<GYxGeometry2> const& piece : PiecesOf(geometry)) {
      auto const node = OzeCast<GYxCurve2>(piece);
      if (std::shared_ptr<KyGeCurve3d> const curve = node ? node->MakeKyGeCurve3d() : nullptr)
        (curve->isClosed() ? chains.emplace_back() : open)
            .push_back({node, curve, node->GetStartPoint(), node->GetEndPoint()});
    }
  }
  if (open.empty())
    return chains;
  if (!TurnIntoLine(open)) {
    // The first link may itself run the wrong way. Take (0,0)-(10,0), (0,0)-(0,5), (0,5)-(10,0):
    // from (10,0) the second can't be reached, but with the first turned the chain runs (10,0),
    // (0,0), (0,5) and back. If this fails too, the chain is still passed on, and WireOf tests
    // whether it closes.
    open.front().Turn();
    TurnIntoLine(open);
  }
  // In front, so that the open curves give the first wire of their loop.
  chains.insert(chains.begin(), open);
  return chains;
}

// Empty unless the chain closes.
TJxBODY WireOf(Chain const& chain, OzeRef<TJxPartition> const& partition)
{
  std::vector<KyGePoint3d> points;
  std::vector<KyGeCurve3d const*> curves;
  for (Link const& link : chain) {
    // One point for each link is enough, as a link ends where the next starts: a rectangle gives
    // four points and four curves.
    points.push_back(link.curve->evalShare(0));
    curves.push_back(link.curve.get());
  }
  TJxBODY wire;
  if (chain.back().curve->evalShare(1).isEqualTo(points.front()))
    (void)tjx::build_wire(true, points, curves, wire, partition);
  // Catches a failed build as well, since an empty wire has no coedges. The equal count also keeps
  // the caller's index within the chain.
  return tjx::get_all_coedges(wire).size() == chain.size() ? wire : TJxBODY();
}

void NameAfterSketch(TJxCOEDGE const& coedge, Link const& link, OzeRef<WDiSketchTagTable> const& tagTable)
{
  if (link.node->GetProfileTag() == WDxGenTag())
    return;
  WDxNameUtil::MakeGenTagAttrib(tjx::get_edge(coedge), {}, link.node->GetProfileTag());
  GYxEdgeCurveAttribute::PassOn(link.node, tjx::get_edge(coedge));
  // Start vertices suffice: in a closed wire each vertex where two links meet is the start of one
  // of them. After a turn `from` is the curve's end point in the sketch, so the tag still fits.
  if (link.from && link.from->GetProfileTag() != WDxGenTag())
    WDxNameUtil::MakeGenTagAttrib(tjx::get_start_vertex(coedge), {},
                                  WDiSketchTagTable::Translate(tagTable, link.from->GetProfileTag()));
}

}  // namespace

// The groups themselves stay as they are: their lines show the same spans in every compute.
void PKxProfileLoop::AppendGeometry(OzeRef<GYxGeometry2> const& geometry)
{
  if (m_geometry.empty())
    return m_geometry.push_back(geometry);

  Geometries pieces = PiecesOf(geometry);
  if (m_geometry.size() == 1) {
    m_geometry = PiecesOf(m_geometry.front());
    // Only now can the first geometry still be put the other way round. If a group holds a from
    // (0,0) to (1,0) and b from (1,0) to (1,1), and the new piece starts at (0,0), the order
    // becomes b, a, so that the piece follows a.
    if (StartsAt(m_geometry, pieces))
      std::ranges::reverse(m_geometry);
  }
  if (!m_geometry.empty() && !StartsAt(pieces, {m_geometry.back()}))
    std::ranges::reverse(pieces);
  m_geometry.insert(m_geometry.end(), pieces.begin(), pieces.end());
}

void PKxProfileLoop::Fields(OzeFields& fields)
{
  fields(m_geometry, m_isProfile);
}

PKxProfileState::PKxProfileState(OzeRef<GYxFragment> const& fragment,
                                 OzeRef<PKxFullFlatPatternProj> const& flatPattern)
    : GYxState(fragment), m_flatPattern(flatPattern)
{
}

PKxProfileState::PKxProfileState(OzeStream const* stream) : GYxState(stream) {}

PKxProfileState::~PKxProfileState()
{
  ClearLoops();
}

OzeRef<PKxProfileLoop> PKxProfileState::AddLoop(bool isProfile)
{
  return m_loops.emplace_back(OzeNew<PKxProfileLoop>(this, isProfile));
}

void PKxProfileState::ClearLoops()
{
  // The list is emptied before the first deletion, so it never refers to a loop that is gone.
  for (OzeRef<PKxProfileLoop> const& loop : std::exchange(m_loops, {}))
    Oze::Delete(loop);
}

BLxResult PKxProfileState::BuildLoopWires(std::vector<TJxBODY>& profileWires,
                                          std::vector<TJxBODY>& otherWires,
                                          OzeRef<WDiSketchTagTable> const& tagTable) const
{
  OzeRef<GYxPart> const part = GYxPart::Of(*this);
  OzeRef<TJxPartition> const partition =
      tjx::PartitionOfOzeSegmented(part ? part->GetBRepSegment() : GetSegment());
  BLxResult const noOutline = BLxError(PKxCode::kOutlineNotClosed, PKxCode::kProjectionSource);
  // An outline with nothing but curves without length gives no chain, hence no error further down.
  // Without this test the first opening would become wire 0 and pass for the outline.
  if (m_loops.empty() || !m_loops.front() || ChainsOf(*m_loops.front()).empty())
    return noOutline;

  BLxResult result;
  for (OzeRef<PKxProfileLoop> const& loop : m_loops) {
    for (Chain const& chain : loop ? ChainsOf(*loop) : std::vector<Chain>()) {
      TJxBODY const wire = WireOf(chain, partition);
      // No profile wire yet means that it is the outline that failed. Wires appended so far stay
      // in the lists, for the caller to drop.
      if (!wire && loop->IsProfile())
        return profileWires.empty() ? noOutline
                                    : BLxError(PKxCode::kOpeningNotClosed, PKxCode::kProjectionSource);
      // A loop that is only shown is left out when it doesn't close. It has no coedges then, so
      // the naming below does nothing.
      if (wire)
        (loop->IsProfile() ? profileWires : otherWires).push_back(wire);

      std::vector<TJxCOEDGE> const coedges = tjx::get_all_coedges(wire);
      for (std::size_t i = 0; i < coedges.size(); ++i) {
        if (loop->IsProfile())
          NameAfterSketch(coedges[i], chain[i], tagTable);
        else if (m_flatPattern)
          result.KeepFirst(m_flatPattern->TagBendWire(tjx::get_edge(coedges[i]), chain[i].node, 0));
      }
    }
  }
  return result;
}

void PKxProfileState::Fields(OzeFields& fields)
{
  // Streams before version 1 have no flat pattern. Until one is set, the wires of loops that are
  // only shown stay untagged.
  fields(m_loops);
  if (fields.Version() >= 1)
    fields(m_flatPattern);
}
