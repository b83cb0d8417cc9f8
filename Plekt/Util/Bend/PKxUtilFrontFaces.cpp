// Which end of a new plate a bend from an edge of the sheet leads to.
#include <algorithm>

#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrSingleEdgeFlangeExtrude.h"

namespace {

// From this mode on, an end that is nearer to its reference plane must also be nearer to the sheet's middle.
constexpr std::int32_t kComparesWithMiddlePlane = 3;

// Is shown the ends of the plate one by one, and keeps those on the best line.
class NearestEnds {
public:
  NearestEnds(PKxSheetMetalFace const& own, PKxBendType::PKxBendTypeValue bendType, std::int32_t mode)
      : m_own(own), m_bendType(bendType), m_mode(mode), m_middle(own.GetStoredPlane())
  {
    KyGePoint3d start, end;
    own.GetMidLine(start, end);
    m_along = end - start;
    m_endPlane = KyGePlane(start, own.GetNormal());
  }

  void Consider(PKxSheetMetalFace const& candidate)
  {
    KyGePoint3d start, end;
    if (!candidate.GetMidLine(start, end) || !(end - start).isParallelTo(m_along) || !CanBeReached(candidate))
      return;
    KyGeLineSeg3d const line(start, end);
    bool const parallel = candidate.GetNormal().isParallelTo(m_own.GetNormal());
    // Ends parallel to the sheet's own are measured from the plane of that end, the others from
    // m_middle.
    double const distance = (parallel ? m_endPlane : m_middle).distanceTo(line.midPoint());
    // Tested before IsBetter, so that an end split into several pieces on one line is kept whole;
    // a better line replaces them all.
    if (!kept.empty() && line.isColinearTo(m_line)) {
      kept.push_back(candidate);
    } else if (kept.empty() || IsBetter(line, distance)) {
      kept = {candidate};
      m_line = line;
      m_distance = distance;
    }
  }

  std::vector<PKxSheetMetalFace> kept;

private:
  bool CanBeReached(PKxSheetMetalFace const& candidate) const
  {
    KyGeVector3d const normal = candidate.GetNormal();
    bool const needsU =
        m_bendType == PKxBendType::kDoubleBendKind3 || m_bendType == PKxBendType::kDoubleBendKind4;
    // Kind 2 can't lead to an end that faces the same way as the sheet's, nor kinds 3 and 4 to one
    // that faces the opposite way.
    if ((normal.isCodirectionalTo(m_own.GetNormal()) && m_bendType == PKxBendType::kDoubleBendKind2) ||
        (normal.isCodirectionalTo(-m_own.GetNormal()) && needsU))
      return false;
    std::vector<KyGePoint3d> outline;
    PKxUtil::GetSideFaceGapOutline(m_own, candidate, outline);
    return !outline.empty();
  }

  bool IsBetter(KyGeLineSeg3d const& line, double distance) const
  {
    KyGePlane const& plane = m_mode < kComparesWithMiddlePlane ? m_endPlane : m_middle;
    bool const nearer = plane.distanceTo(line.midPoint()) < plane.distanceTo(m_line.midPoint());
    if (IsSameLength(distance, m_distance))
      return nearer;
    // Say the kept end is at 8 and the new one at 5. In mode 2 the new one wins; in mode 3 it must
    // also be nearer to m_middle. Equal distances were settled above by the plane alone.
    return distance < m_distance && (nearer || m_mode < kComparesWithMiddlePlane);
  }

  // A reference, so the section must outlive this object.
  PKxSheetMetalFace const& m_own;
  PKxBendType::PKxBendTypeValue m_bendType;
  std::int32_t m_mode;
  KyGePlane m_middle, m_endPlane;
  KyGeVector3d m_along;
  KyGeLineSeg3d m_line;  // of the ends that are kept
  double m_distance = 0;
};

std::vector<PKxSheetMetalFace> SideFacesAmong(std::vector<TJxFACE> const& faces, double thickness)
{
  std::vector<PKxSheetMetalFace> sides;
  for (TJxFACE const& face : faces) {
    if (PKxSheetMetalFace const read(face, thickness, false); read.IsSideFace())
      sides.push_back(read);
  }
  return sides;
}

}  // namespace

BLxResult PKxUtil::GetFrontFaceSections(TJxEDGE const& edge, TJxBODY const& plate, double thickness,
                                        PKxBendType::PKxBendTypeValue bendType, PKxSheetMetalFace& section,
                                        std::vector<PKxSheetMetalFace>& ends, std::int32_t mode)
{
  section = EndFaceAlong(edge, thickness);
  if (!section.IsValidFace())
    return PKxCode::kNotFound;

  // The parallel and colinear tests in NearestEnds pass no tolerance of their own, so this one
  // holds for them until the function returns.
  KyGeTolScope const precise(kResolution);
  std::vector<TJxFACE> fronts, near;
  if (TJxFACE const front = WDxNameUtil::GetFrontFace(plate))
    fronts = {front};
  else
    WDxTagMgrSingleEdgeFlangeExtrude::GetNearFaces(plate, near);
  // Near faces are taken as they are: their side faces all go to `ends`, without the choice by
  // distance or the test for a gap.
  if (!near.empty()) {
    std::ranges::copy(SideFacesAmong(near, thickness), std::back_inserter(ends));
    return {};
  }
  if (fronts.empty())
    WDxTagMgrSingleEdgeFlangeExtrude::GetFrontFaces(plate, fronts);

  std::vector<TJxENTITY> ordered(fronts.begin(), fronts.end());
  // Candidates that tie are settled by who comes first, so a fixed order keeps the choice
  // repeatable.
  PKxNameUtil::OrderEntitiesByGenTag(ordered);
  NearestEnds nearest(section, bendType, mode);
  for (TJxENTITY const& front : ordered) {
    // The ends of a plate are the side faces that border its front face.
    for (PKxSheetMetalFace const& side :
         SideFacesAmong(tjx::get_manifold_adjacent_faces(TJxFACE(front)), thickness))
      nearest.Consider(side);
  }
  // Appends, and reports success even when no end was kept, so callers have to look at the list.
  std::ranges::copy(nearest.kept, std::back_inserter(ends));
  return {};
}
