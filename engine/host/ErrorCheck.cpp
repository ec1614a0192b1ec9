#include "engine/host/ErrorCheck.hpp"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace engine {

ErrorCheck::ErrorCheck() {
  const std::lock_guard lock(mutex_);
  previous_ = SetLogSink(std::bind_front(&ErrorCheck::OnLog, this));
}

ErrorCheck::~ErrorCheck() {
  SetLogSink(previous_);
}

void ErrorCheck::OnLog(LogLevel level, std::string_view text) {
  constexpr const char* kLevelLetters = "IWE";
  const std::lock_guard lock(mutex_);
  if (level == LogLevel::Error) errors_.emplace_back(text);
  if (previous_)
    previous_(level, text);
  else
    std::fprintf(stderr, "%c %s\n", kLevelLetters[static_cast<int>(level)], std::string(text).c_str());
}

void ErrorCheck::AddSteps(Script& script) {
  script.Add({"expect error", "TEXT", "until one error containing TEXT was logged; other errors fail the run", 1,
              std::bind_front(&ErrorCheck::Consume, this)});
  script.Add({"allow error", "TEXT", "any number of such errors may be logged during the run", 1,
              [this](Script::Context& context) {
                allowed_.push_back(context.Text());
                return true;
              }});
}

bool ErrorCheck::Consume(Script::Context& context) {
  const std::lock_guard lock(mutex_);
  const auto matches = [text = context.Text()](const std::string& error) { return error.find(text) != error.npos; };
  const auto found = std::ranges::find_if(errors_, matches);
  context.actual = errors_.empty() ? "no error" : errors_.back();
  if (found == errors_.end()) return false;
  errors_.erase(found);
  return true;
}

std::vector<std::string> ErrorCheck::TakeUnexpected() {
  const std::lock_guard lock(mutex_);
  for (const std::string& text : allowed_)
    std::erase_if(errors_, [&](const std::string& error) { return error.find(text) != error.npos; });
  return std::exchange(errors_, {});
}

}  // namespace engine
