#include "engine/ui/text/Utf8.hpp"

#include <algorithm>
#include <clocale>
#include <cwctype>

namespace engine {

char32_t NextCharacter(std::string_view text, size_t& at) {
  const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byte(at++);
  const size_t more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
  if (!more || at + more > text.size()) return first;
  char32_t character = first & (0x3fu >> more);
  for (size_t i = 0; i < more; ++i) {
    if ((byte(at + i) & 0xc0) != 0x80) return first;
    character = character << 6 | (byte(at + i) & 0x3f);
  }
  at += more;
  return character;
}

void AddCharacter(std::string& text, char32_t character) {
  const int more = character >= 0x10000 ? 3 : character >= 0x800 ? 2 : character >= 0x80 ? 1 : 0;
  text += static_cast<char>(more ? (0xff00u >> (more + 1) & 0xff) | character >> 6 * more : character);
  for (int i = more; i-- > 0;) text += static_cast<char>(0x80 | (character >> 6 * i & 0x3f));
}

std::string ToCapitals(std::string_view text) {
  // A phone's C library may know fewer letters than that of a desktop.
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string capitals;
  capitals.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    const char32_t character = NextCharacter(text, at);
    AddCharacter(capitals, letters ? static_cast<char32_t>(towupper_l(static_cast<wint_t>(character), letters))
                                   : static_cast<char32_t>(std::towupper(static_cast<wint_t>(character))));
  }
  return capitals;
}

}  // namespace engine
