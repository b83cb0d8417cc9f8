#pragma once

#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignerBase.h"

class GYxChosenState;
class PKxQRNFlatPatternAlignerData;

// Aligns the blank in whichever of several named ways is chosen, turning it about the middle of the line.
class PKxQRNFlatPatternNamedAligner : public PKxFlatPatternAlignerBase {
  OZE_PERSISTENT(PKxQRNFlatPatternNamedAligner)

public:
  static constexpr std::int32_t kTurnsAboutOrigin = -1, kCurrentBirthday = 0;

  PKxQRNFlatPatternNamedAligner(OzeRef<GYxFragment> const&, OzeRef<GYxFeature> const&,
                                OzeRef<GYxChosenState> const&, std::int32_t birthday);
  explicit PKxQRNFlatPatternNamedAligner(OzeStream const* stream) : PKxFlatPatternAlignerBase(stream) {}

  OzeRef<GYxChosenState> GetChoice() const { return m_choice; }
  // Empty when nothing is chosen, or something else. All that follows is then false, empty or 0.
  OzeRef<PKxQRNFlatPatternAlignerData> GetChosenAlignerData() const;
  bool HasEdge() const;
  bool HasVerticies() const;
  TJxEDGE GetEdge() const;
  TJxVERTEX GetStartVertex() const;
  TJxVERTEX GetEndVertex() const;
  bool GetHorizontal() const;
  bool GetFlip() const;
  double GetAngle() const;

  void GetDependencies(GYxDependencies*) const override;

private:
  Alignment WantedAlignment() const override;
  void Fields(OzeFields&);

  OzeRef<GYxChosenState> m_choice;
};
