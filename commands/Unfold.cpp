#include "commands/Unfold.h"

#include <set>

#include "Plekt/Main/Unfold/PKxURCopySketchConstraint.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/Main/Unfold/PKxUnconsumedSketchXforms.h"
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/Util/Unfold/PKxPartialUnfold.h"
#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "commands/FeatureParts.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

namespace commands {
namespace {

using Faces = std::vector<TJxFACE>;

void RequireFacesOfTheirOwn(SheetMetalPart const& part, std::vector<Sketch> const& sketches,
                            OzeRef<GYxBody> const& solid)
{
  std::set<TJxFACE> used;
  for (Sketch const& sketch : sketches) {
    part.RequireOwn(sketch.Node());
    auto const aligner = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch.Node()));
    TJxFACE const face = aligner ? aligner->KernelFaceInput() : TJxFACE();
    if (part.Part()->GetBody(face) != solid)
      throw Refusal(BLxError(code::kSketchOnNoFace));
    if (!used.insert(face).second)
      throw Refusal(BLxError(code::kSketchesShareFace));
    // The copy gets only this feature's motion, so it would land beside the sheet.
    if (PKxTransposeSketchUtil::IsSketchFaceDeformed(sketch.Node(), face))
      throw Refusal(BLxError(code::kSketchLeftBehind));
  }
}

// The one solid of all picks.
OzeRef<GYxBody> SolidOf(SheetMetalPart const& part, UnfoldOptions const& options)
{
  bool const hasFace = options.stationary.Id() != 0, hasEdge = options.alignment.Id() != 0;
  if (!hasFace && !tjx::has_contour_roll_extent_edge_data(options.alignment))
    throw Refusal(BLxError(PKxCode::kStationaryFaceMissing));
  OzeRef<GYxBody> const solid = hasFace ? part.BodyOf(options.stationary) : part.BodyOf(options.alignment);
  for (TJxFACE const& face : options.bends)
    if (part.BodyOf(face) != solid)
      throw Refusal(BLxError(kSeveralParticipatingBodies));
  if (hasEdge && part.BodyOf(options.alignment) != solid)
    throw Refusal(BLxError(kSeveralParticipatingBodies));
  if (hasFace && hasEdge && !tjx::find_coedge(options.alignment, options.stationary))
    throw Refusal(BLxError(code::kAlignmentOffFace));
  RequireFacesOfTheirOwn(part, options.copySketches, solid);
  return solid;
}

Faces OneFaceEach(std::vector<PKxAPIBend> const& bends)
{
  Faces faces;
  for (PKxAPIBend const& bend : bends)
    faces.push_back(bend.frontFaces.front());
  return faces;
}

Faces OneFaceOfEachRoll(TJxENTITY const& sheet, bool unrolled)
{
  Faces faces;
  std::set<std::string> rolls;
  for (TJxFACE const& face : tjx::get_all_faces(sheet))
    if (tjx::has_contour_roll_data(face) && !tjx::has_contour_roll_extent_face_data(face) &&
        tjx::is_unrolled_entity(face) == unrolled &&
        rolls.insert(tjx::get_contour_roll_face_robustID_data(face)).second)
      faces.push_back(face);
  return faces;
}

Faces AllToUnfold(SheetMetalPart const& part, UnfoldOptions const& options, OzeRef<GYxBody> const& solid)
{
  if ((tjx::has_contour_roll_extent_face_data(options.stationary) &&
       !tjx::is_unrolled_entity(options.stationary)) ||
      (tjx::has_contour_roll_extent_edge_data(options.alignment) &&
       !tjx::is_unrolled_entity(options.alignment)))
    return OneFaceOfEachRoll(solid->GetModelerBody(), false);
  PKxPartialUnfold const job{options.stationary, {}, ThicknessOf(solid)->GetValue(), part.Settings()};
  Faces faces = OneFaceEach(job.ListBends());
  std::erase_if(faces, tjx::is_rolled_face);
  std::ranges::copy(OneFaceOfEachRoll(tjx::get_lump(options.stationary), false), std::back_inserter(faces));
  // The unfold tells of those that it can't open.
  std::ranges::copy(job.ListHalfBends(), std::back_inserter(faces));
  return faces;
}

Faces AllToRefold(SheetMetalPart const& part, UnfoldOptions const& options, OzeRef<GYxBody> const& solid)
{
  if (PKxRefolder::MeansRolls(options.stationary, options.alignment))
    return OneFaceOfEachRoll(solid->GetModelerBody(), true);
  Faces faces = OneFaceOfEachRoll(tjx::get_lump(options.stationary), true);
  std::erase_if(faces, PKxRefolder::HasFlatBend);
  std::vector<PKxAPIBend> bends;
  PKxUtil::GetAllRefoldableAPIBends(part.Part(), solid->GetModelerBody(), bends);
  std::ranges::copy(OneFaceEach(bends), std::back_inserter(faces));
  return faces;
}

OzeRef<GYxState> NewPlacementSet(SheetMetalPart const& part, std::vector<Sketch> const& sketches)
{
  auto const set = part.New<PKxUnconsumedSketchXformStateSet>();
  auto const collector = OzeNew<PKxUnconsumedSketchXformCollector>(set, set, part.Fragment());
  for (Sketch const& sketch : sketches)
    collector->Add(sketch.Node()->GetTransform());
  return set;
}

//   picks -> matched faces -> set ---+
//   sketches' transforms -> set -----+-> primitive -> entry
//                                        +-> for each sketch: constraint -> copy
template <class Entry, class Primitive, class Type>
Unfold Add(SheetMetalPart& part, UnfoldOptions const& options, decltype(AllToUnfold)& allOf)
{
  OzeRef<GYxBody> const solid = SolidOf(part, options);
  Transaction transaction(part);
  GYxStates bends;
  for (TJxFACE const& face : options.bends.empty() ? allOf(part, options, solid) : options.bends)
    bends.emplace_back(NewFaceId(part, face)->GetFace());

  std::map<std::size_t, OzeRef<GYxState>> states{
      {Primitive::kBody, NewMatchedBody(part, solid)},
      {Primitive::kBends, NewCollectedSet<GYxFaceSet>(part, bends)},
      {Primitive::kUnread, NewFlag(part, false)},
      {Primitive::kSketches, NewPlacementSet(part, options.copySketches)},
      {Primitive::kType, part.New<Type>()},
  };
  if (options.stationary)
    states[Primitive::kStationaryFace] = NewFaceId(part, options.stationary)->GetFace();
  if (options.alignment)
    states[Primitive::kAlignmentEdge] = NewEdgeId(part, options.alignment)->GetEdge();

  OzeRef<PKxURBaseFeature> const entry = part.New<Entry>();
  entry->AddChild(NewPrimitive(part, Primitive::g_guid, states));
  for (Sketch const& sketch : options.copySketches) {
    GYxNodeSet created;
    part.New<PKxURCopySketchConstraint>(entry)->CreateCopiedSketch(sketch.Node(), created);
  }
  Finish(part, entry, transaction);
  return Unfold(entry);
}

}  // namespace

Unfold::Unfold(OzeRef<GYxNode> const& entry) : m_node(OzeCast<PKxURBaseFeature>(Alive(entry)))
{
  if (!m_node)
    throw Refusal(BLxError(code::kOfAnotherKind, {}, {entry->GetBrowserLabel()}));
}

OzeRef<GYxFeature> Unfold::Feature() const
{
  return Node()->GetFeature();
}

Sketch Unfold::CopyOf(Sketch const& source) const
{
  GYxNodeSet copiers;
  Node()->GetFragment()->GetImmediateKindOfSuccessors(Feature(), OzeMeta<PKxURCopySketchConstraint>::Get(),
                                                      copiers);
  for (OzeRef<GYxNode> const& node : copiers)
    if (auto const copier = OzeCast<PKxURCopySketchConstraint>(node);
        copier->GetSourceSketch() == source.Node())
      return source.InSameUnit(copier->GetCopiedSketch());
  throw Refusal(BLxError(code::kSketchNotCopied, {}, {Node()->GetBrowserLabel()}));
}

Unfold AddUnfold(SheetMetalPart& part, UnfoldOptions const& options)
{
  return Add<PKxUnBendFeature, PKxUnBend, PKxUnBendType>(part, options, AllToUnfold);
}

Refold AddRefold(SheetMetalPart& part, UnfoldOptions const& options)
{
  return Add<PKxRefoldFeature, PKxRefold, PKxRefoldType>(part, options, AllToRefold);
}

}  // namespace commands
