/*
 * Lowers and trims text by comparing bytes with ASCII characters, and formats numbers with
 * std::to_chars. Trim returns a view into its argument, whose characters must outlive it.
 */
#include "engine/core/Text.hpp"

namespace engine {

std::string ToLower(std::string text) {
  for (char& letter : text)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  return text;
}

std::string_view Trim(std::string_view text) {
  constexpr const char* kSpace = " \t\r\n";
  const size_t first = text.find_first_not_of(kSpace);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(kSpace) + 1 - first);
}

std::string FormatFixed(double value, int decimals) {
  char text[400];  // the largest double has 309 digits
  const auto [end, error] = std::to_chars(std::begin(text), std::end(text), value, std::chars_format::fixed, decimals);
  const std::string_view digits(text, static_cast<size_t>(end - text));
  // Rounding can leave a sign on zero: -0.001 with two decimals gives "-0.00", which becomes
  // "0.00", while "-0.01" contains another digit and stays.
  const bool isNegativeZero = digits.starts_with('-') && digits.find_first_not_of("-0.") == digits.npos;
  return std::string(digits.substr(isNegativeZero ? 1 : 0));
}

}  // namespace engine
