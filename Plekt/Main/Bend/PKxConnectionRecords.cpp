// How connection states and their constraints are stored, and what older records get in addition.

#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"

OZE_CLASS(PKxConnectionState, GYxState, 3, 0x8F18, "{7979419A-A8EF-11D3-A9B3-0060B0EFCC9D}")
OZE_CLASS(PKxBendConnectionState, PKxConnectionState, 6, 0xF98, "{A96B5992-A8EF-11D3-A9B3-0060B0EFCC9D}")
OZE_CLASS(PKxCFlangeConnectionState, PKxBendConnectionState, 1, 0xF98,
          "{0455B440-1256-11D4-AA18-0060B0EFCC9D}")
OZE_CLASS(PKxHemConnectionState, PKxCFlangeConnectionState, 0, 0xF98,
          "{B310B8E5-7AA3-11D4-AA50-0060B0EFCC9D}")
OZE_CLASS(PKxBendConnectionConstraint, GYxDirectedConstraint, 3, 0xF18,
          "{A96B5993-A8EF-11D3-A9B3-0060B0EFCC9D}")
OZE_CLASS(PKxCFlangeConnectionConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{A0B323ED-125E-11D4-AA18-0060B0EFCC9D}")

namespace {

constexpr std::uint32_t kConnectionBeforeRuleStates = 2;
constexpr std::uint32_t kBendConnectionBeforeRuleStates = 5;

// The new flag goes into the same fragment as the node it belongs to.
OzeRef<GYxBool> NewFalseFlag(GYxNode const& beside)
{
  return OzeNew<GYxBool>(&beside, beside.GetFragment(), false);
}

}  // namespace

// One method both reads and writes, so the order of the fields is the stored layout. A new field
// goes at the end behind a version test, or older records would be read out of step.
void PKxConnectionState::Fields(OzeFields& fields)
{
  fields(m_handled, m_thickness, m_type);
  if (fields.Version() >= 1)
    fields(m_referenceDirection, m_topNormal);
}

BLxResult PKxConnectionState::PostRestoreMigrate(OzeMetaContext& context)
{
  // Records of version 0 hold neither vector. Creating the nodes here gives later steps something
  // to write their directions into.
  if (context.GetMT()->GetVersion() < 1) {
    m_referenceDirection = OzeNew<GYxVector3>(this, GetFragment(), KyGeVector3d::kIdentity);
    m_topNormal = OzeNew<GYxVector3>(this, GetFragment(), KyGeVector3d::kIdentity);
  }
  // Done whatever the record's version; the constant is handed to the context together with it.
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kConnectionBeforeRuleStates)->Add(this);
  return {};
}

// Each version adds to the end. A version 3 record stops after currentTrim, so orderedUnion,
// testsEdges and m_extendAligned are not read from it.
void PKxBendConnectionState::Fields(OzeFields& fields)
{
  fields(m_radius, m_joggleType);
  if (fields.Version() >= 1)
    fields(m_reliefWidth, m_minTol);
  if (fields.Version() >= 2)
    fields(m_flipFixedEdge);
  if (fields.Version() >= 3)
    fields(m_behaviour.currentTrim);
  if (fields.Version() >= 4)
    fields(m_behaviour.orderedUnion, m_behaviour.testsEdges);
  if (fields.Version() >= 5)
    fields(m_extendAligned);
}

BLxResult PKxBendConnectionState::PostRestoreMigrate(OzeMetaContext& context)
{
  // The version tests mirror those in Fields: a version 3 record already has m_flipFixedEdge and
  // gets only m_extendAligned, as false.
  if (context.GetMT()->GetVersion() < 2)
    m_flipFixedEdge = NewFalseFlag(*this);
  if (context.GetMT()->GetVersion() < 5)
    m_extendAligned = NewFalseFlag(*this);
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kBendConnectionBeforeRuleStates)
      ->Add(this);
  return {};
}

// A version 0 record has no such field, and its absence is what marks the state as legacy. The
// mark is set only on reading, so writing in the old layout leaves the state unchanged.
void PKxCFlangeConnectionState::Fields(OzeFields& fields)
{
  if (fields.Version() >= 1)
    fields(m_legacy);
  else if (fields.Reading())
    m_legacy = true;
}

// The state is stored between the shared lengths, and that position is part of the layout.
void PKxBendConnectionConstraint::Fields(OzeFields& fields)
{
  fields.Shared(m_thickness, m_radius);
  fields(m_state);
  if (fields.Version() >= 1)
    fields.Shared(m_reliefWidth, m_minTol);
  if (fields.Version() >= 2)
    fields.Shared(m_flipFixedEdge);
  if (fields.Version() >= 3)
    fields(m_extendAligned);
}

BLxResult PKxBendConnectionConstraint::PostRestoreMigrate(OzeMetaContext& context)
{
  if (context.GetMT()->GetVersion() < 2)
    m_flipFixedEdge = NewFalseFlag(*this);
  m_extendAligned = NewFalseFlag(*this);
  return {};
}

// This layout has no version tests, so the relief width and tolerance are expected in each record.
void PKxCFlangeConnectionConstraint::Fields(OzeFields& fields)
{
  fields.Shared(m_thickness, m_radius);
  fields(m_state);
  fields.Shared(m_reliefWidth, m_minTol);
}
