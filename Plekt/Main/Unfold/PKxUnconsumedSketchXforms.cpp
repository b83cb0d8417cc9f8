#include "Plekt/Main/Unfold/PKxUnconsumedSketchXforms.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxUnconsumedSketchXformStateSet, GYxStateSet, 0, 0xF18, "{7E15AA39-CBB3-4154-87B7-EA7C8AC39451}")
OZE_CLASS(PKxUnconsumedSketchXformCollector, GYxStateCollector, 0, 0xF18,
          "{9E9570C8-BCAD-476C-BEF9-38255F140260}")

void PKxUnconsumedSketchXformStateSet::Add(OzeRef<GYxState> state)
{
  if (auto const transform = OzeCast<GYxTransform>(state))
    m_transforms.push_back(transform);
}

void PKxUnconsumedSketchXformStateSet::Clear()
{
  GYxStateSet::Clear();
  m_transforms.clear();
}

void PKxUnconsumedSketchXformStateSet::PassValue(OzeRef<GYxState> target,
                                                 GYxPassValueDirection direction) const
{
  GYxStateSet::PassValue(target, direction);
  if (auto const set = OzeCast<PKxUnconsumedSketchXformStateSet>(target))
    set->Change(set->m_transforms, m_transforms);
}

void PKxUnconsumedSketchXformStateSet::Fields(OzeFields& f)
{
  f(m_transforms);
}
