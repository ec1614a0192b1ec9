#include "tables/Values.hpp"

#include <cctype>
#include <charconv>
#include <string>

namespace tables {

static std::string_view Trim(std::string_view text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  return text;
}

static std::optional<int> ParseDigits(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || text.starts_with('-')) return {};
  return number;
}

std::optional<std::vector<int>> ParseVersion(std::string_view text) {
  std::vector<int> numbers;
  for (size_t dot = 0; dot != text.npos; text.remove_prefix(dot + 1)) {
    dot = text.find('.');
    const std::optional<int> number = ParseDigits(text.substr(0, dot));
    if (!number) return {};
    numbers.push_back(*number);
  }
  if (numbers.size() < 2 || numbers.size() > 4) return {};
  return numbers;
}

std::optional<bool> ParseSwitch(std::string_view text) {
  std::string word(Trim(text));
  for (char& character : word) character = static_cast<char>(std::tolower(static_cast<unsigned char>(character)));
  if (word != "true" && word != "false") return {};
  return word == "true";
}

std::optional<int> ParseInteger(std::string_view text) {
  text = Trim(text);
  const bool negative = text.starts_with('-');
  const std::optional<int> number = ParseDigits(text.substr(negative || text.starts_with('+')));
  return number && negative ? -*number : number;
}

}  // namespace tables
