#pragma once

#include <array>
#include <vector>

#include "commands/FeatureParts.h"
#include "commands/Flange.h"

class GYxVector3;
class GYxWire;
class PKxCornerOverrideState;
class PKxEdgeSetFlangeSet;
class PKxExtentsSet;

namespace commands {

// Makes the nodes that a flange and a contour flange have in common: all but the profile.
//
//   picked edges -> extents -> (profile -> wire) -+
//   parameters -> connection, relief, transition, +-> plate, bend, corner -> (the entry in the browser)
//                 corner and unfold-style states -+
class FlangeParts {
public:
  struct Options {
    std::vector<FlangeEdge> edges;
    std::optional<Value> radius;
    ReliefOptions relief;
    TransitionOptions transition;
    CornerOptions corner;
    std::vector<CornerOverride> corners;
    OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
    OzeRef<GYxBody> solid;  // only read without edges

    template <class OfFeature>
    static Options From(OfFeature const& all)
    {
      return {all.edges, all.radius, all.relief, all.transition, all.corner, all.corners, all.unfoldStyle};
    }
  };

  // What the plate takes from the feature's own profile.
  struct Profile {
    OzeRef<GYxWire> wire;
    OzeRef<PKxOffsetDirectionType> side;
    OzeRef<GYxBodyStateSet> bodies;
    OzeRef<GYxReal> depth;  // of the plate
  };

  FlangeParts(SheetMetalPart const& part, Options options);

  BendParameters const& Bend() const { return m_bend; }
  // Empty without edges.
  OzeRef<PKxEdgeSetFlangeSet> const& Edges() const { return m_edges; }
  // One for the first edge and for each other that is not taken whole. The answer is the profile's, which
  // among several edges must be a whole edge.
  OzeRef<PKxFlangeExtent> NewExtents();
  // Plate, bend and corner.
  std::array<OzeRef<GYxFeature>, 3> NewChildren(Profile const& profile,
                                                OzeRef<PKxFlangeExtent> const& extent) const;

private:
  OzeRef<PKxFlangeExtent> NewExtentOn(std::size_t index, Extent const& along) const;
  OzeRef<PKxCornerOverrideState> NewCornerOverrides() const;

  SheetMetalPart const& m_part;
  Options m_options;
  BendParameters m_bend;
  std::vector<OzeRef<GYxEdgeId>> m_edgeIds;
  OzeRef<PKxEdgeSetFlangeSet> m_edges;
  GYxStates m_extentStates;
};

}  // namespace commands
