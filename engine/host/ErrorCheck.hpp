#pragma once
#include <mutex>
#include <string>
#include <vector>

#include "engine/core/Log.hpp"
#include "engine/host/Script.hpp"

namespace engine {

/// A log sink that makes a scripted run fail on logged errors. Adds the step `expect error TEXT`, which consumes one.
class ErrorCheck {
 public:
  explicit ErrorCheck(Script& script);
  ~ErrorCheck();
  ErrorCheck(const ErrorCheck&) = delete;

  /// Prints the errors that no step expected; true when there are none.
  bool Verify();

 private:
  std::mutex mutex_;
  std::vector<std::string> errors_;
  LogSink previous_;
};

}  // namespace engine
