#pragma once

#include "host/tjx/entities/TJxAttrib.h"

namespace tjx::occ {

/// The mark by which faces remember the places of punches.
TJxAttribType PunchOutlineType();

}  // namespace tjx::occ
