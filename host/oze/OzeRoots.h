#pragma once

#include <cstdint>

#include "host/oze/OzeDatabase.h"

// The places among the roots of a document's main segment, at which the libraries find what a document has
// once.
namespace OzeRoots {

inline constexpr std::uint32_t kPart = 0;
inline constexpr std::uint32_t kUnits = 1;
inline constexpr std::uint32_t kStyles = 2;
inline constexpr std::uint32_t kProperties = 3;
inline constexpr std::uint32_t kRepresentations = 4;
inline constexpr std::uint32_t kFlatPatternPart = 5;
inline constexpr std::uint32_t kAll[] = {kPart,       kUnits,           kStyles,
                                         kProperties, kRepresentations, kFlatPatternPart};

// The T at that place, made when the document has none yet.
template <class T>
OzeRef<T> Ensure(OzeDatabase& document, std::uint32_t place)
{
  OzeSegment* const segment = document.GetMainSegment();
  OzeRef<T> root = OzeCast<T>(segment->GetRoot(place));
  if (!root) {
    root = OzeNew<T>(segment);
    segment->SetRoot(place, root);
  }
  return root;
}

}  // namespace OzeRoots
