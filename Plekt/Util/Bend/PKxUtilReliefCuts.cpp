// The notch beside the end of a bend. It is drawn on the plate's broad face, from its bottom out of the plate
// and farther than need be, and then clipped to that face.
#include <algorithm>
#include <limits>

#include "Plekt/Util/Bend/PKxLocalOutline.h"
#include "Plekt/Util/Bend/PKxOutline.h"
#include "Plekt/Util/Bend/PKxReliefTools.h"
#include "Plekt/Util/Bend/PKxRemnant.h"
#include "Plekt/Util/Flange/PKxFlangeSettings.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr double kResabs = tjx::get_resabs();

// Whether the sheet goes on past the wall in which the notch's near side ends: there the far side is in the
// next leg of the plate, and would run along all of that.
bool IsNextLegBeside(PKxReliefRecord const& record, KyGePoint3d const& endOfWall, TJxFACE const& face,
                     KyGeVector3d const& outOfPlate, PKxReliefSettings const& settings)
{
  KyGePoint3d const farSide = endOfWall + record.direction * settings.width;
  TJxENTITY hit;
  return tjx::point_in_face(farSide, face) == tjx::kPointInside &&
         !GoesWithRelief(tjx::ray_test_entity(farSide, outOfPlate, kResabs, face, hit), settings.width,
                         settings.remnant);
}

TJxVERTEX FarVertexOf(TJxEDGE const& edge, KyGePoint3d const& point)
{
  bool const startsThere =
      tjx::edge_start_position(edge).distanceTo(point) < tjx::edge_end_position(edge).distanceTo(point);
  return startsThere ? tjx::get_end_vertex(edge) : tjx::get_start_vertex(edge);
}

bool GoesOn(TJxVERTEX const& corner, TJxEDGE const& along, double thickness)
{
  PKxQueryUtil::SheetCorner const kind = PKxQueryUtil::ClassifySheetEdge(corner, along, thickness, false);
  return kind != PKxQueryUtil::kConvexCorner && kind != PKxQueryUtil::kNoCorner;
}

// How far the sheet goes on beside the bend: to the end of the wall that leaves the corner, unless the sheet
// falls back there; then it may be all across the face.
double LengthBesideBend(TJxVERTEX const& corner, PKxReliefRecord const& record, TJxFACE const& face,
                        KyGeVector3d const& outOfPlate, PKxReliefSettings const& settings)
{
  std::vector<TJxEDGE> edges;
  if (!record.pastOpenings.empty())
    edges = {record.pastOpenings.back()};
  else if (corner && GoesOn(corner, record.edge, settings.thickness))
    edges = tjx::get_all_edges(corner);
  auto const wall = std::ranges::find_if(
      edges, [&](TJxEDGE const& other) { return other != record.edge && tjx::find_coedge(other, face); });
  if (wall != edges.end()) {
    TJxVERTEX const far = FarVertexOf(*wall, record.point);
    KyGePoint3d const end = tjx::get_position(far);
    double const length = end.distanceTo(record.point);
    if (settings.reach && length > *settings.reach)
      return *settings.reach;
    if (GoesOn(far, *wall, settings.thickness) || IsNextLegBeside(record, end, face, outOfPlate, settings))
      return length;
  }
  BBox const box = tjx::get_entity_box(face);
  return box.minPoint.distanceTo(box.maxPoint);
}

bool HasVertexAt(TJxFACE const& face, KyGePoint3d const& point)
{
  return std::ranges::any_of(tjx::get_all_vertices(face), [&](TJxVERTEX const& vertex) {
    return tjx::get_position(vertex).isEqualTo(point, kResolution);
  });
}

// Whether one of its sides runs from the point, or through it, straight out of the plate.
bool GoesOutFrom(KyGePoint3d const& point, TJxFACE const& face, KyGeVector3d const& outOfPlate)
{
  return std::ranges::any_of(tjx::get_all_edges(face), [&](TJxEDGE const& edge) {
    KyGeLineSeg3d const side(tjx::edge_start_position(edge), tjx::edge_end_position(edge));
    return tjx::is_LinearEdge(edge) && side.isOn(point) &&
           tjx::edge_mid_direction(edge).isParallelTo(outOfPlate) &&
           (tjx::get_entity_extrema(edge, outOfPlate) - point).dotProduct(outOfPlate) > kResabs;
  });
}

// Where the tip of a window parts two pieces, both have a corner in the point.
TJxFACE PieceAt(TJxBODY const& pieces, KyGePoint3d const& point, KyGeVector3d const& outOfPlate)
{
  std::vector<TJxFACE> const faces = tjx::get_all_faces(pieces);
  auto piece =
      std::ranges::find_if(faces, [&](TJxFACE const& face) { return GoesOutFrom(point, face, outOfPlate); });
  if (piece == faces.end())
    piece = std::ranges::find_if(faces, [&](TJxFACE const& face) { return HasVertexAt(face, point); });
  return piece == faces.end() ? TJxFACE() : *piece;
}

bool IsRounded(TJxVERTEX const& corner, TJxEDGE const& edge, double thickness)
{
  return PKxQueryUtil::ClassifySheetEdge(corner, edge, thickness, false) == PKxQueryUtil::kRoundedCorner;
}

}  // namespace

double PKxUtil::FindReliefStartVertex(TJxEDGE const& edge, KyGePoint3d const& start,
                                      KyGeVector3d const& direction, double thickness,
                                      PKxSheetMetalFace& side, TJxENTITY& hit)
{
  side = {};
  hit = {};
  double nearest = std::numeric_limits<double>::max();
  PKxSheetMetalFace broad, end;
  if (!GetSheetMetalFaces(edge, thickness, true, broad, end).IsOk())
    return nearest;

  // The ray runs within the broad face, so it meets the neighbours where it meets that face's border.
  std::vector<TJxFACE> met;
  for (TJxRayHit const& crossing : tjx::ray_test_entity(start, direction, kResabs, 0, broad.GetFace())) {
    if (TJxVERTEX(crossing.entity) && crossing.distance < kResabs)
      continue;
    for (TJxFACE const& face : tjx::get_all_faces(crossing.entity)) {
      if (face == broad.GetFace() || std::ranges::count(met, face) > 0)
        continue;
      // Another relief may have taken a corner of it.
      PKxSheetMetalFace const read(face, thickness, true);
      if (!read.IsSideFace() && !PKxQueryUtil::IsSideFace(face, TJxEDGE(crossing.entity), thickness))
        continue;
      met.push_back(face);
      nearest = std::min(nearest, crossing.distance);
      side = met.size() == 1 ? read : PKxSheetMetalFace();
      hit = met.size() == 1 ? crossing.entity : TJxENTITY();
    }
  }
  return nearest;
}

BLxResult PKxUtil::BuildRoundReliefEdgeWire(KyGeVector3d const& direction, KyGeVector3d const& outOfPlate,
                                            KyGePoint3d& start, double width, double depth, double length,
                                            double offset, TJxBODY& wire,
                                            OzeRef<TJxPartition> const& partition)
{
  double const radius = width / 2, sunk = std::max(depth - radius, 0.0);
  bool const widened = offset > width + kResabs;
  start -= outOfPlate * sunk;
  PKxReliefNotch const notch{.shape = widened ? PKxReliefNotch::kQuarterRound : PKxReliefNotch::kHalfRound,
                             .shoulder = start,
                             .into = -outOfPlate,
                             .along = direction,
                             .radius = radius,
                             .width = widened ? offset : width,
                             .length = length + sunk + (widened ? radius : 0)};
  return BuildOutlineWire(notch.Outline(), {.partition = partition}, wire);
}

BLxResult PKxUtil::BuildReliefCutWire(TJxFACE const& face, KyGeVector3d const& outOfPlate, TJxBODY outline,
                                      std::vector<KyGePoint3d> const& starts, TJxBODY& wire)
{
  wire = {};
  TJxBODY border;
  BLxResult result = MakeLocalOutline(face, outline, border);
  if (result.IsOk())
    result = BooleanWireWire(border, outline, tjx::Bool_intersect, false);
  if (!result.IsOk() || !outline)
    return result;

  std::vector<TJxFACE> pieces;
  for (KyGePoint3d const& start : starts) {
    TJxFACE piece = PieceAt(outline, start, outOfPlate);
    if (!piece && pieces.empty())
      piece = PieceAt(outline, tjx::get_position(tjx::find_vertex(outline, start)), outOfPlate);
    if (!piece || std::ranges::count(pieces, piece) > 0)
      continue;
    pieces.push_back(piece);
    // The wire's edges keep their roles. Two pieces may touch in a point, so each has a wire of its own.
    if (result = tjx::make_ewire(tjx::get_all_coedges(piece), wire); !result.IsOk())
      break;
  }
  return result;
}

BLxResult PKxUtil::BuildReliefCutBody(PKxReliefRecord const& record, PKxReliefSettings const& settings,
                                      double offset, TJxBODY& tool)
{
  tool = {};
  PKxSheetMetalFace broad, side;
  if (BLxResult read = GetSheetMetalFaces(record.edge, settings.thickness, true, broad, side); !read.IsOk())
    return read;
  TJxVERTEX const corner = tjx::find_vertex_at_point(tjx::get_body(record.edge), record.point, kResabs);
  bool const besideBend = record.mode == PKxReliefRecord::kBesideBend;
  if (besideBend && corner && IsSameLength(settings.width, offset))
    return {};

  double depth = besideBend ? 0 : settings.depth;  // beside another bend only the strip up to it goes
  if (!besideBend && settings.type == PKxReliefType::kTear) {
    bool const rounded = corner && IsRounded(corner, record.edge, settings.thickness);
    depth = rounded ? 0 : settings.width;  // as deep as it is wide
    offset = rounded ? offset : settings.width;
  }

  double const length = LengthBesideBend(corner, record, broad.GetFace(), side.GetNormal(), settings);
  OzeRef<TJxPartition> const partition = tjx::PartitionOf(record.edge);
  bool const round = !besideBend && settings.type == PKxReliefType::kRound;
  KyGePoint3d start = round ? record.point : record.point - side.GetNormal() * depth;
  TJxBODY outline, body;
  BLxResult result = round
                         ? BuildRoundReliefEdgeWire(record.direction, side.GetNormal(), start, settings.width,
                                                    depth, length, offset, outline, partition)
                         : BuildBendReliefEdgeWire(record.direction, side.GetNormal(), start, settings.width,
                                                   length + depth, offset, true, outline, partition, true);
  std::vector<KyGePoint3d> starts;
  if (record.pastOpenings.empty() || !corner || GoesOn(corner, record.edge, settings.thickness))
    starts = {start, record.point};  // a window may lie between them
  for (TJxEDGE const& sheet : record.pastOpenings)
    starts.push_back(tjx::get_entity_extrema(sheet, -side.GetNormal()));
  if (result.IsOk())
    result = BuildReliefCutWire(broad.GetFace(), side.GetNormal(), outline, starts, body);
  if (!result.IsOk() || !body)
    return result;

  result = PKxNameUtil::CreateTaggedBendReliefBody(
      body, settings.reference, -broad.GetNormal(), settings.thickness, record.primarySide,
      tjx::edge_mid_position(record.edge), settings.naming, settings.tags);
  if (result.IsOk())
    tool = body;
  return result;
}
