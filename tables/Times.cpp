#include "tables/Times.hpp"

#include "engine/core/DateFormat.hpp"

namespace tables {

std::optional<int64_t> ParseTime(std::string_view text) {
  const std::optional<engine::DateTime> time = engine::ParseDateTime(text);
  return time ? std::optional(engine::ToSeconds(*time)) : std::nullopt;
}

}  // namespace tables
