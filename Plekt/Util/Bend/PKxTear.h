// A torn relief is cut as a narrow notch, which the flat pattern closes again where it finds these marks.
#pragma once

#include "host/tjx/entities/TJxENTITY.h"

// Marks the tool that cuts the notch.
void MarkAsTorn(TJxBODY const& relief);
// Marks the edges in which a skin of the bend ends.
void MarkEndsOfTornBend(TJxFACE const& skin);
