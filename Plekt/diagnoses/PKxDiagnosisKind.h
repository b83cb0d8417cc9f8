#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blxdiag/BLxDiagnosis.h"

// One row of the table of diagnoses.
struct PKxDiagnosisKind {
  enum Trait : std::uint32_t {
    kRestatesResult = 1,  // its result is its own text, not the code that it was posted with
    kRecovers = 2,
    kShowsInvisible = 4,  // also at an object that the browser hides
    kNothingToHighlight = 8,
    kShownAtFlatPart = 16,  // the patient is a flat pattern
    kClonesPatients = 32,   // a clone refers to the clones of patient and related object
    kFlagSetAtFirst = 64,
  };

  // The fields of a record's content.
  enum Field { kPatient, kFlag, kCurves, kOtherCurves, kPoints, kRelated, kObjects };

  // The kind's own text for one posted code, or with kAnyCode for all.
  struct Wording {
    static constexpr std::uint32_t kAnyCode = 0;

    std::uint32_t posted;
    std::uint32_t text;
    std::uint32_t textWithoutFlag = 0;  // 0: the same
  };

  std::uint32_t nameId;
  std::vector<Wording> wordings;  // where none fits, the text is that of the posted code
  std::vector<Field> stored;      // in this order, after the posted code
  std::uint32_t traits = 0;
  std::uint32_t fixedError = 0;  // what GetError answers
  BLxDiagnosis::Probe probe = nullptr;
};

// How the browser calls the object; empty for none.
std::wstring PKxBrowserNameOf(OzeRefBase const& object);
