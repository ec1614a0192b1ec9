#pragma once
#include <charconv>
#include <string>
#include <string_view>

namespace server {

/// Removes control characters and truncates to `maxBytes` at a UTF-8 code point boundary.
std::string SanitizeText(std::string_view text, size_t maxBytes, bool keepNewlines = false);
size_t CountCodePoints(std::string_view text);  ///< in UTF-8 text
std::string ToLowerAscii(std::string text);

/// Returns false unless the whole text is an integer within the range of `Number`.
template <class Number>
bool ParseInteger(std::string_view text, Number& number) {
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && stop == end;
}

}  // namespace server
