/*
 * Marks the lumps of a body as sheet or as plate through attributes, and uses the marks to tell
 * them from other lumps later. The sheet mark is set before lumps are added to a body and used up
 * by KeepOnlySheet, which removes the rest; the plate mark stays until it is stripped. Gather
 * joins loose pieces into one body.
 */
#include "Plekt/Util/Sheet/PKxLumps.h"

#include <utility>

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

void Strip(TJxBODY const& body, TJxAttribType type)
{
  for (TJxLUMP const& lump : tjx::get_all_lumps(body)) {
    if (TJxATTRIB_TJX const mark = tjx::get_attrib(lump, type))
      tjx::lose_entity(mark);
  }
}

}  // namespace

void MarkAsSheet(TJxBODY const& body)
{
  Mark(body, tjx::get_ATTRIB_TJX_SheetMetalLump_TYPE());
}

void KeepOnlySheet(TJxBODY const& body)
{
  for (TJxLUMP const& lump : tjx::get_all_lumps(body)) {
    // The mark goes as its lump is kept, so MarkAsSheet must run again before the next call, or
    // every lump would be removed.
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
  return IsPlate(tjx::get_lump(body));
}

bool IsPlate(TJxLUMP const& lump)
{
  return bool(tjx::get_attrib(lump, tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE()));
}

void UnmarkPlate(TJxBODY const& body)
{
  Strip(body, tjx::get_ATTRIB_TJX_SheetMetalPlateBody_TYPE());
}

void Unmark(TJxBODY const& body)
{
  UnmarkPlate(body);
  Strip(body, tjx::get_ATTRIB_TJX_SheetMetalLump_TYPE());
}

BLxResult Gather(std::vector<TJxBODY>& pieces, BLxResult (*join)(TJxBODY const&, TJxBODY const&),
                 TJxBODY& whole)
{
  // The list is emptied first, so it is empty after a failure too. Without a whole, the first
  // piece becomes it unjoined; no pieces leave it as it was.
  for (TJxBODY const& piece : std::exchange(pieces, {})) {
    if (!whole)
      whole = piece;
    else if (BLxResult joined = join(piece, whole); !joined.IsOk())
      return joined;
  }
  return {};
}

}  // namespace PKxLumps
