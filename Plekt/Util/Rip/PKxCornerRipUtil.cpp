/*
 * Builds the rip tool edge by edge and joins the pieces into a tool body and a keep body. The
 * constructor sorts the faces along the edges into two walls, once, from which a builder can tell
 * the first wall. A run looks up all partner edges, then sends each edge to the builder for its
 * shape, and unites the queued pieces after the loop. A preview is the same run with a flag set.
 */
#include "Plekt/Util/Rip/PKxCornerRipUtil.h"

#include <algorithm>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Faces = std::vector<TJxFACE>;

// The faces to either side of a smooth chain of edges.
std::array<Faces, 2> SidesOf(std::vector<TJxEDGE> const& chain)
{
  // The first edge with two faces seeds the sides. After that a face joins the side whose latest
  // face it continues smoothly, so the chain must come in order. If the sides end in f1 and g1 and
  // the next edge has f1 and g2, f1 is skipped and g2 follows g1.
  std::array<Faces, 2> sides;
  for (TJxEDGE const& edge : chain) {
    Faces const faces = tjx::get_ordered_faces_on_edge(edge);
    if (faces.size() == 2 && sides[0].empty())
      sides = {Faces{faces[0]}, Faces{faces[1]}};
    for (TJxFACE const& face : sides[0].empty() ? Faces() : faces) {
      auto const isCurrent = [&](TJxFACE const& one) {
        return one == sides[0].back() || one == sides[1].back();
      };
      Faces const neighbours = isCurrent(face) ? Faces() : PKxCornerUtil::GetSmoothNeighbourFaces(face);
      if (auto const before = std::ranges::find_if(neighbours, isCurrent); before != neighbours.end())
        sides[*before == sides[0].back() ? 0 : 1].push_back(face);
    }
  }
  return sides;
}

bool AreNear(BBox const& a, BBox const& b)
{
  // A positive difference is the gap on that axis. Extents of 0 to 1 and 3 to 4 give -4 and 2, so
  // these boxes are 2 apart.
  KyGeVector3d const ahead = a.minPoint - b.maxPoint, behind = b.minPoint - a.maxPoint;
  return std::max({ahead.x, ahead.y, ahead.z, behind.x, behind.y, behind.z}) < tjx::get_resfit();
}

// All in one body, without a boolean.
BLxResult Gather(std::vector<TJxBODY> const& bodies, TJxBODY& all)
{
  all = tjx::make_body();
  return tjx::combine_bodies(bodies, all);
}

}  // namespace

PKxCornerRipUtil::PKxCornerRipUtil(std::vector<TJxEDGE> edges, WDxFeatureIdentifier identifier,
                                   SheetMetalVariableData const* ruleData)
    : m_edges(std::move(edges)), m_identifier(std::move(identifier)), m_ruleData(ruleData)
{
  CollectSideFaces();
}

// Defined here because the header only declares KyGeCurve3d, and deleting the preview curves needs
// the whole type.
PKxCornerRipUtil::~PKxCornerRipUtil() = default;

// A chain takes its sides from the first of its faces that an earlier chain has placed.
void PKxCornerRipUtil::CollectSideFaces()
{
  std::set<TJxEDGE> visited;
  auto const isPlaced = [this](TJxFACE const& face) {
    return m_side1Faces.contains(face) || m_side2Faces.contains(face);
  };
  for (TJxEDGE const& edge : m_edges) {
    if (visited.contains(edge))
      continue;
    std::vector<TJxEDGE> const chain = tjx::find_smooth_edge_seq(edge);
    visited.insert(chain.begin(), chain.end());

    auto [a, b] = SidesOf(chain);
    auto const ofA = std::ranges::find_if(a, isPlaced), ofB = std::ranges::find_if(b, isPlaced);
    // A placed face in a outranks one in b. With a's on the second side, or only b's placed and on
    // the first, the two change places.
    if (ofA != a.end() ? !m_side1Faces.contains(*ofA) : ofB != b.end() && m_side1Faces.contains(*ofB))
      std::swap(a, b);
    m_side1Faces.insert(a.begin(), a.end());
    m_side2Faces.insert(b.begin(), b.end());
  }
}

TJxEDGE PKxCornerRipUtil::PartnerOf(TJxEDGE const& edge)
{
  // A failed search is stored too, as an empty edge, so it isn't repeated within the run.
  auto const [known, isNew] = m_partners.try_emplace(edge);
  if (isNew)
    (void)PKxCornerRipUtils::GetPartnerCornerEdge(edge, m_thickness, known->second);
  return known->second;
}

// ---- The run

BLxResult PKxCornerRipUtil::ComputeRipBodies()
{
  // Partners depend on the thickness, so each run finds them anew.
  m_failedEdge = {};
  m_leftClosed.clear();
  m_partners.clear();
  m_ripped.clear();
  for (TJxEDGE const& edge : m_edges)
    m_ripped.insert({edge, PartnerOf(edge)});

  BLxResult result;
  for (TJxEDGE const& edge : m_edges) {
    std::size_t const toolsBefore = m_tool.pieces.size();
    if (!result.KeepFirst(ComputeEdgeRip(edge)).IsOk()) {
      m_failedEdge = edge;
      break;
    }
    // Without a gap the walls still hang together along a line, or over all of an overlap.
    bool const touches = (m_gap < tjx::get_resabs() && !EndsInPlate(edge)) || StaysJoinedAtEnds(edge);
    // An edge can succeed without a piece, as when a mitre turns inside out on its way.
    if (!m_previews && (m_tool.pieces.size() == toolsBefore || touches))
      m_leftClosed.push_back(edge);
  }
  // Also done after a failure, so that the pieces of earlier edges reach the bodies.
  result.KeepFirst(m_tool.UnitePieces());
  result.KeepFirst(m_keep.UnitePieces());
  return result;
}

BLxResult PKxCornerRipUtil::ComputeEdgeRip(TJxEDGE const& edge)
{
  if (tjx::is_LinearEdge(edge))
    return ComputeLinearEdgeRip(edge);
  Faces const faces = tjx::get_ordered_faces_on_edge(edge);
  return std::ranges::any_of(faces, tjx::is_PlanarFace) ? ComputePlateBendRip(edge, faces)
                                                        : ComputeBendEdgeRip(edge, faces);
}

BLxResult PKxCornerRipUtil::GetPreviewCurves(std::vector<KyGeCurve3d*>& curves)
{
  m_previewCurves.clear();
  m_previews = true;
  BLxResult const result = ComputeRipBodies();
  m_previews = false;
  curves.clear();
  for (auto const& curve : m_previewCurves)
    curves.push_back(curve.get());
  return result;
}

// ---- The bodies

BLxResult PKxCornerRipUtil::Growing::UnitePieces()
{
  std::vector<TJxBODY> const loose = std::exchange(pieces, {});
  struct Cluster {
    TJxBODY body;
    std::vector<BBox> boxes;
  };
  std::vector<Cluster> clusters;
  if (body)
    clusters.push_back({body, {tjx::get_entity_box(body)}});
  for (TJxBODY const& piece : loose) {
    BBox const box = tjx::get_entity_box(piece);
    Cluster grown{piece, {box}};
    for (Cluster& other : clusters) {
      // The new piece's own box is enough: the clusters were apart before, so only this piece can
      // link them. One from 1 to 2 joins clusters at 0 to 1 and 2 to 3.
      if (std::ranges::none_of(other.boxes, [&](BBox const& there) { return AreNear(box, there); }))
        continue;
      if (BLxResult united = tjx::unite(grown.body, other.body); !united.IsOk())
        return united;
      // The emptied body marks the cluster for erasing after the loop, which still walks over the
      // list.
      grown.body = std::exchange(other.body, {});
      grown.boxes.insert(grown.boxes.end(), other.boxes.begin(), other.boxes.end());
    }
    std::erase_if(clusters, [](Cluster const& cluster) { return !cluster.body; });
    clusters.push_back(std::move(grown));
  }

  std::vector<TJxBODY> bodies;
  std::ranges::transform(clusters, std::back_inserter(bodies), &Cluster::body);
  return loose.empty() ? BLxResult() : Gather(bodies, body);
}

void PKxCornerRipUtil::Tag(TJxBODY const& piece, std::uint32_t number) const
{
  std::uint32_t lateralFaces = 0;
  Faces faces = tjx::get_all_faces(piece);
  // Planar faces take the first lateral numbers, whatever curved faces lie between them. Cylinders
  // get no running number.
  std::ranges::stable_partition(faces, tjx::is_PlanarFace);
  for (TJxFACE const& face : faces) {
    WDxGenTag tag;
    if (!tjx::is_CylindricalFace(face))
      tag.SetLateralFaceTag(number, lateralFaces++);
    else if (tjx::IsInnerCylinder(face))
      tag.SetBackFaceTag(number);
    else
      tag.SetProfileFaceTag(number);
    WDxNameUtil::MakeGenTagAttrib(face, m_identifier, tag);
  }
}
