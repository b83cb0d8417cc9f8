// A row of vents across a bend is one opening many times. What the first has cost, its clipping at the bend
// lines and the union of its pieces, the others needn't: they get a copy of its tool.
//
//        .-.   .-.   .-.
//     ---|-|---|-|---|-|------  bend line      way
//     ---|-|---|-|---|-|------  bend line     ---->
//        '-'   '-'   '-'
//
// That is right where the walk comes over the same faces, and all borders that either outline comes near are
// straight, run along the way from one to the other, and past both.
#include <map>
#include <optional>

#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxBooleanWays.h"
#include "host/tjx/building/TJxBooleans.h"
#include "host/tjx/queries/TJxApart.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrCut.h"

namespace {

using Numbers = WDxCutXBendNameUtil::Numbers;

// In one boolean: one by one the time would grow with the square of their number.
BLxResult UniteAll(std::vector<TJxBODY> const& pieces, TJxBODY& tool)
{
  if (pieces.size() > 1) {
    // They touch at the bend lines. Where they do more, every piece is cut by its neighbours.
    tjx::BooleanWays const ways(tjx::BooleanWays::kGlueOrWhole);
    TJxBODY const others = tjx::make_body();
    if (!tjx::combine_bodies({pieces.begin() + 1, pieces.end()}, others).IsOk() ||
        !tjx::unite(others, pieces.front()).IsOk())
      return PKxCode::kNotFound;
  }
  tool = pieces.empty() ? TJxBODY() : pieces.front();
  return {};
}

bool RunsPast(TJxEDGE const& edge, PKxCutOutline const& outline, KyGeMatrix3d const& carry,
              KyGeVector3d const& way)
{
  KyGePoint3d const start = tjx::edge_start_position(edge);
  KyGeVector3d const course = tjx::edge_end_position(edge) - start;
  return tjx::is_LinearEdge(edge) && course.isParallelTo(way, kResolution) &&
         std::ranges::all_of(outline.Corners(), [&](KyGePoint3d const& corner) {
           double const along = (carry * corner - start).dotProduct(course.normal());
           return along > tjx::get_resfit() && along < course.length() - tjx::get_resfit();
         });
}

// By y alone: both lie alike along x.
bool LiesBetweenEnds(PKxCutOutline const& outline, KyGeMatrix3d const& carry, PKxBendCrossing const& bend)
{
  BBox const box = outline.BoxAt(bend.Frame().inverse() * carry), strip = bend.Strip();
  return box.minPoint.y > strip.minPoint.y + tjx::get_resfit() &&
         box.maxPoint.y < strip.maxPoint.y - tjx::get_resfit();
}

bool Meets(PKxCutOutline const& outline, KyGeMatrix3d const& carry, PKxBendCrossing const& bend)
{
  BBox strip = bend.Strip(), box = outline.BoxAt(bend.Frame().inverse() * carry);
  box.minPoint.z = box.maxPoint.z = strip.minPoint.z = strip.maxPoint.z = 0;
  return BoxesOverlap(box, strip);
}

// None where one number would stand for two.
std::optional<std::map<Numbers, Numbers>> Renumbering(PKxCutOutline const& from, PKxCutOutline const& to)
{
  std::map<Numbers, Numbers> numbers, derived;
  for (std::size_t i = 0; i < from.Numbers().size(); ++i) {
    Numbers const &its = from.Numbers()[i], &mine = to.Numbers()[i];
    if (numbers.try_emplace(its, mine).first->second != mine)
      return {};
    derived.emplace(WDxCutXBendNameUtil::NumbersAfter(its), WDxCutXBendNameUtil::NumbersAfter(mine));
  }
  numbers.merge(derived);
  return numbers;
}

}  // namespace

bool PKxCutXBendUtil::MeetsPlainSheet(PKxCutOutline const& outline, PKxCutXBendFaceInfo const& at,
                                      PKxBendCrossing const* bend) const
{
  if (at.depth > 0)
    return false;
  if (bend)
    return !Meets(outline, at.carry, *bend) ||
           bend->IsPlainWithin(outline.BoxAt(bend->Frame().inverse() * at.carry));
  return !m_known.patches.at(at.face).IsParted() && !MeetsFloor(at, outline.BoxAt(at.carry));
}

bool PKxCutXBendUtil::Repeats(Opening const& opening, Opening const& former, KyGeVector3d const& way)
{
  PKxCutOutline const &here = opening.outline, &there = former.outline;
  auto const isAlikeOnBend = [&](PKxBendCrossing const& bend, KyGeMatrix3d const& carry) {
    bool const meets = Meets(here, carry, bend);
    return meets == Meets(there, carry, bend) &&
           (!meets || ((carry * way).isEqualTo(way) && bend.along.isParallelTo(way, kResolution) &&
                       LiesBetweenEnds(here, carry, bend) && LiesBetweenEnds(there, carry, bend)));
  };
  auto const isAlikeOnPlate = [&](TJxFACE const& face, KyGeMatrix3d const& carry) {
    std::vector<TJxEDGE> const border = here.BorderNear(face, carry);
    if (border != there.BorderNear(face, carry))
      return false;
    if (border.empty()) {
      bool const lands = here.LiesOn(face, carry);
      return lands == there.LiesOn(face, carry) && (!lands || (carry * way).isEqualTo(way));
    }
    return (carry * way).isEqualTo(way) && std::ranges::all_of(border, [&](TJxEDGE const& edge) {
             return RunsPast(edge, here, carry, way) && RunsPast(edge, there, carry, way);
           });
  };

  auto visit = former.visits.begin();
  BLxResult const walked =
      Walk(here.Corners(), [&](PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend, Onward& onward) {
        bool const isAlike = visit != former.visits.end() && visit->face == at.face &&
                             visit->entry == at.entry && MeetsPlainSheet(here, at, bend) &&
                             (bend ? isAlikeOnBend(*bend, at.carry) : isAlikeOnPlate(at.face, at.carry));
        if (isAlike)
          onward = (visit++)->onward;
        return isAlike ? BLxResult() : BLxResult(PKxCode::kNotFound);
      });
  return walked.IsOk() && visit == former.visits.end();
}

// Among the last few of the same outline, for near an end of the bend none may do.
void PKxCutXBendUtil::FindOriginal(Opening& opening, std::deque<Opening> const& former)
{
  if (m_birthday < kPartsWallsAtBends)
    return;
  int tries = 3;
  for (auto other = former.rbegin(); other != former.rend() && tries > 0; ++other) {
    Opening const& original = other->original ? *other->original : *other;
    std::optional<KyGeVector3d> const way = opening.outline.WayFrom(original.outline);
    if (!way || !original.isPlain || !Renumbering(original.outline, opening.outline))
      continue;
    --tries;
    if (Repeats(opening, original, *way)) {
      opening.original = &original;
      opening.way = *way;
      return;
    }
  }
}

BLxResult PKxCutXBendUtil::UniteOpenings(std::deque<Opening>& openings, TJxBODY& tool)
{
  std::vector<BBox> boxes;
  for (Opening const& opening : openings) {
    BBox box;
    for (TJxBODY const& piece : opening.original ? opening.original->pieces : opening.pieces)
      box.addExt(tjx::get_entity_box(piece));
    if (!box.isEmpty())
      boxes.push_back({box.minPoint + opening.way, box.maxPoint + opening.way});
  }
  bool const areApart = tjx::lie_apart(boxes);
  for (Opening& opening : openings)
    if (areApart && opening.pieces.size() > 1) {
      TJxBODY united;
      if (BLxResult result = UniteAll(opening.pieces, united); !result.IsOk())
        return result;
      opening.pieces = {united};
    }

  std::vector<TJxBODY> pieces;
  for (Opening const& opening : openings) {
    pieces.insert(pieces.end(), opening.pieces.begin(), opening.pieces.end());
    if (!opening.original)
      continue;
    auto const numbers = Renumbering(opening.original->outline, opening.outline);
    for (TJxBODY const& piece : opening.original->pieces) {
      TJxBODY& copy = pieces.emplace_back();
      BLxResult result = tjx::copy_body(piece, copy);
      if (!result.KeepFirst(tjx::transform_body(copy, KyGeMatrix3d::translation(opening.way))).IsOk())
        return result;
      WDxCutXBendNameUtil::RenumberRimFaces(copy, *numbers);
    }
  }
  if (!areApart || pieces.size() < 2)
    return UniteAll(pieces, tool);
  tool = pieces.front();
  return tjx::combine_bodies({pieces.begin() + 1, pieces.end()}, tool);
}
