// What commands know of a parameter besides its value.
#pragma once

#include <optional>
#include <string>

#include "commands/Value.h"
#include "host/gy/core/GYxMeaningAttribute.h"
#include "host/gy/core/GYxReal.h"

namespace commands {

// The entry of the browser that the node is, belongs to, or feeds first; empty when there is none.
OzeRef<GYxNode> EntryOf(OzeRef<GYxNode> const& node);
// The same for a parameter that a command made for its feature; empty for the part's and the user's.
OzeRef<GYxNode> OwnerOf(OzeRef<GYxReal> const& parameter);

// As the user knows it: "Flange1, distance", "Thickness".
std::wstring NameOf(OzeRef<GYxReal> const& parameter);

// A length of a part, a blank or a punch tool. A value that makes no sense for its meaning is refused, unless
// a tool's names a parameter: that has its true value only in a punch. An empty name stands for "d4" and the
// like.
OzeRef<GYxReal> NewLengthIn(OzeRef<GYxFragment> const& fragment, Value const& value,
                            GYxMeaning const& meaning, std::wstring const& name = {});

// Refuses a value that lies outside the parameter's range, or would drive one that follows it out of its own.
// Changes nothing.
void RequireSensible(OzeRef<GYxReal> const& parameter, double value);

}  // namespace commands
