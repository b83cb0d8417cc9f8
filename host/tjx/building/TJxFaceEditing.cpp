#include "host/tjx/building/TJxFaceEditing.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Tool.hxx>
#include <GeomLib.hxx>
#include <Geom_BoundedSurface.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>
#include <map>
#include <ranges>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/local/Excerpt.h"
#include "host/tjx/occ/queries/Integrals.h"
#include "host/tjx/occ/queries/Survey.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using namespace occ;

namespace {

TopoDS_Shape SolidIfClosed(TopoDS_Shape const& sewn)
{
  if (sewn.ShapeType() != TopAbs_SHELL || !BRep_Tool::IsClosed(sewn))
    return sewn;
  TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(sewn));
  Require(BRepLib::OrientClosedSolid(solid));
  return solid;
}

// The prism over the face is added to its solid, or taken from it. Answers the face where it is then.
TJxFACE MoveFace(TJxFACE const& face, KyGeVector3d const& way)
{
  Require(is_PlanarFace(face), code::kWrongOperand);
  for (TJxCOEDGE const& coedge : get_all_coedges(face))
    Require(coedge_mid_normal(get_partner_coedge(coedge)).isPerpendicularTo(way), code::kWrongOperand);

  TJxBODY const solid = get_body(face);
  KyGePoint3d const target = average_point(face) + way;
  TJxBODY prism;
  Require(make_sheet_from_face(face, prism, PartitionOf(face)));
  for (TJxENTITY const& entity : get_all_entities(prism))
    RecordOf(entity)->marks.clear();
  Require(sweep_profile_vec(prism, way));
  CopyMarks(*RecordOf(face), *RecordOf(find_face_at_point(prism, target, get_resabs())));

  Require(boolean(prism, solid, plane_normal(face).dotProduct(way) > 0 ? Bool_unite : Bool_subtract));
  TJxFACE moved = find_face_at_point(solid, target, get_resabs());
  Require(bool(moved));
  return moved;
}

// A sheet on the patch's surface, with its marks, that goes on by so much on all sides.
TJxBODY Extended(TJxFACE const& patch, double margin)
{
  TJxBODY sheet;
  TJxFACE face;
  Handle(Geom_BoundedSurface) surface =
      Handle(Geom_BoundedSurface)::DownCast(SurfaceOf(ShapeOf(patch))->Copy());
  if (is_PlanarFace(patch)) {
    Require(make_unbounded_planar_face({plane_point(patch), plane_normal(patch)}, false, face, sheet));
  } else if (margin == 0 || !surface) {
    Require(make_sheet_from_face(patch, sheet));
  } else {
    for (bool const inU : {true, false})
      for (bool const after : {true, false})
        GeomLib::ExtendSurfByLength(surface, margin, 1, inU, after);
    sheet = MakeBody(BRepBuilderAPI_MakeFace(surface, Precision::Confusion()).Face());
  }
  CopyMarks(*RecordOf(patch), *RecordOf(get_all_faces(sheet).front()));
  return sheet;
}

void CutOffBeyond(TJxBODY const& sheet, KyGePoint3d const& onSheet, KyGeVector3d const& outward,
                  TJxBODY const& solid)
{
  if (face_normal(get_all_faces(sheet).front(), onSheet).dotProduct(outward) > 0)
    Require(reverse_body(sheet));
  bool changed = false;
  Require(subtract(sheet, solid, changed));
  std::vector<TJxENTITY> faulty;
  Require(check_entity(solid, faulty));
  Require(changed && faulty.empty() && get_all_lumps(solid).size() == 1, code::kSheetDoesNotPart);
}

void ReplaceEnd(TJxFACE const& end, TJxFACE const& patch)
{
  TJxBODY const solid = get_body(end);
  KyGeVector3d const outward = plane_normal(end);
  BBox const box = get_entity_box(patch);
  double const size = box.minPoint.distanceTo(box.maxPoint);
  double const reach = (get_entity_extrema(patch, outward) - plane_point(end)).dotProduct(outward);
  TJxFACE const pushed = MoveFace(end, outward * (std::max(reach, 0.0) + 2 * size));

  // The patch's own border is exact where it lies on the solid, so it is extended no more than need be.
  for (double const share : {0.0, 0.05, 0.5, 2.0}) {
    auto const cut = [&] {
      CutOffBeyond(Extended(patch, share * size), average_point(patch), outward, solid);
    };
    if (Operate({solid}, cut).IsOk()) {
      Require(!pushed, code::kSheetDoesNotPart);
      return;
    }
  }
  Fail(code::kSheetDoesNotPart);
}

}  // namespace

BLxResult stitch(TJxBODY const& body, TJxBODY const& sheet)
{
  return Operate([&] {
    RequireAlive(body);
    RequireAlive(sheet);
    Require(body != sheet, code::kWrongOperand);
    Change change{CompoundOf({ShapeOf(body), ShapeOf(sheet)}), {}, {sheet}};
    Unshare(change);

    auto const sewing = std::make_shared<BRepBuilderAPI_Sewing>(kGap);
    for (TopoDS_Shape const& face : SubShapes(change.shape, TopAbs_FACE))
      sewing->Add(face);
    sewing->Perform();
    change.shape = SolidIfClosed(sewing->SewedShape());
    change.history.Then([sewing](TopoDS_Shape const& old, Shapes& successors) {
      TopoDS_Shape const sewn = sewing->ModifiedSubShape(old);
      successors.push_back(old.ShapeType() == TopAbs_FACE ? sewing->Modified(old) : sewn);
    });
    Settle(body, change);
  });
}

BLxResult move_faces(std::vector<TJxFACE> const& faces, KyGeMatrix3d const& translation)
{
  TJxBODY const solid = faces.empty() ? TJxBODY() : get_body(faces.front());
  return Operate({solid}, [&] {
    RequireAlive(solid);
    KyGeVector3d const way = (translation * KyGePoint3d::kOrigin).asVector();
    Require(translation.isEqualTo(KyGeMatrix3d::translation(way)), code::kWrongOperand);
    for (TJxFACE const& face : faces) {
      Require(get_body(face) == solid, code::kWrongOperand);
      MoveFace(face, way);
    }
  });
}

BLxResult sort_holes(TJxFACE const& face, std::vector<AppliedTool> const& tools)
{
  return Operate([&] {
    RequireAlive(face);
    TJxBODY const body = get_body(face);
    Topology const& topology = *BodyOf(body)->topology;
    Boxes reaches;
    for (AppliedTool const& tool : tools)
      reaches.emplace_back(KyGe::ToOcc(tool.box.minPoint), KyGe::ToOcc(tool.box.maxPoint));
    // Holes that no tool has reached have 0. An opening may lie within the box of another hole, but near no
    // other edge.
    auto const rankOf = [&](TopoDS_Shape const& hole) {
      Bnd_Box whole, edge;
      for (TopoDS_Iterator its(hole); its.More(); its.Next())
        whole.Add(edge = Survey::Of(topology).EdgeReach(topology.IndexOf(its.Value())));
      for (int turn = static_cast<int>(tools.size()); turn > 0; --turn)
        if (bool const isOpening = tools[turn - 1].makesOpenings;
            !reaches[turn - 1].IsOut(isOpening ? edge : whole))
          return isOpening ? turn : -turn;
      return 0;
    };

    TopoDS_Face const skin = TopoDS::Face(ShapeOf(face).Oriented(TopAbs_FORWARD));
    TopoDS_Shape const outline = OuterWireOf(skin);
    std::multimap<int, TopoDS_Shape> holes;
    for (TopoDS_Iterator wire(skin); wire.More(); wire.Next())
      if (!wire.Value().IsSame(outline))
        holes.emplace(rankOf(wire.Value()), wire.Value());
    Shapes wires{outline};
    std::ranges::copy(holes | std::views::values, std::back_inserter(wires));
    Change change{topology.shape};
    Mend(change,
         [&](BRepTools_ReShape& reshaper) { reshaper.Replace(skin, WithHoles(skin.EmptyCopied(), wires)); });
    Settle(body, change);
  });
}

BLxResult tweak_extend_faces(std::vector<TJxFACE> const& outgoing, std::vector<TJxFACE> const& incoming)
{
  TJxReplaceFace replacement;
  replacement.SetBlankBody(outgoing.empty() ? TJxBODY() : get_body(outgoing.front()));
  replacement.AddOutgoingFaces(outgoing);
  replacement.AddIncomingFaces(incoming);
  return replacement.compute_3phases();
}

}  // namespace tjx

void TJxReplaceFace::AddOutgoingFaces(std::vector<TJxFACE> const& faces)
{
  m_outgoing.insert(m_outgoing.end(), faces.begin(), faces.end());
}

void TJxReplaceFace::AddIncomingFaces(std::vector<TJxFACE> const& faces)
{
  m_incoming.insert(m_incoming.end(), faces.begin(), faces.end());
}

BLxResult TJxReplaceFace::compute_3phases()
{
  using namespace tjx;
  return Operate({m_blank}, [&] {
    RequireAlive(m_blank);
    std::erase_if(m_incoming, [&](TJxFACE const& face) { return get_body(face) == m_blank; });
    Require(m_incoming.size() == m_outgoing.size(), code::kWrongOperand);
    for (std::size_t i = 0; i < m_outgoing.size(); ++i) {
      Require(m_incoming[i] && get_body(m_outgoing[i]) == m_blank, code::kWrongOperand);
      ReplaceEnd(m_outgoing[i], m_incoming[i]);
    }
  });
}

bool TJxLoft::has_def() const
{
  return m_first && m_second &&
         !tjx::coedge_mid_position(m_first).isEqualTo(tjx::coedge_mid_position(m_second));
}

BLxResult TJxLoft::build_loft_body(TJxBODY& sheet) const
{
  using namespace tjx;
  return Produce(sheet, [&] {
    Require(has_def(), code::kNothing);
    auto const span = [&](KyGePoint3d const& fromStart, KyGePoint3d const& fromEnd) {
      return coedge_start_position(m_first).distanceTo(fromStart) +
             coedge_end_position(m_first).distanceTo(fromEnd);
    };
    KyGePoint3d const start = coedge_start_position(m_second), end = coedge_end_position(m_second);
    TJxBODY rail, ruled;
    Require(make_ewire(std::vector{m_second}, rail));
    if (span(end, start) < span(start, end))
      Require(reverse_wire(rail));
    Require(create_ruled_net_surface(m_first, get_all_coedges(rail).front(), ruled));
    return ruled;
  });
}
