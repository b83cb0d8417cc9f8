// What it costs a host to have the module. Loading can happen only once in a process, so it is the difference
// between two runs of the host program: one with the module, and one that does not find it.

#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"

namespace {

// Keeps the lines of each attach and detach, and of the host program, out of the results.
class Silence {
public:
  explicit Silence(int stream) : m_stream(stream), m_before(dup(stream))
  {
    std::fflush(nullptr);
    int const nowhere = open("/dev/null", O_WRONLY);
    dup2(nowhere, stream);
    close(nowhere);
  }
  ~Silence()
  {
    dup2(m_before, m_stream);
    close(m_before);
  }

private:
  int m_stream;
  int m_before;
};

std::string Beside(wchar_t const* file)
{
  return BLx::MakeNarrowString(BLxUtil::GetRunnableDLLPathName(file));
}

void RunHost(benchmark::State& state, wchar_t const* moduleFile, int expectedExit)
{
  Silence const out(STDOUT_FILENO);
  Silence const errors(STDERR_FILENO);
  std::string program = Beside(L"plekt-host");
  std::string library = Beside(moduleFile);
  char* const arguments[] = {program.data(), library.data(), nullptr};
  for ([[maybe_unused]] auto round : state) {
    pid_t child = 0;
    int status = 0;
    if (posix_spawn(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0 ||
        waitpid(child, &status, 0) != child || !WIFEXITED(status) || WEXITSTATUS(status) != expectedExit)
      return state.SkipWithError("the host program did not run as expected");
  }
}
BENCHMARK_CAPTURE(RunHost, WithoutModule, L"missing.so", EXIT_FAILURE)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RunHost, LoadAttachListDetach, L"libPlekt.so", EXIT_SUCCESS)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

void AttachAndDetach(benchmark::State& state)
{
  Silence const errors(STDERR_FILENO);
  for ([[maybe_unused]] auto round : state) {
    if (!DllMain(nullptr, kProcessAttach, nullptr))
      return state.SkipWithError("the module did not attach");
    DllMain(nullptr, kProcessDetach, nullptr);
    BLx::TakeDebugLines();
  }
}
BENCHMARK(AttachAndDetach)->Unit(benchmark::kMicrosecond);

}  // namespace
