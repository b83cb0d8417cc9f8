#include "host/blx/BLxGUID.h"

#include "host/blx/BLxText.h"

std::string BLxGUID::Text() const
{
  return BLx::FormatString8(L"{%08X-%04X-%04X-%04X-%04X%08X}", words[0], words[1] >> 16, words[1] & 0xFFFF,
                            words[2] >> 16, words[2] & 0xFFFF, words[3]);
}
