#include "host/tjx/occ/entities/SavedBlock.h"

#include <cstdint>

#include "host/oze/OzeFields.h"

namespace tjx::occ {
namespace {

// FNV-1a.
std::uint64_t ChecksumOf(std::string const& bytes)
{
  std::uint64_t sum = 0xCBF29CE484222325;
  for (char const byte : bytes)
    sum = (sum ^ static_cast<unsigned char>(byte)) * 0x100000001B3;
  return sum;
}

}  // namespace

void SaveBlock(std::string const& bytes, OzeStream& stream)
{
  stream.Write(bytes);
  stream.Write(ChecksumOf(bytes));
}

bool LoadBlock(OzeStream& stream, std::string& bytes)
{
  std::uint64_t checksum = 0;
  stream.Read(bytes);
  stream.Read(checksum);
  return checksum == ChecksumOf(bytes);
}

}  // namespace tjx::occ
