#pragma once
#include <mutex>
#include <string>
#include <vector>

#include "engine/core/Log.hpp"
#include "engine/host/Script.hpp"

namespace engine {

/// A log sink that collects errors, so that a scripted run can fail on those that it doesn't expect. It must outlive
/// every thread that logs.
class ErrorCheck {
 public:
  ErrorCheck();
  ~ErrorCheck();
  ErrorCheck(const ErrorCheck&) = delete;

  void AddSteps(Script& script);  ///< `expect error` and `allow error`
  /// Returns the errors that were neither expected nor allowed, and forgets them.
  std::vector<std::string> TakeUnexpected();

 private:
  void OnLog(LogLevel level, std::string_view text);
  bool Consume(Script::Context& context);

  std::mutex mutex_;
  std::vector<std::string> errors_;
  std::vector<std::string> allowed_;
  LogSink previous_;
};

}  // namespace engine
