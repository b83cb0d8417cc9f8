// The host's extrusion: the region of a sketch, swept to one side by a distance or through all, and made a
// new body, cut, joined or intersected. It ends at no face and has no draft: both are refused.
#pragma once

#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/tjx/entities/TJxENTITY.h"

struct GYxExtrusionUtil {
  // Of the host's own template, which has just these arguments.
  static constexpr BLxGUID g_guid{"{7B2E41C6-0D93-4A58-B6F1-94C8E3A7250D}"};
  static constexpr std::uint32_t kDisplayName = 0x6004002B;

  // The positions between these are free.
  enum Argument : std::size_t {
    kOperation,    // GYxOperationEnum
    kProfile,      // GYxWireSet
    kDirection,    // GYxVector3
    kReverse,      // GYxBool: against the direction
    kDistance,     // GYxReal
    kDraft,        // GYxReal
    kTermination,  // GYxTerminationEnum
    kBody = 14,    // GYxBody: the target when the set has none
    kBodies = 26,  // GYxBodyStateSet
    kArgumentCount = 31,
  };

  static void AddTemplateArgs(OzeRef<GYxTemplate> const& to);

  // Marks the walls of round holes for an application, before the tool meets the part. A tool that cuts has
  // them outside, one that adds material inside.
  static void RecordHoleDataOnInterestingFaces(TJxBODY const& tool, bool cuts);
  // What is left of the wall, also in a blank.
  static bool IsHoleWall(TJxFACE const& face);
};

// The whole compute, with health and records. It obeys the context's extractor and accumulator.
BLxResult ExtrusionComputer(GYxComputeContext* context, GYxStates const& states);
