#pragma once

#include <filesystem>
#include <iosfwd>

namespace samples {

// One corner as several versions make it: its volume after saving it into the folder and loading it. False
// when one is not healthy.
bool ShowOlderSeams(std::filesystem::path const& folder, std::ostream& out);

}  // namespace samples
