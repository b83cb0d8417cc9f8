#include "host/blx/BLxSystemReason.h"

#include <cerrno>
#include <cstring>

#include "host/blx/BLxText.h"

std::wstring BLx::SystemReason()
{
  return errno == 0 ? std::wstring() : L' ' + MakeWideString(std::strerror(errno)) + L'.';
}
