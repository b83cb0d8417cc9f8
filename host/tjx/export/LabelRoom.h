#pragma once

#include <string>
#include <vector>

#include "host/kyge/KyGePoint2d.h"

namespace tjx {

struct Label {
  KyGePoint2d from, to;  ///< its line; both may be one point
  std::string text;
};

struct LabelBox {
  KyGePoint2d middle;
  KyGeVector2d right, up;  ///< from there to the end and to the top of the text

  /// In the order of a Z, which no other text can overlap without crossing it.
  std::vector<KyGePoint2d> Corners() const;
};

/// Finds room on a drawing for the labels of its lines: beside each line, as near to its middle as no stroke
/// and no other label is in the way, but never nearer to another labelled line. Where all is full, a label
/// crosses as few strokes as it can. `letter` is the size of the font.
std::vector<LabelBox> place_labels(std::vector<Label> const& labels,
                                   std::vector<std::vector<KyGePoint2d>> strokes, double letter);

}  // namespace tjx
