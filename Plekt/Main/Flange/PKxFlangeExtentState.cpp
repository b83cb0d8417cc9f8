/*
 * Keeps the end points that extents computed and gathers the states of a feature's edges in a set,
 * marking a node as changed when its content changes.
 */
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"

#include "host/gy/bodies/GYxEdge.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxFlangeExtentState, GYxState, 0, 0xF98, "{8F2822F9-8310-4A23-911E-1352C470BCE1}")
OZE_CLASS(PKxExtentsSet, GYxStateSet, 0, 0xF98, "{53DCDF19-7C22-4C83-8261-4EEF8C931A6C}")

void PKxFlangeExtentState::SetPoints(KyGePoint3d const& start, KyGePoint3d const& end)
{
  // The comparison is exact. Setting the same points again does not touch the state, so its
  // readers have no cause to recompute.
  if (start.distanceTo(m_start) == 0 && end.distanceTo(m_end) == 0)
    return;
  m_start = start;
  m_end = end;
  Touch();
}

void PKxFlangeExtentState::Fields(OzeFields& fields)
{
  fields(m_edge, m_start, m_end);
}

void PKxExtentsSet::Add(OzeRef<GYxState> state)
{
  if (auto const extent = OzeCast<PKxFlangeExtentState>(state)) {
    m_extents.push_back(extent);
    Touch();
  }
}

void PKxExtentsSet::Clear()
{
  GYxStateSet::Clear();
  Change(m_extents, {});
}

void PKxExtentsSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  // A target of another kind gets just what the base class passes.
  if (auto const set = OzeCast<PKxExtentsSet>(target))
    set->Change(set->m_extents, m_extents);
}

void PKxExtentsSet::Fields(OzeFields& fields)
{
  fields(m_extents);
}
