// Lays chosen bends of a sheet flat where it lies. The unfold feature, its preview and the queries all set
// their unfolder up this way.
//
//   TJxUnfold unfolder;
//   PKxPartialUnfold const job{.stationary = face, .thickness = 0.1, .settings = settings};
//   BLxResult const result = job.Run(unfolder, {faceOfBend});
#pragma once

#include <set>
#include <vector>

#include "Plekt/Util/Unfold/PKxAPIBend.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class PKxSheetMetalUnfoldStyle;
class PKxUserSettingsAttribute;
class TJxUnfold;

struct PKxPartialUnfold {
  TJxFACE stationary;
  TJxEDGE alignment;  // else the face's first edge
  double thickness = 0;
  OzeRef<PKxUserSettingsAttribute> settings;
  OzeRef<PKxSheetMetalUnfoldStyle> style;  // for bends without one of their own; else the part's

  // Afterwards the unfolder knows the faces of all bends, whatever the answer. Posts no message.
  BLxResult Analyze(TJxUnfold& unfolder) const;
  // All that are folded, and hang on the stationary face by its skins.
  std::vector<PKxAPIBend> ListBends() const;
  // The curved faces of bends that have lost a whole skin, to a groove for example. None of them can open.
  std::vector<TJxFACE> ListHalfBends() const;
  // Any one face chooses its whole bend. The stationary face, and all other lumps, end where they were. The
  // answer is the unfolder's, or a warning for a bend whose own style is lost.
  BLxResult Run(TJxUnfold& unfolder, std::vector<TJxFACE> const& chosen) const;

  // Of the bends that the unfolder has found, only those with a chosen face will open.
  static void KeepOthersFolded(TJxUnfold& unfolder, std::set<TJxFACE> const& chosen);

private:
  KyGeMatrix3d AlignmentFrame() const;
};
