#include "tables/Times.hpp"

#include <cstdio>
#include <string>

#include "engine/core/Clock.hpp"

namespace tables {

std::optional<int64_t> ParseTime(std::string_view text) {
  engine::DateTime time;
  std::string pattern(text);
  for (char& character : pattern)
    if (character >= '0' && character <= '9') character = '0';
  if (pattern != "0000-00-00 00:00:00") return {};
  std::sscanf(std::string(text).c_str(), "%d-%d-%d %d:%d:%d", &time.year, &time.month, &time.day, &time.hour,
              &time.minute, &time.second);
  // An invalid date, such as 30 February, doesn't survive the round trip.
  const int64_t seconds = engine::ToSeconds(time);
  const engine::DateTime roundTrip = engine::ToDateTime(seconds);
  const bool exists = roundTrip.month == time.month && roundTrip.day == time.day && roundTrip.hour == time.hour &&
                      roundTrip.minute == time.minute && roundTrip.second == time.second;
  return exists ? std::optional(seconds) : std::nullopt;
}

}  // namespace tables
