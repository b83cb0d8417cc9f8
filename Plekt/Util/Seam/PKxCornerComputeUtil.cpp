#include "Plekt/Util/Seam/PKxCornerComputeUtil.h"

#include "Plekt/Styles/SheetMetalVariableData.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Seam/PKxIndependentCornerComputer.h"
#include "Plekt/Util/Seam/PKxOmbrelCornerComputer.h"
#include "Plekt/Util/Seam/PKxReliefCornerComputer.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxReal.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// Tells the kind of corner by the shortest way from one main plate to the other, on both skins.
class PKxLegacyAnalyzer {
public:
  PKxLegacyAnalyzer(PKxPlateGraphNode& dominant, PKxPlateGraphNode& submissive)
      : m_dominant(dominant),
        m_submissive(submissive),
        m_sheet(
            tjx::generate_sheet_metal_graph_from_faces(tjx::get_all_faces(tjx::get_body(dominant.frontEdge))))
  {
  }

  std::unique_ptr<PKxCornerComputer> Analyze(PKxCornerComputeUtil& driver)
  {
    if (!Path(m_dominant.GetFrontFace(), m_submissive.GetBackFace()).empty() ||
        !Path(m_dominant.GetBackFace(), m_submissive.GetFrontFace()).empty())
      m_submissive.Flip();
    m_front = Path(m_dominant.GetFrontFace(), m_submissive.GetFrontFace());
    m_back = Path(m_dominant.GetBackFace(), m_submissive.GetBackFace());

    if (OnBothSkins(PKxCornerUtil::IsTwoBendPath))
      return std::make_unique<PKxReliefCornerComputer>(driver, m_dominant, m_submissive);
    if (OnBothSkins(PKxCornerUtil::IsThreeBendPath) &&
        !tjx::plane_normal(m_front[2]).isParallelTo(tjx::plane_normal(m_front[4]), kResolution))
      return std::make_unique<PKxOmbrelCornerComputer>(driver, m_dominant, m_submissive);
    return std::make_unique<PKxIndependentCornerComputer>(driver, m_dominant, m_submissive);
  }

  std::vector<TJxFACE> const& FrontPath() const { return m_front; }

private:
  std::vector<TJxFACE> Path(TJxFACE const& from, TJxFACE const& to) const
  {
    std::vector<TJxFACE> faces;
    tjx::get_graph_faces(tjx::find_shortest_path(m_sheet, from, to), true, faces);
    return faces;
  }

  bool OnBothSkins(decltype(PKxCornerUtil::IsTwoBendPath) test) const
  {
    return test(m_front, m_dominant.frontEdge, m_submissive.frontEdge) &&
           test(m_back, m_dominant.backEdge, m_submissive.backEdge);
  }

  PKxPlateGraphNode &m_dominant, &m_submissive;
  TJxGenericGraph m_sheet;
  std::vector<TJxFACE> m_front, m_back;
};

}  // namespace

bool PKxSeamSettings::IsOverlapCorner() const
{
  constexpr int kOverlapOfOldDocuments = 4;
  return cornerType == PKxCornerTypeEnum::kOverlap || cornerType == kOverlapOfOldDocuments ||
         cornerType == PKxCornerTypeEnum::kFlangeOverlap ||
         cornerType == PKxCornerTypeEnum::kFlangeReverseOverlap;
}

PKxCornerComputeUtil::PKxCornerComputeUtil(TJxEDGE const& first, TJxEDGE const& second,
                                           PKxSeamSettings const& settings)
    : m_edges{first, second}, m_bodies{tjx::get_body(first), tjx::get_body(second)}, m_settings(settings)
{
}

PKxCornerComputeUtil::~PKxCornerComputeUtil()
{
  for (TJxBODY const& body : m_bodies) {
    ATTRIB_TJX_PK_CornerTracker_QT_handler::strip(body);
    ATTRIB_TJX_EdgeTrack_QT_handler::strip(body);
  }
}

bool PKxCornerComputeUtil::Initialize()
{
  if (m_settings.thickness < tjx::get_resabs()) {
    if (!m_settings.ruleData || !m_settings.ruleData->GetThicknessRef())
      return false;
    m_settings.thickness = m_settings.ruleData->GetThicknessRef()->GetValue();
  }
  PKxPlateGraphNode* const dominant = CreateCornerPlateNode(m_edges[0]);
  PKxPlateGraphNode* const submissive = CreateCornerPlateNode(m_edges[1]);
  if (!dominant || !submissive)
    return false;

  PKxLegacyAnalyzer analyzer(*dominant, *submissive);
  m_computer = analyzer.Analyze(*this);
  if (!m_computer->BuildPlateGraph(analyzer.FrontPath()))
    m_computer.reset();
  return m_computer != nullptr;
}

BLxResult PKxCornerComputeUtil::compute(WDxTagMgrCorner const& tags)
{
  return m_computer ? m_computer->Run(&tags) : BLxResult();
}

BLxResult PKxCornerComputeUtil::computePreview()
{
  return m_computer ? m_computer->Run(nullptr) : BLxResult();
}

PKxPlateGraphNode& PKxCornerComputeUtil::RegisterPlate(PKxPlateGraphNode::Kind kind, TJxFACE const& front,
                                                       TJxFACE const& back)
{
  return m_plates.emplace_back(kind, front, back);
}

PKxPlateGraphNode* PKxCornerComputeUtil::CreateCornerPlateNode(TJxEDGE const& edge)
{
  TJxFACE front, side;
  if (!PKxQueryUtil::GetSheetMetalFaces(edge, m_settings.thickness, front, side, false).IsOk() || !front)
    return nullptr;
  KyGeVector3d const down = -tjx::plane_normal(front);
  TJxENTITY twin;
  tjx::ray_test_entity(tjx::edge_mid_position(edge) + down * (m_settings.thickness / 2), down,
                       tjx::get_resabs(), side, twin);
  TJxFACE const back = tjx::get_adjacent_face(TJxEDGE(twin), side);
  if (!tjx::is_offset_face(front, back))
    return nullptr;

  PKxPlateGraphNode& plate = RegisterPlate(PKxPlateGraphNode::kPlate, front, back);
  plate.frontEdge = edge;
  plate.backEdge = TJxEDGE(twin);
  plate.sideNormal = tjx::plane_normal(side);
  return &plate;
}
