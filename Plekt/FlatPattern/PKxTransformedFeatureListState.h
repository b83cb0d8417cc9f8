#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Plekt/FlatPattern/PKxBrepId.h"
#include "host/gy/core/GYxState.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxName.h"

class GYxFeature;

// The features that are not unfolded but made anew on the blank (punches, holes), each with its place there.
class PKxTransformedFeatureListState : public GYxState {
  OZE_PERSISTENT(PKxTransformedFeatureListState)

public:
  explicit PKxTransformedFeatureListState(OzeRef<GYxFragment> const& fragment);
  explicit PKxTransformedFeatureListState(OzeStream const*);

  // A *key* holds a node id in its upper 16 bits and a centre or occurrence number in its lower.
  struct Entry {
    OzeRef<GYxFeature> feature;
    KyGeMatrix3d transform;           // onto the blank
    std::uint32_t key = 0;            // only its lower half tells entries apart
    std::vector<std::uint32_t> path;  // keys, from the outermost pattern to the feature
    bool mirrored = false;            // not saved

    bool IsSameInstance(Entry const& other) const;
  };

  // The face of the sheet that a feature sits on; its twin lies a thickness behind it.
  struct SheetFace {
    TJxFACE face;
    double thickness = 0;
    bool isBack = false;
  };

  // Answers the new entry's index, or -1 when there is one of the same instance. With a face it notes the
  // names of both skins there.
  int AddFeature(Entry const& entry, SheetFace const& sitsOn, bool allowRepeatedHoles = false);
  std::vector<Entry> GetEntries() const;
  bool FindFeatureTransform(OzeRef<GYxFeature> const& feature, std::uint16_t key,
                            std::vector<std::uint32_t> const& path, KyGeMatrix3d& transform) const;

  // Names the front and the back of the blank, unless they have their names. False when the body has not just
  // one of each.
  bool SetFaceIds(TJxBODY const& blank);
  // From the faces that the features sit on to those two.
  std::map<WDxEmbeddedName, WDxName> GetNameSubstitutions() const;

  // An index without entry changes nothing.
  void TransformAt(int index, KyGeMatrix3d const& motion);
  // The blank has moved.
  void TransformAll(KyGeMatrix3d const& motion);
  // The identities of the blank's front and back stay.
  void Clear() override;

  // Takes over the face names of an old record.
  void MigrateOldNames();

private:
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  // One element an entry.
  std::vector<OzeRef<GYxFeature>> m_features;
  std::vector<KyGeMatrix3d> m_transforms;
  std::vector<std::uint32_t> m_tags;
  std::vector<std::vector<std::uint32_t>> m_idLists;  // through its patterns, the outermost first

  std::vector<bool> m_mirrored;

  std::vector<KyGePlane> m_planes;
  OzeRef<PKxBrepId> m_frontFaceId, m_backFaceId;
  std::vector<WDxName> m_frontFaceNames, m_backFaceNames;  // of the faces that the features sit on
};
