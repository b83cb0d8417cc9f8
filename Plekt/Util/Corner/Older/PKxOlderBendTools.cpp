// All tools of a bend are cut from a ring that reaches from just before its end and its outline to just
// beyond both. So its other end is never touched.
#include <algorithm>
#include <numbers>

#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxBendTools.h"
#include "host/wd/WDxFeatureMarks.h"
#include "host/wd/WDxNameUtil.h"

namespace PKxOlderCorner {
namespace {

// Wide enough for a boolean to tell apart, and too narrow to hold a hole.
constexpr double kMargin = 10 * tjx::get_resfit();
constexpr std::uint32_t kRingSide = 2;  // of both its sides

// From the plate to the flange.
std::vector<TJxFACE> FacesAtEnd(Bend const& bend)
{
  std::vector<TJxFACE> faces;
  TJxVERTEX vertex = bend.vertex;
  for (TJxCOEDGE coedge = tjx::get_adjacent_coedge(tjx::find_coedge(bend.edge, bend.face), vertex);
       coedge && !tjx::is_blend_smooth(tjx::get_edge(coedge));
       coedge = tjx::get_adjacent_coedge(coedge, vertex)) {
    if (TJxFACE const face = tjx::get_face(tjx::get_partner_coedge(coedge));
        !PKxCornerUtil::ContainsFace(faces, face))
      faces.push_back(face);
    vertex = tjx::get_other_vertex(coedge, vertex);
  }
  return faces;
}

double LeastAdvance(Bend const& bend, TJxENTITY const& entity)
{
  return bend.Advance(tjx::get_entity_extrema(entity, -bend.along));
}

double MostAdvance(Bend const& bend, TJxENTITY const& entity)
{
  return bend.Advance(tjx::get_entity_extrema(entity, bend.along));
}

// Both are square, at the same place: by far the commonest case.
bool EndsOn(Bend const& bend, TJxBODY const& outline)
{
  auto const isAtVertex = [&](TJxFACE const& face) {
    return tjx::plane_normal(face).isParallelTo(bend.along) &&
           std::abs(bend.Advance(tjx::plane_point(face))) < tjx::get_resabs();
  };
  return std::ranges::all_of(FacesAtEnd(bend), isAtVertex) &&
         std::ranges::all_of(tjx::get_all_faces(outline), isAtVertex);
}

// A bend's end as it is and as it is to be, in the ring that holds both.
struct Zone {
  BLxResult Build(Bend const& bend, TJxBODY const& wanted)
  {
    endFaces = FacesAtEnd(bend);
    if (endFaces.empty() || tjx::get_all_faces(wanted).empty())
      return PKxCode::kNotFound;
    if (LeastAdvance(bend, wanted) < LeastAdvance(bend, bend.face) + 2 * kMargin)
      return BLxError(PKxCode::kReliefSeversFlange, kSource);

    BLxResult result = tjx::make_sheet_from_face(endFaces.front(), end);
    for (std::size_t i = 1; i < endFaces.size(); ++i) {
      TJxBODY more;
      result.KeepFirst(tjx::make_sheet_from_face(endFaces[i], more));
      result.KeepFirst(tjx::unite(more, end));
    }
    result.KeepFirst(tjx::reverse_body(end));
    if (!result.KeepFirst(tjx::copy_body(wanted, outline)).IsOk())
      return result;
    tjx::adjust_face_normal(outline, -bend.along);
    if (tjx::find_no_combine_attrib(endFaces.front()))
      tjx::set_no_combine_attrib(tjx::get_all_faces(outline));

    // A face at the end may go on far beyond the bend; its edges on the bend don't.
    double from = LeastAdvance(bend, outline);
    for (TJxFACE const& face : endFaces) {
      for (TJxEDGE const& edge : tjx::find_common_edges(bend.face, face))
        from = std::min(from, LeastAdvance(bend, edge));
    }
    double const to = std::max(MostAdvance(bend, outline), MostAdvance(bend, end));
    return tjx::make_bend_ring(bend.face, bend.thickness, bend.At(from - kMargin), bend.At(to + kMargin),
                               ring);
  }

  BLxResult Cut(Bend const& bend, Tools& tools) const
  {
    return tjx::BuildBendToolbodies(ring, end, outline, bend.along, tools.addition, tools.removal);
  }

  // An outline that crosses the end would be left in two faces, one of each tool. Then all of the end goes,
  // and comes back.
  BLxResult CutWithOneWall(Bend const& bend, Tools& tools) const
  {
    BLxResult result = Cut(bend, tools);
    if (!tools.addition || !tools.removal)
      return result;
    result = tjx::getBendToolBody(ring, end, tools.removal);
    return result.KeepFirst(tjx::getBendToolBody(ring, outline, tools.addition));
  }

  // The tools of the other kind are dropped.
  BLxResult CutOne(Bend const& bend, TJxBODY Tools::*kind, Tools& tools) const
  {
    Tools both;
    BLxResult const result = Cut(bend, both);
    tools.*kind = both.*kind;
    return result;
  }

  std::vector<TJxFACE> endFaces;
  TJxBODY end, outline, ring;
};

// What goes on with a face of the bend takes its name.
void NameAfterBend(Zone const& zone, Bend const& bend, std::uint32_t number, Workshop const& shop)
{
  for (TJxFACE const& face : tjx::get_all_faces(zone.outline))
    shop.tags.TagFlangeModifiedFace(face, zone.endFaces.front());
  TJxFACE const twin = tjx::find_partner_face(bend.face, bend.edge, bend.thickness);
  for (TJxFACE const& face : tjx::get_all_faces(zone.ring)) {
    if (tjx::is_PlanarFace(face))
      shop.TagLateral(face, number, kRingSide);
    else
      shop.tags.TagFlangeModifiedFace(
          face, tjx::IsInnerCylinder(face) == tjx::IsInnerCylinder(bend.face) ? bend.face : twin);
  }
}

// The whole end of the bend goes, and comes back with its outline.
BLxResult BuildBendToolBodiesFromCylinder(Zone const& zone, Bend const& bend, Tools& tools)
{
  BLxResult result = tjx::getBendToolBody(zone.ring, zone.outline, tools.addition);
  result.KeepFirst(tjx::ExtractBendFromCylinder(bend.face, bend.thickness, tools.removal));
  return result.IsOk() ? tjx::intersect(zone.ring, tools.removal) : result;
}

// How far the early tool reaches from the bend's end: as far as the plate and the flange both do. Under a
// relief only its sign counts.
double EarlyReach(Corner const& corner, Bend const& bend, double plateEnd, double flangeEnd,
                  PKxReliefType::Value type)
{
  bool const plateStays = std::abs(plateEnd) < tjx::get_resabs(),
             flangeStays = std::abs(flangeEnd) < tjx::get_resabs();
  bool const isSquare = PKxCornerUtil::IsSquareRelief(type);
  if (isSquare || PKxCornerUtil::IsRoundRelief(type)) {
    double const size = corner.settings.relief.size;
    double const radius = size / 2 * (isSquare ? std::numbers::sqrt2 : 1);
    if (plateStays || flangeStays || bend.start.distanceTo(corner.base->reliefCentre) < radius)
      return -size;
  } else if (type != PKxReliefType::kCornerTrimToBend && plateStays != flangeStays) {
    return plateStays ? flangeEnd : plateEnd;
  }
  return std::min(plateEnd, flangeEnd);
}

}  // namespace

BLxResult BuildBendReliefToolBodies(Bend const& bend, TJxBODY const& outline, std::int32_t birthday,
                                    std::uint32_t number, Workshop& shop, Tools& tools)
{
  if (birthday >= Since::kFlangeNames && EndsOn(bend, outline))
    return {};
  Zone zone;
  if (BLxResult built = zone.Build(bend, outline); !built.IsOk())
    return built;
  if (birthday >= Since::kFlangeNames) {
    NameAfterBend(zone, bend, number, shop);
    return zone.CutWithOneWall(bend, tools);
  }
  if (BLxResult cut = BuildBendToolBodiesFromCylinder(zone, bend, tools); !cut.IsOk())
    return cut;
  for (TJxBODY const& tool : {tools.removal, tools.addition}) {
    WDxNameUtil::StripAttribs(tool);
    NoteTurn(tool, bend);
    PKxNameUtil::TagCornerReliefToolBody(shop.feature, tool, -bend.across, bend.Turn() * -bend.across, number,
                                         false, false, PKxReliefType::kCornerTrimToBend, 0, 0);
  }
  return {};
}

void NoteTurn(TJxBODY const& tool, Bend const& bend)
{
  WDxFeatureMarks::SetFeatureOrientationCurve(
      tjx::get_all_faces(tool),
      KyGeCircArc3d(bend.axis.pointOnLine(), bend.axis.direction(), bend.innerRadius + bend.thickness));
}

BLxResult BuildCornerReliefToolBody(Corner const& corner, Bend const& bend, Side const& flange,
                                    KyGePoint3d const& cornerPoint, std::optional<std::size_t> side,
                                    Workshop& shop, Tools& tools)
{
  PKxReliefType::Value const type = side ? corner.settings.relief.type : PKxReliefType::kCornerTrimToBend;
  double const reach = EarlyReach(corner, bend, bend.Advance(cornerPoint), bend.AdvanceOf(flange), type);
  if (!corner.settings.usesCornerTool || std::abs(reach) < tjx::get_resabs())
    return {};

  TJxBODY outline;
  BLxResult result = type == PKxReliefType::kCornerTrimToBend
                         ? BuildSquareEnd(bend, reach, outline)
                         : BuildCornerReliefBody(corner, *side, cornerPoint, outline);
  Zone zone;
  if (!result.IsOk() || !result.KeepFirst(zone.Build(bend, outline)).IsOk())
    return result;
  TJxBODY Tools::*const kind = reach > 0 ? &Tools::addition : &Tools::removal;
  result = zone.CutOne(bend, kind, tools);
  PKxNameUtil::TagCornerToolBody(shop.feature, tools.*kind, -bend.across, bend.Turn() * -bend.across,
                                 shop.counter, false);
  NoteTurn(tools.*kind, bend);
  return result;
}

BLxResult BuildCornerCapBody(Bend const& bend, TJxBODY const& patch, Settings const& settings, Workshop& shop,
                             Tools& tools)
{
  if (!patch || (!tools.addition && !tools.removal))
    return {};
  Zone zone;
  if (BLxResult built = zone.Build(bend, patch); !built.IsOk())
    return built;
  shop.TagExtruded(zone.ring, tools.addition ? bend.along : -bend.along);
  shop.TagAllLateral(zone.outline);

  Tools capped;
  TJxBODY Tools::*const kind = tools.addition ? &Tools::addition : &Tools::removal;
  BLxResult const result = zone.CutOne(bend, kind, capped);
  SetSmoothBendEdgeOnIntcurveEdges(capped.*kind, settings.transition);
  if (result.IsOk())
    tools = capped;
  return result;
}

TJxBODY TrimCornerPatch(Bend const& bend, TJxBODY const& patch)
{
  BLxResultMessageParent attempt;
  TJxBODY within, area;
  BLxResult result =
      tjx::make_bend_ring(bend.face, bend.thickness, bend.At(LeastAdvance(bend, patch) - kMargin),
                          bend.At(MostAdvance(bend, patch) + kMargin), within);
  result.KeepFirst(tjx::copy_body(patch, area));
  result.KeepFirst(tjx::make_body_2d(area));
  result.KeepFirst(tjx::intersect(area, within));
  attempt.AbortMessages();
  return result.IsOk() ? within : TJxBODY();
}

}  // namespace PKxOlderCorner
