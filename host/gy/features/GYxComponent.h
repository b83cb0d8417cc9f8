#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFragment;
class GYxState;
class WDxNameTable;

// A template with a fragment of its own. One that a user made holds extrusions, which its instances cut or
// join in their order.
class GYxComplexTemplate : public GYxTemplate, public IFragmentObject, public GYxFragmentContainer {
  OZE_PERSISTENT(GYxComplexTemplate)

public:
  explicit GYxComplexTemplate(BLxGUID const& guid = {}, std::uint32_t flags = 0,
                              std::uint32_t resourceId = 0);
  explicit GYxComplexTemplate(OzeStream const* stream) : GYxTemplate(stream) {}
  ~GYxComplexTemplate() override;

  OzeRef<GYxFragment> GetFragment() const override { return m_fragment; }
  OzeRef<WDxNameTable> GetNameTable() const override { return m_nameTable; }
  BLxGUID GetContainerGuid() const override { return GetGuid(); }

  struct Tool {
    TJxBODY body;                 // in the template's coordinates; to be copied
    std::uint32_t operation = 0;  // a GYxOperationEnumValue
  };
  // What its features make of an instance's arguments. They run only when a value or a feature has changed.
  BLxResult GetTools(std::vector<OzeRef<GYxState>> const& arguments, std::vector<Tool>& tools);

private:
  void Fields(OzeFields& f);
  BLxResult BuildTools();
  std::vector<GYxStamp> Stamps() const;

  OzeRef<GYxFragment> m_fragment;
  OzeRef<WDxNameTable> m_nameTable;
  std::vector<Tool> m_tools;
  std::vector<GYxStamp> m_stampsOfTools;  // of all nodes, when the tools were made
};

// What a document models: it has parameters of its own.
class GYxDesignUnit : public GYxComplexTemplate {
  OZE_PERSISTENT(GYxDesignUnit)

public:
  using GYxComplexTemplate::GYxComplexTemplate;
};

// A design unit that has bodies.
class GYxComponent : public GYxDesignUnit {
  OZE_PERSISTENT(GYxComponent)

public:
  using GYxDesignUnit::GYxDesignUnit;

  TJxBrepComponent& GetBrepComponent() { return m_records; }

  // In the middle of a compute: a state to come back to, of the bodies, their surrogates, and the caches of
  // the node that computes. They nest; each ends with a commit or an abort.
  void CreateChildTransaction();
  void CommitChildTransaction();
  void AbortChildTransaction();

private:
  void Fields(OzeFields& f);

  std::vector<std::function<void()>> m_waysBack;
  TJxBrepComponent m_records;
};

// Asks the computes of a run to enter their features into these records.
class GYxComputeContextFeatureTypeAttribute : public GYxComputeContextAttribute {
public:
  explicit GYxComputeContextFeatureTypeAttribute(TJxBrepComponent* records) : m_records(records) {}

  TJxBrepComponent* GetBrepComponent() const { return m_records; }

  bool noPunchRecord = false;  // a punch is being repeated elsewhere: its record stays

private:
  TJxBrepComponent* m_records;
};

struct GYxFeatureTypeUtil {
  // Null for an empty reference.
  static TJxBrepComponent* GetBrepComponent(OzeRef<GYxComponent> const& component);
};
