#include "host/tjx/entities/TJxPartition.h"

#include <optional>

#include "host/oze/OzeSegment.h"
#include "host/tjx/occ/entities/Record.h"

namespace {

// A partition is never stored: a segment makes its own when it is first asked for one.
struct SegmentPartition {
  std::optional<TJxPartition> partition;
};

}  // namespace

TJxPartition::~TJxPartition()
{
  tjx::occ::ForgetPartition(this);
}

OzeMetaType const* TJxPartition::GetMeta() const
{
  return OzeVMeta::OzeClassRecord();
}

OzeRef<TJxPartition> TJxScratchPartition::GetScratchPartition()
{
  static TJxPartition scratch;
  return &scratch;
}

TJxSetActivePartition::TJxSetActivePartition(OzeRef<TJxPartition> const& partition)
    : m_former(tjx::occ::ActivePartition())
{
  if (partition)
    tjx::occ::ActivePartition() = partition.Get();
}

TJxSetActivePartition::TJxSetActivePartition(TJxENTITY const& beside)
    : TJxSetActivePartition(tjx::PartitionOf(beside))
{
}

TJxSetActivePartition::~TJxSetActivePartition()
{
  tjx::occ::ActivePartition() = m_former.Get();
}

namespace tjx {

OzeRef<TJxPartition> PartitionOf(TJxENTITY const& entity)
{
  occ::Body const* const body = occ::BodyOf(entity);
  if (!body)
    return {};
  return body->partition ? OzeRef<TJxPartition>(body->partition) : TJxScratchPartition::GetScratchPartition();
}

OzeRef<TJxPartition> PartitionOfOzeSegmented(OzeSegmented const* object)
{
  OzeSegment* const segment = object ? object->GetSegment() : nullptr;
  if (!segment)
    return TJxScratchPartition::GetScratchPartition();
  std::optional<TJxPartition>& partition = segment->Companion<SegmentPartition>().partition;
  if (!partition)
    partition.emplace(*segment);
  return &*partition;
}

OzeRef<TJxPartition> PartitionOfOzeSegmented(OzeRefBase const& object)
{
  return PartitionOfOzeSegmented(object.GetTarget());
}

OzeSegment* GetEntityOzeSegment(TJxENTITY const& entity)
{
  return entity ? PartitionOf(entity)->GetSegment() : nullptr;
}

}  // namespace tjx
