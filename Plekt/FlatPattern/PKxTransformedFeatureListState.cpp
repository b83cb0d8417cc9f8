#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"

#include <algorithm>

#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeSegment.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxOldName.h"

OZE_CLASS(PKxTransformedFeatureListState, GYxState, 3, 0xF18, "{5CBF4E92-2A99-11D4-8D7F-0060B0FBA64A}")

namespace {

constexpr std::uint16_t kHasTodaysNames = 3;

class PKxNameVecNameVecRetireGuidMigrator final : public PKxMigrator {
public:
  PKxNameVecNameVecRetireGuidMigrator() : PKxMigrator(L"PKxNameVecNameVecRetireGuidMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& list : Waiting<PKxTransformedFeatureListState>(context))
      list->MigrateOldNames();
  }
} nameMigrator;

// A bare count and the names. They are read one by one, so a damaged count ends with the stream.
void NameList(OzeFields& fields, std::vector<WDxName>& names)
{
  auto count = static_cast<std::uint32_t>(names.size());
  fields(count);
  if (fields.Reading())
    names.clear();
  for (std::uint32_t i = 0; i < count; ++i)
    fields(fields.Reading() ? names.emplace_back() : names[i]);
}

// A hole finds its face by that face's own name; other features also by those of faces that merged into it.
void NoteNames(TJxFACE const& face, OzeRef<GYxFeature> const& feature, std::vector<WDxName>& known)
{
  std::vector<WDxName> names = WDxNameUtil::GetAllEntityNames(face);
  if (face && (names.empty() || IFxFeatExtLibUtil::Get().HasHolePlacement(feature)))
    names = {WDxNameUtil::MakeFaceName(face)};
  for (WDxName const& name : names)
    if (std::ranges::count(known, name) == 0)
      known.push_back(name);
}

}  // namespace

PKxTransformedFeatureListState::PKxTransformedFeatureListState(OzeRef<GYxFragment> const& fragment)
    : GYxState(fragment)
{
}

PKxTransformedFeatureListState::PKxTransformedFeatureListState(OzeStream const* stream) : GYxState(stream) {}

bool PKxTransformedFeatureListState::Entry::IsSameInstance(Entry const& other) const
{
  return feature == other.feature && std::uint16_t(key) == std::uint16_t(other.key) && path == other.path;
}

int PKxTransformedFeatureListState::AddFeature(Entry const& entry, SheetFace const& sitsOn,
                                               bool allowRepeatedHoles)
{
  bool const mayRepeat =
      allowRepeatedHoles && entry.feature && entry.feature->GetTemplateGUID() == GYxHole::g_guid;
  if (KyGeMatrix3d known; !mayRepeat && FindFeatureTransform(entry.feature, entry.key, entry.path, known))
    return -1;
  m_features.push_back(entry.feature);
  m_transforms.push_back(entry.transform);
  m_tags.push_back(entry.key);
  m_idLists.push_back(entry.path);
  m_mirrored.push_back(entry.mirrored);
  if (sitsOn.face) {
    TJxFACE const twin =
        PKxUtil::FindOpposingSheetMetalFace(sitsOn.face, sitsOn.thickness, 2 * tjx::get_resabs());
    NoteNames(sitsOn.isBack ? twin : sitsOn.face, entry.feature, m_frontFaceNames);
    NoteNames(sitsOn.isBack ? sitsOn.face : twin, entry.feature, m_backFaceNames);
  }
  return static_cast<int>(m_features.size()) - 1;
}

std::vector<PKxTransformedFeatureListState::Entry> PKxTransformedFeatureListState::GetEntries() const
{
  std::vector<Entry> entries;
  for (std::size_t i = 0; i < m_features.size(); ++i)
    entries.push_back({m_features[i], m_transforms[i], m_tags[i], m_idLists[i], m_mirrored[i]});
  return entries;
}

bool PKxTransformedFeatureListState::FindFeatureTransform(OzeRef<GYxFeature> const& feature,
                                                          std::uint16_t key,
                                                          std::vector<std::uint32_t> const& path,
                                                          KyGeMatrix3d& transform) const
{
  for (std::size_t i = 0; i < m_features.size(); ++i)
    if (m_features[i] == feature && std::uint16_t(m_tags[i]) == key && m_idLists[i] == path) {
      transform = m_transforms[i];
      return true;
    }
  return false;
}

bool PKxTransformedFeatureListState::SetFaceIds(TJxBODY const& blank)
{
  std::vector<TJxFACE> front, back;
  WDxNameUtil::GetFrontFace(blank, front);
  WDxNameUtil::GetBackFace(blank, back);
  if (front.size() != 1 || back.size() != 1)
    return false;
  for (auto const& [id, face] : {std::pair(&m_frontFaceId, front[0]), std::pair(&m_backFaceId, back[0])})
    if (!*id) {
      *id = OzeNew<PKxBrepId>(this);
      PKxBrepNames names(GetFragment(), blank);
      (*id)->SetFirstEntity(names, face);
    }
  return true;
}

std::map<WDxEmbeddedName, WDxName> PKxTransformedFeatureListState::GetNameSubstitutions() const
{
  std::map<WDxEmbeddedName, WDxName> partners;
  for (auto const& [id, names] :
       {std::pair(m_frontFaceId, m_frontFaceNames), std::pair(m_backFaceId, m_backFaceNames)})
    for (WDxName const& name : id ? names : std::vector<WDxName>())
      partners.emplace(name.Id(), id->GetFirstName());
  return partners;
}

void PKxTransformedFeatureListState::TransformAt(int index, KyGeMatrix3d const& motion)
{
  if (index >= 0 && index < std::ssize(m_transforms))
    m_transforms[index].preMultBy(motion);
}

void PKxTransformedFeatureListState::TransformAll(KyGeMatrix3d const& motion)
{
  for (KyGeMatrix3d& transform : m_transforms)
    transform.preMultBy(motion);
}

void PKxTransformedFeatureListState::Clear()
{
  m_features.clear();
  m_transforms.clear();
  m_tags.clear();
  m_idLists.clear();
  m_mirrored.clear();
  m_planes.clear();
  m_frontFaceNames.clear();
  m_backFaceNames.clear();
}

void PKxTransformedFeatureListState::Fields(OzeFields& fields)
{
  fields(m_features, m_transforms, m_planes);
  if (std::vector<std::uint32_t> retired; fields.Version() == 1)
    fields(retired);
  fields(m_tags);
  if (fields.Version() >= 2)
    fields(m_idLists);
  fields(m_frontFaceId, m_backFaceId);
  auto* const old = fields.Reading() && fields.Version() < kHasTodaysNames
                        ? &OzeMigrationPacket::Make<WDxNameVecNameVecRetireGuidPacket>(this)
                        : nullptr;
  NameList(fields, old ? old->first : m_frontFaceNames);
  NameList(fields, old ? old->second : m_backFaceNames);

  fields.OnlyCloned(m_mirrored);

  // Old records lack some lists, and damaged ones may have any lengths.
  m_transforms.resize(m_features.size());
  m_tags.resize(m_features.size());
  m_idLists.resize(m_features.size());
  m_mirrored.resize(m_features.size());
}

void PKxTransformedFeatureListState::MigrateOldNames()
{
  if (auto const* packet = OzeMigrationPacket::Find<WDxNameVecNameVecRetireGuidPacket>(this)) {
    m_frontFaceNames = packet->first;
    m_backFaceNames = packet->second;
    OzeMigrationPacket::Discard<WDxNameVecNameVecRetireGuidPacket>(this);
  }
}

BLxResult PKxTransformedFeatureListState::PostRestoreMigrate(OzeMetaContext&)
{
  if (GetSegment()->DefersNameMigration())
    Oze::SegmentMigrationContextOzeRef(GetSegment(), &nameMigrator)->Add(this);
  else
    MigrateOldNames();
  return {};
}
