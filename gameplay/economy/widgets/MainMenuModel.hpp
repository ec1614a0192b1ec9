#pragma once
#include "engine/math/Color.hpp"
#include "engine/ui/controls/Button.hpp"
#include "framework/registry/Feature.hpp"

namespace gameplay {

/// The look of menu tabs, and the side margin that all menu screens share.
class MainMenuModel : public framework::ModelSingleton<MainMenuModel> {
 public:
  /// The margin on each side of the centred content, in canvas units. It changes with the window.
  int MainMenuLeftGap() const;
  /// Gives a tab its size, fill and label colour, and makes a selected one the tab from which the bumpers step.
  void RefreshButtonDisplay(bool selected, engine::Button& button, bool animated) const;

  engine::Color selectedButtonColor = *engine::Color::FromHex("EC2E2B");
  engine::Color normalButtonColor{1, 1, 1, 0.05f};
  engine::Color selectedTextColor{1, 1, 1, 1};
  engine::Color normalTextColor{1, 1, 1, 0.8f};

  // The game doesn't use this yet.
  void BackToMainMenu() const;
};

}  // namespace gameplay
