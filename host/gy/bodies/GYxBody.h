#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxBodyHolder.h"
#include "host/gy/core/GYxState.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxName.h"
#include "host/wd/WDxNameIndex.h"

class GYxFragment;

// A node that holds a kernel body. Features change that body behind its handle.
class GYxBody : public GYxState, public GYxBodyHolder {
  OZE_PERSISTENT(GYxBody)

public:
  static constexpr std::uint32_t kSolid = 0;
  static constexpr std::uint32_t kWire = 2;
  // Object flags.
  static constexpr std::uint32_t kFlatPatternSolid = 0x2000000;
  static constexpr std::uint32_t kNotForFlatPattern = 0x10000000;

  explicit GYxBody(OzeRef<GYxFragment> const& fragment, TJxBODY const& body = {},
                   std::uint32_t type = kSolid);
  explicit GYxBody(OzeStream const* stream) : GYxState(stream) {}

  // The live body, not a copy; may be null.
  TJxBODY GetModelerBody() const { return m_surrogate ? m_surrogate : m_body; }
  // Null and emptied bodies are accepted. What depends on a body of the history goes by its content alone.
  void SetModelerBody(TJxBODY const& body);
  std::uint32_t GetType() const { return m_type; }
  void TransformBy(KyGeMatrix3d const& motion);
  // What the name stands for in the body as it is now, the best match first.
  std::vector<TJxENTITY> Match(WDxName const& name) const;
  // What Match goes by. The body must not be null; its next change ends it.
  WDxNameIndex const& Names() const;

  // While a surrogate is set it stands for the body, so that features can be run once more on a blank. The
  // history knows nothing of it.
  bool HasSurrogateBody() const { return static_cast<bool>(m_surrogate); }
  void SetSurrogate(TJxBODY const& surrogate) { m_surrogate = surrogate; }
  TJxBODY UnsetSurrogate() { return std::exchange(m_surrogate, {}); }

  // Features write it and the history rolls it back. False for the derived classes, the wires of profiles,
  // which are the output of one constraint like any other state.
  bool FollowsHistory() const override;
  std::vector<TJxBODY> HeldBodies() const override;
  std::function<void()> KeepHolding() override;
  void RewindBodies() override;

private:
  friend class GYxPart;
  void Fields(OzeFields& f);

  TJxBODY m_body;
  TJxBODY m_surrogate;
  TJxBODY m_start;  // the history starts from a copy of it
  std::uint32_t m_type = kSolid;
  mutable std::shared_ptr<WDxNameIndex const> m_names;  // computes ask for the same edges many times
  mutable std::pair<std::uint64_t, std::uint64_t> m_indexedState;  // id and stamp of the body in m_names
};
