// The punches of a part on their way into its blank. PKxBlankPunches.cpp takes them through the unfold,
// PKxPunchAccount.cpp tells which are needed, PKxPunchRemoval.cpp takes them out, PKxPunchRepresentations.cpp
// draws their outlines and centre marks.
//
// A punch tracks its own way, and the host's punch factory tells where it has landed. One from an old
// document does not: it is entered into the list of transferred features, with a motion that is tracked here.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class GYxFeature;
class GYxPart;
class PKxTransformedFeatureListState;
class PKxUnfoldProblems;
class TJxUnfold;

// What a blank shows of a punch.
struct PKxPunchDisplay {
  bool formed = true, sketch = false, centreMark = false;

  static PKxPunchDisplay Of(PKxPunchRepType::Value representation);
};

// Its operations stand in the order in which they are called.
class PKxBlankPunches {
public:
  struct Options {
    PKxPunchDisplay display;
    bool honoursOverrides = true;  // of single punches
  };

  // The sheet is the working copy, still folded. The list may be empty.
  PKxBlankPunches(OzeRef<GYxPart> const& folded, TJxBODY const& sheet,
                  OzeRef<PKxTransformedFeatureListState> const& list, Options const& options);

  // Before the analysis: which faces ride along, and which go.
  void AddPunchRemoveHints(TJxUnfold& unfolder) const;
  // After it: bends within a user's feature stay folded unless that is unfoldable.
  void MarkRigidPunchBendFaces(TJxUnfold& unfolder) const;

  // When the sheet is flat, and its faces still know their makers. What a punch had covered comes back.
  void RemovePunches(TJxUnfold& unfolder, PKxUnfoldProblems& problems);
  void UpdatePunchFacesAfterUnfold(TJxUnfold const& unfolder) const;
  void PrefixPunchIds() const;

  // When it lies as the user sees it. All outlines and marks are made, and each edge says whether it shows;
  // each body, whether any does. They are empty without punches.
  struct Representations {
    TJxBODY wires, centres;
  };
  Representations MakeRepresentations(PKxUnfoldProblems& problems) const;

private:
  class Account;
  class Drawing;
  class Removal;

  // One centre of a punch, in one occurrence of its patterns.
  struct Instance {
    std::uint64_t hint = 0;
    int listIndex = -1;
    TJxFACE tracked;  // with a list index
  };

  WDxFeatureTag InstanceTagOf(TJxFACE const& face) const;
  int EnterIntoList(TJxFACE const& face) const;
  // Finds those that are gone, and answers which places must stay as they are.
  std::vector<KyGePoint3d> JudgeHits(TJxUnfold const& unfolder);
  OzeRef<GYxFeature> GetTagOwnerFeature(WDxFeatureTag const& tag) const;
  PKxPunchDisplay DisplayOf(WDxFeatureTag const& tag) const;

  void MakeDerivedPunchRepresentation(IFxPunchFactory::Key const& key,
                                      std::vector<IFxPunchFactory::Key> const& keys, Drawing& drawing) const;
  bool MakeOwnPunchRepresentation(WDxFeatureTag const& tag, int listIndex, Drawing& drawing) const;

  OzeRef<GYxPart> m_folded;
  TJxBODY m_sheet;
  OzeRef<PKxTransformedFeatureListState> m_list;
  Options m_options;
  KyGeVector3d m_up;                              // of the flat sheet
  std::vector<IFxPunchFactory::Key> m_keys;       // from the folded sheet into the flat one
  std::map<WDxFeatureTag, Instance> m_instances;  // by owner path
  std::set<WDxFeatureTag> m_gone;                 // not to be made any more
};
