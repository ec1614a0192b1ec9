#pragma once
#include "engine/tween/Tweens.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace framework {

enum class ButtonFxDirection { TopToBottom = 0, BottomToTop, LeftToRight, RightToLeft };
constexpr auto NamesOf(ButtonFxDirection) {
  return std::to_array<const char*>({"TopToBottom", "BottomToTop", "LeftToRight", "RightToLeft"});
}

/// A menu button whose highlight (the child "SelectedImage") wipes in on press and wipes out on release. With gamepad
/// focus it scales up and may tint its texts.
class ButtonSlideFillEffect : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(ButtonSlideFillEffect)
  FIELD(bool, needScaleAnim, false);
  FIELD(ButtonFxDirection, direction, ButtonFxDirection::BottomToTop);
  FIELD(float, pressScale, 0.9f);
  FIELD(float, normalScale, 1);
  FIELD(float, animDuration, 0.05f);  ///< s, of the scale tween
  FIELD(float, durationStart, 0.2f);  ///< s, of the wipe and the pressed tint
  FIELD(float, durationEnd, 0.2f);    ///< s, of the released tint
  FIELD(std::string, highLightImageName, "SelectedImage");
  FIELD(engine::Color, selectingTextColor, 0, 0, 0, 1);  ///< of focused texts

  void Wake() override;
  void Destroy() override { KillAllTweens(); }
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;

  void ShowFocusingEffect(float scale, bool changeTextColor);
  void ShowUnFocusEffect();
  void KillAllTweens();

  // The game doesn't use this yet.
  bool IsFocusing() const { return isFocusing_; }

 private:
  void ResetHighLight();
  void SetTextColor(const engine::Color& color);

  engine::Ref<engine::Image> highLightImage_;
  std::vector<engine::Ref<engine::Text>> colorTexts_;
  std::vector<engine::Ref<engine::Image>> colorImages_;
  engine::Playing running_;
  bool isFocusing_ = false;
};

/// The same effect with the theme's red for focused texts.
class ButtonSelectedSlideFillEffect : public ButtonSlideFillEffect {
 public:
  FIELDS_FROM(ButtonSelectedSlideFillEffect, ButtonSlideFillEffect)
  void Wake() override;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

}  // namespace framework
