#pragma once

#include <filesystem>
#include <string>

#include "host/blx/BLxResult.h"

namespace tjx {

// `kFileNotWritten`, with the file's name and the system's reason, when it can't be written whole.
BLxResult write_text_file(std::filesystem::path const& file, std::string const& text);

}  // namespace tjx
