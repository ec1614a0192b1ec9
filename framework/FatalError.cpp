/*
 * Passes an unrecoverable error to the installed handler, or just logs it as long as none is set.
 */
#include "framework/FatalError.hpp"

#include "engine/core/Log.hpp"

namespace framework {

static std::function<void(const std::string& text)> screen;

void ShowFatalError(const std::string& text) {
  if (screen)
    screen(text);  // it also logs the text
  else
    engine::LogError(text);
}

void SetFatalErrorScreen(std::function<void(const std::string& text)> show) {
  screen = std::move(show);
}

}  // namespace framework
