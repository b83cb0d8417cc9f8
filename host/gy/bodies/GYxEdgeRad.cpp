#include "host/gy/bodies/GYxEdgeRad.h"

#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/core/GYxReal.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxEdgeRad, GYxStateSet, 0, 0, "{3FCB30EE-4EDB-4E68-A9AF-793D07F0A22A}")
OZE_CLASS(GYxEdgeRadSet, GYxStateSet, 0, 0, "{18850075-4DCB-4A96-B237-EB95A30A927E}")
OZE_CLASS(GYxEdgePointSet, GYxStateSet, 0, 0, "{9E5C6979-2578-4F33-A568-6FFE9674E727}")

void GYxEdgeRad::Fields(OzeFields& f)
{
  f(m_edges, m_radius);
}

void GYxEdgeRad::Add(OzeRef<GYxState> state)
{
  if (auto const edges = OzeCast<GYxEdgeSet>(state))
    m_edges = edges;
  else if (auto const radius = OzeCast<GYxReal>(state))
    m_radius = radius;
}

void GYxEdgeRad::Clear()
{
  GYxStateSet::Clear();
  m_edges = nullptr;
  m_radius = nullptr;
}

void GYxEdgeRadSet::Fields(OzeFields& f)
{
  f(m_groups);
}

void GYxEdgeRadSet::Add(OzeRef<GYxState> state)
{
  if (auto const group = OzeCast<GYxEdgeRad>(state))
    m_groups.push_back(group);
}

void GYxEdgeRadSet::Clear()
{
  GYxStateSet::Clear();
  m_groups.clear();
}
