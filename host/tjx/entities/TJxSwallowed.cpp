#include "host/tjx/entities/TJxSwallowed.h"

#include "host/oze/OzeFields.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/occ/entities/ValueMark.h"
#include "host/tjx/queries/TJxWalk.h"

namespace {

// Packed, so that copies of the face share them and no body has to be freed with the last.
tjx::occ::KeyedMark<std::string, std::vector<std::uint8_t>> const kSwallowed("SwallowedByPunch");

}  // namespace

void tjx::set_swallowed(TJxFACE const& face, std::string const& punch, TJxSwallowed const& swallowed)
{
  // What earlier punches have swallowed stands on the sheet: here it would double with each punch that
  // overlaps the last.
  for (TJxBODY const& body : {swallowed.voids, swallowed.material})
    strip_attribs(body, kSwallowed.Type());
  OzeStream stream;
  OzeSaveData(swallowed.voids, stream);
  OzeSaveData(swallowed.material, stream);
  stream.Write(swallowed.isAll);
  kSwallowed.Put(face, punch, stream.Bytes());
}

std::map<std::string, TJxSwallowed> tjx::take_swallowed(TJxBODY const& body)
{
  std::map<std::string, TJxSwallowed> taken;
  for (TJxFACE const& face : get_all_faces(body))
    for (auto const& [punch, packed] : kSwallowed.Entries(face))
      if (auto const [entry, isNew] = taken.try_emplace(punch); isNew) {
        OzeStream stream(packed);
        OzeLoadData(entry->second.voids, stream);
        OzeLoadData(entry->second.material, stream);
        stream.Read(entry->second.isAll);
      }
  strip_attribs(body, kSwallowed.Type());
  return taken;
}
