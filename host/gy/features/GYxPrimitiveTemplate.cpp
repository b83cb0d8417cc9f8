/*
 * Binds a template to the plain functions that compute its instances and, optionally, describe
 * them in the browser.
 */
#include "host/gy/features/GYxPrimitiveTemplate.h"

#include "host/gy/features/GYxInstance.h"
#include "host/oze/OzeClass.h"

// Neither function pointer is streamed: an object made by the stream constructor starts with both
// null, so its browser entry falls back to GUID and display name.
OZE_CLASS(GYxPrimitiveTemplate, GYxTemplate, 0, 0, "{1BFACF2F-FB4E-4C98-BA73-5A4856CFFEB3}")

GYxPrimitiveTemplate::GYxPrimitiveTemplate(GYxComputeFunction compute, BLxGUID const& guid,
                                           std::uint32_t resourceId, std::uint32_t flags,
                                           GYxBrowserRepFunction browserRep)
    : GYxTemplate(guid, resourceId, flags), m_compute(compute), m_browserRep(browserRep)
{
}

GYxBrowserRep GYxPrimitiveTemplate::GetBrowserRep(OzeRef<GYxInstance> const& instance) const
{
  return m_browserRep ? m_browserRep(instance) : GYxBrowserRep{GetGuid(), GetDisplayName()};
}
