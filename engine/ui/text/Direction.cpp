/*
 * Works out the direction of each byte in a UTF-8 text, so that layout can put mixed Latin and
 * Hebrew or Arabic in order. A cheap byte scan runs first, and text that fails it never reaches
 * FriBidi. Otherwise the text is cut at line breaks, and each paragraph appends its levels to one
 * vector, whose length also serves as the read position.
 */
#include "engine/ui/text/Direction.hpp"

#include <fribidi.h>

#include <algorithm>

#include "engine/ui/text/Utf8.hpp"

namespace engine {

static bool MayRunFromRightToLeft(std::string_view text) {
  // Continuation bytes are at most 0xbf, so only lead bytes can match. Chinese text (lead byte
  // 0xe4, say) matches too, which costs a run of the algorithm but changes no result.
  constexpr unsigned char kFirstByteOfHebrew = 0xd6;  // no script before it in Unicode runs from right to left
  return std::ranges::any_of(text, [](char byte) { return static_cast<unsigned char>(byte) >= kFirstByteOfHebrew; });
}

/// Appends the levels of one paragraph.
static void AddParagraph(std::string_view paragraph, std::vector<uint8_t>& levelsOfBytes) {
  std::vector<FriBidiChar> characters;
  std::vector<size_t> ends;  // in bytes
  for (size_t offset = 0; offset < paragraph.size();) {
    characters.push_back(DecodeUtf8(paragraph, offset));
    ends.push_back(offset);
  }
  const auto count = static_cast<FriBidiStrIndex>(characters.size());
  std::vector<FriBidiCharType> types(characters.size());
  std::vector<FriBidiBracketType> brackets(characters.size());
  std::vector<FriBidiLevel> levels(characters.size());
  fribidi_get_bidi_types(characters.data(), count, types.data());
  fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
  FriBidiParType base = FRIBIDI_PAR_ON;
  if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &base, levels.data()))
    std::ranges::fill(levels, FriBidiLevel{0});  // out of memory
  const size_t begin = levelsOfBytes.size();
  // Repeats a character's level for all its bytes: ends of 1 and 3 with levels 0 and 1 append 0,
  // 1, 1.
  for (size_t i = 0; i < ends.size(); ++i) levelsOfBytes.resize(begin + ends[i], static_cast<uint8_t>(levels[i]));
}

std::vector<uint8_t> EmbeddingLevels(std::string_view text) {
  if (!MayRunFromRightToLeft(text)) return {};
  std::vector<uint8_t> levels;
  levels.reserve(text.size());
  while (levels.size() < text.size()) {
    const std::string_view rest = text.substr(levels.size());
    AddParagraph(rest.substr(0, rest.find('\n')), levels);
    // Without this, an empty paragraph would add nothing and the loop would never advance.
    if (levels.size() < text.size()) levels.push_back(0);  // the line break
  }
  return levels;
}

std::string Isolated(std::string_view name) {
  if (!MayRunFromRightToLeft(name)) return std::string(name);
  return "\u2068" + std::string(name) + "\u2069";
}

bool IsDirectionMark(char32_t character) {
  return character == 0x061c || character == 0x200e || character == 0x200f ||
         (character >= 0x202a && character <= 0x202e) || (character >= 0x2066 && character <= 0x2069);
}

}  // namespace engine
