#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace tables {

/// Parses a UTC time such as "2026-01-31 18:00:00" to Unix seconds.
std::optional<int64_t> ParseTime(std::string_view text);

}  // namespace tables
