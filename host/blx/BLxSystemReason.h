#pragma once

#include <string>

namespace BLx {

// Why the system has refused something since errno was set to 0, as a sentence to follow another, with a
// blank before it. Empty when it had no objection.
std::wstring SystemReason();

}  // namespace BLx
