/*
 * Converts between UTF-8 bytes and code points. Upper-casing decodes one code point at a time,
 * maps it and encodes it again, so the result can differ from the input in byte length.
 */
#include "engine/ui/text/Utf8.hpp"

#include <algorithm>
#include <clocale>
#include <cwctype>

namespace engine {

char32_t DecodeUtf8(std::string_view text, size_t& offset) {
  const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
  // The offset must lie inside the text: this read comes before the length check.
  const unsigned char first = byte(offset++);
  // Each true comparison adds one byte: 0xe2 passes two, so "€" (e2 82 ac) has two continuation
  // bytes.
  const auto continuationBytes = static_cast<size_t>((first >= 0xc0) + (first >= 0xe0) + (first >= 0xf0));
  if (!continuationBytes || offset + continuationBytes > text.size()) return first;
  char32_t character = first & (0x3fu >> continuationBytes);
  for (size_t i = 0; i < continuationBytes; ++i) {
    // Only the lead byte is consumed at this point, so the next call resumes right after it.
    if ((byte(offset + i) & 0xc0) != 0x80) return first;
    character = character << 6 | (byte(offset + i) & 0x3f);
  }
  offset += continuationBytes;
  return character;
}

void AppendUtf8(std::string& text, char32_t character) {
  const int continuationBytes = (character >= 0x80) + (character >= 0x800) + (character >= 0x10000);
  // For U+20AC the shift by 3 leaves 0xe0 in the low byte, and the character's top bits add 2,
  // giving 0xe2.
  text += static_cast<char>(
      continuationBytes ? (0xff00u >> (continuationBytes + 1) & 0xff) | character >> 6 * continuationBytes : character);
  for (int i = continuationBytes; i-- > 0;) text += static_cast<char>(0x80 | (character >> 6 * i & 0x3f));
}

std::string ToUpperCase(std::string_view text) {
  // A phone's C library may lack this locale.
  static const locale_t utf8Locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string upper;
  upper.reserve(text.size());
  for (size_t offset = 0; offset < text.size();) {
    const char32_t character = DecodeUtf8(text, offset);
    AppendUtf8(upper, utf8Locale ? static_cast<char32_t>(towupper_l(static_cast<wint_t>(character), utf8Locale))
                                 : static_cast<char32_t>(std::towupper(static_cast<wint_t>(character))));
  }
  return upper;
}

}  // namespace engine
