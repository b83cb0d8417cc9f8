/*
 * Works out on a copy how chosen flat bends, or contour rolls, look when folded again. Faces are
 * listed and chosen on the original body, and RefoldCopy turns each pick into its copy before
 * PKxRefolder gets it. Body, stationary pick and mode have to be set before the listing and the
 * preview that use them.
 */
#include "Plekt/Util/Unfold/PKxRefoldUtil.h"

#include <algorithm>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Unfold/PKxRefolder.h"
#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/wd/WDxNameUtil.h"

BLxResult PKxRefoldUtil::Initialize()
{
  PopulateBendsAvailableToRefold();
  return {};
}

void PKxRefoldUtil::PopulateBendsAvailableToRefold()
{
  if (!m_available.empty())
    return;
  std::ranges::copy_if(tjx::get_all_faces(m_body), std::back_inserter(m_available), [&](TJxFACE const& face) {
    return m_reroll ? tjx::is_unrolled_entity(face) : PKxRefolder::IsFlatBend(face);
  });
}

BLxResult PKxRefoldUtil::GetPreviewBody(TJxBODY& preview)
{
  BLxResult result;
  if (m_available.empty()) {
    PopulateBendsAvailableToRefold();
  } else if (!m_selected.empty()) {
    // Each preview starts from a fresh copy, so a bend that is no longer selected lies flat again.
    if (BLxResult copied = m_preview.Renew(m_body, m_stationaryFace); !copied.IsOk())
      return copied;
    result = RefoldCopy();
  }
  // After a failed refold the copy is handed out too, along with the error.
  preview = m_preview.Body();
  return result;
}

BLxResult PKxRefoldUtil::RefoldCopy()
{
  WDxNameUtil::StripAttribs(m_preview.Body());
  if (m_settings && !m_reroll && !m_stationaryEdge)
    m_preview.TrackSketches(m_settings->GetPart());

  PKxRefolder refolder(m_preview.CopyOf(m_stationaryFace), m_preview.CopyOf(m_stationaryEdge), m_thickness);
  BLxResult result;
  if (!m_reroll)
    result = refolder.RefoldBends(m_preview.CopiesOf(m_selected));
  else if (tjx::is_unrolled_entity(m_stationaryFace) || tjx::is_unrolled_entity(m_stationaryEdge))
    result = refolder.RerollRolls(m_preview.CopiesOf(m_selected));
  // Also reached when a reroll has no pick on a flat roll, and it replaces the error of a first
  // bend that fails. If one bend folds and the second fails, the second's error is returned.
  if (refolder.Refolded().empty())
    return BLxError(PKxCode::kNothingToRefold, "Util/PKxRefoldUtil");
  if (result.IsOk())
    m_preview.NoteSketchMotions();
  return result;
}

void PKxRefoldUtil::GetTransformedSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const
{
  sketches = m_preview.MovedSketches();
}

bool PKxRefoldUtil::GetSketchTransform(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const
{
  return m_preview.GetMotion(sketch, motion);
}
