// Kernel bodies in documents.
#pragma once

#include <cstdint>
#include <vector>

#include "host/oze/OzeIDed.h"
#include "host/tjx/entities/TJxENTITY.h"

/// A body with its names and marks as a field of a persistent class; an empty handle is legal. A loaded body
/// lies in the active partition. A damaged record throws `OzeStreamError`.
void OzeSaveData(TJxBODY const& body, OzeStream& stream);
void OzeLoadData(TJxBODY& body, OzeStream& stream);
/// A clone gets a copy of the body.
void OzeCloneData(TJxBODY const& from, TJxBODY& to, OzeCloneCommander& commander);

/// Holds one body, which may be empty, in a segment.
class OzeKernelEntityWrapper : public OzeIDed {
  OZE_PERSISTENT(OzeKernelEntityWrapper)

public:
  explicit OzeKernelEntityWrapper(TJxENTITY const& body, std::uint32_t number = 0, std::uint32_t bodyType = 0,
                                  std::uint32_t bodyUse = 0);
  TJxENTITY GetEntity() const { return m_body; }
  bool ClonesWithOwner() const override { return true; }

private:
  explicit OzeKernelEntityWrapper(OzeStream const* stream) : OzeIDed(stream) {}
  void Fields(OzeFields& fields);

  TJxBODY m_body;
  std::uint32_t m_number = 0, m_bodyType = 0, m_bodyUse = 0;
};

/// The root of a segment that holds several bodies.
class OzeKernelEntityContainer : public OzeIDed {
  OZE_PERSISTENT(OzeKernelEntityContainer)

public:
  using OzeIDed::OzeIDed;
  void AddWrapper(OzeRef<OzeKernelEntityWrapper> const& wrapper);

private:
  void Fields(OzeFields& fields);

  std::vector<OzeRef<OzeKernelEntityWrapper>> m_wrappers;
};
