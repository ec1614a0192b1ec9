#pragma once
#include <string>

namespace framework {

namespace GUIUtils {
// The game doesn't use this yet.

/// Draws a debug label in the top left corner, for this frame only.
void OnGUIText(const std::string& content);
}  // namespace GUIUtils

}  // namespace framework
