#pragma once
#include <functional>
#include <string>

namespace framework {

/// Reports an unrecoverable error: the player sees the text, and a headless run exits with code 1. The program installs
/// the handler.
void ShowFatalError(const std::string& text);
void SetFatalErrorScreen(std::function<void(const std::string& text)> show);

}  // namespace framework
