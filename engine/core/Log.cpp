#include "engine/core/Log.hpp"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <cstdlib>
#include <mutex>

namespace engine {

namespace {

std::mutex sinkMutex;
LogSink currentSink;
LogSink currentObserver;

void Abort(const char* condition, const char* file, int line) {
  LogError(std::string("assertion failed: ") + condition + " in " + file + ":" + std::to_string(line));
  std::abort();
}
AssertHandler assertHandler = Abort;

spdlog::logger& Console() {
  static const std::shared_ptr<spdlog::logger> console = [] {
    auto logger = spdlog::stderr_color_mt("tessavin");
    logger->set_pattern("%H:%M:%S.%e %^%L%$ %v");
    return logger;
  }();
  return *console;
}

}  // namespace

void Log(LogLevel level, std::string_view text) {
  LogSink sink;
  LogSink observer;
  {
    const std::lock_guard lock(sinkMutex);
    sink = currentSink;
    observer = currentObserver;
  }
  if (observer) observer(level, text);
  if (sink) return sink(level, text);
  constexpr spdlog::level::level_enum kLevels[] = {spdlog::level::info, spdlog::level::warn, spdlog::level::err};
  Console().log(kLevels[static_cast<int>(level)], text);
}

LogSink SetLogSink(LogSink sink) {
  const std::lock_guard lock(sinkMutex);
  return std::exchange(currentSink, std::move(sink));
}

void SetLogObserver(LogSink observer) {
  const std::lock_guard lock(sinkMutex);
  currentObserver = std::move(observer);
}

AssertHandler SetAssertHandler(AssertHandler handler) {
  return std::exchange(assertHandler, handler);
}

void AssertFailed(const char* condition, const char* file, int line) {
  assertHandler(condition, file, line);
}

}  // namespace engine
