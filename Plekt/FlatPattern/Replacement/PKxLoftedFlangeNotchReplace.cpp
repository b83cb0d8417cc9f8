#include "Plekt/FlatPattern/Replacement/PKxLoftedFlangeNotchReplace.h"

#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/FlatPattern/Replacement/PKxReliefWalls.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBlends.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxTagMgrBlend.h"
#include "host/wd/WDxTagMgrUnfolder.h"

BLxResult ReplaceLoftedFlangeNotch(TJxEDGE const& edge, PKxFlatState const& flat)
{
  if (!tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_LoftedFlangeNotch_TYPE()))
    return {};
  BLxResultMessageParent attempt;
  PKxLoftedFlangeNotchReplace notch(flat.unfolder);
  BLxResult const result = notch.ComputeNotch(edge, flat.feature, flat.centreLines);
  if (result.IsOk())
    return result;

  attempt.AbortMessages();
  tjx::lose_entity(tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_LoftedFlangeNotch_TYPE()));
  PKxUnfoldProblems::Problem problem{BLxWarning(PKxCode::kLoftedNotchKept, PKxCode::kFlatPatternSource)};
  notch.get_error_geom(problem.firstCurves, problem.secondCurves);
  flat.problems.Add(std::move(problem));
  return result;
}

BLxResult PKxLoftedFlangeNotchReplace::ComputeNotch(TJxEDGE const& edge, WDxFeatureIdentifier const& feature,
                                                    TJxBODY const& centreLines)
{
  BLxResult const laidOut = compute(edge);
  if (!laidOut.IsOk() || m_kind < OneLeg || m_kind > RoundedApex)
    return laidOut;

  std::vector<TJxVERTEX> const lineEnds = EndsOnNotch(centreLines);
  BLxResult const drawn = Redraw([&] {
    BLxResult const cut = CutLegs(feature);
    return cut.IsOk() && m_kind == RoundedApex ? RoundApex(feature) : cut;
  });
  if (drawn.IsOk())
    AdjustExtentsAndCenterlines(lineEnds);
  return drawn;
}

KyGeVector3d PKxLoftedFlangeNotchReplace::Through() const
{
  return m_front.normal() * -m_unfolder.get_thickness();
}

BLxResult PKxLoftedFlangeNotchReplace::CutLegs(WDxFeatureIdentifier const& feature) const
{
  std::vector corners{tjx::get_position(m_start), m_apex, tjx::get_position(m_end)};
  if (m_kind == OneLeg)
    corners.erase(corners.begin() + 1);
  TJxBODY wire, legs;
  if (BLxResult built = tjx::build_wire(false, corners, {}, wire); !built.IsOk())
    return built;
  if (BLxResult raised = MakeWallAlong(wire, Through(), legs); !raised.IsOk())
    return raised;

  // Stored blanks know these names: the first of two legs is named twice, and the second not at all.
  WDxTagMgrUnfoldGeomRepl names(WDxScope::kFlatLoftedNotch, feature);
  TJxFACE const firstLeg = tjx::get_all_faces(legs).front();
  names.TagFaceWithProgenitors(firstLeg, m_start, m_end);
  if (m_kind != OneLeg)
    names.TagFaceWithProgenitors(firstLeg, m_end, m_start);
  return BringOutlineToWalls({legs}, m_relief, m_front, m_unfolder);
}

// An apex that lies outside the blank leaves nothing to round.
BLxResult PKxLoftedFlangeNotchReplace::RoundApex(WDxFeatureIdentifier const& feature) const
{
  for (TJxEDGE const& edge :
       tjx::get_edges_from_vertex(tjx::find_vertex_at_point(m_blank, m_apex, tjx::get_resabs()))) {
    if (!tjx::edge_start_direction(edge).isParallelTo(Through()))
      continue;
    WDxTagMgrBlend names(feature, {edge});
    TJxEdgeFillet fillet(m_blank, &names);
    fillet.SetConstBlends({edge}, m_filletRadius);
    return fillet.Compute();
  }
  return {};
}
