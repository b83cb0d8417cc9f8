// No exception of the geometry library leaves the kernel: every public function runs inside one of these.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxCodes.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx::occ {

/// Ends the work of the enclosing guard with the code.
[[noreturn]] void Fail(std::uint32_t reason);
void Require(bool condition, std::uint32_t reason = code::kGeometryFailed);
/// Ends the work with a result that is not OK.
void Require(BLxResult const& result);
/// Ends the work with the status `kNothing` for an empty or dead handle.
void RequireAlive(TJxENTITY const& entity);

/// For questions: success, or why the work ended. Posts no message.
BLxResult Attempt(std::function<void()> const& work);

/// For operations: as `Attempt`, and the outermost one that fails posts one message with its code.
BLxResult Operate(std::function<void()> const& work);

/// For operations of several steps: as `Operate`, and after a failure the bodies are put back as they were.
BLxResult Operate(std::initializer_list<TJxBODY> changed, std::function<void()> const& work);

/// For operations that hand out an entity: as `Operate`, and `made` is what the work answers, empty after a
/// failure.
template <class Entity, class Work>
BLxResult Produce(Entity& made, Work const& work)
{
  Entity outcome;
  BLxResult result = Operate([&] { outcome = work(); });
  made = outcome;
  return result;
}

/// For questions that answer a value: `otherwise` when the work fails.
template <class Value, class Work>
Value Ask(Value otherwise, Work const& work)
{
  (void)Attempt([&] { otherwise = work(); });
  return otherwise;
}

}  // namespace tjx::occ
