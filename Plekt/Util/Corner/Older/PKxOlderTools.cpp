/*
 * Tags the faces of tools for naming, passes tools on to the cache, and sweeps a face's outline
 * into a solid.
 */
#include "Plekt/Util/Corner/Older/PKxOlderTools.h"

#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/tjx/building/TJxSweeps.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"

namespace PKxOlderCorner {

void Workshop::TagLateral(TJxFACE const& face, std::uint32_t number, std::uint32_t index) const
{
  WDxGenTag tag;
  tag.SetLateralFaceTag(number, index);
  WDxNameUtil::MakeGenTagAttrib(face, feature, tag);
}

void Workshop::TagAllLateral(TJxBODY const& body)
{
  // The index follows the order in which get_all_faces lists the faces, so a change in that order
  // changes the tags.
  std::uint32_t index = 0;
  for (TJxFACE const& face : tjx::get_all_faces(body))
    TagLateral(face, counter, index++);
  ++counter;
}

void Workshop::TagExtruded(TJxBODY const& body, KyGeVector3d const& way)
{
  PKxNameUtil::TagExtrudedBody(feature, body, way, -way, counter);
}

BLxResult Workshop::PushToolBodyToCache(TJxBODY const& tool, GYxOperationEnumValue operation) const
{
  // Without a cache this counts as success, so the booleans go on.
  return cache ? cache->PushData(tool, operation) : BLxResult();
}

BLxResult SweepOutline(TJxFACE const& face, KyGeVector3d const& way, TJxBODY& solid)
{
  // `solid` first holds the wire, which is then swept in place.
  BLxResult const outlined = PKxUtil::MakeOuterLoopWire(face, solid, false);
  return outlined.IsOk() ? tjx::sweep_profile_vec(solid, way) : outlined;
}

}  // namespace PKxOlderCorner
