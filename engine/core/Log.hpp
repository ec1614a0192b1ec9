#pragma once
#include <functional>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Error };

/// Logs one line, and never waits for whoever takes the output. Thread-safe. Never pass passwords, tokens or keys.
void Log(LogLevel level, std::string_view text);
inline void LogInfo(std::string_view text) {
  Log(LogLevel::Info, text);
}
inline void LogWarning(std::string_view text) {
  Log(LogLevel::Warning, text);
}
inline void LogError(std::string_view text) {
  Log(LogLevel::Error, text);
}

/// Redirects the log; an empty sink restores stderr. Returns the previous sink.
using LogSink = std::function<void(LogLevel, std::string_view)>;
LogSink SetLogSink(LogSink sink);
/// Also passes every line to `observer`, on the thread that logs it, wherever the log goes. Empty: none.
void SetLogObserver(LogSink observer);

/// Called when an ENGINE_ASSERT fails. The default logs and aborts; tests install one that fails the running test.
using AssertHandler = void (*)(const char* condition, const char* file, int line);
AssertHandler SetAssertHandler(AssertHandler handler);
void AssertFailed(const char* condition, const char* file, int line);

}  // namespace engine

/// Checks an invariant of the program. Bad content, saves or network data are reported as errors, never asserted.
#define ENGINE_ASSERT(condition) \
  ((condition) ? static_cast<void>(0) : engine::AssertFailed(#condition, __FILE__, __LINE__))
