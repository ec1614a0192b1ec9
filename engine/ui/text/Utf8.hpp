#pragma once
#include <string>
#include <string_view>

namespace engine {

/// Decodes the code point at `offset` and advances past it. Invalid UTF-8 is returned byte by byte.
char32_t DecodeUtf8(std::string_view text, size_t& offset);
void AppendUtf8(std::string& text, char32_t character);
/// Maps single code points, so "ß" stays.
std::string ToUpperCase(std::string_view text);

}  // namespace engine
