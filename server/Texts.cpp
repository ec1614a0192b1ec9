/*
 * Filters, shortens and counts UTF-8 text, taking a byte and its continuation bytes as one letter.
 */
#include "server/Texts.hpp"

#include <algorithm>

namespace server {

static bool ContinuesLetter(char byte) {
  return (byte & 0xC0) == 0x80;
}

std::string Cut(std::string_view text, size_t bytes, bool keepLines) {
  std::string cut;
  for (size_t i = 0; i < text.size();) {
    size_t end = i + 1;
    while (end < text.size() && ContinuesLetter(text[end])) ++end;
    const bool isShown = static_cast<unsigned char>(text[i]) >= ' ' || (keepLines && text[i] == '\n');
    if (isShown && text[i] != 0x7F) {
      // The first letter that doesn't fit ends the text: "aé" in 2 bytes gives "a".
      if (cut.size() + end - i > bytes) break;
      cut += text.substr(i, end - i);
    }
    i = end;
  }
  return cut;
}

size_t CountLetters(std::string_view text) {
  return text.size() - std::count_if(text.begin(), text.end(), ContinuesLetter);
}

}  // namespace server
