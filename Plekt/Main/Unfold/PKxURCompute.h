#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/diagnoses/PKxCurveList.h"
#include "host/wd/WDxTagMgrUnfoldRefold.h"

class GYxBody;

// What the computes of unfold and refold have in common: their arguments, and how they begin and end. Other
// lumps of the body stay where they are.
class PKxURCompute : protected PKxURArguments {
public:
  // The template, with this kind of last argument.
  static OzeRef<GYxPrimitiveTemplate> MakeTemplate(OzeSegment* segment, GYxComputeFunction compute,
                                                   BLxGUID const& guid, std::uint32_t displayName,
                                                   PKxPrimitive::Argument const& type);

  BLxResult Run();

protected:
  // The bend-extent-plane mark of a coedge.
  struct FlatBendCount {
    bool aligns = false;
    std::uint32_t bends = 0;
    double value = 0;

    static std::optional<FlatBendCount> Of(TJxCOEDGE const& coedge);
    static void RemoveFrom(TJxCOEDGE const& coedge);
    void WriteTo(TJxCOEDGE const& coedge) const;
  };

  // `failure`: the code for whatever has no better one.
  PKxURCompute(GYxComputeContext& context, GYxStates const& states, std::uint32_t failure);
  virtual ~PKxURCompute() = default;

  // With all members below read. It reports those results itself that have curves to show.
  virtual BLxResult Work() = 0;

  template <class State>
  OzeRef<State> Given(Argument position) const
  {
    return PKxPrimitive::InUse<State>(m_states, position);
  }
  // Empty when the argument is not in use, or finds nothing.
  TJxEDGE EdgeOf(Argument position) const;
  BLxResult Failure() const;
  void Report(BLxResult const& result, PKxCurveList curves) const;
  // Shows the chosen faces that are still so, and names the features that made them; OK when none is.
  BLxResult WarnOfRest(std::uint32_t warning, std::function<bool(TJxFACE const&)> const& isStillSo) const;

  GYxComputeContext& m_context;
  OzeRef<GYxFeature> m_feature;
  WDxTagMgrUnfoldRefold m_names;
  TJxBODY m_sheet;
  double m_thickness = 0;
  TJxFACE m_stationary;
  TJxEDGE m_alignment;
  std::vector<TJxFACE> m_chosen;

private:
  bool HasLostItsPlace() const;
  BLxResult FindBody();
  BLxResult FindPicks();
  void TrackSketchFaces();
  BLxResult WarnOfOtherBends() const;
  // Of a drawing that doesn't fit its face any more.
  BLxResult WarnOfStretchedSketches() const;
  BLxResult Conclude(BLxResult const& result);

  struct SketchOnWeb {
    std::wstring label;
    TJxFACE web;
    bool wasFlat;
  };

  GYxStates const& m_states;
  std::uint32_t m_failure;
  OzeRef<GYxBody> m_body;
  std::vector<SketchOnWeb> m_sketchesOnWebs;
};
