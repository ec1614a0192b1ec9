#pragma once
#include <string>
#include <string_view>

namespace server {

/// Removes control characters and truncates to `maxBytes` at a UTF-8 code point boundary.
std::string SanitizeText(std::string_view text, size_t maxBytes, bool keepNewlines = false);
/// Up to `maxLength` code points from the beginning.
std::string_view TakeCodePoints(std::string_view text, size_t maxLength);
size_t CountCodePoints(std::string_view text);  ///< in UTF-8 text

}  // namespace server
