#pragma once

#include "Plekt/Util/Unfold/PKxSketchCopy.h"
#include "host/gy/sketches/GYxPicture.h"
#include "host/gy/sketches/GYxString.h"

class OzeFields;

// What has been copied from a sketch of the folded part into its copy on the blank: for each source its copy.
//
//                 new       changed    deleted    its copy deleted
//   geometry      copied    follows    goes       copied again
//   text          copied    follows    goes       stays away
//   picture       copied    stays      goes       stays away
//
// All is in sketch coordinates, so nothing here depends on where the copy lies.
class PKxTransposedContent {
public:
  using Sketch = OzeRef<GYxPlanarSketch> const&;

  // `made` receives the new copies.
  void Follow(Sketch source, Sketch copy, GYxNodeSet& made);
  // The copies become ordinary contents of their sketch.
  void Release();
  bool HasTexts() const { return !m_texts.empty(); }

  void Fields(OzeFields&);

private:
  // New texts and pictures, and what places them.
  struct Additions {
    std::vector<OzeRef<GYxString>> texts;
    std::vector<OzeRef<GYxPicture>> pictures;
    GYxNodeSet positioning;
  };

  void AddTextConstraint(OzeRef<GYxString> const& text, Additions&) const;
  void AddPictureConstraint(OzeRef<GYxPicture> const& picture, Additions&) const;
  void CloneIntoCopiedSketch(Additions const&, Sketch source, Sketch copy, GYxNodeSet& made);
  void DeleteNotesWithoutSource();

  SketchGeomMap::Map m_geometries;
  std::map<OzeRef<GYxPicture>, OzeRef<GYxPicture>> m_pictures;
  std::map<OzeRef<GYxString>, OzeRef<GYxString>> m_texts;
};
