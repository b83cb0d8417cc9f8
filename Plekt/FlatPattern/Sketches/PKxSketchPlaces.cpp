/*
 * Gives each marked sketch a keeper behind the flat-pattern feature, and tells the keepers where
 * their copies belong. Only targets and flags are set here; the copies move when the keepers
 * compute. ForgetPlacesOfSketches has to run before UpdateTransposedSketchTransforms, which passes
 * over a sketch without a tracked face and so leaves the flag as it found it.
 */
#include "Plekt/FlatPattern/Sketches/PKxSketchPlaces.h"

#include <algorithm>

#include "Plekt/FlatPattern/Sketches/PKxFPTransposeSketchConstraint.h"
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"

namespace {

using Keeper = PKxFPTransposeSketchConstraint;
using Util = PKxTransposeSketchUtil;

std::vector<OzeRef<Keeper>> KeepersBehind(OzeRef<GYxFeature> const& feature)
{
  GYxNodeSet readers;
  feature->GetFragment()->GetImmediateKindOfSuccessors(feature, OzeMeta<Keeper>::Get(), readers);
  std::vector<OzeRef<Keeper>> keepers;
  for (OzeRef<GYxNode> const& reader : readers)
    keepers.push_back(OzeCast<Keeper>(reader));
  return keepers;
}

// Later features may have split the face, and bent a strip of it. The largest piece that has stayed a plate
// tells its motion best.
TJxFACE BestPieceOf(std::vector<TJxFACE> const& pieces)
{
  // Pairs compare by their first member, so a plate of area 40 wins over a bend strip of area 90.
  // `pieces` must not be empty, as the result is dereferenced at once.
  return *std::ranges::max_element(pieces, {}, [](TJxFACE const& piece) {
    return std::pair(!tjx::is_unfolded_bend_face_entity(piece), tjx::get_area(piece));
  });
}

}  // namespace

PKxSketches CollectTransposedSketchSources(OzeRef<GYxPart> const& folded, TJxFACE const& stationary)
{
  PKxSketches sketches;
  folded->GetAllSketches(sketches);
  std::erase_if(sketches, [&](OzeRef<GYxPlanarSketch> const& sketch) {
    TJxFACE face;
    return !Util::IsSketchCanBeTranspose(folded, sketch, stationary) ||
           !Util::GetSketchAlignerFace(sketch, face);
  });
  return sketches;
}

void CreateTransposedSketches(PKxSketches const& sources, OzeRef<GYxFeature> const& feature)
{
  for (OzeRef<GYxPlanarSketch> const& source : sources) {
    auto const mark = source->FindAttribute<GYxFPTransSourceSketchAttribute>();
    // Makes repeated calls harmless: a source with a copy gets no second one. Each source must
    // carry the mark, which is used unchecked.
    if (mark->GetCopiedSketch())
      continue;
    auto const keeper = OzeNew<Keeper>(feature, feature->GetFragment(), feature);
    GYxNodeSet made;
    keeper->CreateCopiedSketch(source, made);
    // The copy has just been filled, so with this sum the first compute sees no change unless
    // there are texts. The constraint set next is what Keeper::Of finds.
    mark->SetCheckSumValue(source->GetCheckSumValue());
    mark->SetConstraint(keeper);
    mark->SetCopiedSketch(keeper->GetCopiedSketch());
  }
}

void ForgetPlacesOfSketches(OzeRef<GYxFeature> const& feature)
{
  for (OzeRef<Keeper> const& keeper : KeepersBehind(feature))
    keeper->SetPlaced(false);
}

void UpdateTransposedSketchTransforms(PKxSketches const& sources, TJxBODY const& unfolded)
{
  for (OzeRef<GYxPlanarSketch> const& source : sources) {
    std::uint32_t const key = source->GetNodeId();
    std::vector<TJxFACE> pieces = tjx::get_all_faces(unfolded);
    std::erase_if(pieces, [key](TJxFACE const& face) {
      return tjx::get_transpose_tracked_nettransforms(face, key).empty();
    });
    if (OzeRef<Keeper> const keeper = Keeper::Of(*source); keeper && !pieces.empty()) {
      TJxFACE const face = BestPieceOf(pieces);
      // The source's placement acts first, then the motion of the face. The target has to be set
      // before the test below, which reads it back.
      keeper->SetTransform(tjx::get_transpose_tracked_nettransforms(face, key).front().second *
                           source->GetTransform()->GetTransform());
      keeper->SetPlaced(Util::LiesInPlaneOf(face, keeper->GetTransform()));
    }
    // Done for sources without a keeper too, and only after the motion has been read.
    for (TJxFACE const& piece : pieces)
      tjx::remove_transpose_position_tracking(piece, key);
  }
}

void MoveTransposedSketches(OzeRef<GYxFeature> const& feature, KyGeMatrix3d const& motion)
{
  // Multiplied from the left, so it acts after the target so far: a sketch origin at (5, 0) goes
  // to (0, 5) when the blank turns by 90 degrees about the origin.
  for (OzeRef<Keeper> const& keeper : KeepersBehind(feature))
    keeper->SetTransform(motion * keeper->GetTransform());
}
