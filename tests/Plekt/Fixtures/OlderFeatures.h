// Features as older documents have them. `version` is that of GYxFeature.
#pragma once

#include "tests/Plekt/Fixtures/Sheets.h"

class GYxFeature;

namespace older {

// Gives the feature the arguments that its kind had; nothing is computed for it.
void TakeBack(GYxFeature& feature, std::uint16_t version);

// All features of the part and of its blank, in a copy that is ready to be stored with that version.
commands::SheetMetalPart TakenBack(commands::SheetMetalPart const& part, std::uint16_t version);

// The part by way of a document of that version. `others` names the versions of further classes.
commands::SheetMetalPart Loaded(commands::SheetMetalPart const& part, std::uint16_t version,
                                OzeDatabase::Versions others = {});

// Of the part and of its blank, in the order of their histories.
std::vector<OzeRef<GYxFeature>> FeaturesOf(commands::SheetMetalPart const& part);

}  // namespace older
