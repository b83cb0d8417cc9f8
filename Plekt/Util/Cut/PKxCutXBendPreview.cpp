// The picture of a cut across bends, before it is made. It takes the cut's own walk, and works on copies
// only.

#include "Plekt/Util/Cut/PKxCutOutline.h"
#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatMap.h"

namespace {

using Curves = PKxCutXBendUtil::Curves;

// Joins the curves to a wire, covers it and makes the result a two-dimensional body. The chain
// only borrows the pointers, so `curves` must outlive the call.
BLxResult AreaWithin(Curves const& curves, TJxBODY& area)
{
  std::vector<KyGeCurve3d*> chain;
  for (std::unique_ptr<KyGeCurve3d> const& curve : curves)
    chain.push_back(curve.get());
  BLxResult result = PKxProfileUtil::BuildWireFromCurves(chain, {}, area);
  if (result.IsOk())
    result = tjx::cover_wires(area);
  return result.IsOk() ? tjx::make_body_2d(area) : result;
}

// The tangent plane at any straight edge is brought to where the bend is entered. A piece without one, as in
// a round pocket, stays out of the picture.
BLxResult Unroll(TJxFACE const& piece, PKxBendCrossing const& bend, TJxBODY& sheet)
{
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(piece);
  // The bend's own face is unrolled from the edge where the walk came in, so it needs no move
  // afterwards. Other pieces start from the first straight edge found.
  auto const line = piece == bend.face ? std::ranges::find(edges, bend.entry)
                                       : std::ranges::find_if(edges, tjx::is_LinearEdge);
  // Success with `sheet` left as it was; the caller tells this case by the missing body.
  if (line == edges.end())
    return {};
  Curves boundary;
  BLxResult result = tjx::cylinder_to_plane(piece, *line, bend.neutralRadius, boundary);
  if (result.IsOk())
    result = AreaWithin(boundary, sheet);
  // The piece was flattened in the tangent plane at its own line, `turn` further round than the
  // entry. The inverse carry takes it back by that angle and its flat length: a turn of 1.5 at a
  // neutral radius of 2 is a length of 3.
  double const turn = piece == bend.face ? 0 : bend.TurnTo(tjx::edge_mid_position(*line));
  return result.IsOk() && turn > 0
             ? tjx::transform_body(sheet, bend.CarryOver(turn, turn * bend.neutralRadius).inverse())
             : result;
}

// A plate as it is, a bend unrolled.
BLxResult InTheFlat(TJxFACE const& face, PKxBendCrossing const* bend, TJxBODY& sheet)
{
  if (bend)
    return Unroll(face, *bend, sheet);
  BLxResult const copied = CopyBare(face, sheet);
  return copied.IsOk() ? tjx::make_body_2d(sheet) : copied;
}

// Draws the rim, its copy at the far depth, and a straight line between them at each end of the
// rim.
void ShowOnPlate(KyGeCurve3d const& rim, KyGeVector3d const& through, Curves& preview)
{
  preview.emplace_back(rim.copy());
  preview.emplace_back(rim.copy())->transformBy(KyGeMatrix3d::translation(through));
  for (double const end : {0.0, 1.0})
    preview.push_back(std::make_unique<KyGeLineSeg3d>(rim.evalShare(end), through));
}

// Draws chords between wrapped samples, once on the skin and once at the cut depth. An open rim
// has 15 samples, so 14 chords at each depth; a closed one gets a sample more, so 15.
void ShowOnBend(KyGeCurve3d const& rim, PKxBendCrossing const& bend, double cutDepth, Curves& preview)
{
  constexpr int kSamples = 15;
  KyArray<KyGePoint3d> samples;
  rim.getSamplePoints(rim.isClosed() ? kSamples + 1 : kSamples, samples);
  for (std::size_t i = 1; i < samples.size(); ++i)
    for (double const depth : {0.0, cutDepth})
      preview.push_back(std::make_unique<KyGeLineSeg3d>(bend.Wrapped(samples[i - 1], depth),
                                                        bend.Wrapped(samples[i], depth)));
}

}  // namespace

// Covers copies of the profile curves to get an area, then walks over the faces and collects the
// rims on each. Without curves it returns early and leaves `previewCurves` untouched.
BLxResult PKxCutXBendUtil::GetPreviewCurves(std::vector<KyGeCurve3d const*> const& profileCurves,
                                            Curves& previewCurves)
{
  if (profileCurves.empty())
    return {};
  previewCurves.clear();
  // Drops what an earlier walk has cached, such as the lonely bend lines, so that the sheet is
  // looked at afresh.
  m_known = {};
  m_isPreview = true;

  // Stays active until the return, so it has to stand before the first body is made and also
  // covers those made during the walk.
  TJxSetActivePartition const scratch(TJxScratchPartition::GetScratchPartition());
  Curves copies;
  for (KyGeCurve3d const* const curve : profileCurves)
    copies.emplace_back(curve ? curve->copy() : nullptr);
  TJxBODY area;
  if (BLxResult covered = AreaWithin(copies, area); !covered.IsOk())
    return covered;

  KyGeVector3d const normal = tjx::plane_normal(tjx::get_all_faces(area).front());
  return Walk(PKxCutOutline::RectangleAround(area, normal),
              [&](PKxCutXBendFaceInfo const& at, PKxBendCrossing const* bend, Onward&) {
                BLxResult result;
                PKxSheetPatch const& patch = PatchAt(at, bend);
                // The face the walk stands on is always drawn, other pieces only where the patch
                // doesn't hold them to be for themselves. A failure doesn't stop the pieces after
                // it.
                for (PKxSheetPatch::Piece const& piece : patch.pieces)
                  if (piece.face == at.face || !patch.IsForItself(piece))
                    result.KeepFirst(CollectFacePreviewCurves(area, piece, at.carry, bend, previewCurves));
                return result;
              });
}

// Intersects the flattened face with the carried area, then draws those edges of the result that
// run inside the face.
BLxResult PKxCutXBendUtil::CollectFacePreviewCurves(TJxBODY const& area, PKxSheetPatch::Piece const& piece,
                                                    KyGeMatrix3d const& carry, PKxBendCrossing const* bend,
                                                    Curves& preview) const
{
  TJxBODY face, tool, region;
  KyGeVector3d const up = bend ? bend->normal : tjx::plane_normal(piece.face);
  BLxResult result = InTheFlat(piece.face, bend, face);
  if (!result.IsOk() || !face)
    return result;
  // A floor is raised to the level of the skin, where the carried area lies; otherwise the two
  // planes wouldn't meet.
  if (piece.depth > 0)
    result = tjx::transform_body(face, KyGeMatrix3d::translation(up * piece.depth));
  // Both are copied because they are needed again: `face` for the border test below, `area` for
  // the next piece, which has its own carry.
  result.KeepFirst(tjx::copy_body(face, tool)).KeepFirst(tjx::copy_body(area, region));
  if (result.IsOk())
    result = tjx::transform_body(region, carry);
  if (result.IsOk())
    result = tjx::intersect(tool, region);
  if (!result.IsOk())
    return result;

  for (TJxEDGE const& edge : tjx::get_all_edges(region)) {
    // What runs along the face's own border is no rim of the cut.
    std::unique_ptr<KyGeCurve3d> const rim = tjx::make_curve3d(edge);
    // The middle of the edge is asked, not an end, since a true rim may also end on the border.
    if (!rim ||
        tjx::point_in_face(rim->evalShare(0.5), tjx::get_all_faces(face).front()) != tjx::kPointInside)
      continue;
    if (bend)
      ShowOnBend(*rim, *bend, m_cutDepth, preview);
    else
      ShowOnPlate(*rim, up * -m_cutDepth, preview);
  }
  return {};
}
