#include "tables/Values.hpp"

#include "engine/core/Text.hpp"

namespace tables {

std::optional<std::vector<int>> ParseVersion(std::string_view text) {
  std::vector<int> numbers;
  for (size_t dot = 0; dot != text.npos; text.remove_prefix(dot + 1)) {
    dot = text.find('.');
    const std::optional<int> number = engine::ParseNumber(text.substr(0, dot), 0);
    if (!number) return {};
    numbers.push_back(*number);
  }
  if (numbers.size() < 2 || numbers.size() > 4) return {};
  return numbers;
}

std::optional<bool> ParseSwitch(std::string_view text) {
  const std::string word = engine::ToLower(std::string(engine::Trim(text)));
  if (word != "true" && word != "false") return {};
  return word == "true";
}

std::optional<int> ParseInteger(std::string_view text) {
  text = engine::Trim(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  return engine::ParseNumber<int>(text);
}

}  // namespace tables
