#include "Plekt/Util/Sheet/PKxLumps.h"

#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxWalk.h"

namespace PKxLumps {

namespace {

void Mark(TJxBODY const& body, TJxAttribType type)
{
  for (TJxLUMP const& lump : tjx::get_all_lumps(body))
    tjx::set_attrib(lump, type);
}

}  // namespace

void MarkAsSheet(TJxBODY const& body)
{
  Mark(body, tjx::get_ATTRIB_TJX_SheetMetalLump_TYPE());
}

void KeepOnlySheet(TJxBODY const& body)
{
  for (TJxLUMP const& lump : tjx::get_all_lumps(body)) {
    if (TJxATTRIB_TJX const mark = tjx::get_attrib(lump, tjx::get_ATTRIB_TJX_SheetMetalLump_TYPE()))
      tjx::lose_entity(mark);
    else
      tjx::remove_lump(body, lump);
  }
}

void MarkAsPlate(TJxBODY const& body)
{
  Mark(body, tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE());
}

bool IsPlate(TJxBODY const& body)
{
  std::vector<TJxLUMP> const lumps = tjx::get_all_lumps(body);
  return !lumps.empty() && tjx::get_attrib(lumps.front(), tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE());
}

void Unmark(TJxBODY const& body)
{
  tjx::strip_attribs(body, tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE());
  tjx::strip_attribs(body, tjx::get_ATTRIB_TJX_SheetMetalLump_TYPE());
}

}  // namespace PKxLumps
