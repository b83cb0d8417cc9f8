#pragma once

#include <map>

#include "Plekt/FlatPattern/Bridge/PKxUnfoldOptions.h"
#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class PKxSheetMetalUnfoldStyle;
class PKxUserSettingsAttribute;

// The unfold styles of one run as the external unfolder takes them: a K-factor, or the file of a bend table.
// The part's table is "datambend.mc"; the others are numbered, for a style's name is no name for a file.
class PKxBendAllowances {
public:
  explicit PKxBendAllowances(OzeRef<PKxUserSettingsAttribute> const& settings);

  // Writes the style's table when it is first asked for. Fails for equations, for a K-factor that has no
  // value and for a table that can't be written.
  BLxResult Convert(OzeRef<PKxSheetMetalUnfoldStyle> const& style, PKxBendAllowance& allowance);

private:
  OzeRef<PKxUserSettingsAttribute> m_settings;
  std::map<OzeRefBase, PKxBendAllowance> m_known;
};
