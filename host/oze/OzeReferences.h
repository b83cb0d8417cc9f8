#pragma once

#include <vector>

#include "host/oze/OzeRef.h"

namespace Oze {

// The living objects that this one refers to, as its record would name them. Some may be named twice.
std::vector<OzeRefBase> ReferencesOf(OzeVMeta const& object);

}  // namespace Oze
