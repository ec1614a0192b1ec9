#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Clock.hpp"

// Dates as text, by a pattern. Its fields are yyyy, MM, dd, HH, mm and ss, each with exactly that many digits. All else
// is literal; single quotes make letters literal too.
namespace engine {

inline constexpr std::string_view kDateTimePattern = "yyyy-MM-dd HH:mm:ss";

std::string FormatDateTime(const DateTime& date, std::string_view pattern = kDateTimePattern);

/// Empty unless the whole text matches and the date exists. Fields that the pattern lacks are those of 1970-01-01.
std::optional<DateTime> ParseDateTime(std::string_view text, std::string_view pattern = kDateTimePattern);

}  // namespace engine
