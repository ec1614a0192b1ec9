#pragma once
#include <functional>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Error };

/// Writes one line to the log. Callable from any thread. Never pass passwords, tokens or keys.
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

/// Where lines go instead of the standard error output; none brings that back. Returns the one before.
using LogSink = std::function<void(LogLevel, std::string_view)>;
LogSink SetLogSink(LogSink sink);

/// What a failed ENGINE_ASSERT does. By default it logs and aborts; tests turn it into a failure of the running test.
using AssertHandler = void (*)(const char* condition, const char* file, int line);
AssertHandler SetAssertHandler(AssertHandler handler);
void AssertFailed(const char* condition, const char* file, int line);

}  // namespace engine

/// States what the program itself guarantees. Faults in content, saves or network data are results, not asserts.
#define ENGINE_ASSERT(condition) \
  ((condition) ? static_cast<void>(0) : engine::AssertFailed(#condition, __FILE__, __LINE__))
