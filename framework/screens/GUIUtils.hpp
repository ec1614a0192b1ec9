#pragma once
#include <string>

namespace framework {

namespace GUIUtils {
/// A developer's note in the upper left corner, for this frame only.
void OnGUIText(const std::string& content);
}  // namespace GUIUtils

}  // namespace framework
