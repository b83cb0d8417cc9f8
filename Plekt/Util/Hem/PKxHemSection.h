#pragma once

// The sizes of a hem's cross-section. It replaces the last stretch of the sheet, so that the part keeps its
// length. Every shape is a walk along the inner skin that only turns one way, always by the same radius:
//
//         single          rolled       tear-drop         double
//      ----straight-.       .-.              .-.       .-straight-.
//                    )     (   )          .-'   )     (           |
//      ------------O'    -----O'    -----'----O'       `--------  | web
//                                                    -----------O-'
//
// O, the origin of the section's plane, lies on the skin at the picked edge, thickness + radius before it.
// From there x runs out of the sheet, and y out of that skin.
struct PKxHemSection {
  double straight = 0;  // the run after a bend
  double radius = 0;    // inside; half the gap of a single or double hem
  double angle = 0;     // of the first bend
  double thickness = 0;
  bool reversed = false;  // over the other skin
  bool doubled = false;
};
