// A bend that begins within a plate takes the place of the strip from there to the plate's edge:
//
//     edge of the plate   -----------------------------
//                          .---.     .-.      .-.
//                          | : |     '-'     (   )       The first was drawn to free the end of the bend. The
//     the bend begins      | '- - - - - - - - -'-'- -    second is lost, and the third cut off straight.
//                          '---'
#pragma once

#include <vector>

#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// Whether the user loses a hole or notch in the plate's skin, or a piece of one, to a bend that takes this
// place, given by its corners in turn. What is open at a corner frees the bend there, and is not lost.
bool FillsHole(std::vector<KyGePoint3d> const& place, TJxFACE const& skin);
