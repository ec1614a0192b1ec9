#pragma once
#include <optional>
#include <string_view>
#include <vector>

// How the texts of the tables of single values are read. Each gives nothing for a text of another form.
namespace tables {

/// Two to four numbers with dots between them. Versions compare as their lists do: 1.4 is lower than 1.4.0.
std::optional<std::vector<int>> ParseVersion(std::string_view text);
/// True or False in any letter case; blanks around it don't count.
std::optional<bool> ParseSwitch(std::string_view text);
/// A decimal number with or without a sign; blanks around it don't count.
std::optional<int> ParseInteger(std::string_view text);

}  // namespace tables
