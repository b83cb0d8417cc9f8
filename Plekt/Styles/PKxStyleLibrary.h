#pragma once

// What the module brings to the host's style library. Its two kinds of style register by themselves.
namespace PKxStyleLibrary {

// Makes sure that the library has the default unfold style, of K-factor 0.44. Needs the module's texts.
void AddDefaultStyles();

}  // namespace PKxStyleLibrary
