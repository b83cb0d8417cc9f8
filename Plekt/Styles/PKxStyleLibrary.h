#pragma once

#include <cstdint>
#include <initializer_list>

#include "host/oze/OzeRef.h"

class GYxFragment;
class GYxNodeSet;
class JZxStylesCollection;
class PKxSheetMetalUnfoldStyle;

// What the module brings to the host's style library. Its two kinds of style register by themselves.
namespace PKxStyleLibrary {

// Makes sure that the library has the default unfold style, of K-factor 0.44. Needs the module's texts.
void AddDefaultStyles();

// Those of the object's document; null outside documents.
JZxStylesCollection* UnfoldStylesOf(OzeRefBase const& object);

// For an object of an old document that names none: the document's default, else the library's style that one
// of these texts names, else the library's first.
OzeRef<PKxSheetMetalUnfoldStyle> DefaultUnfoldStyleFor(OzeRefBase const& object,
                                                       std::initializer_list<std::uint32_t> nameIds);

// Adds the fragment's parameters that the unfold styles in use in its document name: flat lengths change with
// them.
void AddParametersOfUnfoldStyles(OzeRef<GYxFragment> const&, GYxNodeSet& parameters);

}  // namespace PKxStyleLibrary
