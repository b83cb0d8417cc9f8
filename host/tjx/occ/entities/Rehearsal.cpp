#include "host/tjx/occ/entities/Rehearsal.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>

#include "host/tjx/occ/entities/Guard.h"

namespace tjx::occ {
namespace {

// Its death is no news: the host's own handlers stay out of it, and it leaves no core. It may also wait for
// ever, for a lock that another thread of the host held. A busy machine must not end it.
void ExpectDeath()
{
  constexpr rlim_t kSecondsOfWork = 5;
  constexpr unsigned kSecondsInAll = 30;
  rlimit const time{kSecondsOfWork, kSecondsOfWork}, core{0, 0};
  setrlimit(RLIMIT_CPU, &time);
  setrlimit(RLIMIT_CORE, &core);
  for (int const signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXCPU, SIGALRM})
    std::signal(signal, SIG_DFL);
  alarm(kSecondsInAll);
}

}  // namespace

bool GoesWell(std::function<void()> const& work)
{
  pid_t const copy = fork();
  if (copy == 0) {
    ExpectDeath();
    _exit(Attempt(work).IsOk() ? EXIT_SUCCESS : EXIT_FAILURE);
  }
  int status = EXIT_FAILURE;
  while (copy > 0 && waitpid(copy, &status, 0) < 0 && errno == EINTR) {
  }
  return copy > 0 && status == EXIT_SUCCESS;
}

}  // namespace tjx::occ
