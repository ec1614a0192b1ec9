#include "tables/Times.hpp"

#include <cstdio>
#include <string>

#include "engine/core/Clock.hpp"

namespace tables {

std::optional<int64_t> ParseTime(std::string_view text) {
  engine::DateTime time;
  std::string pattern(text);
  for (char& letter : pattern)
    if (letter >= '0' && letter <= '9') letter = '0';
  if (pattern != "0000-00-00 00:00:00") return {};
  std::sscanf(std::string(text).c_str(), "%d-%d-%d %d:%d:%d", &time.year, &time.month, &time.day, &time.hour,
              &time.minute, &time.second);
  // A day that the calendar lacks comes back as another one.
  const int64_t seconds = engine::ToSeconds(time);
  const engine::DateTime back = engine::ToDateTime(seconds);
  const bool exists = back.month == time.month && back.day == time.day && back.hour == time.hour &&
                      back.minute == time.minute && back.second == time.second;
  return exists ? std::optional(seconds) : std::nullopt;
}

}  // namespace tables
