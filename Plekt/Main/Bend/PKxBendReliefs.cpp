// The reliefs at the ends of a bend: which are needed, the tool that cuts them all, and the cut.

#include <algorithm>
#include <functional>
#include <numbers>
#include <optional>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Feature/PKxFaceOrderOperators.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Util/Bend/PKxReliefTools.h"
#include "Plekt/Util/Bend/PKxRemnant.h"
#include "Plekt/Util/Bend/PKxTear.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/oze/OzeRoots.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Cache = OzeRef<GYxToolBodyCacheAttribute>;
using PKxLumps::Gather;
using Records = std::vector<PKxReliefEdgeRecord>;
using FlatLength = std::function<double(double angle)>;  // of a bend

constexpr char kSource[] = "Main/PKxRelief";
constexpr double kResabs = tjx::get_resabs();

// The birthdays from which a relief does so.
constexpr std::int32_t kKeepsToolsApart = 0;
constexpr std::int32_t kBuildsTaggedTools = 1;
constexpr std::int32_t kNamedAsBuilt = 2;
constexpr std::int32_t kMeasuresRemnantAtBottom = 3;
constexpr std::int32_t kSparesCrowdedCorners = 4;

struct SheetSide {
  TJxEDGE edge;
  double from, to;  // outwards, from the line where the bend begins
};

// The sides of the plate that lie in one line with the end of the bend, with the sheet beyond.
std::vector<SheetSide> FindSheetInLineWithEnd(PKxReliefEdgeRecord const& record, double thickness)
{
  PKxSheetMetalFace broad, side;
  if (!PKxUtil::GetSheetMetalFaces(record.edge, thickness, true, broad, side).IsOk())
    return {};
  KyGeVector3d const outward = side.GetNormal();
  KyGeLine3d const endOfBend(record.point, outward);
  std::vector<SheetSide> found;
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(broad.GetFace())) {
    TJxEDGE const edge = tjx::get_edge(coedge);
    if (!tjx::is_LinearEdge(edge) || !endOfBend.isOn(tjx::coedge_start_position(coedge)) ||
        !endOfBend.isOn(tjx::coedge_end_position(coedge)))
      continue;
    KyGePoint3d const middle = tjx::coedge_mid_position(coedge);
    KyGeVector3d const outOfFace =
        tjx::coedge_mid_direction(coedge).crossProduct(tjx::face_normal(broad.GetFace(), middle));
    if (outOfFace.dotProduct(record.direction) < 0)
      found.push_back({edge, (tjx::get_entity_extrema(edge, -outward) - record.point).dotProduct(outward),
                       (tjx::get_entity_extrema(edge, outward) - record.point).dotProduct(outward)});
  }
  std::ranges::sort(found, {}, &SheetSide::from);
  return found;
}

// An opening reaches the line in which the bend ends, or lies across it. Past that the sheet may go on, and
// lie against the bend. At a corner where the sheet goes on, that piece of it isn't past any.
std::vector<TJxEDGE> FindSheetPastOpenings(PKxReliefEdgeRecord const& record, bool goesOnAtCorner,
                                           double thickness, double reach)
{
  double const nearest = goesOnAtCorner ? kResabs : -kResabs;
  std::vector<TJxEDGE> found;
  for (SheetSide const& side : FindSheetInLineWithEnd(record, thickness)) {
    if (side.from > nearest && side.from < reach - kResabs)
      found.push_back(side.edge);
  }
  return found;
}

// Of the plates that the bend joins to that of the edge, from their ends. In the blank they lie beside it.
double LengthOfPlatesJoinedTo(TJxEDGE const& edge, std::vector<TJxEDGE> const& ends, double thickness)
{
  PKxSheetMetalFace own, broad, side;
  if (!PKxUtil::GetSheetMetalFaces(edge, thickness, true, own, side).IsOk())
    return 0;
  double length = 0;
  for (TJxEDGE const& end : ends) {
    if (!PKxUtil::GetSheetMetalFaces(end, thickness, true, broad, side).IsOk() ||
        broad.GetFace() == own.GetFace())
      continue;
    KyGePoint3d const farthest = tjx::get_entity_extrema(broad.GetFace(), -side.GetNormal());
    length = std::max(length, (tjx::edge_mid_position(end) - farthest).dotProduct(side.GetNormal()));
  }
  return length;
}

// A notch is cut where the sheet goes on beside the bend.
void DecideCornerCut(PKxReliefEdgeRecord& record, double thickness, double reach, std::int32_t birthday)
{
  using enum PKxQueryUtil::SheetCorner;
  TJxVERTEX vertex;  // none where the bend ends within a straight edge
  for (TJxVERTEX const& end : {tjx::get_end_vertex(record.edge), tjx::get_start_vertex(record.edge)}) {
    if (tjx::get_position(end).isEqualTo(record.point, kResolution))
      vertex = end;
  }
  PKxQueryUtil::SheetCorner const corner =
      vertex ? PKxQueryUtil::ClassifySheetEdge(vertex, record.edge, thickness, false) : kConvexCorner;
  if (corner == kNoCorner)
    return;
  bool const goesOn =
      corner != kConvexCorner && (birthday < kSparesCrowdedCorners || tjx::get_all_edges(vertex).size() <= 3);
  if (goesOn || corner == kConvexCorner)
    record.pastOpenings = FindSheetPastOpenings(record, goesOn, thickness, reach);
  if (goesOn || !record.pastOpenings.empty())
    record.mode = PKxReliefEdgeRecord::kCornerCut;
}

// Where the wall on a bend goes on past the bend's end.
struct WallPastBend {
  double overhang = 0;      // along the bend
  double from = 0, to = 0;  // of its side in the blank, outwards from the line where the bend begins
};

// The middle of the sheet takes no shorter way between two parallel plates than the straight one, and turns
// by 180 degrees at most. The blank is shorter by what the K-factor takes off these.
double LeastFlatLengthOfDoubleBend(double straight, double middleRadius, double flatLengthAtRightAngle)
{
  return straight - (std::numbers::pi * middleRadius - 2 * flatLengthAtRightAngle);
}

std::optional<WallPastBend> FindWallPast(PKxReliefEdgeRecord const& record, TJxEDGE const& endOfWall,
                                         double thickness, double outerRadius, FlatLength const& flatLength)
{
  PKxSheetMetalFace plate, plateEnd, wall, wallEnd;
  if (!PKxUtil::GetSheetMetalFaces(record.edge, thickness, true, plate, plateEnd).IsOk() ||
      !PKxUtil::GetSheetMetalFaces(endOfWall, thickness, true, wall, wallEnd).IsOk() ||
      plate.GetFace() == wall.GetFace())
    return {};
  auto const advance = [&](TJxVERTEX const& vertex) {
    return (tjx::get_position(vertex) - record.point).dotProduct(record.direction);
  };
  auto const [near, far] =
      std::ranges::minmax({tjx::get_start_vertex(endOfWall), tjx::get_end_vertex(endOfWall)}, {}, advance);
  bool const isDoubleBend = plateEnd.GetNormal().isParallelTo(wallEnd.GetNormal());
  KyGeVector3d const across = tjx::get_position(near) - record.direction * advance(near) - record.point;
  if (advance(near) > -kResabs || advance(far) < kThinnestTool ||
      (!isDoubleBend && across.length() > 2 * outerRadius))
    return {};

  std::vector<TJxEDGE> const edges = tjx::get_all_edges(far);
  auto const side = std::ranges::find_if(edges, [&](TJxEDGE const& edge) {
    return edge != endOfWall && tjx::find_coedge(edge, wall.GetFace()) && tjx::is_LinearEdge(edge) &&
           tjx::edge_mid_direction(edge).isParallelTo(wallEnd.GetNormal());
  });
  if (side == edges.end())
    return {};
  double const length = tjx::edge_length(*side);
  // Where the bend's end is shaped to the opening it takes some room too: that of a K-factor of a third.
  auto const leastFlatLength = [&](double angle) {
    return std::min(flatLength(angle), angle * (outerRadius - thickness * 2 / 3));
  };
  if (isDoubleBend) {
    double const straight = (across + (plate.GetNormal() - wall.GetNormal()) * (thickness / 2)).length();
    return WallPastBend{advance(far),
                        LeastFlatLengthOfDoubleBend(straight, outerRadius - thickness / 2,
                                                    leastFlatLength(std::numbers::pi / 2)),
                        straight + length};
  }
  double const angle = plateEnd.GetNormal().angleTo(-wallEnd.GetNormal());
  return WallPastBend{advance(far), leastFlatLength(angle), flatLength(angle) + length};
}

bool BendsAgainWithin(double distance, PKxReliefEdgeRecord const& record, Records const& records)
{
  return std::ranges::any_of(records, [&](PKxReliefEdgeRecord const& next) {
    KyGeVector3d const way = next.point - record.point;
    double const along = way.dotProduct(record.direction);
    return along > kResabs && along < distance + kResabs &&
           (way - record.direction * along).length() < kResabs;
  });
}

// An opening behind the end of a bend leaves that narrower than the wall on it. In the blank the sheet past
// the opening may lie against the wall, so there the notch stands where the wall ends.
Records FindNotchesBesideWalls(Records const& records, double thickness, double outerRadius,
                               FlatLength const& flatLength)
{
  Records notches;
  for (PKxReliefEdgeRecord const& record : records) {
    std::optional<WallPastBend> wall;
    for (std::size_t i = 0; !wall && i < records.size(); ++i)
      wall = FindWallPast(record, records[i].edge, thickness, outerRadius, flatLength);
    if (!wall || BendsAgainWithin(wall->overhang, record, records))
      continue;
    PKxReliefEdgeRecord notch = record;
    notch.point += record.direction * wall->overhang;
    notch.mode = PKxReliefEdgeRecord::kCornerCut;
    for (SheetSide const& side : FindSheetInLineWithEnd(notch, thickness)) {
      if (side.to > wall->from + kResabs && side.from < wall->to - kResabs)
        notch.pastOpenings.push_back(side.edge);
    }
    if (!notch.pastOpenings.empty())
      notches.push_back(notch);
  }
  return notches;
}

// Builds the pieces of the tool, one end of the bend after the other.
class ReliefTool {
public:
  ReliefTool(Records records, Records besideWalls, PKxReliefSettings settings)
      : m_records(std::move(records)), m_besideWalls(std::move(besideWalls)), m_settings(std::move(settings))
  {
  }

  BLxResult Build()
  {
    for (PKxReliefEdgeRecord& record : m_records) {
      m_settings.tags.bendAttribute = record.bend;
      double width = m_settings.width;
      BLxResult result = CutBackNeighbourBend(record, width);
      if (result.IsOk() && record.mode != PKxReliefEdgeRecord::kNoCut)
        result = CutNotch(record, width);
      if (!result.IsOk())
        return result;
    }
    for (PKxReliefEdgeRecord const& record : m_besideWalls) {
      m_settings.tags.bendAttribute = record.bend;
      if (BLxResult cut = CutNotch(record, m_settings.width); !cut.IsOk())
        return cut;
    }
    return {};
  }

  std::vector<TJxBODY> pieces;
  std::vector<KyGePoint3d> pointsBesideBends;

private:
  // The record of the other plate at the same end of the bend; null when there is none.
  PKxReliefEdgeRecord* PartnerOf(PKxReliefEdgeRecord const& record)
  {
    auto const partner =
        std::find_if(m_records.rbegin(), m_records.rend(), [&](PKxReliefEdgeRecord const& other) {
          return other.edge != record.edge &&
                 std::abs((other.point - record.point).dotProduct(record.direction)) <= kResabs;
        });
    return partner == m_records.rend() ? nullptr : &*partner;
  }

  // Where there is one, the notch widens by the strip up to it.
  BLxResult CutBackNeighbourBend(PKxReliefEdgeRecord& record, double& width)
  {
    PKxSheetMetalFace beyond;
    PKxNeighbourBend bend;
    bend.distance = PKxUtil::FindSideFaceAtEdge(record.edge, record.point, record.direction,
                                                m_settings.thickness, beyond, bend.hit);
    bend.face = beyond.GetFace();
    if (!bend.face || !bend.hit)
      return {};
    pointsBesideBends.push_back(record.point);
    PKxReliefEdgeRecord* const partner = PartnerOf(record);
    bend.endsFree = !partner || partner->mode != PKxReliefEdgeRecord::kNoCut;

    std::int32_t const birthday = m_settings.tags.birthday;
    auto const build = birthday >= kBuildsTaggedTools ? PKxUtil::BuildTaggedReliefBody
                       : birthday >= kKeepsToolsApart ? PKxUtil::BuildReliefBody
                                                      : PKxUtil::BuildReliefBodyFromLines;
    TJxBODY piece;
    if (BLxResult built = build(record, bend, m_settings, piece); !built.IsOk() || !piece)
      return built;
    if (BLxResult kept = Keep(piece, record, true); !kept.IsOk())
      return kept;
    width += bend.distance;
    record.mode = PKxReliefEdgeRecord::kBesideBend;
    // A plate that goes on beside the bend, and not only by a strip that goes too, needs a notch of its own.
    if (partner && (partner->mode == PKxReliefEdgeRecord::kNoCut || LeavesTooNarrowStrip(*partner)))
      partner->mode = PKxReliefEdgeRecord::kBesideBend;
    return {};
  }

  bool LeavesTooNarrowStrip(PKxReliefEdgeRecord const& record) const
  {
    double const step = m_settings.thickness / 20;
    // The bottom of the notch may lie in an opening.
    if (std::ranges::any_of(record.pastOpenings, [&](TJxEDGE const& sheet) {
          return IsStripNarrow(record, tjx::edge_mid_position(sheet), step);
        }))
      return true;
    PKxSheetMetalFace broad, side;
    if (m_settings.tags.birthday < kMeasuresRemnantAtBottom ||
        !PKxUtil::GetSheetMetalFaces(record.edge, m_settings.thickness, true, broad, side).IsOk())
      return IsStripNarrow(record, record.point);
    KyGePoint3d const bottom = record.point - side.GetNormal() * m_settings.depth;
    return IsStripNarrow(record, bottom) || EndsBesideWall(record, bottom, broad.GetFace(), side.GetNormal());
  }

  // Measured from a point beside the bend, or so far beyond it.
  bool IsStripNarrow(PKxReliefEdgeRecord const& record, KyGePoint3d const& start, double into = 0) const
  {
    TJxENTITY hit;
    PKxSheetMetalFace side;
    double const toSide = PKxUtil::FindReliefStartVertex(record.edge, start + record.direction * into,
                                                         record.direction, m_settings.thickness, side, hit);
    return hit && GoesWithRelief(into + toSide, m_settings.width, m_settings.remnant);
  }

  // At the bottom the strip meets a wall, which stands sharp on the plate and may be bent next. Nearer to the
  // border it ends before that wall, and would be in the way.
  bool EndsBesideWall(PKxReliefEdgeRecord const& record, KyGePoint3d const& bottom, TJxFACE const& plate,
                      KyGeVector3d const& outOfPlate) const
  {
    auto const firstHit = [&](KyGePoint3d const& start, KyGeVector3d const& way) {
      std::vector<TJxRayHit> const hits = tjx::ray_test_entity(start, way, kResabs, 1, plate);
      return hits.empty() ? TJxRayHit() : hits.front();
    };
    double const step = m_settings.thickness / 20;
    std::vector<TJxFACE> walls =
        tjx::get_all_faces(firstHit(bottom - outOfPlate * step, record.direction).entity);
    std::erase(walls, plate);
    auto const isWall = [&](TJxFACE const& face) {
      return tjx::is_PlanarFace(face) && !PKxSheetMetalFace(face, m_settings.thickness, true).IsSideFace();
    };
    if (std::ranges::none_of(walls, isWall))
      return false;
    double const toBorder = firstHit(bottom + record.direction * step, outOfPlate).distance - step;
    return toBorder > m_settings.depth && IsStripNarrow(record, bottom + outOfPlate * toBorder, step);
  }

  BLxResult CutNotch(PKxReliefEdgeRecord const& record, double width)
  {
    TJxBODY piece;
    BLxResult built = PKxUtil::BuildReliefCutBody(
        record, m_settings, width + (LeavesTooNarrowStrip(record) ? m_settings.remnant : 0), piece);
    if (!piece)
      return built;
    if (m_settings.type == PKxReliefType::kTear)
      MarkAsTorn(piece);
    return Keep(piece, record, false);
  }

  BLxResult Keep(TJxBODY const& piece, PKxReliefEdgeRecord const& record, bool ofBend)
  {
    for (PKxBorderOverBend const& border : m_settings.borders) {
      if (!border.IsOfWallAt(record, m_settings.thickness))
        continue;
      if (BLxResult cut = border.CutOffBeyond(piece, ofBend); !cut.IsOk())
        return cut;
    }
    if (tjx::get_all_lumps(piece).empty())
      return {};
    if (PKxLumps::IsPlate(tjx::get_lump(tjx::get_face(record.edge))))
      PKxLumps::MarkAsPlate(piece);
    pieces.push_back(piece);
    return {};
  }

  Records m_records, m_besideWalls;
  PKxReliefSettings m_settings;
};

// The oldest reliefs cut the whole tool from both bodies.
BLxResult SubtractFromBoth(TJxBODY const& sheet, TJxBODY const& plate, TJxBODY const& tool,
                           Cache const& cache)
{
  TJxBODY spare;
  BLxResult result =
      plate && plate != sheet ? tjx::copy_body(tool, spare, tjx::PartitionOf(tool)) : BLxResult();
  if (result.IsOk())
    result = PKxPrimitive::UseTool(kCut, tool, sheet, cache);
  return result.IsOk() ? PKxPrimitive::UseTool(kCut, spare, plate, nullptr) : result;
}

bool HasProjectionFlatPattern(GYxNode const& node)
{
  auto const flatPart = OzeCast<GYxPart>(node.GetSegment()->GetRoot(OzeRoots::kFlatPatternPart));
  auto* const flatPatterns = Oze::StaticInterfaceSet()->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  return flatPart && flatPatterns && flatPatterns->IsDataMFlatPatternPart(flatPart);
}

void MarkCurvedEdgesAt(TJxVERTEX const& vertex)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
    if (!tjx::is_LinearEdge(edge) && !tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE()))
      tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_CornerEdge_TYPE());
  }
}

}  // namespace

std::int32_t PKxBendReliefState::GetBirthday() const
{
  OzeRef<PKxBendReliefConstraint> const constraint = GetConstraint();
  return constraint ? constraint->GetBirthday() : -1;
}

Records PKxBendReliefState::BuildReliefRecords(double thickness, std::vector<TJxEDGE> const& edges,
                                               std::vector<KyGePoint3d> const& points,
                                               std::vector<KyGeVector3d> const& directions,
                                               double reach) const
{
  Records records;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    PKxReliefEdgeRecord& record = records.emplace_back();
    record = {.edge = edges[i],
              .point = points[i],
              .direction = directions[i],
              .bend = tjx::get_bend_attrib_data(edges[i]),
              .primarySide = bool(tjx::get_attrib(edges[i], tjx::get_ATTRIB_TJX_BendPrimarySide_TYPE()))};
    double const beyondBend = m_bendReach > 0 ? LengthOfPlatesJoinedTo(edges[i], edges, thickness) : 0;
    DecideCornerCut(record, thickness, reach + beyondBend, GetBirthday());
  }
  return records;
}

BLxResult PKxBendReliefState::ComputeReliefBody(TJxBODY const& part, std::vector<TJxEDGE> const& edges,
                                                std::vector<KyGePoint3d> const& points,
                                                std::vector<KyGeVector3d> const& directions, double thickness,
                                                WDxFeatureIdentifier const& feature,
                                                KyGeVector3d const& reference,
                                                PKxNameUtil::PKxTagBuilderData const* tagData, TJxBODY& tool)
{
  tool = {};
  m_reliefPoints.clear();
  PKxReliefSettings const settings{.thickness = thickness,
                                   .width = PKxUtil::GetClampedRealValue(GetWidth()),
                                   .depth = m_depth ? std::max(m_depth->GetValue(), 0.0) : 0.0,
                                   .remnant = m_minTol ? m_minTol->GetValue() : 0.0,
                                   .type = m_type ? m_type->GetValue() : PKxReliefType::kStraight,
                                   .reference = reference,
                                   .naming = tagData ? *tagData : PKxNameUtil::PKxTagBuilderData(),
                                   .tags = {.feature = feature,
                                            .birthday = GetBirthday(),
                                            .flangeChild = PKxNameUtil::HasFlangeParentFeature(tagData)},
                                   .borders = std::exchange(m_borders, {}),
                                   .reach = std::exchange(m_reach, {})};
  if (settings.type == PKxReliefType::kRound && settings.width / 2 - kResabs > settings.depth)
    return BLxError(PKxCode::kRoundReliefTooShallow, kSource);
  if (points.size() != edges.size() || directions.size() != edges.size())
    return PKxCode::kNotFound;

  double const reach = settings.reach ? *settings.reach - settings.width : m_bendReach;
  Records const records = BuildReliefRecords(thickness, edges, points, directions, reach);
  FlatLength const flatLength = std::exchange(m_flatLength, {});
  Records const besideWalls =
      flatLength ? FindNotchesBesideWalls(records, thickness, m_bendReach, flatLength) : Records();
  ReliefTool builder(records, besideWalls, settings);
  tjx::strip_attribs(part, tjx::get_ATTRIB_TJX_BendPrimarySide_TYPE());
  tjx::strip_attribs(part, tjx::get_ATTRIB_TJX_BendGroupID_TYPE());
  BLxResult built = builder.Build();
  m_reliefPoints = builder.pointsBesideBends;
  if (!built.IsOk())
    return built;
  return GetBirthday() < kKeepsToolsApart ? Gather(builder.pieces, tjx::unite, tool)
                                          : Gather(builder.pieces, tjx::combine_bodies, tool);
}

void PKxBendReliefState::TagBody(WDxFeatureIdentifier const& feature, TJxBODY const& tool, int faceTagIndex)
{
  if (GetBirthday() < kNamedAsBuilt)
    PKxNameUtil::TagBendBody(tool, feature, {}, {}, faceTagIndex);
}

BLxResult PKxBendReliefState::SubtractReliefBodies(TJxBODY const& sheet, TJxBODY const& plate,
                                                   TJxBODY const& tool, Cache const& cache)
{
  if (!tool)
    return {};
  if (GetBirthday() < kKeepsToolsApart)
    return SubtractFromBoth(sheet, plate, tool, cache);

  std::vector<TJxBODY> pieces, ofPlate, ofSheet;
  if (BLxResult parted = tjx::make_bodies_from_lumps(tool, pieces); !parted.IsOk())
    return parted;
  for (TJxBODY const& piece : pieces)
    (plate && PKxLumps::IsPlate(piece) ? ofPlate : ofSheet).push_back(piece);

  PKxBendReliefOrderOperator order(GetFragment());
  PKxFaceMergeOrderScope const scope(&order);
  auto const cut = [&](std::vector<TJxBODY>& cutters, TJxBODY const& blank) {
    // Pieces that overlap need no union: a boolean takes each lump by itself.
    TJxBODY all;
    BLxResult gathered = Gather(cutters, tjx::combine_bodies, all);
    return gathered.IsOk() ? PKxPrimitive::UseTool(kCut, all, blank, cache) : gathered;
  };
  BLxResult result = cut(ofPlate, plate);
  return result.IsOk() ? cut(ofSheet, sheet) : result;
}

void PKxBendReliefState::MarkCornerEdges(TJxBODY const& body, double thickness)
{
  if (GetBirthday() >= kKeepsToolsApart || !HasProjectionFlatPattern(*this))
    return;
  for (KyGePoint3d const& point : std::exchange(m_reliefPoints, {})) {
    TJxVERTEX const vertex = tjx::find_vertex_at_point(body, point, 10 * tjx::get_resfit());
    MarkCurvedEdgesAt(vertex);
    for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
      if (tjx::is_LinearEdge(edge) && IsSameLength(tjx::edge_length(edge), thickness))
        MarkCurvedEdgesAt(tjx::get_start_vertex(edge) == vertex ? tjx::get_end_vertex(edge)
                                                                : tjx::get_start_vertex(edge));
    }
  }
}
