#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The embedding level of each byte of a text in UTF-8, by the Unicode bidirectional algorithm: odd levels run from
/// right to left. The first letter of a paragraph decides its direction. Empty if no letter can run from right to left.
std::vector<uint8_t> EmbeddingLevels(std::string_view text);

/// Keeps a name in its place within a sentence that may run in the other direction.
std::string Isolated(std::string_view name);

/// Whether the character only controls the direction, and draws nothing.
bool IsDirectionMark(char32_t character);

}  // namespace engine
