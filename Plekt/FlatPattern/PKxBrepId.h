#pragma once

#include "host/gy/core/GYxObject.h"
#include "host/wd/WDxNameIndex.h"

class GYxFragment;

// Names and finds many entities of one kernel body, as long as that doesn't change.
class PKxBrepNames {
public:
  struct Identity {
    WDxName name;
    std::uint32_t featureId = 0;  // the latest feature that the entity depends on; 0: none
  };

  // The fragment is that of the features which made the body.
  PKxBrepNames(OzeRef<GYxFragment> const& fragment, TJxBODY const& body) : m_fragment(fragment), m_index(body)
  {
  }

  Identity const& Of(TJxENTITY const& faceOrEdge);
  std::vector<TJxENTITY> Match(WDxName const& name) const { return m_index.Match(name); }

private:
  OzeRef<GYxFragment> m_fragment;
  WDxNameIndex m_index;
  std::unordered_map<TJxENTITY, Identity> m_known;  // a plate is asked for once for each of its holes
};

// One or two kernel entities by their names: a face, or an edge and a face on it.
class PKxBrepId : public GYxObject {
  OZE_PERSISTENT(PKxBrepId)

public:
  using GYxObject::GYxObject;

  void SetFirstEntity(PKxBrepNames& names, TJxENTITY const& entity) { m_first = names.Of(entity); }
  // An empty handle changes nothing.
  void SetSecondEntity(PKxBrepNames& names, TJxENTITY const& face);

  // The best match; empty when there is none.
  TJxENTITY ResolveFirstEntity(PKxBrepNames const& names) const;
  // All pieces of the face.
  std::vector<TJxENTITY> ResolveSecondEntities(PKxBrepNames const& names) const
  {
    return names.Match(m_second.name);
  }

  WDxName const& GetFirstName() const { return m_first.name; }
  std::uint32_t GetFirstFeatureId() const { return m_first.featureId; }

  // Takes over the names that an old record has left in its packet.
  void MigrateOldNames();

  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  PKxBrepNames::Identity m_first, m_second;
};
