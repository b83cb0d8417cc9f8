/*
 * Decides whether a sketch on a sheet face can be carried over to the flat pattern, and whether
 * its face has been moved by later unfolds and refolds. The face comes from the sketch's aligner
 * or, for a copied sketch, from its source. To judge deformation, the unfolds and refolds after
 * the sketch are replayed in order, with the bends that lie between their stationary face and the
 * sketch's face. Bends opened and bends closed are kept apart, and the face is back in place when
 * the two sets agree. The remaining helpers place, find and label sketches.
 */
#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"

#include <algorithm>
#include <set>

#include "Plekt/FlatPattern/Sketches/PKxFacePosConstraint.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Main/Unfold/PKxURCopySketchConstraint.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxFaceSet.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"

namespace {

using Faces = std::vector<TJxFACE>;

TJxBODY SolidOf(OzeRef<GYxPart> const& part)
{
  return part && part->GetStoredSolidBody() ? part->GetStoredSolidBody()->GetModelerBody() : TJxBODY();
}

TJxFACE FirstFaceOf(OzeRef<GYxFace> const& pick, TJxBODY const& body)
{
  Faces faces;
  // Relies on a successful lookup giving at least one face.
  return pick && pick->GetFaceForPreview(body, faces) ? faces.front() : TJxFACE();
}

TJxFACE TwinOf(TJxFACE const& face, double thickness)
{
  TJxFACE twin;
  return face && PKxUtil::FindOffsetFace(face, thickness, twin) ? twin : TJxFACE();
}

bool IsUnfold(GYxFeature const& feature)
{
  return feature.GetTemplateGUID() == PKxUnBend::g_guid;
}

// Those that are in force.
std::vector<OzeRef<GYxFeature>> UnfoldsAndRefoldsAfter(OzeRef<GYxPlanarSketch> const& sketch, GYxPart& part)
{
  std::vector<OzeRef<GYxFeature>> features = part.GetAllFeatures();
  // Erasing keeps the order of the part's features, and the replay in IsSketchFaceDeformed depends
  // on that order.
  std::erase_if(features, [&](OzeRef<GYxFeature> const& feature) {
    return !(IsUnfold(*feature) || feature->GetTemplateGUID() == PKxRefold::g_guid) ||
           !feature->IsUnsuppressed() || !GYxBrowserUtil::IsAnyNodeAboveStopNode(feature) ||
           !GYxBrowserUtil::IsAnyNode1AboveAnyNode2(sketch, feature);
  });
  return features;
}

// On whichever skin the face lies. Empty when the two are not of one sheet.
Faces PathBetween(TJxFACE const& stationary, TJxFACE const& face, double thickness)
{
  Faces path;
  PKxUtil::BuildConnectedFaceStack(stationary, face, path);
  // The stationary face may have been picked on the other skin, from which no connected stack
  // leads to the face. Its twin, one thickness away, is then tried.
  if (path.empty())
    PKxUtil::BuildConnectedFaceStack(TwinOf(stationary, thickness), face, path);
  return path;
}

// A bend may have been picked on either skin.
void AppendBendsOnPath(GYxFeature const& feature, Faces const& path, double thickness, Faces& bends)
{
  // The path must not be empty, since its first face gives the body in which the picks are looked
  // up. Bends off the path are left out, as they don't move the face. Duplicates do no harm,
  // because the lists are later compared as sets.
  auto const picks = feature.GetState<GYxFaceSet>(PKxURArguments::kBends);
  for (OzeRef<GYxFace> const& pick : picks ? picks->GetFaces() : std::vector<OzeRef<GYxFace>>()) {
    TJxFACE const picked = FirstFaceOf(pick, tjx::get_body(path.front()));
    for (TJxFACE const& bend : {picked, TwinOf(picked, thickness)})
      if (bend && std::ranges::count(path, bend) > 0)
        bends.push_back(bend);
  }
}

// A circle counts by its centre.
KyGeExtents3d PointsOf(GYxPlanarSketch const& sketch)
{
  KyGeExtents3d box;
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries())
    if (auto const point = OzeCast<GYxPoint2>(geometry))
      box.addPoint(point->GetPosition3d());
  // An empty sketch still gets a box, at its own origin, so MiddleOf has a point to return.
  if (box.isEmpty())
    box.addPoint(sketch.GetTransform()->GetTransform() * KyGePoint3d::kOrigin);
  return box;
}

}  // namespace

bool PKxTransposeSketchUtil::GetSketchAlignerFace(Sketch sketch, TJxFACE& face)
{
  if (!sketch || !sketch->GetFragment())
    return false;
  OzeRef<GYxTransformer> aligner = GYxSketchUtil::SketchAligner(sketch);
  // A copied sketch without an aligner takes the answer of its source, and the call repeats itself
  // if that is a copy as well.
  if (!aligner && sketch->IsCopiedURSketch()) {
    auto const keeper = sketch->GetFragment()->FirstPredecessor<PKxURCopySketchConstraint>(sketch);
    return keeper && GetSketchAlignerFace(keeper->GetSourceSketch(), face);
  }
  auto const onFace = OzeCast<GYxFaceAligner>(aligner);
  if (!onFace)
    return false;
  // The face is assigned before the last test, so it can be set although the result is false, as
  // for a side face of the sheet.
  face = onFace->KernelFaceInput();
  auto const settings = PKxUtil::GetMetalBendSettings(sketch->GetFragment());
  return face && settings && !PKxSheetMetalFace(face, settings->GetThickness(), true).IsSideFace();
}

bool PKxTransposeSketchUtil::IsSketchCanBeTranspose(OzeRef<GYxPart> const& part, Sketch sketch,
                                                    TJxFACE const& face)
{
  if (!sketch || !face || !sketch->IsFPTransSourceSketch() || sketch->IsComatose() || IsRolledBack(sketch))
    return false;
  TJxFACE under;
  GetSketchAlignerFace(sketch, under);
  return under && tjx::get_lump(under) == tjx::get_lump(face) && part && part->GetBody(face);
}

bool PKxTransposeSketchUtil::IsRolledBack(Sketch sketch)
{
  // Rolled back means that the stop node comes before the sketch in the browser.
  return sketch &&
         GYxBrowserUtil::IsAnyNode1AboveAnyNode2(GYxBrowserUtil::GetStopNode(sketch->GetFragment()), sketch);
}

KyGePoint3d PKxTransposeSketchUtil::MiddleOf(Sketch sketch)
{
  return PointsOf(*sketch).center();
}

TJxFACE PKxTransposeSketchUtil::WebUnderSpread(Sketch sketch)
{
  TJxFACE face;
  // A sketch with a single point, such as one circle's centre, has a box with no diagonal and so
  // no spread, whatever its radius.
  bool const isSpread = GetSketchAlignerFace(sketch, face) && tjx::has_contour_roll_data(face) &&
                        PointsOf(*sketch).diagonal() > tjx::get_resabs();
  return isSpread ? face : TJxFACE();
}

bool PKxTransposeSketchUtil::LiesInPlaneOf(TJxFACE const& face, KyGeMatrix3d const& placement)
{
  KyGeVector3d const normal = placement * KyGeVector3d::kZAxis;
  // One point is enough to compare two planes once their normals are parallel. The face must have
  // an edge, or at() throws. The other skin of the sheet does not pass, as it lies a whole
  // thickness away.
  KyGePoint3d const point = tjx::edge_mid_position(tjx::get_all_edges(face).at(0));
  return tjx::face_normal(face, point).isParallelTo(normal, KyGeTol(tjx::get_resabs(), tjx::get_resabs())) &&
         std::abs((point - placement * KyGePoint3d::kOrigin).dotProduct(normal)) <= tjx::get_resabs();
}

bool PKxTransposeSketchUtil::IsSketchFaceDeformed(Sketch sketch, TJxFACE const& face)
{
  if (!sketch || !face)
    return false;
  // A face that has left the sketch's plane is deformed whatever the history says, so the features
  // are replayed only when it still lies there.
  if (!LiesInPlaneOf(face, sketch->GetTransform()->GetTransform()))
    return true;
  OzeRef<GYxPart> const part = GYxPart::Of(*sketch);
  auto const settings = PKxUtil::GetMetalBendSettings(part);
  TJxBODY const body = SolidOf(part);
  if (!settings || !body || GYxBrowserUtil::IsNodeJustAboveStopNode(sketch))
    return false;

  double const thickness = settings->GetThickness();
  Faces unfolded, refolded;
  bool deformed = false;
  for (OzeRef<GYxFeature> const& feature : UnfoldsAndRefoldsAfter(sketch, *part)) {
    TJxFACE const stationary = FirstFaceOf(feature->GetState<GYxFace>(PKxURArguments::kStationaryFace), body);
    Faces const path = PathBetween(stationary, face, thickness);
    if (path.empty()) {
      deformed = false;
      continue;
    }
    bool const unfolds = IsUnfold(*feature);
    // Whichever kind comes first moves the face and the other kind undoes it, so the lists swap
    // roles with the feature. Example: an unfold of A and B deforms the face; a refold of A leaves
    // {A} against {A, B}, still deformed; a refold of B makes the sets equal, and the face is
    // back.
    Faces& own = unfolds ? unfolded : refolded;
    Faces& others = unfolds ? refolded : unfolded;
    AppendBendsOnPath(*feature, path, thickness, own);
    IsFaceAffectedByURDeformation(own, others, stationary, face, TwinOf(face, thickness), deformed);
    // Back in its place: neither what moved it nor what undid that counts for later features.
    if (!deformed) {
      own.clear();
      others.clear();
    }
  }
  return deformed;
}

void PKxTransposeSketchUtil::IsFaceAffectedByURDeformation(Faces const& bends, Faces const& undone,
                                                           TJxFACE const& stationary, TJxFACE const& face,
                                                           TJxFACE const& twin, bool& deformed)
{
  // A face that is in place gets deformed if a bend lies on its path and it is not itself the
  // stationary face, on either skin. A deformed face stays so until the same bends have been
  // undone, in whatever order and however often each is listed.
  deformed = deformed ? std::set(bends.begin(), bends.end()) != std::set(undone.begin(), undone.end())
                      : stationary != face && stationary != twin && !bends.empty();
}

OzeRef<PKxFacePosConstraint> PKxTransposeSketchUtil::FindFacePosConstraint(Sketch sketch)
{
  return sketch && sketch->GetFragment()
             ? sketch->GetFragment()->ImmediateSuccessor<PKxFacePosConstraint>(sketch)
             : nullptr;
}

std::wstring PKxTransposeSketchUtil::FreeLabel(OzeRef<GYxFragment> const& fragment, std::wstring const& label)
{
  std::wstring free = label;
  // The number is always put after the original label, so suffixes don't pile up: if Web and Web_1
  // are taken, the result is Web_2. A label that is free comes back unchanged.
  for (int counter = 1; GYxBrowserUtil::DoesBrowserLabelExist(fragment, free); ++counter)
    free = label + L"_" + std::to_wstring(counter);
  return free;
}
