// What marks the templates that users make, their arguments and their instances.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxComponent.h"
#include "host/kyge/KyGePoint3d.h"

// On a punch tool, and on a punch that has an id of its own.
class GYxTemplatePunchInfoAttr : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplatePunchInfoAttr)
public:
  GYxTemplatePunchInfoAttr(OzeRef<GYxObject> const& owner, std::wstring punchId,
                           bool hasRepresentation = true)
      : GYxAttribute(owner), m_punchId(std::move(punchId)), m_hasRepresentation(hasRepresentation)
  {
  }
  explicit GYxTemplatePunchInfoAttr(OzeStream const* stream) : GYxAttribute(stream) {}

  // By which the shop knows the tool; may be empty.
  std::wstring const& GetPunchId() const { return m_punchId; }
  // False: the blank shows only its centre mark.
  bool HasRepresentation() const { return m_hasRepresentation; }

private:
  void Fields(OzeFields& f);

  std::wstring m_punchId;
  bool m_hasRepresentation = true;
};

// On the argument that places the template: the point, in the template's coordinates, that it is held by.
class GYxTransformInitialValueAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxTransformInitialValueAttribute)
public:
  using GYxAttribute::GYxAttribute;

  KyGePoint3d const& GetInitialPoint() const { return m_point; }
  void SetInitialPoint(KyGePoint3d const& point) { m_point = point; }

private:
  void Fields(OzeFields& f);

  KyGePoint3d m_point;
};

// On a template: the node ids of the sketches in its fragment by which it is placed.
class GYxInterfaceSketchIdentifier : public GYxAttribute {
  OZE_PERSISTENT(GYxInterfaceSketchIdentifier)
public:
  GYxInterfaceSketchIdentifier(OzeRef<GYxObject> const& owner, std::vector<std::uint32_t> ids)
      : GYxAttribute(owner), m_ids(std::move(ids))
  {
  }
  explicit GYxInterfaceSketchIdentifier(OzeStream const* stream) : GYxAttribute(stream) {}

  std::vector<std::uint32_t> const& GetIds() const { return m_ids; }

private:
  void Fields(OzeFields& f);

  std::vector<std::uint32_t> m_ids;
};

// On the argument that is a punch's depth.
class GYxTemplateArgRealPunchDepthAttr : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateArgRealPunchDepthAttr)
public:
  using GYxAttribute::GYxAttribute;
};

// On the argument that is the wire by which a blank shows the punch.
class GYxTemplateAltRepWireAttr : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateAltRepWireAttr)
public:
  using GYxAttribute::GYxAttribute;
};

// An argument that says which thread a feature has.
class GYxThreadInfoState : public GYxState {
  OZE_PERSISTENT(GYxThreadInfoState)
public:
  GYxThreadInfoState(OzeRef<GYxFragment> const& fragment, std::wstring designation)
      : GYxState(fragment), m_designation(std::move(designation))
  {
  }
  explicit GYxThreadInfoState(OzeStream const* stream) : GYxState(stream) {}

  // Such as "M6".
  std::wstring const& GenerateThreadInfoString() const { return m_designation; }

private:
  void Fields(OzeFields& f);

  std::wstring m_designation;
};

// On a real: its limits, as a drawing writes them.
class GYxRealToleranceAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxRealToleranceAttribute)
public:
  using GYxAttribute::GYxAttribute;

  std::wstring upper, lower;

private:
  void Fields(OzeFields& f);
};

// On a flat pattern that is restored from a cache: the records that the part had when that was made.
class GYxBrepCacheAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxBrepCacheAttribute)
public:
  using GYxAttribute::GYxAttribute;

  TJxBrepComponent& GetBrepCacheComponent() { return m_records; }

private:
  void Fields(OzeFields& f);

  TJxBrepComponent m_records;
};

// The template of the feature that takes a body over from another part. This host has no such feature.
struct GYxBodyInitializer {
  static constexpr BLxGUID g_guid{"{3F6A1C00-92D4-4B7E-8C15-7E0B5D000001}"};
};

// The compute of an instance: the template's tools, moved by the instance's first transform and named as
// the context says, are cut out of its matched body or joined to it, in their order. One that changes nothing
// ends it with a warning. It sets no health, and leaves the body half done when it is not OK.
BLxResult ComputeUserTemplate(GYxComputeContext& context, GYxComplexTemplate& definition,
                              GYxStates const& states);
