// The cross-sections of the bends between two plates, as paths in their middle surface.
#pragma once

#include "Plekt/Util/Bend/PKxCornerSeamComputer.h"

// One arc of the given radius itself between plates at an angle. Both ends move as far as the first must.
class PKxSingleBendComputer : public PKxCornerSeamComputer {
public:
  using PKxCornerSeamComputer::PKxCornerSeamComputer;

  BLxResult Compute(PKxUtil::ECornerType type, KyGePoint3d& a1, KyGePoint3d& a2, KyGeVector3d const& normalA,
                    KyGePoint3d& b1, KyGePoint3d& b2, KyGeVector3d const& normalB,
                    std::vector<PKxContour>& outlines) override;
};

// Two bends of the given inner radius between parallel plates.
//
//        .---- B       ---- B -.       --- B -.
//       /                      |               )
//   A -'               ---- A -'       --- A -'
//     joggle              flat U         round U
class PKxDoubleBendComputer : public PKxCornerSeamComputer {
public:
  enum EDoubleBendType : std::int32_t {
    kGeneral =
        0,  // from end to end; where the bends don't fit between them, the corner type says which gives way
    kFixedEdges = 1,  // the same, but ends that are far too near are refused
    kFortyFive = 2,   // the second end moves, as it does for both U
    kFlatU = 3,
    kRoundU = 4,  // one half circle, whatever the radius
  };

  PKxDoubleBendComputer(double thickness, double radius, EDoubleBendType type)
      : PKxCornerSeamComputer(thickness, radius), m_type(type)
  {
  }

  static EDoubleBendType TypeFor(PKxBendType::PKxBendTypeValue joggleType);
  // Ends that face these ways can be joined by this type at all.
  bool Suits(KyGeVector3d const& normalA, KyGeVector3d const& normalB) const;

  // An error, with the points as they were, when the bends don't fit.
  BLxResult Compute(PKxUtil::ECornerType type, KyGePoint3d& a1, KyGePoint3d& a2, KyGeVector3d const& normalA,
                    KyGePoint3d& b1, KyGePoint3d& b2, KyGeVector3d const& normalB,
                    std::vector<PKxContour>& outlines) override;

private:
  EDoubleBendType m_type;
};
