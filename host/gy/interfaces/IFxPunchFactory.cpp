#include "host/gy/interfaces/IFxPunchFactory.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <sstream>
#include <tuple>

#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/bodies/TJxPunchData.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace {

// One centre of a punch, in one occurrence of its patterns.
struct Instance {
  WDxFeatureTag path;
  KyGePoint3d position, madeAt;
  bool exists = false;
  TJxPunchData const* data = nullptr;
};

OzeRef<GYxPart> FoldedPartOf(OzeRef<GYxPart> const& part)
{
  auto* const document = Oze::InterfaceSet(part)->Find<IFxPart>(BLxGuidForIFxPart());
  return document && document->GetFlatPatternPart() == part ? document->GetPart() : part;
}

TJxBODY BlankOf(OzeRef<GYxPart> const& part)
{
  auto* const document = Oze::InterfaceSet(part)->Find<IFxPart>(BLxGuidForIFxPart());
  OzeRef<GYxPart> const flat = document ? document->GetFlatPatternPart() : nullptr;
  return flat ? flat->GetStoredSolidBody()->GetModelerBody() : TJxBODY();
}

// What tells which punches are still to be seen in a solid.
class PunchesOfSolid {
public:
  explicit PunchesOfSolid(TJxBODY const& solid) : m_solid(solid), m_tracked(tjx::get_robust_punch_ids(solid))
  {
    for (std::vector<TJxFACE> const& patch : WDxTagMgrPunchToolHole::GetPunchedPatches(solid)) {
      Opening& opening = m_openings.emplace_back();
      for (TJxFACE const& face : patch) {
        opening.makers.insert(WDxNameUtil::GetOwnerFeature(face));
        opening.box.addExt(tjx::get_entity_box(face));
      }
      opening.makers.erase(WDxFeatureTag());
      m_owners.insert(opening.makers.begin(), opening.makers.end());
    }
  }

  // Some may be gone, but the sheet round them still tracks them.
  std::set<WDxFeatureTag> Candidates() const
  {
    std::set<WDxFeatureTag> punches = m_owners;
    for (std::string const& punch : m_tracked)
      punches.insert(IFxPunchFactory::Get().ToFeatureTag(punch));
    punches.erase(WDxFeatureTag());
    return punches;
  }

  bool HasFaceOf(WDxFeatureTag const& punch) const { return m_owners.contains(punch); }

  // Of the opening in which this one lies.
  std::set<WDxFeatureTag> MakersRound(WDxFeatureTag const& punch, KyGePoint3d const& madeAt) const
  {
    std::string const name = IFxPunchFactory::Get().ToIdentifier(punch);
    KyGeMatrix3d rotation, motion;
    std::set<WDxFeatureTag> makers;
    if (m_tracked.contains(name) &&
        IFxPunchFactory::Get().FindMotion(m_solid, name, madeAt, rotation, motion))
      for (Opening const& opening : m_openings)
        if (opening.box.distanceTo(motion * madeAt) < tjx::get_resabs())
          makers.insert(opening.makers.begin(), opening.makers.end());
    return makers;
  }

private:
  // Punched faces that hang together.
  struct Opening {
    std::set<WDxFeatureTag> makers;
    KyGeExtents3d box;
  };

  TJxBODY m_solid;
  std::set<std::string> m_tracked;
  std::set<WDxFeatureTag> m_owners;
  std::vector<Opening> m_openings;
};

// The sheet tells which punches there are, the records where.
std::vector<Instance> InstancesOf(GYxPart& part)
{
  std::vector<PunchesOfSolid> solids;
  std::set<WDxFeatureTag> features;
  for (OzeRef<GYxBody> const& solid : part.GetSolidBodies())
    for (WDxFeatureTag path : solids.emplace_back(solid->GetModelerBody()).Candidates()) {
      path.back() = path.back().NodeId();
      features.insert(path);
    }

  std::vector<Instance> instances;
  for (WDxFeatureTag path : features) {
    KyGeMatrix3d repeated;
    TJxBrepFeature const* const punch = part.GetBrepComponent().Follow(path, repeated);
    if (!punch)
      continue;
    for (TJxCenterData const& centre : punch->centres) {
      path.back() = {punch->feature, centre.number};
      bool const exists =
          std::ranges::any_of(solids, [&](PunchesOfSolid const& solid) { return solid.HasFaceOf(path); });
      instances.push_back({path, centre.first, repeated * centre.first, exists, &punch->punch});
    }
  }
  // One without a face is there too, in the opening that it made together with others: they overlap it, or
  // stand flush with it. A later one of another tool has cut it away. Where two lie at one place, one counts.
  for (Instance& punch : instances) {
    if (punch.exists)
      continue;
    std::set<WDxFeatureTag> makers;
    for (PunchesOfSolid const& solid : solids)
      makers.merge(solid.MakersRound(punch.path, punch.madeAt));
    auto const isThereToo = [&](Instance const& other) {
      return other.exists && other.madeAt.isEqualTo(punch.madeAt);
    };
    auto const hasMadeItToo = [&](Instance const& other) {
      return makers.contains(other.path) &&
             (other.data->originalTemplate == punch.data->originalTemplate || other.path < punch.path);
    };
    punch.exists =
        std::ranges::none_of(instances, isThereToo) && std::ranges::any_of(instances, hasMadeItToo);
  }
  return instances;
}

// The less the better: faces square to the tool first, then those that lie as a blank's skins do; of these
// the nearest.
std::pair<int, double> RankAsWitness(TJxFACE const& face, KyGePoint3d const& centre, KyGeVector3d const& axis)
{
  double const apart = tjx::get_entity_box(face).distanceTo(centre);
  if (!tjx::is_PlanarFace(face))
    return {2, apart};
  KyGeVector3d const normal = tjx::plane_normal(face);
  int const kind = normal.isParallelTo(axis) ? 0 : normal.isParallelTo(KyGeVector3d::kZAxis) ? 1 : 2;
  return {kind, apart + std::abs((centre - tjx::plane_point(face)).dotProduct(normal))};
}

class PunchFactory final : public OzeStatic<IFxPunchFactory> {
public:
  PunchFactory() : OzeStatic(BLxGuidForIFxPunchFactory()) {}

  std::vector<Key> GetPunchKeys(OzeRef<GYxPart> part, TJxBODY const& blank) override
  {
    std::vector<Key> keys;
    for (Instance const& punch : InstancesOf(*part)) {
      Key key{.sourceId = ToIdentifier(WithFlatPatternMark(punch.path)), .position = punch.position};
      KyGeMatrix3d rotation;
      key.valid = punch.exists && FindMotion(blank, key.sourceId, punch.madeAt, rotation, key.transform);
      key.centre = key.transform * punch.madeAt;
      keys.push_back(key);
    }
    return keys;
  }

  std::vector<Description> GetDescriptions(OzeRef<GYxPart> part) override
  {
    std::vector<Description> descriptions;
    for (Instance const& punch : InstancesOf(*FoldedPartOf(part)))
      if (punch.exists)
        descriptions.push_back(Describe(FoldedPartOf(part), punch));
    return descriptions;
  }

  std::optional<Description> GetDescription(OzeRef<GYxPart> part, TJxEDGE const& edge) override
  {
    std::set<WDxFeatureTag> owners{WDxNameUtil::GetFeatureTag(WDxNameUtil::FindTagAttrib(edge))};
    for (TJxFACE const& face : tjx::get_all_faces(edge)) {
      owners.insert(WithFlatPatternMark(WDxNameUtil::GetOwnerFeature(face)));
      owners.insert(PathOnBlank(face));
    }
    for (Instance const& punch : InstancesOf(*FoldedPartOf(part)))
      if (punch.exists && owners.contains(WithFlatPatternMark(punch.path)))
        return Describe(FoldedPartOf(part), punch);
    return {};
  }

  std::string ToIdentifier(WDxFeatureTag const& tag) override
  {
    return TJxBrepPunch::GenerateRobustPunchId(tag);
  }

  WDxFeatureTag ToFeatureTag(std::string const& identifier) override
  {
    std::istringstream text(identifier);
    text.imbue(std::locale::classic());
    WDxFeatureTag tag;
    char separator = 0;
    for (std::uint32_t node = 0, element = 0; text >> node >> separator >> element >> separator;)
      tag.emplace_back(node, element);
    return tag;
  }

  bool FindMotion(TJxBODY const& body, std::string const& name, KyGePoint3d const& madeAt,
                  KyGeMatrix3d& rotation, KyGeMatrix3d& net) override
  {
    std::optional<std::pair<int, double>> best;
    for (TJxFACE const& face : tjx::get_all_faces(body)) {
      KyGeMatrix3d axes, motion;
      if (!tjx::get_robust_tracked_nettransforms(face, name, axes, motion))
        continue;
      auto const rank = RankAsWitness(face, motion * madeAt, motion * axes * KyGeVector3d::kZAxis);
      if (!best || rank < *best)
        std::tie(best, rotation, net) = std::tuple(rank, axes, motion);
    }
    return best.has_value();
  }

private:
  // The faces of a blank have forgotten their makers, but those of a formed punch keep its ids.
  static WDxFeatureTag PathOnBlank(TJxFACE const& face)
  {
    std::vector<std::uint32_t> const ids = tjx::get_punch_feature_ids(face);
    WDxFeatureTag path;
    for (std::size_t i = 0; i + 1 < ids.size(); i += 2)
      path.emplace_back(ids[i], ids[i + 1]);
    return path;
  }

  Description Describe(OzeRef<GYxPart> const& folded, Instance const& punch)
  {
    Description described{.name = ToIdentifier(WithFlatPatternMark(punch.path)),
                          .madeAt = punch.madeAt,
                          .punchId = punch.data->punchId,
                          .angle = punch.data->foldedAngle};
    KyGeMatrix3d rotation, inPart, inBlank;
    for (OzeRef<GYxBody> const& solid : folded->GetSolidBodies())
      FindMotion(solid->GetModelerBody(), ToIdentifier(punch.path), punch.madeAt, rotation, inPart);
    described.hasFlatCentre = FindMotion(BlankOf(folded), described.name, punch.madeAt, rotation, inBlank);
    described.foldedCentre = inPart * punch.madeAt;
    described.flatCentre = inBlank * punch.madeAt;
    return described;
  }
};

PunchFactory g_punchFactory;

}  // namespace

IFxPunchFactory& IFxPunchFactory::Get()
{
  return g_punchFactory;
}
