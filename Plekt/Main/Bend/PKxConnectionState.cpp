/*
 * Holds the data behind a connection and hands it from one state to another. The lengths are nodes
 * shared with whoever supplied them, while the flag and the type numbers live in nodes of the
 * state's own, so passing a value shares the former and copies the latter. The flag and the type
 * together decide whether a bend is computed at all. The base class gives the working steps empty
 * bodies, which derived states replace. After Clear the nodes are gone, and only the methods that
 * test for null may still be used.
 */
#include "Plekt/Main/Bend/PKxConnectionState.h"

#include <algorithm>
#include <iterator>

#include "Plekt/Main/Bend/PKxConnectionConstraint.h"

namespace {

template <class T>
void Append(std::vector<T>& list, std::vector<T> const& more)
{
  list.insert(list.end(), more.begin(), more.end());
}

// Copies the number and not the node, so the two states can change independently afterwards.
// Nothing happens when either side is missing.
void PassNumber(OzeRef<GYxEnum> const& source, OzeRef<GYxEnum> const& target)
{
  if (source && target)
    target->SetValue(source->GetValue());
}

}  // namespace

// Only the flag is created here, starting as false so that the first ComputeType runs. The other
// nodes come from the caller.
PKxConnectionState::PKxConnectionState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& thickness,
                                       OzeRef<PKxConnectionType> const& type,
                                       OzeRef<GYxVector3> const& referenceDirection,
                                       OzeRef<GYxVector3> const& topNormal)
    : GYxState(fragment),
      m_handled(OzeNew<GYxBool>(this, fragment, false)),
      m_thickness(thickness),
      m_type(type),
      m_referenceDirection(referenceDirection),
      m_topNormal(topNormal)
{
}

// A missing flag, as after Clear, reads as not set.
bool PKxConnectionState::GetPrivateFlag() const
{
  return m_handled && m_handled->GetValue();
}

void PKxConnectionState::SetPrivateFlag(bool handled)
{
  if (m_handled)
    m_handled->SetValue(handled);
}

// The general part is passed even to a target of another kind; the rest needs a connection state.
// Thickness is left out, so the target keeps its own.
void PKxConnectionState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  GYxState::PassValue(target, direction);
  OzeRef<PKxConnectionState> const other = OzeCast<PKxConnectionState>(target);
  if (!other)
    return;
  other->SetPrivateFlag(GetPrivateFlag());
  PassNumber(m_type, other->m_type);
  other->SetReferenceDirection(m_referenceDirection);
  other->SetTopNormal(m_topNormal);
}

void PKxConnectionState::Clear()
{
  GYxState::Clear();
  m_handled = nullptr;
  m_thickness = nullptr;
  m_type = nullptr;
  m_referenceDirection = m_topNormal = nullptr;
  Touch();
}

// These default steps report success and leave plate, edges and bodies untouched, so a state that
// lacks a step doesn't stop the sequence.
BLxResult PKxConnectionState::CreatePlate(WDxFeatureIdentifier const&, OzeSegment*, OzeRef<GYxWire> const&,
                                          OzeRef<GYxVector3> const&, EdgeSets const&, bool, TagData const*,
                                          TJxBODY&)
{
  return {};
}

BLxResult PKxConnectionState::ComputeType(OzeRef<GYxWire> const&, TJxBODY const&, TJxBODY const&,
                                          KyGeVector3d const&, EdgeSets&)
{
  return {};
}

BLxResult PKxConnectionState::TrimExtend(WDxFeatureIdentifier const&, OzeSegment*, TJxBODY&, TJxBODY&,
                                         EdgeSets const&, std::vector<TJxEDGE>&, int&, TagData const*, bool,
                                         OzeRef<GYxToolBodyCacheAttribute> const&, bool)
{
  return {};
}

// A new state starts with the three behaviours on. A restored one takes them from its record as
// far as the record's version holds them.
PKxBendConnectionState::PKxBendConnectionState(
    OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& radius,
    OzeRef<GYxReal> const& reliefWidth, OzeRef<GYxReal> const& minTol,
    OzeRef<PKxConnectionType> const& connectionType, OzeRef<PKxBendType> const& bendType,
    OzeRef<GYxVector3> const& referenceDirection, OzeRef<GYxBool> const& flipFixedEdge,
    OzeRef<GYxBool> const& bendExtendAligned, OzeRef<GYxVector3> const& topNormal)
    : PKxConnectionState(fragment, thickness, connectionType, referenceDirection, topNormal),
      m_radius(radius),
      m_joggleType(bendType),
      m_reliefWidth(reliefWidth),
      m_minTol(minTol),
      m_flipFixedEdge(flipFixedEdge),
      m_extendAligned(bendExtendAligned),
      m_behaviour{.currentTrim = true, .orderedUnion = true, .testsEdges = true}
{
}

// Needs m_type, so it can't follow Clear. The number written here is later compared with
// PKxConnectionType values, so both enumerations must agree on it.
void PKxBendConnectionState::SetType(PKxBendType::PKxBendTypeValue type)
{
  m_type->SetValue(static_cast<std::uint16_t>(type));
}

PKxBendType::PKxBendTypeValue PKxBendConnectionState::GetJoggleType() const
{
  return m_joggleType->GetValue();
}

void PKxBendConnectionState::SetJoggleType(PKxBendType::PKxBendTypeValue type)
{
  m_joggleType->SetValue(static_cast<std::uint16_t>(type));
}

// Goes by the connection type and not by the joggle type. Joggle kinds 3 and 4 still count,
// because ComputeType stores kParallelCodirectional for them.
bool PKxBendConnectionState::IsDoubleBend() const
{
  return m_type->GetValue() == PKxConnectionType::kParallelOpposite ||
         m_type->GetValue() == PKxConnectionType::kParallelCodirectional;
}

OzeRef<PKxBendConnectionConstraint> PKxBendConnectionState::GetConstraint() const
{
  return PKxConstraintOf<PKxBendConnectionConstraint>(*this);
}

// A state not yet tied to a constraint counts as current, so its plates are made by the newest
// rules and not by those for old records.
std::int32_t PKxBendConnectionState::GetBirthday() const
{
  OzeRef<GYxDirectedConstraint> const filler = PKxConstraintOf<GYxDirectedConstraint>(*this);
  return filler ? filler->GetBirthday() : PKxBendConnectionConstraint::kCurrentBirthday;
}

void PKxBendConnectionState::SetTransition(std::uint32_t type, double radius)
{
  m_transitionType = type;
  m_transitionRadius = radius;
}

// Appends without clearing. The edge, point and direction getters walk the same list, so equal
// indexes belong to the same relief if the three output lists start out empty.
void PKxBendConnectionState::GetReliefEdges(std::vector<TJxEDGE>& edges) const
{
  std::ranges::transform(m_reliefs, std::back_inserter(edges), &ReliefPlace::edge);
}

void PKxBendConnectionState::GetReliefPoints(std::vector<KyGePoint3d>& points) const
{
  std::ranges::transform(m_reliefs, std::back_inserter(points), &ReliefPlace::point);
}

void PKxBendConnectionState::GetReliefDirections(std::vector<KyGeVector3d>& directions) const
{
  std::ranges::transform(m_reliefs, std::back_inserter(directions), &ReliefPlace::direction);
}

void PKxBendConnectionState::GetFirstPreviewPoints(std::vector<KyGePoint3d>& points) const
{
  Append(points, m_firstPreviewPoints);
}

void PKxBendConnectionState::GetSecondPreviewPoints(std::vector<KyGePoint3d>& points) const
{
  Append(points, m_secondPreviewPoints);
}

void PKxBendConnectionState::GetPreviewDirections(std::vector<KyGeVector3d>& directions) const
{
  Append(directions, m_previewDirections);
}

// The three lists are emptied together so that none keeps entries from an earlier preview. Reliefs
// and curves stay.
void PKxBendConnectionState::ClearPreviewData()
{
  m_firstPreviewPoints.clear();
  m_secondPreviewPoints.clear();
  m_previewDirections.clear();
}

// The pointers are only lent: m_curves keeps ownership, so they must not be deleted or kept past
// Clear, which drops the curves.
void PKxBendConnectionState::GetCurves(std::vector<KyGeCurve3d*>& curves) const
{
  for (auto const& curve : m_curves)
    curves.push_back(curve.get());
}

void PKxBendConnectionState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  PKxConnectionState::PassValue(target, direction);
  OzeRef<PKxBendConnectionState> const other = OzeCast<PKxBendConnectionState>(target);
  if (!other)
    return;
  PassNumber(m_joggleType, other->m_joggleType);
  // Here the node itself is handed over, so a later change of either flag shows in both states.
  other->m_flipFixedEdge = m_flipFixedEdge;
  other->m_extendAligned = m_extendAligned;
  other->m_behaviour = m_behaviour;
  // The target's own thickness is passed back to it, since this call replaces all four lengths.
  // Giving it m_thickness would tie its thickness to the source.
  other->TakeLengths(other->m_thickness, m_radius, m_reliefWidth, m_minTol);
}

void PKxBendConnectionState::Clear()
{
  PKxConnectionState::Clear();
  m_radius = m_reliefWidth = m_minTol = nullptr;
  m_joggleType = nullptr;
  m_flipFixedEdge = m_extendAligned = nullptr;
  DeleteCurves();
}

// False only when the flag is set and the type is kNoBend. A flagged single bend is still
// computed, and so is a state without a type.
bool PKxBendConnectionState::OkToCompute() const
{
  return !(GetPrivateFlag() && m_type && m_type->GetValue() == PKxConnectionType::kNoBend);
}

// Replaces the nodes and not their values, so the state follows later changes to the given
// lengths. A null argument removes that length.
void PKxBendConnectionState::TakeLengths(OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& radius,
                                         OzeRef<GYxReal> const& reliefWidth, OzeRef<GYxReal> const& minTol)
{
  m_thickness = thickness;
  m_radius = radius;
  m_reliefWidth = reliefWidth;
  m_minTol = minTol;
  Touch();
}

// Leaves out the lengths, m_flipFixedEdge and m_extendAligned, which PassValue shares between
// states. Entries can be null after Clear.
GYxNodeSet PKxBendConnectionState::OwnNodes() const
{
  return {m_type, m_joggleType, m_handled, m_topNormal, m_referenceDirection};
}

// Unlike the base versions, this passes nothing at all to a target of another kind. The planes and
// the plate's start and span aren't passed either; ComputeType and CreatePlate set them anew.
void PKxCFlangeConnectionState::PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const
{
  if (OzeRef<PKxCFlangeConnectionState> const other = OzeCast<PKxCFlangeConnectionState>(target)) {
    other->m_legacy = m_legacy;
    PKxBendConnectionState::PassValue(target, direction);
  }
}
