#include "engine/host/LastWords.hpp"

#include <execinfo.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <string_view>

namespace engine {
namespace {

constexpr struct {
  int signal;
  std::string_view words;
} kCrashes[] = {{SIGSEGV, "The game has crashed: it reached for memory that isn't its own.\n"},
                {SIGBUS, "The game has crashed: its memory or one of its files can't be read.\n"},
                {SIGFPE, "The game has crashed: it divided by zero.\n"},
                {SIGILL, "The game has crashed: the processor doesn't know one of its instructions.\n"},
                {SIGABRT, "The game has crashed: it found itself in a state that can't be.\n"}};

/// Only what is safe in a signal handler: no log, no new memory.
void TellCrash(int signal) {
  for (const auto& [known, words] : kCrashes)
    if (known == signal && write(STDERR_FILENO, words.data(), words.size()) < 0) break;
  std::array<void*, 32> calls;
  backtrace_symbols_fd(calls.data(), backtrace(calls.data(), calls.size()), STDERR_FILENO);
  raise(signal);
}

}  // namespace

void LeaveLastWords() {
  void* call = nullptr;
  backtrace(&call, 1);  // the first call loads a library

  static std::array<char, 1 << 16> room;  // the stack itself may be what has run out
  const stack_t stack{.ss_sp = room.data(), .ss_flags = 0, .ss_size = room.size()};
  for (const auto& crash : kCrashes) {
    struct sigaction action = {};
    sigaction(crash.signal, nullptr, &action);
    if (action.sa_handler != SIG_DFL) continue;  // a sanitizer tells more
    if (crash.signal == SIGSEGV) sigaltstack(&stack, nullptr);
    action.sa_handler = TellCrash;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND;
    sigaction(crash.signal, &action, nullptr);
  }
}

}  // namespace engine
