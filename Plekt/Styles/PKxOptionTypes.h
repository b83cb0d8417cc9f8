#pragma once

#include "Plekt/Styles/PKxOptionType.h"

// The option types of sheet-metal features and settings.

// How the angle of a bend is told.
struct PKxBendAngleRepTypeValues {
  enum PKxBendAngleRepTypeValue : std::int32_t {
    kBendAngle = 0,  // by how much the sheet is turned
    kOpenAngle = 1,  // between the two legs
    kPartDefault = 2,
  };
  using Value = PKxBendAngleRepTypeValue;
  static constexpr std::uint16_t kTypeDefault = 2;
};
class PKxBendAngleRepType : public PKxOptionType<PKxBendAngleRepTypeValues> {
  OZE_PERSISTENT(PKxBendAngleRepType)
public:
  using PKxOptionType::PKxOptionType;
};

// How the blank passes from a bend's end to the plate beside it.
struct PKxBendTransitionTypeValues {
  enum PKxBendTransitionTypeValue : std::int32_t {
    kNone = 0,    // as the unfold leaves it
    kSmooth = 1,  // straight on to where both sides cross; never adds metal
    kStraightLine = 2,
    kArc = 3,  // of the transition radius
    kTrimToBend = 4,
  };
  using Value = PKxBendTransitionTypeValue;
  static constexpr std::uint16_t kTypeDefault = 4;
};
class PKxBendTransitionType : public PKxOptionType<PKxBendTransitionTypeValues> {
  OZE_PERSISTENT(PKxBendTransitionType)
public:
  using PKxOptionType::PKxOptionType;

private:
  BLxResult PostRestoreMigrate(OzeMetaContext&);
};

// How a contour roll finds its radius.
struct PKxContourRollTypeValues {
  enum PKxContourRollTypeValue : std::int32_t {
    kCentroid = 0,
    kRadiusLine = 1,
    kDevelopedLength = 2,  // length divided by angle
    kGivenRadius = 3,
    kSingleSegment = 4,
  };
  using Value = PKxContourRollTypeValue;
  static constexpr std::uint16_t kTypeDefault = 5;
};
class PKxContourRollType : public PKxOptionType<PKxContourRollTypeValues> {
  OZE_PERSISTENT(PKxContourRollType)
public:
  using PKxOptionType::PKxOptionType;
};

// How two flanges meet at a corner.
struct PKxCornerTypeEnumValues {
  enum PKxCornerTypeEnumValue : std::int32_t {
    kGap = 0,      // both stop short of the corner
    kOverlap = 1,  // the first covers the second
    kReverseOverlap = 2,
    kAutoMiter = 3,
    kNoMiter = 5,
    kFlangeOverlap = 6,  // of two flanges of one feature
    kFlangeReverseOverlap = 7,
  };
  using Value = PKxCornerTypeEnumValue;
  static constexpr std::uint16_t kTypeDefault = 8;
};
class PKxCornerTypeEnum : public PKxOptionType<PKxCornerTypeEnumValues> {
  OZE_PERSISTENT(PKxCornerTypeEnum)
public:
  using PKxOptionType::PKxOptionType;

private:
  BLxResult PostRestore(OzeMetaContext&);
};

// Where the bend zone lies beside the line of a fold.
struct PKxFoldTypeValues {
  enum PKxFoldTypeValue : std::int32_t {
    kCentred = 0,
    kOnBendSide = 1,
    kOnOtherSide = 2,
  };
  using Value = PKxFoldTypeValue;
  static constexpr std::uint16_t kTypeDefault = 5;
};
class PKxFoldType : public PKxOptionType<PKxFoldTypeValues> {
  OZE_PERSISTENT(PKxFoldType)
public:
  using PKxOptionType::PKxOptionType;
};

// How a press brake cuts the curved regions of a lofted flange into facets.
struct PKxLoftedFlangeTypeValues {
  enum PKxLoftedFlangeTypeValue : std::int32_t {
    kChordTolerance = 0,
    kFacetWidth = 1,
    kFacetAngle = 2,
    kFacetCount = 3,  // only for a single region
  };
  using Value = PKxLoftedFlangeTypeValue;
  static constexpr std::uint16_t kTypeDefault = 4;
};
class PKxLoftedFlangeType : public PKxOptionType<PKxLoftedFlangeTypeValues> {
  OZE_PERSISTENT(PKxLoftedFlangeType)
public:
  using PKxOptionType::PKxOptionType;
};

// The side of a profile to which material is added.
struct PKxOffsetDirectionTypeValues {
  enum PKxOffsetDirectionTypeValue : std::int32_t {
    kAlong = 0,  // along the direction vector
    kReversed = 1,
    kSymmetric = 2,  // half to each side
  };
  using Value = PKxOffsetDirectionTypeValue;
  static constexpr std::uint16_t kTypeDefault = 2;
};
class PKxOffsetDirectionType : public PKxOptionType<PKxOffsetDirectionTypeValues> {
  OZE_PERSISTENT(PKxOffsetDirectionType)
public:
  using PKxOptionType::PKxOptionType;
};

// How a punch shows in the flat pattern.
struct PKxPunchRepTypeValues {
  enum PKxPunchRepTypeValue : std::int32_t {
    kPartDefault = 0,
    kFormed = 1,
    kSketch = 2,
    kCentreMark = 3,
    kSketchAndCentreMark = 4,
  };
  using Value = PKxPunchRepTypeValue;
  static constexpr std::uint16_t kTypeDefault = 4;
};
class PKxPunchRepType : public PKxOptionType<PKxPunchRepTypeValues> {
  OZE_PERSISTENT(PKxPunchRepType)
public:
  using PKxOptionType::PKxOptionType;
};

// The kind of a refold, decided by its first compute.
struct PKxRefoldTypeValues {
  enum PKxRefoldTypeValue : std::int32_t {
    kUndecided = 0,
    kFace = 1,         // bends, about the stationary face
    kFaceAndEdge = 2,  // the same, counted on an alignment edge
    kRollFace = 3,     // contour rolls, from the face at an end
    kRollEdge = 4,     // the same from an edge there
  };
  using Value = PKxRefoldTypeValue;
  static constexpr std::uint16_t kTypeDefault = 5;
};
class PKxRefoldType : public PKxOptionType<PKxRefoldTypeValues> {
  OZE_PERSISTENT(PKxRefoldType)
public:
  using PKxOptionType::PKxOptionType;
};

// The shape of a relief: of a bend, of a corner where two bends meet, of one where three meet.
struct PKxReliefTypeValues {
  enum PKxReliefTypeValue : std::int32_t {
    kRound = 0,  // of a bend
    kStraight = 1,
    kTear = 2,               // no material is taken away
    kDefaultBendRelief = 3,  // cut like kStraight
    kCornerLinearWeld = 4,   // of two bends
    kCornerTear = 5,
    kCornerRound = 100,
    kCornerSquare = 101,
    kCornerStraight = 102,
    kCornerTrimToBend = 103,  // stays as the unfold leaves it
    kCornerNone = 105,        // the bends do not meet in a corner that is relieved
    kCornerRoundAtVertex = 106,
    kCornerArcWeld = 107,
    kCornerSquareAtVertex = 108,
    kThreeBendNoReplacement = 300,  // of three bends
    kThreeBendIntersection = 301,
    kThreeBendFullRound = 302,
    kThreeBendRoundWithRadius = 303,
  };
  using Value = PKxReliefTypeValue;
  static constexpr std::uint16_t kTypeDefault = 304;
};
class PKxReliefType : public PKxOptionType<PKxReliefTypeValues> {
  OZE_PERSISTENT(PKxReliefType)
public:
  using PKxOptionType::PKxOptionType;

private:
  BLxResult PostRestore(OzeMetaContext&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);
};

// What a rip is given by.
struct PKxRipTypeValues {
  enum PKxRipTypeValue : std::int32_t {
    kWholeFace = 0,
    kSinglePoint = 1,
    kTwoPoints = 2,
  };
  using Value = PKxRipTypeValue;
  static constexpr std::uint16_t kTypeDefault = 3;
};
class PKxRipType : public PKxOptionType<PKxRipTypeValues> {
  OZE_PERSISTENT(PKxRipType)
public:
  using PKxOptionType::PKxOptionType;
};

// The kind of an unfold feature, decided by its first compute.
struct PKxUnBendTypeValues {
  enum PKxUnBendTypeValue : std::int32_t {
    kUndecided = 0,
    kFace = 1,         // bends, about the stationary face
    kFaceAndEdge = 2,  // the same, counted on an alignment edge
    kRollFace = 3,     // contour rolls, from the face at an end
    kRollEdge = 4,     // the same from an edge there
  };
  using Value = PKxUnBendTypeValue;
  static constexpr std::uint16_t kTypeDefault = 5;
};
class PKxUnBendType : public PKxOptionType<PKxUnBendTypeValues> {
  OZE_PERSISTENT(PKxUnBendType)
public:
  using PKxOptionType::PKxOptionType;
};

// How a new plate meets the sheet that is there.
class PKxConnectionType : public GYxEnum {
  OZE_PERSISTENT(PKxConnectionType)
public:
  enum PKxConnectionTypeValue : std::int32_t {
    kNoBend = 0,  // the plates lie in one plane
    kSingleBend = 1,
    kNoMatchingEdges = 2,
    kParallelOpposite = 3,  // parallel planes with opposite normals
    kParallelCodirectional = 6,
    // The kinds of a double bend that the user can choose.
    kDoubleBendKind1 = 4,
    kDoubleBendKind2 = 5,
    kDoubleBendKind3 = 7,
    kDoubleBendKind4 = 8,
    kUndetermined = 9,
  };

  explicit PKxConnectionType(OzeRef<GYxFragment> const& fragment = {}, std::uint16_t defaultValue = 0,
                             PKxConnectionTypeValue value = kNoBend)
      : GYxEnum(fragment, defaultValue, static_cast<std::uint16_t>(value))
  {
  }
  explicit PKxConnectionType(OzeStream const* stream) : GYxEnum(stream) {}

  PKxConnectionTypeValue GetValue() const { return static_cast<PKxConnectionTypeValue>(GYxEnum::GetValue()); }
};

// The same choices for a connection by bends.
class PKxBendType : public PKxConnectionType {
  OZE_PERSISTENT(PKxBendType)
public:
  using PKxBendTypeValue = PKxConnectionTypeValue;

  explicit PKxBendType(OzeRef<GYxFragment> const& fragment = {}, PKxBendTypeValue value = kNoBend)
      : PKxConnectionType(fragment, kUndetermined, value)
  {
  }
  explicit PKxBendType(OzeStream const* stream) : PKxConnectionType(stream) {}
};
