#include "Plekt/FlatPattern/PKxBrepId.h"

#include "Plekt/Main/Migration/PKxMigrator.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxOldName.h"

OZE_CLASS(PKxBrepId, GYxObject, 2, 0xF18, "{AF779E6E-1875-11D3-B714-0060B0FBA64A}")

namespace {

constexpr std::uint16_t kHasSecondEntity = 1, kHasTodaysNames = 2;

class PKxNameNameRetireGuidMigrator final : public PKxMigrator {
public:
  PKxNameNameRetireGuidMigrator() : PKxMigrator(L"PKxNameNameRetireGuidMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxBrepId> const& id : Waiting<PKxBrepId>(context))
      id->MigrateOldNames();
  }
} nameMigrator;

}  // namespace

PKxBrepNames::Identity const& PKxBrepNames::Of(TJxENTITY const& faceOrEdge)
{
  auto const [entry, isNew] = m_known.try_emplace(faceOrEdge);
  Identity& identity = entry->second;
  if (!isNew)
    return identity;

  identity.name = m_index.NameOf(faceOrEdge);
  std::vector<std::uint32_t> features, modifiers;
  for (TJxFACE const& face : tjx::get_all_faces(faceOrEdge))
    WDxNameUtil::GetFaceFeatureDependencies(face, features, modifiers);
  features.insert(features.end(), modifiers.begin(), modifiers.end());
  std::uint32_t latest = 0;
  for (std::uint32_t const id : features) {
    OzeRef<GYxNode> const feature = m_fragment->GetNode(id);
    if (std::uint32_t const place = feature ? feature->GetChronoId() : 0; place > latest) {
      latest = place;
      identity.featureId = id;
    }
  }
  return identity;
}

// The neighbours of a face that has no rival only rank its pieces, and all pieces count here. Without them
// the ids of a plate's holes don't each list all the others.
void PKxBrepId::SetSecondEntity(PKxBrepNames& names, TJxENTITY const& face)
{
  if (!face)
    return;
  m_second = names.Of(face);
  if (m_second.name.GetContent().alone && !m_second.name.IsNull())
    m_second.name = WDxName({WDxName::Face, m_second.name.GetContent().keys});
}

TJxENTITY PKxBrepId::ResolveFirstEntity(PKxBrepNames const& names) const
{
  std::vector<TJxENTITY> const found = names.Match(m_first.name);
  return found.empty() ? TJxENTITY() : found.front();
}

void PKxBrepId::MigrateOldNames()
{
  if (auto const* packet = OzeMigrationPacket::Find<WDxNameNameRetireGuidPacket>(this)) {
    m_first.name = packet->first;
    m_second.name = packet->second;
    OzeMigrationPacket::Discard<WDxNameNameRetireGuidPacket>(this);
  }
}

void PKxBrepId::Fields(OzeFields& fields)
{
  auto* const old = fields.Reading() && fields.Version() < kHasTodaysNames
                        ? &OzeMigrationPacket::Make<WDxNameNameRetireGuidPacket>(this)
                        : nullptr;
  fields(old ? old->first : m_first.name, m_first.featureId);
  if (fields.Version() >= kHasSecondEntity)
    fields(old ? old->second : m_second.name, m_second.featureId);
}

BLxResult PKxBrepId::PostRestoreMigrate(OzeMetaContext&)
{
  if (GetSegment()->DefersNameMigration())
    Oze::SegmentMigrationContextOzeRef(GetSegment(), &nameMigrator)->Add(this);
  else
    MigrateOldNames();
  return {};
}
