#include "host/gy/bodies/GYxFaceSet.h"

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/bodies/GYxResolvePicks.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxFaceSet, GYxStateSet, 0, 0, "{5B7C0E52-93A4-4D1B-8E67-2F04C9A1D6B3}")

void GYxFaceSet::Fields(OzeFields& f)
{
  f(m_faces);
}

bool GYxFaceSet::GetFaces(std::vector<std::vector<TJxFACE>>& lists)
{
  std::size_t const before = lists.size();
  bool const allFound =
      GYxResolvePicks(m_faces, lists, [](GYxFace const& face, auto& pieces) { return face.GetFace(pieces); });
  if (lists.size() == before && !m_faces.empty())
    SetComatose();
  return allFound;
}

void GYxFaceSet::Add(OzeRef<GYxState> state)
{
  if (OzeRef<GYxFace> const face = OzeCast<GYxFace>(state))
    m_faces.push_back(face);
}

GYxStateSet::Loss GYxFaceSet::WithoutLost(OzeRef<GYxState> const& face) const
{
  auto const identifier = GetFragment()->ImmediatePredecessor<GYxFaceId>(face);
  if (!identifier || !identifier->GetBody() || identifier->GetBody()->IsComatose())
    return Loss::kFails;
  Loss loss = Loss::kIsIntended;
  for (OzeRef<GYxNode> const& feature : identifier->GetFeaturesBehind()) {
    if (feature->IsComatose())
      return Loss::kFails;
    loss = Loss::kWarns;
  }
  return loss;
}

void GYxFaceSet::Clear()
{
  GYxStateSet::Clear();
  m_faces.clear();
}

void GYxFaceSet::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<GYxFaceSet>(target))
    set->Change(set->m_faces, m_faces);
}
