// Joints that a bend computer lays out: the slabs by which the plates grow or shrink, and the bends between.
#include <algorithm>
#include <cmath>

#include "Plekt/Util/Bend/PKxBendComputers.h"
#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalBody.h"
#include "Plekt/diagnoses/PKxBendCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kSource[] = "Util/PKxUtil";
// The ends of a new plate are chosen by their distance alone.
constexpr std::int32_t kNearestEnd = 2;

using Slabs = std::vector<PKxSheetMetalBody>;
using FacePairs = std::vector<std::array<PKxSheetMetalFace, 2>>;

// The middle line of a plate's end as it is, and where it must go.
struct EndLines {
  KyGeLineSeg3d inner;
  KyGeVector3d normal;
  // May run against `inner`; BuildSheetBodyBetweenSegments matches the ends up.
  KyGeLineSeg3d outer;
};

BLxResult LayOut(PKxCornerSeamComputer* computer, std::array<PKxSheetMetalFace, 2> const& faces,
                 std::array<EndLines, 2>& lines, std::vector<PKxContour>& paths)
{
  auto& [a, b] = lines;
  return PKxUtil::ComputeBendBodyGeometry(PKxUtil::kFirstOverlaps, computer, faces[0], 0, faces[1], 0,
                                          a.inner, a.normal, a.outer, b.inner, b.normal, b.outer, paths);
}

// Those that face each other somewhere.
BLxResult PairEnds(PKxJointTrim const& trim, std::vector<std::vector<TJxEDGE>> const& edgeSets,
                   FacePairs& pairs)
{
  std::vector<PKxSheetMetalFace> firsts, seconds;
  if (trim.newPlate) {
    for (TJxEDGE const& edge : StraightEdgesOf(edgeSets)) {
      PKxSheetMetalFace own;
      // GetFrontFaceSections appends, so without this the ends found for the previous edge would
      // be paired with this one too. Its result can be ignored, because a failed search leaves the
      // list empty and adds no pair.
      seconds.clear();
      (void)PKxUtil::GetFrontFaceSections(edge, trim.newPlate, trim.thickness, trim.bendType, own, seconds,
                                          kNearestEnd);
      for (PKxSheetMetalFace const& other : seconds)
        pairs.push_back({own, other});
    }
  } else {
    std::vector<TJxEDGE> firstEdges, secondEdges;
    PKxUtil::GetSeparateEdgeSets(edgeSets, trim.thickness, firsts, seconds, firstEdges, secondEdges);
    // An empty second list is not this error: it yields no pairs and ends as kNotFound below.
    if (firsts.size() != seconds.size() && !seconds.empty())
      return BLxError(PKxCode::kDoubleBendEndsUnpaired, kSource);
    for (PKxSheetMetalFace const& first : firsts) {
      for (PKxSheetMetalFace const& second : seconds)
        pairs.push_back({first, second});
    }
  }
  // Each first end was combined with each second, and the gap test does the real matching. Two
  // ends on either side make four pairs; if each faces just its counterpart, two remain.
  std::erase_if(pairs, [](auto const& faces) {
    std::vector<KyGePoint3d> outline;
    PKxUtil::GetSideFaceGapOutline(faces[0], faces[1], outline);
    return outline.empty();
  });
  return pairs.empty() ? PKxCode::kNotFound : BLxResult();
}

// Gathers the ends and slabs of one joint in the PKxJointTrim, with one call of Add per pair; the
// slabs wait there until the caller runs Apply. The trim, the computer and the counter are held by
// reference and must outlive it. The counter and the levelling carry over from one pair to the
// next.
class DoubleBendTrim {
public:
  DoubleBendTrim(PKxJointTrim& trim, PKxDoubleBendComputer& computer, bool flipped, bool combine,
                 int& counter)
      : m_trim(trim), m_computer(computer), m_flipped(flipped), m_combine(combine), m_counter(counter)
  {
  }

  BLxResult Add(std::array<PKxSheetMetalFace, 2> const& faces, std::uint32_t bend)
  {
    // Ends that don't suit the kind of bend stay as they are: it is the bend that fails then, not the plate.
    std::array<EndLines, 2> lines{AsItIs(faces[0]), AsItIs(faces[1])};
    std::vector<PKxContour> paths;
    if (m_computer.Suits(faces[0].GetNormal(), faces[1].GetNormal())) {
      if (BLxResult laidOut = LayOut(&m_computer, faces, lines, paths); !laidOut.IsOk())
        return laidOut;
      if (BLxResult levelled = LevelLoosePlate(faces, lines[1]); !levelled.IsOk())
        return levelled;
    }
    TJxBODY const first = tjx::get_body(faces[0].GetFace()), second = tjx::get_body(faces[1].GetFace());
    BLxResult result = AddEnd(faces[0], lines[0], first, {.bend = bend, .primary = true});
    return result.KeepFirst(AddEnd(faces[1], lines[1], m_combine ? second : first, {.bend = bend}));
  }

private:
  static EndLines AsItIs(PKxSheetMetalFace const& face)
  {
    KyGePoint3d start, end;
    face.GetMidLine(start, end);
    // The outer line is the inner one reversed. BuildSheetBodyBetweenSegments turns it round,
    // finds both equal and makes no slab, and the distance in AddEnd comes to 0, because the
    // middle line lies square to the normal.
    return {{start, end}, face.GetNormal(), {end, start}};
  }

  // What an end lacks, or has over, may be too thin for a slab. Then the plate that is to be joined moves
  // there.
  BLxResult LevelLoosePlate(std::array<PKxSheetMetalFace, 2> const& faces, EndLines& lines)
  {
    TJxBODY const plate = tjx::get_body(faces[1].GetFace());
    double const way = (lines.outer.startPoint() - lines.inner.startPoint()).dotProduct(lines.normal);
    // The plate stays where it is if it is the part itself, if both ends belong to one body, if
    // nothing is lacking, or if the difference is thick enough for a slab.
    if (m_flipped || IsSameLength(way, 0) || std::abs(way) > kThinnestTool ||
        plate == tjx::get_body(faces[0].GetFace()))
      return {};
    // With both lines equal, AddEnd sees a distance of 0 and builds no slab. Later pairs need this
    // as well, though the plate has already moved.
    lines.inner = lines.outer;
    if (m_isLevel)
      return {};
    // The plate moves once per joint. With two pairs that each lack d, a second move would carry
    // it d too far.
    m_isLevel = true;
    return tjx::translate_body(plate, lines.normal * way);
  }

  // `grows`: the body that gets what is added to this end.
  BLxResult AddEnd(PKxSheetMetalFace const& face, EndLines const& lines, TJxBODY const& grows,
                   PKxJointTrim::NewEnd end)
  {
    Slabs added, removed;
    BLxResult result = PKxUtil::BuildSheetBodyBetweenSegments(
        face, lines.inner, lines.normal, lines.outer, m_trim.thickness, m_trim.extendAligned, added, removed);
    // What is added goes to the body the caller chose; a cut, or an end that stays, concerns the
    // face's own body.
    end.plate = added.empty() ? tjx::get_body(face.GetFace()) : grows;
    // Shifts the line from the middle of the sheet to a skin, by 1 for a thickness of 2. Which
    // skin it is follows from the direction of `outer`.
    KyGeVector3d const toSkin = lines.normal.crossProduct(lines.outer.direction()) * (m_trim.thickness / 2);
    end.line.set(lines.outer.startPoint() + toSkin, lines.outer.endPoint() + toSkin);
    double const distance = (lines.outer.startPoint() - lines.inner.startPoint()).dotProduct(lines.normal);
    end.wasThere = end.primary && IsSameLength(distance, 0);
    m_trim.ends.push_back(end);

    // At most one of the two lists is filled, so this covers growing and cutting alike.
    for (PKxSheetMetalBody const& outline : added.empty() ? removed : added) {
      TJxBODY slab;
      result.KeepFirst(outline.MakeSolidBody(m_trim.partition, slab));
      PKxNameUtil::TagBendBody(slab, m_trim.tags.feature, {}, {}, m_counter);
      ++m_counter;
      m_trim.tools.push_back({slab, end.plate, distance, lines.normal});
    }
    return result;
  }

  PKxJointTrim& m_trim;
  PKxDoubleBendComputer& m_computer;
  bool m_flipped;  // the second end is that of the part
  bool m_combine;
  int& m_counter;
  bool m_isLevel = false;
};

}  // namespace

BLxResult PKxUtil::TrimExtendBendBodies(PKxJointTrim& trim, std::vector<std::vector<TJxEDGE>> const& edgeSets,
                                        PKxDoubleBendComputer& computer, bool flipFixedEdge, bool combine,
                                        int& counter)
{
  FacePairs pairs;
  if (BLxResult paired = PairEnds(trim, edgeSets, pairs); !paired.IsOk())
    return paired;
  // Starting from -1, a joint with two slabs tags them 1 and 2 and leaves the counter at 3; the
  // next call then starts at 4.
  counter = counter == -1 ? 1 : counter + 1;

  DoubleBendTrim gathering(trim, computer, flipFixedEdge, combine, counter);
  for (std::uint32_t i = 0; i < pairs.size(); ++i) {
    // Add treats the first face as the primary end, so the swap has to go with the flag that the
    // constructor got.
    if (flipFixedEdge)
      std::swap(pairs[i][0], pairs[i][1]);
    if (BLxResult added = gathering.Add(pairs[i], i); !added.IsOk())
      return added;
  }
  // Runs once, after the last pair; an error in a pair returns before it, with no slab applied.
  return trim.Apply();
}

KyGeVector3d PKxUtil::GetAdjacentEdgeDirection(PKxSheetMetalFace const& face, bool first)
{
  int firstIndex = 0, secondIndex = 0;
  if (!face.GetThicknessEdgeIndices(firstIndex, secondIndex))
    return face.GetNormal();
  TJxCOEDGE const across = face.GetEdgeBounds().at(first ? firstIndex : secondIndex).GetCoedge();
  TJxCOEDGE const inSide = tjx::get_partner_coedge(across);
  if (!inSide)
    return face.GetNormal();
  // The partner coedge runs across the thickness in the neighbouring side face, and the next one
  // in that loop leads away from the end into the plate. Negated, it points out through the end,
  // along the plate's side.
  return -tjx::coedge_start_direction(tjx::get_next_coedge(inSide));
}

BLxResult PKxUtil::BuildSheetBodyBetweenSegments(PKxSheetMetalFace const& face, KyGeLineSeg3d const& inner,
                                                 KyGeVector3d const& normal, KyGeLineSeg3d const& outer,
                                                 double thickness, bool extendAligned, Slabs& extensions,
                                                 Slabs& trims)
{
  std::array from{inner.startPoint(), inner.endPoint()}, to{outer.startPoint(), outer.endPoint()};
  // Pairs each start with the point across from it; otherwise the slab's outline would cross
  // itself, and equal lines that run opposite ways would not be seen as equal below.
  if (inner.direction().dotProduct(outer.direction()) < 0)
    std::swap(to[0], to[1]);
  if (normal.isZeroLength() ||
      (from[0].isEqualTo(to[0], kResolution) && from[1].isEqualTo(to[1], kResolution)))
    return {};
  // Where the lines cross, one part of the end would have to grow and the other shrink, which one
  // slab can't express.
  if (KyGePoint3d crossing; inner.intersectWith(outer, crossing))
    return PKxCode::kNotFound;
  Slabs& slabs = normal.dotProduct(to[0] - from[0]) >= 0 ? extensions : trims;

  if (extendAligned) {
    std::array<int, 2> across{};
    if (!face.GetThicknessEdgeIndices(across[0], across[1]))
      return PKxCode::kNotFound;
    // Unbounded lines, so that the sides can be followed backwards for a cut as well as forwards
    // for an extension.
    KyGeLine3d const newEnd(outer.startPoint(), outer.endPoint());
    for (std::size_t const i : {0, 1}) {
      from.at(i) = face.GetEdgeBounds().at(across.at(i)).GetMidPoint();
      if (!newEnd.intersectWith(KyGeLine3d(from.at(i), GetAdjacentEdgeDirection(face, i == 0)), to.at(i),
                                kResolution))
        return BLxError(PKxCode::kSidesCannotBeFollowed, kSource);
    }
    // Sides that converge may meet before the new end. If an end 100 wide has both sides leaning
    // in at 45 degrees, 40 further out it is 20 wide, but at 60 the corners have changed places
    // and the product is -20.
    if ((to[1] - to[0]).dotProduct((from[1] - from[0]).normal()) < tjx::get_resabs())
      return BLxError(PKxCode::kSidesCannotBeFollowed, kSource);
  }
  auto const side = [](KyGePoint3d const& a, KyGePoint3d const& b) {
    return PKxEdgeBounds(KyGeLineSeg3d(a, b));
  };
  slabs.emplace_back(
      PKxContour{side(from[0], from[1]), side(from[1], to[1]), side(to[1], to[0]), side(to[0], from[0])},
      thickness);
  return {};
}

BLxResult PKxUtil::ComputeBendBodies(PKxCornerSeamComputer* computer, PKxSheetMetalFace const& faceA,
                                     PKxSheetMetalFace const& faceB, double thickness, Slabs& extensionsA,
                                     Slabs& trimsA, Slabs& extensionsB, Slabs& trimsB, Slabs& bends)
{
  // The four lists are emptied here, since slabs are appended to them; `bends` keeps what it holds
  // and is added to.
  for (Slabs* slabs : {&extensionsA, &trimsA, &extensionsB, &trimsB})
    slabs->clear();
  std::array<EndLines, 2> lines;
  std::vector<PKxContour> paths;
  auto const& [a, b] = lines;
  BLxResult result = LayOut(computer, {faceA, faceB}, lines, paths);
  if (result.IsOk())
    result = BuildSheetBodyBetweenSegments(faceA, a.inner, a.normal, a.outer, thickness, false, extensionsA,
                                           trimsA);
  if (result.IsOk())
    result = BuildSheetBodyBetweenSegments(faceB, b.inner, b.normal, b.outer, thickness, false, extensionsB,
                                           trimsB);
  // The bends are made last and not at all once a slab has failed. Their third argument carries
  // the width of the joint as well as its direction.
  for (std::size_t i = 0; result.IsOk() && i < paths.size(); ++i)
    bends.emplace_back(paths[i], thickness, a.inner.endPoint() - a.inner.startPoint());
  return result;
}

BLxResult PKxUtil::SweepSheetBodyOutline(PKxSheetMetalBody const& section,
                                         OzeRef<TJxPartition> const& partition, TJxBODY& solid)
{
  solid = {};
  if (!section.IsValidBody() || !section.IsPath())
    return PKxCode::kNotFound;
  std::vector<KyGePoint3d> points;
  std::vector<KyGeCurve3d const*> curves;
  for (int i = 0; i < section.ContourSize(); ++i) {
    PKxEdgeBounds const bound = section.Contour(i);
    if (!bound.IsLinearBounds() && !bound.IsCircularBounds())
      return PKxCode::kNotFound;
    points.push_back(bound.GetStartPoint());
    curves.push_back(bound.GetCurve());
  }
  // A path of n curves needs n + 1 points: the start of each, and the end of the last.
  points.push_back(section.Contour(section.ContourSize() - 1).GetEndPoint());

  KyGeVector3d const along = section.Normal();
  KyGeVector3d const toSkin =
      section.Contour(0).GetStartVector().crossProduct(along).normal() * (section.Thickness() / 2);
  // Zero when the path starts out along the bend's own axis, where no cross-section can be set up.
  if (toSkin.isZeroLength())
    return PKxCode::kNotFound;
  KyGePoint3d const start = points.front();
  TJxBODY profile, path;
  // The closed profile is a rectangle, the sheet's thickness by the full length of `along`,
  // centred on the path's start across the thickness. The path stays open.
  BLxResult result =
      tjx::build_wire(true, {start + toSkin, start - toSkin, start - toSkin + along, start + toSkin + along},
                      {}, profile, partition);
  result.KeepFirst(tjx::build_wire(false, points, curves, path, partition));
  // The sweep turns the profile itself into the solid, so `solid` is set just when every step has
  // succeeded.
  if (result.IsOk() && result.KeepFirst(tjx::sweep_profile_wire(profile, path)).IsOk())
    solid = profile;
  return result;
}
