/*
 * Keeps what a flat bend must remember as attributes on its faces, and works out from those
 * records where the bend lies. BendValues carries the refold numbers, while RolledOut carries the
 * shape of a bend that is no cylinder and travels through RolledOutData when the body is moved,
 * saved or loaded. StripFrame turns an extent edge or a line into an origin and directions on the
 * skin, and FacesInLineWith, SpanAlong and SpanOfBisector measure in that frame. Nothing geometric
 * is cached between calls, so a record has to be written to a face before the queries can find its
 * bend.
 */
#include "host/tjx/occ/sheet/FlatBend.h"

#include <BRep_Tool.hxx>
#include <BinTools.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <sstream>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/oze/OzeStream.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/SavedBlock.h"
#include "host/tjx/occ/sheet/SheetParting.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace tjx::occ {
namespace {

// The held value is never changed in place: a motion makes a new object, so attributes may share
// one.
struct RolledOutData final : TJxAttribData {
  explicit RolledOutData(RolledOut held) : value(std::move(held)) {}
  Ptr Moved(KyGeMatrix3d const& motion) const override
  {
    RolledOut moved = value;
    // A motion without a rigid counterpart cannot be applied to the development, so that is
    // dropped, while the skin is kept.
    if (std::optional<gp_Trsf> const rigid = KyGe::ToOccRigid(motion))
      moved.frame.Transform(*rigid);
    else
      moved.development.reset();
    return std::make_shared<RolledOutData const>(moved);
  }
  void Save(OzeStream& stream) const override
  {
    // The order is a flag, the development if there is one, the skin, then nine reals for place,
    // main direction and X direction. Read takes them back in just this order, so both must change
    // together.
    std::ostringstream block;
    BinTools::PutBool(block, bool(value.development));
    if (value.development)
      value.development->Write(block);
    value.skin->Write(block);
    for (gp_XYZ const& part :
         {value.frame.Location().XYZ(), value.frame.Direction().XYZ(), value.frame.XDirection().XYZ()})
      for (int i = 1; i <= 3; ++i)
        BinTools::PutReal(block, part.Coord(i));
    SaveBlock(block.str(), stream);
  }
  static Ptr Load(OzeStream& stream)
  {
    std::string bytes;
    RolledOut loaded;
    // A block that cannot be fetched and one that cannot be parsed end in the same stream error,
    // so no half-read record reaches a face.
    if (!LoadBlock(stream, bytes) || !Attempt([&] { loaded = Read(bytes); }).IsOk())
      throw OzeStreamError("the shape of a flat bend is damaged");
    return std::make_shared<RolledOutData const>(loaded);
  }
  RolledOut value;

private:
  static RolledOut Read(std::string const& bytes)
  {
    std::istringstream block(bytes);
    RolledOut loaded;
    bool isComplete = false;
    BinTools::GetBool(block, isComplete);
    if (isComplete)
      loaded.development = Development::Read(block);
    loaded.skin = RuledSurface::Read(block);
    std::array<gp_XYZ, 3> frame;
    for (gp_XYZ& part : frame)
      for (int i = 1; i <= 3; ++i)
        BinTools::GetReal(block, part.ChangeCoord(i));
    loaded.frame = gp_Ax3(frame[0], frame[1], frame[2]);
    return loaded;
  }
};

TJxAttribType const kRolledOut = register_attrib({.name = "RolledOut", .load = RolledOutData::Load});

}  // namespace

std::optional<RolledOut> RolledOut::Of(TJxFACE const& face)
{
  // A payload that is null or of another type gives no result. The returned copy still shares its
  // development and skin with the attribute, but a changed frame reaches the face only through
  // WriteTo.
  auto const data = std::dynamic_pointer_cast<RolledOutData const>(get_attrib(face, kRolledOut).Data());
  return data ? std::optional(data->value) : std::nullopt;
}

void RolledOut::WriteTo(TJxFACE const& face) const
{
  set_attrib(face, kRolledOut, std::make_shared<RolledOutData const>(*this));
}

void RolledOut::RemoveFrom(TJxFACE const& face)
{
  lose_entity(get_attrib(face, kRolledOut));
}

// No two bends of a sheet lie in one place. Each face that was loaded has a development of its own.
bool RolledOut::IsSameBend(RolledOut const& other) const
{
  // The tolerance serves as a length for the place and as an angle in radians for the X direction.
  // The main direction is not compared.
  return frame.Location().IsEqual(other.frame.Location(), get_resabs()) &&
         frame.XDirection().IsEqual(other.frame.XDirection(), get_resabs());
}

std::optional<BendValues> BendValues::Of(TJxFACE const& face)
{
  BendValues values;
  if (!get_refoldinfo_attrib_data(face, values.inside, values.innerRadius, values.angle, values.kFactor,
                                  values.number))
    return {};
  return values;
}

void BendValues::WriteTo(TJxFACE const& face) const
{
  set_refoldinfo_attrib(face, inside, innerRadius, angle, kFactor, number);
}

StripFrame::StripFrame(TJxFACE const& face, TJxEDGE const& extent)
    : origin(edge_mid_position(extent)), normal(plane_normal(face))
{
  // A coedge has its face on the left, seen against the normal, so this product points into the
  // strip. With normal (0,0,1) and coedge (1,0,0) it is (0,1,0).
  across = normal.crossProduct(coedge_mid_direction(find_coedge(extent, face)));
}

StripFrame::StripFrame(TJxFACE const& face, KyGeLine3d const& line)
    : origin(line.pointOnLine()), normal(plane_normal(face))
{
  // The factors are in this order so that Along() gives back the line's own direction. For
  // direction (1,0,0) and normal (0,0,1), across is (0,-1,0) and normal x across is (1,0,0) again.
  across = line.direction().crossProduct(normal);
}

TJxAttribType const kCameWithBend = register_attrib({"CameWithBend"});

bool LiesBetweenSkins(TopoDS_Shape const& shape, gp_Ax1 const& skin, double thickness)
{
  return std::ranges::all_of(SubShapes(shape, TopAbs_VERTEX), [&](TopoDS_Shape const& vertex) {
    gp_XYZ const point = BRep_Tool::Pnt(TopoDS::Vertex(vertex)).XYZ();
    // Depth counts backwards from the skin, against its direction. With thickness 2, depths 0 and
    // 2 are both 1 from the middle and pass, while depth 3 is 2 from it and fails.
    double const depth = (skin.Location().XYZ() - point).Dot(skin.Direction().XYZ());
    return std::abs(depth - thickness / 2) < thickness / 2 + get_resfit();
  });
}

std::vector<TJxEDGE> ExtentEdgesOf(TJxFACE const& face)
{
  std::vector<TJxEDGE> edges = get_all_edges(face);
  std::erase_if(edges, [](TJxEDGE const& edge) { return !is_unfolded_BendExtent_Edge(edge); });
  return edges;
}

// Sheets that were unfolded apart and then joined may use a number twice, so the place must not speak against
// it. A cut can leave a strip with either of its ends, or with none.
std::vector<TJxFACE> FacesInLineWith(TJxFACE const& face, StripFrame const& frame)
{
  std::optional<BendValues> const values = BendValues::Of(face);
  std::vector<TJxFACE> faces = get_all_faces(get_lump(face));
  // A rolled-out face is matched by its stored frame alone; the bend number plays no part.
  if (std::optional<RolledOut> const rolledOut = RolledOut::Of(face)) {
    std::erase_if(faces, [&](TJxFACE const& other) {
      std::optional<RolledOut> const others = RolledOut::Of(other);
      return !others || !others->IsSameBend(*rolledOut);
    });
    return faces;
  }
  std::erase_if(faces, [&](TJxFACE const& other) {
    std::optional<BendValues> const others = BendValues::Of(other);
    // An end that looks the same way as the frame must lie on the frame's own line, and one that
    // looks back must lie ahead of it. For a bend 5 wide the places are 0 and 5, while a strip
    // with the same number that starts at 40 is refused. The offset between the skins is square to
    // across, so it does not count.
    auto const isEndOfThisBend = [&](TJxEDGE const& extent) {
      StripFrame const there(other, extent);
      double const place = (there.origin - frame.origin).dotProduct(frame.across);
      return there.across.isCodirectionalTo(frame.across)
                 ? std::abs(place) < get_resabs()
                 : there.across.isCodirectionalTo(-frame.across) && place > 0;
    };
    // A strip without extent edges passes the last test, as there is nothing to contradict it. If
    // the given face has no refold data, the list ends up empty.
    return !values || !others || others->number != values->number ||
           !std::ranges::all_of(ExtentEdgesOf(other), isEndOfThisBend);
  });
  return faces;
}

std::optional<std::pair<LineEnd, LineEnd>> SpanAlong(std::vector<TJxFACE> const& faces,
                                                     StripFrame const& frame, double x)
{
  KyGePoint3d const onLine = frame.origin + frame.across * x;
  std::vector<LineEnd> ends;
  for (TJxFACE const& face : faces)
    for (TJxEDGE const& edge : get_all_edges(face)) {
      TJxFACE const side = get_adjacent_face(edge, face);
      // An edge may cross the line several times, and each crossing counts. Gaps and holes between
      // them don't matter, since only the two outermost ends are returned.
      for (gp_XYZ const& passage :
           PassagesThrough(ShapeOf(edge), KyGe::ToOcc(onLine).XYZ(), KyGe::ToOcc(frame.across).XYZ()))
        ends.push_back({KyGe::FromOcc(gp_Pnt(passage)), side});
      // Corners within tolerance are added on their own, so a line through a corner or along an
      // edge still finds its ends. Duplicates do no harm to the minimum and maximum.
      for (KyGePoint3d const& end : {edge_start_position(edge), edge_end_position(edge)})
        if (std::abs((end - onLine).dotProduct(frame.across)) < get_resabs())
          ends.push_back({end, side});
    }
  if (ends.size() < 2)
    return {};
  auto const [first, last] = std::ranges::minmax(
      ends, {}, [&](LineEnd const& end) { return (end.point - onLine).dotProduct(frame.Along()); });
  return std::pair(first, last);
}

std::optional<std::pair<LineEnd, LineEnd>> SpanOfBisector(TJxFACE const& face,
                                                          std::vector<TJxEDGE> const& start,
                                                          std::vector<TJxEDGE> const& end)
{
  auto const boundsFace = [&](TJxEDGE const& edge) { return bool(find_coedge(edge, face)); };
  auto const first = std::ranges::find_if(start, boundsFace), last = std::ranges::find_if(end, boundsFace);
  if (first == start.end() || last == end.end())
    return {};
  StripFrame middle(face, *first);
  StripFrame const other(face, *last);
  // Points equally far from both ends satisfy one linear equation, whose normal is the difference
  // of the two across vectors. The distance passed below is that equation solved from the first
  // origin. For facing ends 10 apart the slope has length 2, and the line lies at 10 / 2 = 5.
  KyGeVector3d const slope = middle.across - other.across;
  middle.across = slope.normal();
  return SpanAlong({face}, middle, (middle.origin - other.origin).dotProduct(other.across) / slope.length());
}

}  // namespace tjx::occ

bool tjx::is_unfolded_bend_face_entity(TJxFACE const& face)
{
  return static_cast<bool>(get_attrib(face, get_ATTRIB_TJX_UnfoldedBend_TYPE()));
}

bool tjx::are_of_one_bend(TJxENTITY const& strip, TJxENTITY const& other)
{
  // As soon as one of the two is planar, only the refold numbers decide, and both must have them.
  if (is_PlanarFace(strip) || is_PlanarFace(other)) {
    auto const bend = occ::BendValues::Of(TJxFACE(strip)), next = occ::BendValues::Of(TJxFACE(other));
    return bend && next && bend->number == next->number;
  }
  auto const facesBeyond = [](TJxENTITY const& face) {
    std::set<TJxFACE> beyond;
    for (TJxEDGE const& edge : get_all_edges(face))
      if (is_LinearEdge(edge))
        beyond.insert(get_adjacent_face(edge, TJxFACE(face)));
    return beyond;
  };
  std::set<TJxFACE> const ends = facesBeyond(other);
  // Two strips of one bend, parted by a cut, still meet the same two faces across their straight
  // edges. One shared face is not enough, because neighbouring bends on one plate have that too.
  if (std::ranges::count_if(facesBeyond(strip), [&](TJxFACE const& end) { return ends.contains(end); }) < 2)
    return false;
  // The round end of a slot has no twin.
  return std::ranges::any_of(get_all_adjacent_faces(TJxFACE(strip)), [&](TJxFACE const& side) {
    return std::ranges::any_of(get_all_adjacent_faces(side), [&](TJxFACE const& twin) {
      return !is_PlanarFace(twin) && is_offset_face(TJxFACE(strip), twin);
    });
  });
}

bool tjx::GetBendJunctionEdges(TJxFACE const& flatBend, TJxEDGE& first, TJxEDGE& second,
                               std::vector<KyGePlane>& planes, std::vector<KyGeVector3d>& directions)
{
  first = second = {};
  std::vector<TJxEDGE> const extents = occ::ExtentEdgesOf(flatBend);
  if (extents.empty())
    return false;

  // On equal orders the extent that comes first in the list wins.
  first = std::ranges::min(extents, {}, [](TJxEDGE const& extent) {
    std::int32_t order = 0;
    get_generic_info_attrib(extent, TJxUnfold::s_TJX_JunctionOrderAttribName, &order);
    return order;
  });
  KyGeVector3d const across = occ::StripFrame(flatBend, first).across;
  // The second edge is the first one found that looks back towards the first. It stays null when a
  // cut has taken that end, and the result is still true.
  for (TJxEDGE const& extent : extents)
    if (!second && occ::StripFrame(flatBend, extent).across.dotProduct(across) < 0)
      second = extent;

  // Both planes take their normal from the first edge, so they face the same way. The vectors are
  // appended to, not cleared, and stay untouched when there are no extents.
  for (TJxEDGE const& edge : {first, second})
    if (edge) {
      planes.emplace_back(edge_mid_position(edge), across);
      directions.push_back(edge_mid_direction(edge));
    }
  return true;
}
