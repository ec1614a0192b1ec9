/*
 * Filters, shortens and counts UTF-8 text. A code point is taken to be one byte plus the
 * continuation bytes after it; whether the sequence is valid isn't checked.
 */
#include "server/TextUtils.hpp"

#include <algorithm>

namespace server {

static bool IsContinuationByte(char byte) {
  return (byte & 0xC0) == 0x80;
}

std::string SanitizeText(std::string_view text, size_t maxBytes, bool keepNewlines) {
  std::string result;
  for (size_t i = 0; i < text.size();) {
    size_t end = i + 1;
    while (end < text.size() && IsContinuationByte(text[end])) ++end;
    const bool isPrintable = static_cast<unsigned char>(text[i]) >= ' ' || (keepNewlines && text[i] == '\n');
    if (isPrintable && text[i] != 0x7F) {
      // Ends at the first code point that doesn't fit: "aé" with 2 bytes gives "a".
      if (result.size() + end - i > maxBytes) break;
      result += text.substr(i, end - i);
    }
    i = end;
  }
  return result;
}

std::string_view TakeCodePoints(std::string_view text, size_t maxLength) {
  size_t end = 0;
  for (; maxLength > 0 && end < text.size(); --maxLength) {
    ++end;
    while (end < text.size() && IsContinuationByte(text[end])) ++end;
  }
  return text.substr(0, end);
}

size_t CountCodePoints(std::string_view text) {
  // "né" has 3 bytes, one of them a continuation, so it counts 2.
  return text.size() - std::count_if(text.begin(), text.end(), IsContinuationByte);
}

}  // namespace server
