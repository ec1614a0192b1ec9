#include "engine/host/ErrorCheck.hpp"

#include <algorithm>
#include <cstdio>

namespace engine {

ErrorCheck::ErrorCheck(Script& script) {
  previous_ = SetLogSink([this](LogLevel level, std::string_view text) {
    const std::lock_guard lock(mutex_);
    const std::string line(text);
    std::fprintf(stderr, "%c %s\n", "IWE"[static_cast<int>(level)], line.c_str());
    if (level == LogLevel::Error) errors_.push_back(line);
  });
  script.Add({"expect error", "TEXT", "until an error containing TEXT was logged; any other error fails the run", 1,
              [this](Script::Moment& moment) {
                const std::lock_guard lock(mutex_);
                const auto found = std::ranges::find_if(
                    errors_, [&](const std::string& error) { return error.find(moment.Text()) != std::string::npos; });
                moment.instead = errors_.empty() ? "no error" : errors_.back();
                if (found == errors_.end()) return false;
                errors_.erase(found);
                return true;
              }});
}

ErrorCheck::~ErrorCheck() {
  SetLogSink(std::move(previous_));
}

bool ErrorCheck::Verify() {
  const std::lock_guard lock(mutex_);
  for (const std::string& error : errors_) std::fprintf(stderr, "Unexpected error: %s\n", error.c_str());
  return errors_.empty();
}

}  // namespace engine
