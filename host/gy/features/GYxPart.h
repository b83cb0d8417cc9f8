#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxComponent.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxBody;
class GYxComputeContext;
class GYxFeature;
class GYxFragment;
class GYxPlanarSketch;

// An ordered history of features that change the part's bodies in place. The order is that of the browser; a
// stop node ends what is active of it.
//
//   auto feature = OzeNew<GYxFeature>(part, part->GetFragment(), GYxTemplateFactory::Find(guid));
//   feature->SetState(0, input);
//   part->MakeBrowserVisible(feature);
//   BLxResult result = part->UpdateComponent();
class GYxPart : public GYxComponent {
  OZE_PERSISTENT(GYxPart)

public:
  // The stored solid body exists from the start, mostly without kernel body: the first feature fills it. A
  // body that is given is what the history starts from.
  GYxPart(std::wstring name, OzeSegment* brep, TJxBODY const& body = {});
  explicit GYxPart(OzeStream const* stream) : GYxComponent(stream) {}

  // The part that contains the fragment or the node, or empty.
  static OzeRef<GYxPart> Of(OzeRef<GYxFragment> const& fragment);
  static OzeRef<GYxPart> Of(GYxNode const& node);

  std::wstring const& GetName() const { return m_name; }
  OzeSegment* GetBRepSegment() const { return m_brep; }

  // Bodies. The id of a body is its node id.
  OzeRef<GYxBody> GetStoredSolidBody() const { return m_solidBody; }
  // All that features make, wire bodies too, in order of creation; not the wires of profiles.
  std::vector<OzeRef<GYxBody>> GetBodies() const;
  std::vector<OzeRef<GYxBody>> GetSolidBodies() const;
  OzeRef<GYxBody> GetBody(std::uint32_t bodyId) const;
  // The node whose kernel body holds the entity; empty for dead entities and those of working copies.
  OzeRef<GYxBody> GetBody(TJxENTITY const& entity) const;
  // Only features below the stop node work on it.
  bool IsTruncated(OzeRef<GYxBody> const& body) const;

  // The history. A collector stands for its children.
  GYxNodes GetBrowserNodes() const;
  std::vector<OzeRef<GYxFeature>> GetAllFeatures() const;
  void GetAllSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const;
  // Node id of the feature that left the bodies as they are now; 0: none.
  std::uint32_t GetLastComputedFeature() const { return m_lastComputedFeature; }
  OzeRef<GYxNode> GetStopNode() const { return m_stopNode; }
  // Gives the node its place, or another one, and a label when it has none. `kAtEnd` is just above the stop
  // node. Moving the stop node itself rolls the part back and forward.
  BLxResult MakeBrowserVisible(OzeRef<GYxNode> const& node, OzeRef<GYxNode> const& target = {},
                               GYxBrowserUtil::EInsertionLocationType location = GYxBrowserUtil::kAtEnd);

  // Brings every stale node up to date, in history order, and answers the first failure. Ends with the event
  // "part changed", whose flag says whether a solid did. Legal inside a compute of another part; asked for
  // while this part's own update runs, it follows that one.
  BLxResult UpdateComponent(GYxComputeContext* context = nullptr);

  GYxNodes GetActiveFeatures() const override;
  std::map<OzeRef<GYxNode>, GYxNodes> GetSketchesByFeature() const override;
  std::uint32_t GetChronoId(OzeRef<GYxNode> const& node) const override;
  bool IsInBrowser(OzeRef<GYxNode> const& node) const override;
  GYxNodeSet GetRemains(GYxNodeSet const& going) const override;
  void HistoryReached(OzeRef<GYxNode> const& feature) override;
  void HistoryWalked() override;

private:
  friend class GYxBody;
  void Fields(OzeFields& f);
  BLxResult PostRestore(OzeMetaContext&);
  GYxNodes ExpandedBrowser() const;
  std::vector<std::uint64_t> SolidStamps() const;

  std::wstring m_name;
  OzeSegment* m_brep = nullptr;
  std::wstring m_brepName;
  OzeRef<GYxBody> m_solidBody;
  mutable std::vector<OzeRef<GYxBody>> m_bodies;  // deleted ones and wires are dropped when it is asked for
  OzeRef<GYxNode> m_stopNode;
  GYxNodes m_browser;
  std::uint32_t m_lastComputedFeature = 0;
};
