#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeRef.h"

class GYxTemplate;
class OzeSegment;

// Offers a template under its GUID for as long as the factory lives.
class GYxTemplateFactory {
public:
  using Creator = std::function<OzeRef<GYxTemplate>(OzeSegment*)>;

  GYxTemplateFactory(BLxGUID const& guid, std::uint32_t resourceId, Creator creator);
  GYxTemplateFactory(GYxTemplateFactory const&) = delete;
  GYxTemplateFactory& operator=(GYxTemplateFactory const&) = delete;
  ~GYxTemplateFactory();

  // The template, made on first demand in the template segment; empty when nobody offers it.
  static OzeRef<GYxTemplate> Find(BLxGUID const& guid);
  // In order of registration.
  static std::vector<GYxTemplateFactory*> const& All();

  BLxGUID const& GetGuid() const { return m_guid; }
  std::uint32_t GetResourceId() const { return m_resourceId; }

private:
  BLxGUID m_guid;
  std::uint32_t m_resourceId;
  Creator m_creator;
  OzeRef<GYxTemplate> m_template;
};
