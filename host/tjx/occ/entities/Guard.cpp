#include "host/tjx/occ/entities/Guard.h"

#include <Standard_Failure.hxx>
#include <exception>

#include "host/blx/BLxMessage.h"
#include "host/tjx/entities/TJxBodyState.h"

namespace tjx::occ {
namespace {

struct Failure {
  BLxResult result;
};

BLxResult ResultOf(std::uint32_t reason)
{
  return reason == code::kNothing ? BLxResult(BLxResultCode{reason}) : BLxResult(BLxError(reason, "tjx"));
}

// Only the outermost guard speaks: a failure within it is either passed on or overcome.
class Nesting {
public:
  Nesting() { ++s_depth; }
  Nesting(Nesting const&) = delete;
  ~Nesting() { --s_depth; }
  static bool IsOutermost() { return s_depth == 0; }

private:
  static inline int s_depth = 0;
};

}  // namespace

void Fail(std::uint32_t reason)
{
  throw Failure{ResultOf(reason)};
}

void Require(bool condition, std::uint32_t reason)
{
  if (!condition)
    Fail(reason);
}

void Require(BLxResult const& result)
{
  if (!result.IsOk())
    throw Failure{result};
}

void RequireAlive(TJxENTITY const& entity)
{
  Require(static_cast<bool>(entity), code::kNothing);
}

BLxResult Attempt(std::function<void()> const& work)
{
  Nesting const nesting;
  try {
    work();
    return {};
  } catch (Failure const& failure) {
    return failure.result;
  } catch (Standard_Failure const&) {
    return ResultOf(code::kGeometryFailed);
  } catch (std::exception const&) {
    return ResultOf(code::kGeometryFailed);
  }
}

BLxResult Operate(std::function<void()> const& work)
{
  BLxResult result = Attempt(work);
  if (!result.IsOk() && Nesting::IsOutermost())
    BLx::PostMessage(result);
  return result;
}

BLxResult Operate(std::initializer_list<TJxBODY> changed, std::function<void()> const& work)
{
  std::vector<std::pair<TJxBODY, TJxKept>> before;
  for (TJxBODY const& body : changed)
    before.emplace_back(body, keep(body));
  BLxResult result = Operate(work);
  if (!result.IsOk())
    put_back(before);
  return result;
}

}  // namespace tjx::occ
