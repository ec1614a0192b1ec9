#pragma once
#include <string>

#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"

namespace gameplay {

/// The back arrow and title at the top left of a full screen. Escape and the gamepad's B press it too. In a panel:
///
///     CommonBackButton::Create(*gameObject, "STORE", [this] { Module.OnCloseClick(); });
class CommonBackButton : public framework::EntityBase {
 public:
  static framework::EntityRef<CommonBackButton> Create(engine::Object& panel, std::string title, Callback onBack);

  /// `onBack` isn't called once the panel has closed.
  void Init(engine::Object& panel, std::string title, Callback onBack);
  void SetTitle(std::string title) { titleText->text = std::move(title); }

 private:
  Bound<engine::Button> backButton{this, "TopWindow_RectTransform/HorizontalLayout/BackButtonGroup/Back_Button"};
  Bound<engine::Text> titleText{this,
                                "TopWindow_RectTransform/HorizontalLayout/NotificationContent/Text_Button/Title_Text"};
};

}  // namespace gameplay
