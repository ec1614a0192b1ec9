#pragma once
#include <string>
#include <unordered_map>

#include "engine/core/Clock.hpp"
#include "engine/core/Log.hpp"
#include "server/RateLimiter.hpp"
#include "server/Settings.hpp"

namespace server {

/// The log lines that clients cause. Each address gets a limited number, so that nobody can fill the disk with them.
class ClientLog {
 public:
  ClientLog(const Settings& settings, const engine::Clock& clock)
      : limit_(RateLimiter<std::string>::PerTenMinutes(settings.maxLogLinesPerAddress)), clock_(clock) {}

  /// Beyond the limit, lines are counted instead. The address's next line tells their number.
  void Add(engine::LogLevel level, const std::string& address, const std::string& text);

 private:
  RateLimiter<std::string> limit_;
  std::unordered_map<std::string, int> omitted_;  ///< lines since the latest one, by address
  const engine::Clock& clock_;
};

}  // namespace server
