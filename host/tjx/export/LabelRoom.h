#pragma once

#include <string>
#include <utility>
#include <vector>

#include "host/kyge/KyGePoint2d.h"

// Finds room on a drawing for the labels of its lines: as near to the middle of the line as no stroke and no
// other label is in the way, beside it or past its end, but never nearer to another labelled line. Where all
// is full, a label crosses as few strokes as it can.
class LabelRoom {
public:
  struct Label {
    KyGePoint2d from, to;  // its line; both may be one point
    std::string text;
  };
  struct Place {
    KyGePoint2d middle;    // of the text
    KyGeVector2d reading;  // from its first letter to its last
  };

  // What is written stays within the corners `low` and `high`. `letter` is the size of the font.
  LabelRoom(KyGePoint2d const& low, KyGePoint2d const& high, double letter);

  void Occupy(std::vector<KyGePoint2d> const& stroke);
  std::vector<Place> PlacesOf(std::vector<Label> const& labels);

private:
  Place PlaceOf(Label const& label, std::vector<Label> const& all) const;
  bool IsWithin(Place const& place, double halfWidth) const;

  KyGePoint2d m_low, m_high;
  double m_letter;
  std::vector<std::pair<KyGePoint2d, KyGePoint2d>> m_strokes;
};
