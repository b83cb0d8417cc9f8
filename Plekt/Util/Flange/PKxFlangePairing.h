#pragma once

#include <cstdint>

#include "Plekt/Styles/PKxOptionTypes.h"

class PKxMiteredFlange;

// Finds the corners between the flanges of one feature, before any is built, and writes the neighbours into
// their ends. A corner joins the start of one flange to the end of another. An end keeps its nearest
// neighbour: a later pair replaces an earlier one only when it is nearer. Nothing here fails or changes a
// body.

// How near two flanges must come to have a seam.
struct PKxCornerReach {
  double gap = 0.0;
  PKxCornerTypeEnum::PKxCornerTypeEnumValue seam = PKxCornerTypeEnum::kAutoMiter;
  double limit = -1.0;  // a corner whose own gap is below the feature's keeps its values up to this distance
};

// Joins the start of `first` to the end of `second`, unless one of them has a neighbour as near.
bool JoinFlanges(PKxMiteredFlange& first, PKxMiteredFlange& second, double distance);

// True when the two flanges form a corner: for two that span their whole edges, and for any others.
bool PairCornerFlanges(PKxMiteredFlange& a, PKxMiteredFlange& b, PKxCornerReach const& reach,
                       bool& joinedAcrossBend);
bool PairCornerFlangesWithExtents(PKxMiteredFlange& a, PKxMiteredFlange& b, PKxCornerReach const& reach,
                                  bool& joinedAcrossBend);
