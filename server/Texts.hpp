#pragma once
#include <charconv>
#include <string>
#include <string_view>

namespace server {

/// The text without characters that can't be shown, up to so many bytes; a letter is never cut in two. Several lines
/// become one unless `keepLines`.
std::string Cut(std::string_view text, size_t bytes, bool keepLines = false);
size_t CountLetters(std::string_view text);  ///< of UTF-8

/// False unless the text is a whole number that fits, and nothing else.
template <class Number>
bool ReadWhole(std::string_view text, Number& number) {
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && stop == end;
}

}  // namespace server
