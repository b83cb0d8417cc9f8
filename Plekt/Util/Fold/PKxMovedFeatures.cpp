#include "Plekt/Util/Fold/PKxMovedFeatures.h"

#include <algorithm>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/blx/BLxSequentialSet.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Pieces = std::vector<TJxBODY>;

bool IsCut(GYxFeature const& feature)
{
  return feature.GetTemplateGUID() == KindOf(PKxFeatureKind::kCut).templateGuid;
}

bool IsOfInterest(OzeRef<GYxFeature> const& feature)
{
  if (!feature || OzeCast<GYxPattern>(feature) || !feature->GetTemplate())
    return false;
  BLxGUID const kind = feature->GetTemplateGUID();
  return kind == GYxHole::g_guid || kind == GYxExtrusionUtil::g_guid ||
         kind == KindOf(PKxFeatureKind::kPlate).templateGuid || IsCut(*feature) ||
         feature->GetTemplate()->FindAttribute<GYxTemplateInfoAttribute>();
}

OzeRef<GYxFeature> FeatureOf(WDxFeatureId const& id, GYxFragment const& fragment)
{
  return OzeCast<GYxFeature>(fragment.GetNode(id.NodeId()));
}

BLxSequentialSet<WDxFeatureTag> OwnersOf(Pieces const& pieces)
{
  BLxSequentialSet<WDxFeatureTag> owners;
  for (TJxBODY const& piece : pieces)
    for (TJxFACE const& face : tjx::get_all_faces(piece))
      owners.insert(WDxNameUtil::GetOwnerFeature(face));
  return owners;
}

BLxSequentialSet<OzeRef<GYxFeature>> CollectFeatureIds(Pieces const& pieces, GYxFragment const& fragment)
{
  BLxSequentialSet<OzeRef<GYxFeature>> features;
  for (WDxFeatureTag const& owner : OwnersOf(pieces))
    for (WDxFeatureId const& id : owner)
      if (OzeRef<GYxFeature> const feature = FeatureOf(id, fragment); IsOfInterest(feature))
        features.insert(feature);
  return features;
}

// The owner's patterns and the first feature within them; empty unless that is of interest.
WDxFeatureTag PathOfInterest(WDxFeatureTag const& owner, GYxFragment const& fragment)
{
  WDxFeatureTag path;
  for (WDxFeatureId const& id : owner) {
    OzeRef<GYxFeature> const feature = FeatureOf(id, fragment);
    if (feature)
      path.push_back(id);
    if (feature && !OzeCast<GYxPattern>(feature))
      return IsOfInterest(feature) ? path : WDxFeatureTag();
  }
  return {};
}

BLxSequentialSet<WDxFeatureTag> CollectFeatureTags(Pieces const& pieces, GYxFragment const& fragment)
{
  BLxSequentialSet<WDxFeatureTag> paths;
  for (WDxFeatureTag const& owner : OwnersOf(pieces))
    if (WDxFeatureTag const path = PathOfInterest(owner, fragment); !path.empty())
      paths.insert(path);
  return paths;
}

// False too for a sketch on no face, or on one that is lost.
bool IsSketchedOn(Pieces const& pieces, GYxFeature const& cut)
{
  GYxNodes sketches;
  cut.GetSketches(sketches);
  auto const sketch = sketches.empty() ? nullptr : OzeCast<GYxPlanarSketch>(sketches.front());
  auto const aligner = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch));
  return aligner && aligner->FaceInput() && std::ranges::any_of(pieces, [&](TJxBODY const& piece) {
           std::vector<TJxFACE> found;
           return aligner->FaceInput()->GetFaceForPreview(piece, found);
         });
}

}  // namespace

std::vector<OzeRef<GYxFeature>> CollectMovedFeatures(GYxFragment const& fragment, Pieces const& stationary,
                                                     Pieces const& moving)
{
  auto const staying = CollectFeatureIds(stationary, fragment);
  std::vector<OzeRef<GYxFeature>> moved;
  for (OzeRef<GYxFeature> const& feature : CollectFeatureIds(moving, fragment)) {
    if (!staying.contains(feature) ||
        (IsCut(*feature) && IsSketchedOn(moving, *feature) && !IsSketchedOn(stationary, *feature)))
      moved.push_back(feature);
  }
  return moved;
}

std::vector<WDxFeatureTag> CollectMovedFeatureTags(GYxFragment const& fragment, Pieces const& stationary,
                                                   Pieces const& moving)
{
  auto const staying = CollectFeatureTags(stationary, fragment);
  std::vector<WDxFeatureTag> moved;
  for (WDxFeatureTag const& path : CollectFeatureTags(moving, fragment))
    if (!staying.contains(path))
      moved.push_back(path);
  return moved;
}
