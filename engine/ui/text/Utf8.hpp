#pragma once
#include <string>
#include <string_view>

namespace engine {

/// The character at byte `at`, which moves on behind it. What isn't UTF-8 comes byte by byte.
char32_t NextCharacter(std::string_view text, size_t& at);
void AddCharacter(std::string& text, char32_t character);
/// Letter by letter, so "ß" stays.
std::string ToCapitals(std::string_view text);

}  // namespace engine
