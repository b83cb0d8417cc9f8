// Which face stays still when the user has chosen none: the first that one of the rules yields.
#include <algorithm>
#include <functional>

#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrSingleEdgeFlangeExtrude.h"

namespace {

// The names of the host's feature kinds whose faces are no plates of the sheet.
constexpr std::uint32_t kKindsThatDontStay[] = {0x6004002C, 0x6004002D, 0x6004002E,
                                                0x60040114, 0x60040097, 0x60040098};

using Faces = std::vector<TJxFACE>;
using FaceTest = std::function<bool(TJxFACE const&)>;

TJxFACE FirstOf(Faces const& faces, FaceTest const& fits)
{
  auto const found = std::ranges::find_if(faces, fits);
  return found == faces.end() ? TJxFACE() : *found;
}

TJxFACE LargestOf(Faces faces, FaceTest const& fits)
{
  std::erase_if(faces, std::not_fn(fits));
  return faces.empty() ? TJxFACE()
                       : std::ranges::max(faces, {}, [](TJxFACE const& face) { return tjx::get_area(face); });
}

bool OwnerFeatureAllowed(WDxFeatureTag const& owner, OzeRef<GYxComponent> const& component)
{
  auto* const kinds = Oze::InterfaceSet(component)->Find<IFxFeatureType>(BLxGuidForIFxFeatureType());
  if (!kinds)
    return component.HasTarget();
  for (auto end = owner.begin(); end != owner.end();) {
    std::uint16_t const kind = kinds->GetFeatureType({owner.begin(), ++end});
    auto const isIt = [&](std::uint32_t name) {
      return IFxFeatExtLibUtil::Get().GetFeatureType(BLx::LoadBLxMessage(name)) == kind;
    };
    if (kind != 0 && std::ranges::any_of(kKindsThatDontStay, isIt))
      return false;
  }
  return true;
}

class FaceChoice {
public:
  FaceChoice(TJxBODY const& body, OzeRef<GYxFragment> const& fragment, OzeRef<GYxPart> const& part,
             double thickness)
      : m_body(body),
        m_faces(tjx::get_all_faces(body)),
        m_fragment(fragment),
        m_part(part),
        m_thickness(thickness)
  {
  }

  TJxFACE ASide() const
  {
    auto const settings = PKxUtil::GetMetalBendSettings(m_part);
    return settings ? PKxFirstFaceOf(settings->Get_ASide_Face(m_body), m_body) : TJxFACE();
  }

  TJxFACE KernelsChoice() const
  {
    Faces punched;
    PKxUtil::GetPunchAffectedFaces(m_body, punched);
    return TJxUnfold::get_align_face(m_body, m_thickness, punched);
  }

  TJxFACE PlateOfASheetFeature() const
  {
    return EarliestPlate([&](TJxFACE const& face) {
      return OwnerFeatureAllowed(WDxNameUtil::GetOwnerFeature(face), GYxPart::Of(m_fragment));
    });
  }

  TJxFACE PlateOfABuiltInFeature() const
  {
    return EarliestPlate([&](TJxFACE const& face) {
      auto const owner = GYxFeatureUtil::GetFeature(WDxNameUtil::GetOwnerFeature(face), m_fragment);
      return !owner || !owner->GetTemplate() ||
             !owner->GetTemplate()->FindAttribute<GYxTemplateInfoAttribute>();
    });
  }

  TJxFACE FrontFace() const
  {
    Faces fronts;
    WDxNameUtil::GetFrontFace(m_body, fronts);
    if (fronts.empty())
      WDxTagMgrSingleEdgeFlangeExtrude::GetFrontFaces(m_body, fronts);
    return FirstOf(fronts, [&](TJxFACE const& face) {
      return tjx::is_PlanarFace(face) ? HasTwin(face, 4)
                                      : tjx::is_CylindricalFace(face) || tjx::is_StronglyConicalFace(face);
    });
  }

  // The largest cylinder; without one the largest cone or four-sided face that reaches a roll's end.
  TJxFACE RollFace() const
  {
    Faces rolled = m_faces;
    std::erase_if(rolled, [&](TJxFACE const& face) {
      TJxFACE twin;  // a rim has none
      return !tjx::has_contour_roll_data(face) || tjx::is_PlanarFace(face) || tjx::is_ToroidalFace(face) ||
             !PKxUtil::FindOffsetFace(face, m_thickness, twin);
    });
    if (TJxFACE const cylinder = LargestOf(rolled, tjx::is_CylindricalFace))
      return cylinder;

    auto const endsRoll = [](TJxEDGE const& edge) {
      return tjx::is_LinearEdge(edge) && tjx::has_contour_roll_extent_edge_data(edge);
    };
    return LargestOf(rolled, [&](TJxFACE const& face) {
      std::vector<TJxEDGE> const edges = tjx::get_all_edges(face);
      return tjx::is_ConicalFace(face) || (edges.size() == 4 && std::ranges::any_of(edges, endsRoll));
    });
  }

  TJxFACE AnyFaceWithOffset() const
  {
    return FirstOf(m_faces, [&](TJxFACE const& face) {
      TJxFACE twin;
      return PKxUtil::FindOffsetFace(face, m_thickness, twin);
    });
  }

private:
  bool HasTwin(TJxFACE const& face, int resolutionsInside) const
  {
    return bool(
        PKxUtil::FindOpposingSheetMetalFace(face, m_thickness, resolutionsInside * tjx::get_resabs()));
  }

  // Node ids grow with the age of the part. The wall of an opening in a curved skin is no side face by its
  // outline, but has no twin.
  TJxFACE EarliestPlate(FaceTest const& fits) const
  {
    Faces owned = m_faces;
    std::erase_if(owned, [](TJxFACE const& face) {
      return !tjx::is_PlanarFace(face) || WDxNameUtil::GetOwnerFeature(face).empty();
    });
    std::ranges::stable_sort(owned, {}, [](TJxFACE const& face) {
      return std::ranges::min(WDxNameUtil::GetOwnerFeature(face)).NodeId();
    });
    return FirstOf(owned, [&](TJxFACE const& face) {
      return !PKxSheetMetalFace(face, m_thickness, true).IsSideFace() && fits(face) && HasTwin(face, 2);
    });
  }

  TJxBODY m_body;
  Faces m_faces;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<GYxPart> m_part;
  double m_thickness;
};

}  // namespace

TJxFACE PKxQRNFlatPattern::SelectDefaultFace(TJxBODY const& body, OzeRef<GYxFragment> const& fragment,
                                             OzeRef<GYxPart> const& part, double thickness, bool useASide)
{
  std::vector rules{&FaceChoice::PlateOfASheetFeature, &FaceChoice::PlateOfABuiltInFeature,
                    &FaceChoice::FrontFace, &FaceChoice::RollFace, &FaceChoice::AnyFaceWithOffset};
  if (useASide)
    rules.insert(rules.begin(), {&FaceChoice::ASide, &FaceChoice::KernelsChoice});

  FaceChoice const choice(body, fragment, part, thickness);
  for (auto const rule : rules)
    if (TJxFACE const face = (choice.*rule)())
      return face;
  return {};
}
