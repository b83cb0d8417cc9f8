#include "Plekt/Util/Unfold/PKxUnbendUtil.h"

#include <algorithm>
#include <set>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/gy/features/GYxFeatureVersionUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxRefold.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

// Our kernel answers only the first two.
constexpr std::uint32_t kAcceptedResults[] = {
    tjx::code::kFlatOverlaps, tjx::code::kNoBends, 0xE012019D, 0xE012019F, 0xE01201A8, 0xE01201A0};

std::vector<TJxFACE> BendFacesOf(TJxUnfold const& unfolder)
{
  std::vector<TJxFACE> faces;
  unfolder.get_front_bendfaces(faces);
  unfolder.get_back_bendfaces(faces);
  return faces;
}

}  // namespace

PKxUnbendUtil::PKxUnbendUtil()
    : m_unfolder(std::make_unique<TJxUnfold>(nullptr, GYxFeatureVersionUtil::GetFeatureBehavioralVersion()))
{
}

PKxUnbendUtil::PKxUnbendUtil(TJxUnfold* unfolder) : m_unfolder(unfolder) {}

PKxUnbendUtil::~PKxUnbendUtil() = default;

bool PKxUnbendUtil::IsAcceptedUnfoldResult(BLxResult const& result)
{
  return result.IsOk() ||
         std::ranges::any_of(kAcceptedResults, [&](std::uint32_t code) { return result == code; });
}

std::optional<PKxPartialUnfold> PKxUnbendUtil::JobAbout(TJxFACE const& stationary) const
{
  auto const settings =
      m_ruleData ? PKxUtil::GetMetalBendSettings(OzeCast<GYxPart>(m_ruleData->GetComponent())) : nullptr;
  if (!settings)
    return {};
  return PKxPartialUnfold{stationary, {}, m_thickness, settings, m_ruleData->GetUnfoldStyle()};
}

BLxResult PKxUnbendUtil::Initialize()
{
  m_bendFaces.clear();
  // Only the preview of bends is confined to one lump.
  if (BLxResult copied = m_preview.Renew(m_body, m_unroll ? TJxFACE() : m_stationaryFace); !copied.IsOk())
    return copied;
  if (m_unroll) {
    std::ranges::copy_if(tjx::get_all_faces(m_body), std::back_inserter(m_bendFaces),
                         [&](TJxFACE const& face) {
                           return tjx::has_contour_roll_data(face) && !tjx::is_unrolled_entity(face) &&
                                  face != m_stationaryFace;
                         });
    return {};
  }
  if (!m_unfolder)
    return {};

  std::optional<PKxPartialUnfold> const job = JobAbout(m_preview.CopyOf(m_stationaryFace));
  if (!job)
    return PKxCode::kNotFound;
  BLxResult result = job->Analyze(*m_unfolder);
  m_bendFaces = m_preview.OriginalsOf(BendFacesOf(*m_unfolder));
  if (!m_stationaryEdge)
    m_preview.TrackSketches(job->settings->GetPart());
  return result;
}

void PKxUnbendUtil::GetPartnerBendFaces(TJxFACE const& face, std::vector<TJxFACE>& partners) const
{
  std::vector<TJxFACE> copies;
  if (m_unfolder)
    m_unfolder->get_partner_bend_faces(m_preview.CopyOf(face), copies);
  std::ranges::copy(m_preview.OriginalsOf(copies), std::back_inserter(partners));
}

BLxResult PKxUnbendUtil::UnfoldPreviewBody()
{
  TJxFACE const stationary = m_preview.CopyOf(m_stationaryFace);
  std::vector<TJxFACE> const chosen = m_preview.CopiesOf(m_bendsToUnbend);
  if (std::vector<TJxFACE> unused; m_unroll)
    return UnrollContourRolls(m_preview.Body(), stationary, chosen, unused, true);

  std::optional<PKxPartialUnfold> job = JobAbout(stationary);
  if (!job)
    return PKxCode::kNotFound;
  job->alignment = m_preview.CopyOf(m_stationaryEdge);
  // As in the feature, so that ruled bends stay folded here too.
  TJxUnfold unfolder(nullptr, GYxFeatureVersionUtil::GetFeatureBehavioralVersion());
  unfolder.set_for_refold(true);
  if (BLxResult result = job->Run(unfolder, chosen); !IsAcceptedUnfoldResult(result))
    return result;
  m_preview.NoteSketchMotions();
  return {};
}

BLxResult PKxUnbendUtil::GetPreviewBody(TJxBODY& preview)
{
  (void)Initialize();
  preview = m_preview.Body();
  return UnfoldPreviewBody();
}

bool PKxUnbendUtil::GetSketchTransform(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const
{
  return m_preview.GetMotion(sketch, motion);
}

void PKxUnbendUtil::GetTransformedSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const
{
  sketches = m_preview.MovedSketches();
}

bool PKxUnbendUtil::GetBendCoEdges(std::vector<TJxCOEDGE>& coedges, std::vector<KyGePoint3d>& points)
{
  std::optional<PKxPartialUnfold> const job = JobAbout(m_stationaryFace);
  if (!job || !m_unfolder)
    return false;
  (void)job->Analyze(*m_unfolder);
  std::vector<KyGePlane> planes;
  m_unfolder->get_junction_planes(planes);

  std::vector<TJxFACE> const bendFaces = BendFacesOf(*m_unfolder);
  auto const isBend = [&](TJxFACE const& face) { return std::ranges::count(bendFaces, face) > 0; };
  std::vector<TJxFACE> plain = tjx::get_all_faces(m_body);
  std::erase_if(plain, isBend);

  std::set<TJxFACE> used;
  for (KyGePlane const& plane : planes) {
    TJxFACE face;
    TJxEDGE edge;
    KyGePoint3d point;
    TJxRefold::get_nearest_entities_at_virtual_junction(plane, plain, face, edge, point);
    if (edge && isBend(tjx::get_adjacent_face(edge, face)) && used.insert(face).second) {
      coedges.push_back(tjx::get_partner_coedge(tjx::find_coedge(edge, face)));
      points.push_back(point);
    }
  }
  return !planes.empty();
}
