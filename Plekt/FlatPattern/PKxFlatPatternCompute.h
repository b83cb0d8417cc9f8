// One compute of the flat-pattern feature. PKxFlatPatternCompute.cpp leads up to the unfolded sheet,
// PKxFlatPatternOutputs.cpp makes the blank and its lines of it.
#pragma once

#include <map>
#include <optional>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/Util/Contour/PKxUnrolledRolls.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxTagMgrUnfolder.h"

class GYxFeature;
class GYxPart;
class PKxQRNFlatPattern;
class PKxUserSettingsAttribute;

class PKxFlatPatternCompute {
public:
  PKxFlatPatternCompute(GYxComputeContext& context, GYxStates const& states);
  BLxResult Run();

private:
  using Argument = PKxFlatPatternTemplate::Argument;

  BLxResult Build();
  bool TakeFromCache();
  void RestoreWithCache() const;
  BLxResult CopyFoldedSheet();
  BLxResult Unfold();
  void SetUpUnfolder();
  BLxResult Refuse(BLxResult const& reason, std::vector<TJxENTITY> const& toBlame = {});

  BLxResult Finish();
  KyGeMatrix3d Orientation() const;
  BLxResult MakeCentreLines(WDxTagMgrUnfoldBendLine& names);
  std::vector<TJxBendExtent> MakeExtents(WDxTagMgrUnfoldBendLine& names);
  BLxResult JoinExtents(std::vector<TJxBendExtent> const& extents);
  BLxResult MakeRollLines(WDxTagMgrUnfoldBendLine& names);
  void RemoveWorkingMarks() const;
  BLxResult MoveOutputs(KyGeMatrix3d const& motion);
  void Publish() const;
  void PublishWires(Argument set, TJxBODY const& wires) const;
  void DrawPunches();
  void ShowPunchBodies() const;

  bool Option(Argument flag, bool otherwise) const;
  PKxPunchDisplay PunchDisplay() const;
  TJxBODY Output(Argument position) const;

  GYxComputeContext& m_context;
  GYxStates const& m_states;
  OzeRef<GYxFeature> m_feature;
  WDxFeatureIdentifier m_identity;
  OzeRef<GYxPart> m_foldedPart;
  OzeRef<PKxQRNFlatPattern> m_node;
  OzeRef<PKxUserSettingsAttribute> m_settings;

  TJxBODY m_folded;  // the part's own: only read
  TJxBODY m_sheet;   // its copy, which becomes the blank
  TJxFACE m_stationary;
  KyGeMatrix3d m_orientation;  // from where the unfolder leaves the sheet to where the user sees it
  PKxUnrolledRolls m_rolls;
  std::optional<PKxBlankPunches> m_punches;
  std::optional<WDxTagMgrUnfolder> m_faceNames;
  std::optional<TJxUnfold> m_unfolder;

  std::map<std::uint32_t, TJxBODY> m_outputs;  // by argument
  PKxUnfoldProblems m_problems;
};
