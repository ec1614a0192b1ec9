#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace tables {

/// Reads a time like "2026-01-31 18:00:00" as seconds since 1970, UTC.
std::optional<int64_t> ParseTime(std::string_view text);

}  // namespace tables
