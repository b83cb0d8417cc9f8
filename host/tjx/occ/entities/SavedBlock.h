// Bytes of the geometry library in a stream. The library trusts what it reads, so they carry a checksum that
// is tested first.
#pragma once

#include <string>

class OzeStream;

namespace tjx::occ {

void SaveBlock(std::string const& bytes, OzeStream& stream);
/// False when they are damaged.
bool LoadBlock(OzeStream& stream, std::string& bytes);

}  // namespace tjx::occ
