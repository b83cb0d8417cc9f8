#pragma once

#include <memory>
#include <string>

#include "host/gy/units/GYxUnit.h"
#include "host/oze/OzeRef.h"

class GYxPart;
class OzeDatabase;

struct GYxDocumentUtil {
  // A document with an empty part, its two further segments with their roots, its units (angles in degrees),
  // its properties and its style collections.
  static std::unique_ptr<OzeDatabase> NewPartDocument(std::wstring const& partName,
                                                      GYxUnit const& length = GYxUnit::Symbol::kMillimetre);
  // The part that the document is about; empty when it has none.
  static OzeRef<GYxPart> PartOf(OzeDatabase const&);
};
