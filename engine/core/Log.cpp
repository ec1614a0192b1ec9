/*
 * Passes each log line to the observer, then to the sink or, without one, to an asynchronous
 * writer on standard error that adds time and level. Both callbacks share a mutex, which is held
 * just long enough to copy or replace them. Failed assertions go to a replaceable handler, whose
 * default logs along the same path before it aborts.
 */
#include "engine/core/Log.hpp"

#include <unistd.h>

#include <cstdlib>
#include <mutex>
#include <utility>

#include "engine/core/AsyncWriter.hpp"
#include "engine/core/DateFormat.hpp"

namespace engine {

namespace {

std::mutex sinkMutex;
LogSink currentSink;
LogSink currentObserver;

AsyncWriter& Console() {
  static AsyncWriter console(STDERR_FILENO);
  return console;
}

bool HasColors() {
  const char* terminal = std::getenv("TERM");
  return isatty(STDERR_FILENO) && terminal && terminal != std::string_view("dumb");
}

/// For example "2026-03-05 07:08:09.123 W text", in local time.
std::string FormatLine(LogLevel level, std::string_view text) {
  constexpr const char* kLetters[] = {"I ", "W ", "E "};
  constexpr const char* kColoredLetters[] = {"\033[32mI\033[m ", "\033[1;33mW\033[m ", "\033[1;31mE\033[m "};
  static const bool hasColors = HasColors();
  const Clock clock;
  const int64_t now = clock.UtcMilliseconds();
  std::string line = FormatDateTime(clock.ToLocal(now / 1000), "yyyy-MM-dd HH:mm:ss.");
  // Adding 1000 and dropping the first digit pads with zeros: 7 becomes "1007", then "007".
  line += std::to_string(1000 + now % 1000).substr(1) + " ";
  line += (hasColors ? kColoredLetters : kLetters)[static_cast<int>(level)];
  return line.append(text);
}

void Abort(const char* condition, const char* file, int line) {
  LogError(std::string("assertion failed: ") + condition + " in " + file + ":" + std::to_string(line));
  // The writer is asynchronous, so without this the process could end before the message is out.
  Console().Flush();
  std::abort();
}
AssertHandler assertHandler = Abort;

}  // namespace

void Log(LogLevel level, std::string_view text) {
  // The callbacks are copied and then called without the lock, so that they may log or replace the
  // sink themselves without a deadlock.
  LogSink sink;
  LogSink observer;
  {
    const std::lock_guard lock(sinkMutex);
    sink = currentSink;
    observer = currentObserver;
  }
  if (observer) observer(level, text);
  if (sink) return sink(level, text);
  Console().Write(FormatLine(level, text));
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
