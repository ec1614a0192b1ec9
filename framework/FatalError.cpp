#include "framework/FatalError.hpp"

#include "engine/core/Log.hpp"

namespace framework {

static std::function<void(const std::string& text)> screen;

void ShowFatalError(const std::string& text) {
  screen ? screen(text) : engine::LogError(text);  // the screen logs it, too
}

void SetFatalErrorScreen(std::function<void(const std::string& text)> show) {
  screen = std::move(show);
}

}  // namespace framework
