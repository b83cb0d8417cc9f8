// The spaces in which bodies are made.
//
// A partition tells to which segment a body belongs; bodies of different partitions may meet in one
// operation. An empty partition as argument means the active one, and without an active one the scratch
// partition.
#pragma once

#include <cstdint>

#include "host/oze/OzeRef.h"
#include "host/oze/OzeVMeta.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxPartition : public OzeVMeta {
public:
  /// Of no segment: the scratch partition.
  TJxPartition() = default;
  explicit TJxPartition(OzeSegment& segment) : m_segment(&segment) {}
  /// Its bodies live on, in the scratch partition.
  ~TJxPartition() override;

  OzeMetaType const* GetMeta() const override;
  OzeSegment* GetSegment() const override { return m_segment; }

private:
  OzeSegment* m_segment = nullptr;
};

struct TJxScratchPartition {
  /// For throw-away bodies and for objects without a segment.
  static OzeRef<TJxPartition> GetScratchPartition();
};

/// Scope: where bodies are made that name no partition.
class TJxSetActivePartition {
public:
  explicit TJxSetActivePartition(OzeRef<TJxPartition> const& partition);
  explicit TJxSetActivePartition(TJxENTITY const& beside);
  TJxSetActivePartition(TJxSetActivePartition const&) = delete;
  ~TJxSetActivePartition();

private:
  OzeRef<TJxPartition> m_former;
};

namespace tjx {

/// Empty for an empty handle.
OzeRef<TJxPartition> PartitionOf(TJxENTITY const& entity);
/// The one partition of the object's segment.
OzeRef<TJxPartition> PartitionOfOzeSegmented(OzeSegmented const* object);
OzeRef<TJxPartition> PartitionOfOzeSegmented(OzeRefBase const& object);
/// Null in the scratch partition.
OzeSegment* GetEntityOzeSegment(TJxENTITY const& entity);

}  // namespace tjx
