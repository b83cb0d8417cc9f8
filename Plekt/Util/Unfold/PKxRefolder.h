// Folds flat bends and rolls of a sheet again where it lies, while one face stays.
//
// A bend turns about its *hinge*: that of its two ends which is reached first from the stationary face, along
// the skin. Where an opening parts it into strips, the nearest strip tells.
//
//      stationary      hinge   flat bend
//     ==================|~~~~~~~~~|=============  ->  this side moves
#pragma once

#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/queries/TJxFaceGraph.h"
#include "host/tjx/sheet/TJxRefold.h"

class PKxRefolder {
public:
  // The edge is optional. It is the hinge of a flat bend that is itself the stationary face.
  PKxRefolder(TJxFACE const& stationary, TJxEDGE const& alignment, double thickness,
              TJxTagManager* tags = nullptr)
      : m_stationary(stationary), m_alignment(alignment), m_thickness(thickness), m_tags(tags)
  {
  }

  // Any one face chooses its whole bend or roll. What lies not flat, or has no way to the stationary face, is
  // passed over. The answer is the first failure, which ends the work, or kNothingToRefold.
  BLxResult RefoldBends(std::vector<TJxFACE> const& faces);
  BLxResult RerollRolls(std::vector<TJxFACE> const& faces);
  // One face of each that was folded.
  std::vector<TJxFACE> const& Refolded() const { return m_refolded; }
  // After tjx::code::kFlatBendHeld: the faces that stand on a bend.
  std::vector<TJxFACE> const& InWay() const { return m_inWay; }

  static bool IsFlatBend(TJxFACE const& face);
  // The roll of this face can't be rolled back yet.
  static bool HasFlatBend(TJxFACE const& ofRoll);
  // A refold about these picks is one of rolls: one of them lies on a flat roll, and no bend lies flat.
  static bool MeansRolls(TJxFACE const& stationary, TJxEDGE const& alignment);

private:
  std::optional<RefoldInfo> HingeOf(TJxFACE const& face, TJxGenericGraph const& skins,
                                    TJxFACE const& behind) const;
  std::optional<RefoldInfo> HingeWithin() const;
  BLxResult Fold(RefoldInfo const& hinge, bool isRoll);
  BLxResult Outcome() const;

  TJxFACE m_stationary;
  TJxEDGE m_alignment;
  double m_thickness;
  TJxTagManager* m_tags;
  std::vector<TJxFACE> m_refolded, m_inWay;
};
