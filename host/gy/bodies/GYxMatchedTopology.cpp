#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(GYxEdge, GYxState, 0, OzeMetaType::kAbstract, "{774A0A5E-56DA-44AF-972E-7270DB87B2A7}")
OZE_CLASS(GYxMatchedEdge, GYxEdge, 0, 0, "{3A8D8420-854F-4BF3-BCF8-CD0261F9E5C4}")
OZE_CLASS(GYxFace, GYxState, 0, OzeMetaType::kAbstract, "{3D05DD0C-B6AB-4B78-90FF-E487CF5996C2}")
OZE_CLASS(GYxMatchedFace, GYxFace, 0, 0, "{0DF73821-9734-4653-8431-478792B9B991}")
OZE_CLASS(GYxMatchedVertex, GYxState, 0, 0, "{96388A31-591A-4929-9FC9-A04CE3D77313}")

namespace {

TJxBODY KernelBodyOf(OzeRef<GYxBody> const& node)
{
  return node ? node->GetModelerBody() : TJxBODY();
}

OzeRef<GYxBody> BodyNodeOf(TJxENTITY const& entity, GYxNode const& beside)
{
  OzeRef<GYxPart> const part = GYxPart::Of(beside);
  return part ? part->GetBody(entity) : nullptr;
}

// The node's own kernel body has its index of names ready; any other body gets one for this question.
template <class Handle>
bool AppendMatches(WDxName const& name, OzeRef<GYxBody> const& node, TJxBODY const& body,
                   std::vector<Handle>& found)
{
  if (body && !name.IsNull()) {
    for (TJxENTITY const& entity :
         KernelBodyOf(node) == body ? node->Match(name) : WDxNameIndex(body).Match(name))
      found.emplace_back(entity);
  }
  return !found.empty();
}

}  // namespace

TJxBODY GYxEdge::GetModelerBody() const
{
  return KernelBodyOf(GetInputBody());
}

bool GYxEdge::GetEdge(GYxComputeContext* context, std::vector<TJxEDGE>& edges)
{
  return GetEdge(GetModelerBody(), context, edges);
}

bool GYxEdge::GetEdgeWithoutHealthChange(std::vector<TJxEDGE>& edges) const
{
  return GetEdgeForPreview(GetModelerBody(), edges);
}

void GYxMatchedEdge::Fields(OzeFields& f)
{
  f(m_body, m_name);
}

void GYxMatchedEdge::SetEdge(TJxEDGE const& edge, WDxFeatureIdentifier const&)
{
  SetName(BodyNodeOf(edge, *this), WDxNameUtil::MakeNameOfPick(edge));
}

void GYxMatchedEdge::SetName(OzeRef<GYxBody> const& body, WDxName const& name)
{
  Change(m_body, body);
  Change(m_name, name);
}

bool GYxMatchedEdge::IsSure() const
{
  return !KernelBodyOf(m_body) || m_body->Names().IsSureOf(m_name);
}

bool GYxMatchedEdge::GetEdge(TJxBODY const& body, GYxComputeContext*, std::vector<TJxEDGE>& edges)
{
  std::size_t const before = edges.size();
  GetEdgeForPreview(body, edges);
  if (edges.size() == before)
    SetComatose();
  return !edges.empty();
}

bool GYxMatchedEdge::GetEdgeForPreview(TJxBODY const& body, std::vector<TJxEDGE>& edges) const
{
  return AppendMatches(m_name, m_body, body, edges);
}

void GYxMatchedEdge::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxEdge::PassValue(target, direction);
  if (auto const edge = OzeCast<GYxMatchedEdge>(target))
    edge->SetName(m_body, m_name);
}

TJxBODY GYxFace::GetModelerBody() const
{
  return KernelBodyOf(GetInputBody());
}

bool GYxFace::GetFace(std::vector<TJxFACE>& faces) const
{
  return GetFaceForPreview(GetModelerBody(), faces);
}

void GYxMatchedFace::Fields(OzeFields& f)
{
  f(m_body, m_name);
}

void GYxMatchedFace::SetFace(TJxFACE const& face, WDxFeatureIdentifier const&)
{
  SetName(BodyNodeOf(face, *this), WDxNameUtil::MakeName(face));
}

void GYxMatchedFace::SetName(OzeRef<GYxBody> const& body, WDxName const& name)
{
  Change(m_body, body);
  Change(m_name, name);
}

bool GYxMatchedFace::IsSure() const
{
  return !KernelBodyOf(m_body) || m_body->Names().IsSureOf(m_name);
}

bool GYxMatchedFace::GetFaceForPreview(TJxBODY const& body, std::vector<TJxFACE>& faces) const
{
  return AppendMatches(m_name, m_body, body, faces);
}

void GYxMatchedFace::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxFace::PassValue(target, direction);
  if (auto const face = OzeCast<GYxMatchedFace>(target))
    face->SetName(m_body, m_name);
}

void GYxMatchedVertex::Fields(OzeFields& f)
{
  f(m_body, m_name);
}

void GYxMatchedVertex::SetName(OzeRef<GYxBody> const& body, WDxName const& name)
{
  Change(m_body, body);
  Change(m_name, name);
}

bool GYxMatchedVertex::GetVertex(std::vector<TJxVERTEX>& vertices) const
{
  return AppendMatches(m_name, m_body, KernelBodyOf(m_body), vertices);
}

void GYxMatchedVertex::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  if (auto const vertex = OzeCast<GYxMatchedVertex>(target))
    vertex->SetName(m_body, m_name);
}
