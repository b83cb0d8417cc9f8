// Bodies for other programs.
#pragma once

#include <filesystem>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// Writes the body with its exact geometry as a STEP file (AP 214), in millimetres: "Lid.step" holds the
/// product "Lid". The names and marks of its faces stay behind. Fails for an empty body, and with
/// `kFileNotWritten` when the file can't be written.
BLxResult write_step_file(TJxBODY const& body, std::filesystem::path const& file);

}  // namespace tjx
