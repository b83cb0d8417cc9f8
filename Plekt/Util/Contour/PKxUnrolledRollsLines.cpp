// The lines that show a contour roll on the blank.

#include <algorithm>
#include <cmath>

#include "Plekt/Util/Contour/PKxUnrolledRolls.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxTagMgrUnfolder.h"

namespace {

using Faces = std::vector<TJxFACE>;

constexpr std::int32_t kRollCentreLine = 4;  // the kind in its record
constexpr double kNominalKFactor = 0.44;     // a roll has none, but the record needs one

// Empty when it has no length.
TJxEDGE NewLine(KyGePoint3d const& start, KyGePoint3d const& end, TJxBODY const& beside)
{
  TJxBODY wire;
  if (start.isEqualTo(end) ||
      !tjx::build_wire(false, {start, end}, {}, wire, tjx::PartitionOf(beside)).IsOk())
    return {};
  return tjx::get_all_edges(wire).front();
}

KyGePlane PlaneOf(Faces const& skin)
{
  return {tjx::plane_point(skin.front()), tjx::plane_normal(skin.front())};
}

// Draws where a plane cuts a copy of the roll's faces.
class CentreLineMaker {
public:
  CentreLineMaker(TJxBODY const& flat, Faces const& front, Faces const& back, WDxTagMgrUnfoldBendLine& names)
      : m_flat(flat), m_front(PlaneOf(front)), m_back(PlaneOf(back)), m_names(names)
  {
  }

  // The plane comes by value because it is first moved from where the roll lay before the
  // unfolding to its place on the blank, and only then cuts the faces.
  void Draw(KyGePlane plane, WDxFeatureTag const& roll, std::vector<TJxBODY>& wires) const
  {
    Faces const skins = SkinsOf(roll, m_flat);
    // The search stops at the first face that yields a matrix, which then serves the whole roll.
    KyGeMatrix3d motion;
    (void)std::ranges::any_of(
        skins, [&](TJxFACE const& face) { return tjx::get_transfromation_matrix(face, motion); });
    plane.transformBy(motion);

    // Imprinting splits faces, so it works on a copy and the blank stays whole. The roll's faces
    // are looked up again there, since those in skins belong to the flat body.
    TJxBODY copy;
    std::vector<TJxEDGE> cuts;
    if (!tjx::copy_body(m_flat, copy).IsOk() ||
        !tjx::imprint_faces(copy, plane, SkinsOf(roll, copy), cuts).IsOk())
      return;
    std::vector<TJxVERTEX> ends;
    for (TJxEDGE const& cut : cuts)
      if (TJxEDGE const line = LineAlong(cut, roll)) {
        wires.push_back(tjx::get_body(line));
        ends.insert(ends.end(), {tjx::get_start_vertex(line), tjx::get_end_vertex(line)});
      }
    // The cut runs along the cross product of the two normals: a plane facing x and a skin facing
    // z give a line along y. The sign only turns the order of the ends around.
    BridgeHoles(skins, ends, plane.normal().crossProduct(m_front.normal()), wires);
  }

private:
  bool IsSkin(TJxFACE const& face) const { return tjx::plane_normal(face).isParallelTo(m_front.normal()); }

  Faces SkinsOf(WDxFeatureTag const& roll, TJxBODY const& body) const
  {
    Faces faces;
    GYxFeatureUtil::GetFeatureFaces(body, roll, faces);
    std::erase_if(faces, [&](TJxFACE const& face) { return !IsSkin(face); });
    return faces;
  }

  static void BridgeHoles(Faces const& skins, std::vector<TJxVERTEX> ends, KyGeVector3d const& along,
                          std::vector<TJxBODY>& wires)
  {
    // Puts the ends in order along the line, whatever cut they came from. Where a hole breaks a
    // line from 0 to 10, they may come as 0, 4, 6, 10, with 4 and 6 on the hole's rim.
    std::ranges::sort(ends, {}, [&](TJxVERTEX const& end) {
      return (tjx::get_position(end) - KyGePoint3d()).dotProduct(along);
    });
    for (TJxFACE const& skin : skins) {
      if (tjx::get_all_loops(skin).size() == 1)
        continue;
      KyGePlane const level(tjx::plane_point(skin), tjx::plane_normal(skin));
      std::vector<TJxVERTEX> onSkin;
      // The ends of both skins come mixed; only those in this skin's plane can lie on its loops.
      std::ranges::copy_if(ends, std::back_inserter(onSkin), [&](TJxVERTEX const& end) {
        return level.distanceTo(tjx::get_position(end)) < tjx::get_resabs();
      });
      if (TJxBODY const bridges = tjx::add_edge_between_vertices_on_same_inner_loop(skin, onSkin))
        wires.push_back(bridges);
    }
  }

  TJxFACE SideFaceAt(TJxVERTEX const& vertex) const
  {
    // Leaves the faces at the vertex that aren't skins. Where there are none, the result is a null
    // face.
    Faces faces = tjx::get_all_faces(vertex);
    std::erase_if(faces, [&](TJxFACE const& face) { return IsSkin(face); });
    return faces.empty() ? TJxFACE() : faces.back();
  }

  TJxEDGE LineAlong(TJxEDGE const& cut, WDxFeatureTag const& roll) const
  {
    // The start alone decides the skin, and whatever isn't on the front is taken to be on the
    // back. Projecting both ends then puts the line in that plane.
    bool const onFront = m_front.distanceTo(tjx::edge_start_position(cut)) < tjx::get_resabs();
    KyGePlane const& skin = onFront ? m_front : m_back;
    TJxEDGE const line = NewLine(tjx::edge_start_position(cut).orthoProject(skin),
                                 tjx::edge_end_position(cut).orthoProject(skin), m_flat);
    if (!line)
      return {};
    // The side faces come from the ends of the cut, because the line's own vertices belong to a
    // bare wire.
    m_names.TagRollCenterline(roll, tjx::get_start_vertex(line), tjx::get_end_vertex(line),
                              SideFaceAt(tjx::get_start_vertex(cut)), SideFaceAt(tjx::get_end_vertex(cut)),
                              line, onFront);

    tjx::TJxBendLine record{
        .up = true, .number = 0, .farFace = !onFront, .kFactor = kNominalKFactor, .kind = kRollCentreLine};
    TJxFACE const face = tjx::get_face(cut);
    // The call fills in the radius and angle. The role is asked for but not used, and the angle
    // loses its sign, so -1.5 becomes 1.5.
    if (std::int32_t role = 0; tjx::get_contour_roll_data(
            face, tjx::get_contour_roll_face_robustID_data(face), role, record.radius, record.angle))
      record.angle = std::abs(record.angle);
    tjx::set_bend_centerline_data(line, record);
    return line;
  }

  TJxBODY m_flat;
  KyGePlane m_front, m_back;
  WDxTagMgrUnfoldBendLine& m_names;
};

}  // namespace

void MakeRollExtentWires(PKxUnrolledRolls::EdgeLists const& junctions, TJxBODY const& flat,
                         WDxTagMgrUnfoldBendLine& names, std::vector<TJxBODY>& wires)
{
  for (std::vector<TJxEDGE> const& junction : junctions)
    for (TJxEDGE const& edge : junction) {
      // An edge that is no longer in the flat body gets no line. The empty entries of shared ends
      // simply add nothing.
      TJxEDGE const line = tjx::get_body(edge) == flat
                               ? NewLine(tjx::edge_start_position(edge), tjx::edge_end_position(edge), flat)
                               : TJxEDGE();
      if (!line)
        continue;
      names.TagRollExtent(edge, tjx::get_start_vertex(line), tjx::get_end_vertex(line),
                          tjx::get_all_faces(tjx::get_start_vertex(edge)),
                          tjx::get_all_faces(tjx::get_end_vertex(edge)), line);
      tjx::set_roll_extent(line);
      wires.push_back(tjx::get_body(line));
    }
}

void MakeRollCenterlines(PKxUnrolledRolls const& rolls, TJxBODY const& flat, TJxUnfold const& unfolder,
                         WDxTagMgrUnfoldBendLine& names, std::vector<TJxBODY>& wires)
{
  Faces front, back;
  unfolder.get_front_faces(front);
  unfolder.get_back_faces(back);
  for (Faces* skin : {&front, &back})
    std::erase_if(*skin, std::not_fn(tjx::is_PlanarFace));
  // The maker takes its planes from the first face of each skin, so one empty list means no lines
  // at all.
  if (front.empty() || back.empty())
    return;
  CentreLineMaker const maker(flat, front, back, names);
  // Plane and feature are paired by index, so NoteFlatRoll has to add one of each for a roll.
  for (std::size_t i = 0; i < rolls.centrePlanes.size(); ++i)
    maker.Draw(rolls.centrePlanes[i], rolls.features[i], wires);
}
