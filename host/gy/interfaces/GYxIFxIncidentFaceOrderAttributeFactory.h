#pragma once

#include <memory>

#include "host/blx/BLxSequentialSet.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/oze/OzeInterface.h"
#include "host/wd/WDxFeatureIdentifier.h"

class GYxFragment;

// For a host that names an edge by the order of the faces that meet there: whose faces are ordered. Names of
// this host need no such order.
class GYxComputeContextIFOAttribute : public GYxComputeContextAttribute {
public:
  using NodeIds = BLxSequentialSet<std::uint32_t>;
  // The makers of the faces, and the candidates.
  using Filter = bool (*)(std::vector<WDxFeatureIdentifier>, NodeIds);

  NodeIds const& GetCandidateNodeIdSet() const { return m_candidates; }
  void SetCandidateNodeIdSet(NodeIds const& candidates) { m_candidates = candidates; }
  void SetCandidateFilter(Filter filter) { m_filter = filter; }
  bool Accepts(std::vector<WDxFeatureIdentifier> const& makers) const
  {
    return m_filter && m_filter(makers, m_candidates);
  }

private:
  NodeIds m_candidates;
  Filter m_filter = nullptr;
};

// Interface of a document: says which features number the faces that meet at an edge anew.
class IFxIncidentFaceOrderAttributeFactory : public IFxInterface {
public:
  // Null when the context has such an attribute already.
  virtual std::unique_ptr<GYxComputeContextIFOAttribute> CreateAttribute(GYxComputeContext* context,
                                                                         OzeRef<GYxFragment> fragment) = 0;
};

class GYxIFxIncidentFaceOrderAttributeFactory : public OzePerDocument<IFxIncidentFaceOrderAttributeFactory> {
public:
  GYxIFxIncidentFaceOrderAttributeFactory() : OzePerDocument(BLxGuidForIFxIncidentFaceOrderAttributeFactory())
  {
  }
};
