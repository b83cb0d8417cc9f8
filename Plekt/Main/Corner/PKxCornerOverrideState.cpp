/*
 * Keeps the corner settings that override the defaults at pairs of edges, and ties them into the
 * dependency graph. The state owns its corner states and deletes them, so a corner must never
 * stand in the maps of two states; passing a value or cloning makes copies for the receiver. A
 * companion constraint holds a second copy of the map, from which it reports its inputs and which
 * Fill writes back over the state's. Both maps therefore have to change together, which is what
 * SetOverrideMap does.
 */
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"

#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"

bool PKxOverrideEdgePair::Forget(GYxNodeSet const& deleted)
{
  bool forgot = false;
  // Both halves are checked in one call, so a pair whose two edge ids are deleted together loses
  // both.
  for (OzeRef<GYxEdgeId>* half : {&m_pair.first, &m_pair.second}) {
    if (*half && deleted.contains(*half)) {
      *half = nullptr;
      forgot = true;
    }
  }
  return forgot;
}

PKxCornerOverrideState::PKxCornerOverrideState(OzeRef<GYxFragment> const& fragment,
                                               PKxCornerOverrideMap overrides)
    : GYxState(fragment), m_overrides(std::move(overrides))
{
  // Passes the member, because the parameter has already been moved from.
  OzeNew<PKxCornerOverrideStateConstraint>(fragment, fragment, m_overrides, this);
}

PKxCornerOverrideState::~PKxCornerOverrideState()
{
  for (auto const& [edges, corner] : m_overrides)
    Oze::Delete(corner);
}

void PKxCornerOverrideState::SetOverrideMap(PKxCornerOverrideMap overrides)
{
  // Corners that drop out of the map are not deleted here; that is left to the caller, as in
  // PassValue.
  Change(m_overrides, overrides);
  if (auto const constraint = PKxConstraintOf<PKxCornerOverrideStateConstraint>(*this))
    constraint->Change(constraint->m_overrides, overrides);
}

void PKxCornerOverrideState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  OzeRef<PKxCornerOverrideState> const other = OzeCast<PKxCornerOverrideState>(target);
  if (!other || other == this)
    return;

  PKxCornerOverrideMap copies;
  // The edge pairs themselves are shared as keys; only the corners are copied. A pair without a
  // corner keeps its empty entry.
  for (auto const& [edges, corner] : m_overrides)
    copies[edges] = corner ? other->OwnCopyOf(*corner) : nullptr;
  PKxCornerOverrideMap const replaced = other->m_overrides;
  other->SetOverrideMap(std::move(copies));
  // The old corners go last, when neither the target's map nor its constraint's refers to them any
  // more.
  for (auto const& [edges, corner] : replaced)
    Oze::Delete(corner);
}

void PKxCornerOverrideState::Clear()
{
  GYxState::Clear();
  Change(m_overrides, {});
}

OzeRef<PKxCornerState> PKxCornerOverrideState::OwnCopyOf(PKxCornerState const& corner)
{
  // The copy is made in the fragment of the state that will own it, so this is called on the
  // receiver, not on the source.
  OzeRef<PKxCornerState> const copy = OzeNew<PKxCornerState>(this, GetFragment());
  corner.PassValue(copy, kForward);
  return copy;
}

// Corner states that were not cloned along must not end up with two owners.
BLxResult PKxCornerOverrideState::PostClone(PKxCornerOverrideState& clone,
                                            OzeCloneCommander& /*commander*/) const
{
  PKxCornerOverrideMap overrides = clone.m_overrides;
  for (auto& [edges, corner] : overrides) {
    // A corner still found in the source's map was not cloned. If the source holds A and B and the
    // clone holds A' and B, A' stays and B is replaced by a copy.
    auto const isMine = [&corner](auto const& entry) { return entry.second == corner; };
    if (corner && std::any_of(m_overrides.begin(), m_overrides.end(), isMine))
      corner = clone.OwnCopyOf(*corner);
  }
  clone.SetOverrideMap(std::move(overrides));
  return {};
}

PKxCornerOverrideStateConstraint::PKxCornerOverrideStateConstraint(
    OzeRef<GYxFragment> const& fragment, PKxCornerOverrideMap overrides,
    OzeRef<PKxCornerOverrideState> const& state)
    : PKxStateConstraint(fragment), m_state(state), m_overrides(std::move(overrides))
{
}

void PKxCornerOverrideStateConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  for (auto const& [edges, corner] : m_overrides) {
    // An entry without a pair adds no edges, and a pair that has forgotten one half still adds the
    // edge of the other.
    auto const [first, second] = edges ? edges->GetPair() : PKxOverrideEdgePair::Pair();
    for (OzeRef<GYxEdgeId> const& id : {first, second}) {
      if (id)
        dependencies->insert(id->GetEdge());
    }
    if (corner) {
      corner->GetParameters().AddTo(*dependencies);
      dependencies->insert(corner->GetPercentOverlap());
    }
  }
}

void PKxCornerOverrideStateConstraint::PreDeleteNotify(GYxNodeSet const& deleted)
{
  for (auto const& [edges, corner] : m_overrides) {
    // Forget runs before the fragment is asked for, so the ids are dropped even without one. The
    // fragment has to be told because GetDependencies now yields fewer edges.
    if (edges && edges->Forget(deleted) && GetFragment())
      GetFragment()->DependencyChange(this);
  }
}

void PKxCornerOverrideStateConstraint::PropagateSuppressionToSelf()
{
  if (IsDirectlySuppressed())
    return;
  GYxNodeSet inputs;
  GetDependencies(&inputs);
  // An input blocks only if it is both comatose and directly suppressed; one that merely failed
  // does not. With no inputs the indirect suppression is lifted.
  auto const blocks = [](OzeRef<GYxNode> const& input) {
    return input->IsComatose() && input->IsDirectlySuppressed();
  };
  SetIndirectlySuppressed(std::any_of(inputs.begin(), inputs.end(), blocks));
}

void PKxCornerOverrideStateConstraint::Fill()
{
  m_state->m_overrides = m_overrides;
  m_state->Touch();
}
