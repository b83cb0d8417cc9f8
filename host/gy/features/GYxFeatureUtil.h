#pragma once

#include <map>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class GYxComponent;
class GYxFeature;
class GYxFragment;
class GYxReal;
class IFxHoleDataToleranceInfo;

struct GYxFeatureUtil {
  // Deletes the nodes with all that only served them, such as equations and identifiers. A node that read a
  // deleted one stays and keeps an empty reference, unless it is purgeable. Without `notify` nobody hears of
  // it.
  static BLxResult DeleteNodes(GYxNodeSet const& nodes, bool notify);
  // For nodes that `keep` no longer needs: those that nothing else reads go, the shared ones stay.
  static BLxResult DisconnectNodes(GYxNodeSet const& nodes, GYxNodeSet const& keep);

  // The feature of the tag's last entry, patterns passed over; empty when there is none.
  static OzeRef<GYxFeature> GetFeature(WDxFeatureTag const& tag, OzeRef<GYxFragment> const& fragment);
  // Appends, in kernel order, the faces whose maker's or a modifier's tag begins with the tag or holds its
  // last entry.
  static void GetFeatureFaces(TJxBODY const& body, WDxFeatureTag const& tag, std::vector<TJxFACE>& faces);
  // All that the node depends on, up to but without the next features and the bodies of the history; each
  // after what it reads, the node itself last.
  static GYxNodes GetUpstreamNodes(OzeRef<GYxNode> const& node);
  // Appends the identifiers behind a selection of edges, in selection order.
  static void GetInputBrepIds(OzeRef<GYxNode> const& selection, GYxNodes& identifiers);
  // False, and the info as it was, for a real without a tolerance.
  static bool GenerateToleranceInfo(IFxHoleDataToleranceInfo& info, OzeRef<GYxReal> const& real);

  // Gives a component's records the texts of the document's units.
  static void RecordUnits(OzeRef<GYxComponent> const& component);

  // Weighs the edges of a face so that their rank is the same after every rebuild: by length.
  static void GetEdgeMapForFace(TJxFACE const& face, std::map<TJxEDGE, double>& weights);
};
