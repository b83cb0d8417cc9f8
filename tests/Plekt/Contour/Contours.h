// What the tests of contour flanges and rolls start from. All in millimetres.
#pragma once

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "commands/ContourFlange.h"
#include "commands/ContourRoll.h"
#include "commands/Sketch.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace contours {

using Points = std::vector<KyGePoint2d>;
using Side = PKxOffsetDirectionType;

inline constexpr Side::Value kRight = Side::kAlong, kLeft = Side::kReversed, kBoth = Side::kSymmetric;

// 5 along x by 10 along y, 0.1 thick.
inline commands::SheetMetalPart SmallPlate()
{
  commands::SheetMetalPart part = sheets::EmptyPart(0.1, 0.1);
  commands::Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {5, 10});
  AddFace(part, outline);
  return part;
}

// With the axes x and z, so its normal is -y.
inline commands::Sketch Upright(commands::SheetMetalPart& part, double y = 0)
{
  return AddSketch(part, KyGePlane({0, y, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis));
}

// It gets a flat pattern if it has none. The blank is a rectangle of these sides, whichever way it lies.
inline testing::AssertionResult HasBlank(commands::SheetMetalPart& part, double one, double other)
{
  if (!part.Fragment()->FirstNode<PKxQRNFlatPattern>())
    AddFlatPattern(part);
  if (!part.Problems().empty())
    return testing::AssertionFailure() << testing::PrintToString(part.Problems());
  commands::Blank const blank = sheets::BlankOf(part);
  if (std::abs(std::max(blank.length, blank.width) - std::max(one, other)) < sheets::kExact &&
      std::abs(std::min(blank.length, blank.width) - std::min(one, other)) < sheets::kExact &&
      std::abs(blank.area - blank.length * blank.width) < 10 * sheets::kExact)
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << "the blank is " << blank.length << " x " << blank.width
                                     << ", of area " << blank.area;
}

}  // namespace contours
