#pragma once
#include <functional>
#include <string>

namespace framework {

/// The game can't go on: the player sees the text, and a run without a window ends with code 1. The program says how.
void ShowFatalError(const std::string& text);
void SetFatalErrorScreen(std::function<void(const std::string& text)> show);

}  // namespace framework
