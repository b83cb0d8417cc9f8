#pragma once

#include <cstdint>
#include <deque>
#include <memory>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Seam/PKxPlateGraph.h"
#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class GYxToolBodyCacheAttribute;
class PKxCornerComputer;
class SheetMetalVariableData;
class WDxTagMgrCorner;

// What a corner seam is asked for. Centimetres.
struct PKxSeamSettings {
  struct Relief {
    PKxReliefType::Value type;
    double size = 0;  // the diameter of a round one, the side of a square one; of three bends the radius
  };
  struct Transition {
    PKxBendTransitionType::Value type = PKxBendTransitionType::kNone;
    double radius = 0;
  };

  PKxCornerTypeEnum::Value cornerType = PKxCornerTypeEnum::kGap;
  double gap = 0;
  double overlap = 0;         // the share of the other's thickness that the dominant plate covers
  bool extendAligned = true;  // a free side goes on as it runs, else square to the picked edge
  Relief relief{PKxReliefType::kCornerStraight};
  Relief ombrelRelief{PKxReliefType::kThreeBendIntersection};
  Transition transition;
  double thickness = 0;                              // 0: that of the rule data
  SheetMetalVariableData const* ruleData = nullptr;  // gives the flat lengths that a relief is drawn with
  std::int32_t birthday = -1;

  bool IsOverlapCorner() const;
};

// Closes one corner, changing the bodies of its two edges in place. The plate of the first edge is the
// dominant one: in an overlap it covers the other, the submissive plate.
//
//   PKxCornerComputeUtil corner(first, second, settings);
//   BLxResult result = corner.Initialize() ? corner.compute(tags) : BLxError(PKxCode::kCornerNotRecognised);
//
// After a failure the bodies are left half done, for the graph to put back.
class PKxCornerComputeUtil {
public:
  PKxCornerComputeUtil(TJxEDGE const& first, TJxEDGE const& second, PKxSeamSettings const& settings);
  PKxCornerComputeUtil(PKxCornerComputeUtil const&) = delete;
  // Takes its tracking marks off the bodies.
  ~PKxCornerComputeUtil();

  // It gets each volume that is cut or joined.
  void SetPatternCacheAttribute(OzeRef<GYxToolBodyCacheAttribute> const& cache) { m_cache = cache; }

  // Finds the plates around the two edges and the kind of corner; false when they make none.
  bool Initialize();
  BLxResult compute(WDxTagMgrCorner const& tags);
  // The same without names.
  BLxResult computePreview();

  // ---- For the computers

  PKxSeamSettings const& Settings() const { return m_settings; }
  OzeRef<GYxToolBodyCacheAttribute> const& GetPatternCacheAttribute() const { return m_cache; }
  // Both live as long as the driver.
  PKxPlateGraphNode& RegisterPlate(PKxPlateGraphNode::Kind kind, TJxFACE const& front, TJxFACE const& back);
  PKxJunction& RegisterJunction() { return m_junctions.emplace_back(); }

private:
  PKxPlateGraphNode* CreateCornerPlateNode(TJxEDGE const& edge);

  std::array<TJxEDGE, 2> m_edges;
  std::array<TJxBODY, 2> m_bodies;
  PKxSeamSettings m_settings;
  OzeRef<GYxToolBodyCacheAttribute> m_cache;
  std::deque<PKxPlateGraphNode> m_plates;
  std::deque<PKxJunction> m_junctions;
  std::unique_ptr<PKxCornerComputer> m_computer;
};
