#pragma once
#include <optional>
#include <string_view>
#include <vector>

// Strict parsers for the values of the key-value tables. Each returns nullopt for malformed text.
namespace tables {

/// Two to four dot-separated numbers. Versions compare lexicographically: 1.4 is lower than 1.4.0.
std::optional<std::vector<int>> ParseVersion(std::string_view text);
/// "True" or "False", case-insensitive; surrounding spaces are ignored.
std::optional<bool> ParseSwitch(std::string_view text);
/// A decimal integer with an optional sign; surrounding spaces are ignored.
std::optional<int> ParseInteger(std::string_view text);

}  // namespace tables
