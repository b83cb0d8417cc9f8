#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/TJxBrepComponent.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxTemplate.h"

class GYxFragment;
class WDxNameTable;

// A template with a fragment of its own.
class GYxComplexTemplate : public GYxTemplate, public IFragmentObject, public GYxFragmentContainer {
  OZE_PERSISTENT(GYxComplexTemplate)

public:
  explicit GYxComplexTemplate(BLxGUID const& guid = {}, std::uint32_t flags = 0);
  explicit GYxComplexTemplate(OzeStream const* stream) : GYxTemplate(stream) {}
  ~GYxComplexTemplate() override;

  OzeRef<GYxFragment> GetFragment() const override { return m_fragment; }
  OzeRef<WDxNameTable> GetNameTable() const override { return m_nameTable; }
  BLxGUID GetContainerGuid() const override { return GetGuid(); }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxFragment> m_fragment;
  OzeRef<WDxNameTable> m_nameTable;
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

private:
  TJxBrepComponent m_records;
};

// Asks the computes of a run to enter their features into these records.
class GYxComputeContextFeatureTypeAttribute : public GYxComputeContextAttribute {
public:
  explicit GYxComputeContextFeatureTypeAttribute(TJxBrepComponent* records) : m_records(records) {}

  TJxBrepComponent* GetBrepComponent() const { return m_records; }

private:
  TJxBrepComponent* m_records;
};

struct GYxFeatureTypeUtil {
  // Null for an empty reference.
  static TJxBrepComponent* GetBrepComponent(OzeRef<GYxComponent> const& component);
};
