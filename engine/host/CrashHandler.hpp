#pragma once

namespace engine {

/// Installs signal handlers that print the cause of a crash and a backtrace to stderr, then re-raise the signal.
void InstallCrashHandler();

}  // namespace engine
