/*
 * Animates a menu button's press, release and focus. Wake collects the highlight, the texts and
 * the other images; Handle then plays scale and wipe as one tween, kept in `running_`, and starts
 * separate colour tweens for the graphics. The focus methods set scale and text colour directly,
 * without a tween. The derived class changes just the focus tint and logs releases.
 */
#include "framework/effects/ButtonSlideFillEffect.hpp"

#include "engine/objects/World.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::Change;
using engine::Color;
using engine::Ease;
using engine::Image;
using engine::Text;
using engine::Tween;

namespace {

constexpr Color kPressed{0, 0, 0, 1};
// Texts and images fade to this on release, whatever colour the template gave them.
constexpr Color kReleased{1, 1, 1, 1};

}  // namespace

void ButtonSlideFillEffect::Wake() {
  engine::Object& object = GetObject();
  if (engine::Object* highLight = object.Find(highLightImageName)) {
    // From here on a fill amount of 0 hides the highlight, not its active flag.
    highLight->SetActive(true);
    highLightImage_ = highLight->Get<Image>();
  }
  for (Text* text : object.FindAll<Text>(engine::Search::Children)) colorTexts_.emplace_back(*text);
  // The button's own image and the highlight are left out, so that a press doesn't tint them
  // black.
  for (Image* image : object.FindAll<Image>(engine::Search::Children))
    if (&image->GetObject() != &object && image->GetObject().name != highLightImageName)
      colorImages_.emplace_back(*image);
  ResetHighLight();
}

void ButtonSelectedSlideFillEffect::Wake() {
  selectingTextColor = *Color::FromHex("EC2E2B");
  ButtonSlideFillEffect::Wake();
}

void ButtonSlideFillEffect::ResetHighLight() {
  if (!highLightImage_) return;
  const bool vertical = direction == ButtonFxDirection::TopToBottom || direction == ButtonFxDirection::BottomToTop;
  // The far end is the top or the right: TopToBottom fills from the top, RightToLeft from the
  // right, and the other two from the bottom or the left.
  const bool fromFarEnd = direction == ButtonFxDirection::TopToBottom || direction == ButtonFxDirection::RightToLeft;
  highLightImage_->fillMethod = vertical ? engine::FillMethod::Vertical : engine::FillMethod::Horizontal;
  highLightImage_->fillOrigin = fromFarEnd;
  highLightImage_->fillAmount = 0;
}

void ButtonSlideFillEffect::Handle(engine::UiEventKind kind, engine::UiEvent&) {
  const bool down = kind == engine::UiEventKind::Down;
  engine::Tweens& tweens = GetWorld().Get<engine::Tweens>();
  // The old tween has to stop before the reset, or it would go on changing the fill. The reset
  // also restores the origin, so the flip on release starts from the direction's own side and not
  // from an earlier flip.
  KillAllTweens();
  ResetHighLight();
  Tween shape;
  if (needScaleAnim)
    shape.With(
        Scale(GetObject(), engine::Vec3::kOne * (down ? pressScale : normalScale), animDuration, Ease::OutCubic));
  if (highLightImage_) {
    // The fill jumps to its starting value, so a quick release wipes out from a full highlight
    // even if the press had not filled it yet.
    highLightImage_->fillAmount = down ? 0 : 1;
    // For BottomToTop the origin goes from 0 to 1: the remaining fill clings to the top while the
    // bottom empties first.
    if (!down) highLightImage_->fillOrigin = 1 - highLightImage_->fillOrigin;  // wipes out towards the far edge
    shape.With(Change<&Image::fillAmount>(*highLightImage_, down ? 1 : 0, durationStart, Ease::OutCubic));
  }
  running_ = tweens.Play(shape, *this);

  const auto recolor = [&]<class T>(const std::vector<engine::Ref<T>>& graphics) {
    for (const engine::Ref<T>& graphic : graphics) {
      if (!graphic) continue;
      if (graphic->color.a < 0) graphic->color = kReleased;  // an unset colour can't be tweened
      tweens.Play(
          Change<&T::color>(*graphic, down ? kPressed : kReleased, down ? durationStart : durationEnd, Ease::OutCubic));
    }
  };
  recolor(colorTexts_);
  recolor(colorImages_);
}

void ButtonSelectedSlideFillEffect::Handle(engine::UiEventKind kind, engine::UiEvent& event) {
  if (kind == engine::UiEventKind::Up)
    LogUtils::Plain("[framework.ButtonSelectedSlideFillEffect] EndHighLight() 消失高亮", GetObject().name);
  ButtonSlideFillEffect::Handle(kind, event);
}

void ButtonSlideFillEffect::SetTextColor(const Color& color) {
  for (const auto& text : colorTexts_)
    if (text) text->color = color;
}

void ButtonSlideFillEffect::ShowFocusingEffect(float scale, bool changeTextColor) {
  // While focused, further calls do nothing, even with another scale.
  if (isFocusing_) return;
  // Colour tweens aren't part of `running_`, so they are stopped by their target; one still
  // running would overwrite the tint.
  for (const auto& text : colorTexts_)
    if (text) GetWorld().Get<engine::Tweens>().StopAll(text);
  isFocusing_ = true;
  GetObject().SetLocalScale(engine::Vec3::kOne * scale);
  if (changeTextColor) SetTextColor(selectingTextColor);
}

void ButtonSlideFillEffect::ShowUnFocusEffect() {
  if (!isFocusing_) return;
  isFocusing_ = false;
  GetObject().SetLocalScale(engine::Vec3::kOne);
  SetTextColor(kReleased);
}

void ButtonSlideFillEffect::KillAllTweens() {
  GetWorld().Get<engine::Tweens>().Stop(running_);
}

}  // namespace framework
