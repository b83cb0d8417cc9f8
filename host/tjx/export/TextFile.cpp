#include "host/tjx/export/TextFile.h"

#include <cerrno>
#include <fstream>

#include "host/blx/BLxSystemReason.h"
#include "host/blx/BLxText.h"
#include "host/tjx/entities/TJxCodes.h"

BLxResult tjx::write_text_file(std::filesystem::path const& file, std::string const& text)
{
  errno = 0;
  std::ofstream out(file);
  out << text;
  out.close();
  return out ? BLxResult()
             : BLxError(code::kFileNotWritten, "tjx", {BLx::MakeWideString(file), BLx::SystemReason()});
}
