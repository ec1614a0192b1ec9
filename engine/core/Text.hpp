#pragma once
#include <charconv>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

/// Letters, spaces and numbers in ASCII, whatever the locale. Other characters of UTF-8 text stay as they are.
namespace engine {

std::string ToLower(std::string text);
std::string_view Trim(std::string_view text);         ///< without the white space around it
std::string FormatFixed(double value, int decimals);  ///< rounded: "12.30"; never "-0"

/// The whole text as a number in an inclusive range.
template <class T>
std::optional<T> ParseNumber(std::string_view text, T min = std::numeric_limits<T>::lowest(),
                             T max = std::numeric_limits<T>::max()) {
  T number{};
  const char* const last = text.data() + text.size();
  const auto [end, error] = std::from_chars(text.data(), last, number);
  if (error == std::errc() && end == last && number >= min && number <= max) return number;
  return std::nullopt;
}

}  // namespace engine
