#include "Plekt/FlatPattern/PKxFlatPatternAttributes.h"

#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"

OZE_CLASS(PKxFlatPatternAttribute, GYxAttribute, 0, 0xF18, "{1249FE41-0F26-11D4-8D7A-0060B0FBA64A}")
OZE_CLASS(PKxFlatPatternBodyCacheAttribute, GYxAttribute, 0, 0xF18, "{20A445FD-5673-4ABE-91AA-BB7BBB6EAE4F}")
OZE_CLASS(PKxFlatPatternInitialXformAttribute, GYxAttribute, 0, 0xF18,
          "{71D18EE0-ECB5-4F3F-BA6D-665B1AFBDEE2}")
OZE_CLASS(PKxFlatPatternOrientationAttribute, GYxAttribute, 0, 0xF18,
          "{5E64A984-2779-4226-BB49-ACFEF449CEE0}")
OZE_CLASS(PKxFlatPatternRotationAttribute, GYxAttribute, 0, 0xF18, "{21004CF2-8441-42AB-87D1-ACFB02BF77F7}")
OZE_CLASS(PKxFlatPatternSketchAttribute, GYxAttribute, 0, 0xF18, "{E047663E-11B4-11D5-8DA3-0060B0FBA64A}")

PKxFlatPatternAttribute::PKxFlatPatternAttribute(OzeRef<GYxPlanarSketch> const& sketch,
                                                 OzeRef<GYxDirectedConstraint> const& projection)
    : GYxAttribute(sketch),
      m_bodySet(OzeNew<GYxBodySet>(this, sketch->GetFragment())),
      m_projection(projection)
{
}

PKxFlatPatternAttribute::PKxFlatPatternAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

void PKxFlatPatternAttribute::Fields(OzeFields& fields)
{
  fields(m_bodySet, m_projection);
}

void PKxFlatPatternSketchAttribute::MarkOnce(OzeRef<GYxObject> const& geometry, CurveType type)
{
  if (geometry && !geometry->FindAttribute<PKxFlatPatternSketchAttribute>())
    OzeNew<PKxFlatPatternSketchAttribute>(geometry, geometry, type);
}

void PKxFlatPatternSketchAttribute::Fields(OzeFields& fields)
{
  fields(m_type);
}

PKxFlatPatternBodyCacheAttribute::PKxFlatPatternBodyCacheAttribute(OzeRef<GYxFeature> const& feature)
    : GYxAttribute(feature)
{
}

PKxFlatPatternBodyCacheAttribute::PKxFlatPatternBodyCacheAttribute(OzeStream const* stream)
    : GYxAttribute(stream)
{
}

PKxFlatPatternBodyCacheAttribute::~PKxFlatPatternBodyCacheAttribute()
{
  if (!GetSegment()->IsClosing())
    ClearCache();
}

void PKxFlatPatternBodyCacheAttribute::AddCachePair(std::uint32_t key, TJxBODY const& body)
{
  TJxBODY copy;
  bool const copied = body && tjx::copy_body(body, copy, tjx::PartitionOfOzeSegmented(this)).IsOk();
  m_cache.emplace_back(key, copied ? OzeNew<OzeKernelEntityWrapper>(this, copy) : nullptr);
}

void PKxFlatPatternBodyCacheAttribute::ClearCache()
{
  for (CachePair const& pair : std::exchange(m_cache, {}))
    Oze::Delete(pair.second);
}

void PKxFlatPatternBodyCacheAttribute::Fields(OzeFields& fields)
{
  fields(m_cache);
}

PKxFlatPatternInitialXformAttribute::PKxFlatPatternInitialXformAttribute(OzeRef<GYxFeature> const& feature,
                                                                         KyGeMatrix3d const& transform)
    : GYxAttribute(feature), m_transform(transform)
{
}

void PKxFlatPatternInitialXformAttribute::Fields(OzeFields& fields)
{
  fields(m_transform);
}

void PKxFlatPatternOrientationAttribute::Fields(OzeFields& fields)
{
  fields(m_transform);
}

PKxFlatPatternRotationAttribute::PKxFlatPatternRotationAttribute(OzeRef<GYxFeature> const& feature,
                                                                 double rotation)
    : GYxAttribute(feature), m_rotation(rotation)
{
}

void PKxFlatPatternRotationAttribute::Fields(OzeFields& fields)
{
  fields(m_rotation);
}
