#pragma once

#include "host/oze/OzeRef.h"

class GYxPart;
class PKxFlatPatternBrowserRep;

// What a diagnosis asks of a node that keeps a flat pattern, to show itself where the user looks.
class PKxFlatPatternPatient {
public:
  virtual OzeRef<PKxFlatPatternBrowserRep> GetBrowserRep() const = 0;
  virtual OzeRef<GYxPart> GetFlatPatternPart() const = 0;

  // Null for any other object, and for an empty reference.
  static PKxFlatPatternPatient const* Of(OzeRefBase const& patient);

protected:
  ~PKxFlatPatternPatient() = default;
};
