#include "engine/host/CrashHandler.hpp"

#include <execinfo.h>
#include <poll.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <string_view>

namespace engine {
namespace {

constexpr struct {
  int signal;
  std::string_view message;
} kCrashes[] = {{SIGSEGV, "The game has crashed: segmentation fault.\n"},
                {SIGBUS, "The game has crashed: bus error.\n"},
                {SIGFPE, "The game has crashed: arithmetic error.\n"},
                {SIGILL, "The game has crashed: illegal instruction.\n"},
                {SIGABRT, "The game has crashed: aborted.\n"}};

/// Async-signal-safe calls only: no logging, no allocation.
void OnFatalSignal(int signal) {
  constexpr int kLogDelay = 50;  // milliseconds in which the log's thread writes the last lines
  poll(nullptr, 0, kLogDelay);
  for (const auto& [known, message] : kCrashes)
    if (known == signal && write(STDERR_FILENO, message.data(), message.size()) < 0) break;
  std::array<void*, 32> frames;
  backtrace_symbols_fd(frames.data(), backtrace(frames.data(), frames.size()), STDERR_FILENO);
  raise(signal);
}

}  // namespace

void InstallCrashHandler() {
  void* frame = nullptr;
  backtrace(&frame, 1);  // the first call loads libgcc, which a signal handler must not do

  static std::array<char, 1 << 16> alternateStack;  // the crash may be a stack overflow
  const stack_t stack{.ss_sp = alternateStack.data(), .ss_flags = 0, .ss_size = alternateStack.size()};
  for (const auto& crash : kCrashes) {
    struct sigaction action = {};
    sigaction(crash.signal, nullptr, &action);
    if (action.sa_handler != SIG_DFL) continue;  // keep a sanitizer's handler
    if (crash.signal == SIGSEGV) sigaltstack(&stack, nullptr);
    action.sa_handler = OnFatalSignal;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND;
    sigaction(crash.signal, &action, nullptr);
  }
}

}  // namespace engine
