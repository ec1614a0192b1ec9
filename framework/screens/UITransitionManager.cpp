/*
 * Plays timed screen transitions and element effects through the tween system. The black fade is a
 * single chain on a temporary mask that removes itself at the end. The loading transition keeps
 * its closing callback in a member from ShowLoadingTransition until CloseLoadingTransition, so
 * only one can be pending.
 */
#include "framework/screens/UITransitionManager.hpp"

#include "engine/ui/elements/Image.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/constants/GameConst.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

void UITransitionManager::ShowBlackTransition(Callback inBlack, Callback atEnd, bool blockInput, float fadeIn,
                                              float gap, float fadeOut) {
  using engine::Image;
  engine::Object& layer = UICanvasManager::Instance().GetPanelLayer(PanelLayer::LoadingLayer);
  Image& black =
      *GameWorld().Copy(ResourcesManager::Instance().Load(PrefabPathConst::BlackMask)->Root(), &layer).Get<Image>();
  black.color = ColorConst::BlackTransparent;
  black.hitTest = blockInput;
  engine::Tween all = engine::Change<&Image::color>(black, black.color.WithAlpha(1), fadeIn);
  if (inBlack) all.Then(std::move(inBlack));
  // black.color is read while the chain is being built, before it plays, so it is still
  // transparent and serves as the target of the fade out.
  all.Wait(gap).Then(engine::Change<&Image::color>(black, black.color, fadeOut));
  all.Then([&black] { GameWorld().Destroy(black.GetObject()); });
  GameWorld().Get<engine::Tweens>().Play(all, black);
  // A separate timer rather than a step of the mask's chain. With the default times it is due
  // after 0.1 + 0.2 + 0.2 = 0.5 seconds.
  if (atEnd) GameWorld().Get<engine::Tweens>().Call(fadeIn + gap + fadeOut, std::move(atEnd));
}

void UITransitionManager::ShowLoadingTransition(Callback covered, Callback closed) {
  // Stored before the message goes out, so that a close during opening already finds it. An
  // earlier pending callback is replaced without being run.
  loadingClosed_ = std::move(closed);
  Send(PanelMessageID::LoadingPanel_Open);
  if (covered) GameWorld().Get<engine::Tweens>().Call(TimeConst::PanelSlideOutDuraion, std::move(covered));
}

void UITransitionManager::CloseLoadingTransition() {
  Send(PanelMessageID::LoadingPanel_Close);
  // Taken out first, so a second close doesn't run it again, and the callback may itself start a
  // new loading transition.
  if (const Callback closed = std::exchange(loadingClosed_, {})) closed();
}

void UIElementEffectManager::ShowUIElementEffect(UIElementEffectType type, engine::Object& target, float duration) {
  constexpr float kOutScale = 1.5f;
  constexpr engine::Vec3 kFloatingOffset{0, 50, 0};
  // Both targets are relative to the current state: a scale of 2 grows to 3, and a height of 10
  // rises to 60.
  engine::Tween effect = type == UIElementEffectType::FadeScaleOut
                             ? Scale(target, target.LocalScale() * kOutScale, duration)
                             : Move(target, target.LocalPosition() + kFloatingOffset, duration);
  // Runs alongside the movement for the same duration. The target isn't destroyed afterwards; it
  // stays in place with alpha 0.
  effect.With(engine::Change<&engine::CanvasGroup::alpha>(target.GetOrAdd<engine::CanvasGroup>(), 0, duration));
  GameWorld().Get<engine::Tweens>().Play(effect);
}

}  // namespace framework
