/*
 * Shows a tip by filling in its text, moving it to one of three markers and playing a timed fade
 * that ends by closing the module. The module rejects a message without a record before the panel
 * sees it. A new tip stops the sequence of the one before and starts over from transparent.
 */
#include "framework/popups/PopupTip.hpp"

#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

using TipInfo = std::shared_ptr<const PopupTipInfo>;

PopupTipPanel::PopupTipPanel(UIModuleBase& module)
    : PanelBase(module, {.panelLayer = PanelLayer::TipLayer,
                         .animationType = PanelAnimationType::FadeOut,
                         .needShowPanelSound = false}) {}

void PopupTipPanel::Show(const std::string& content) {
  constexpr float kMaxLineWidth = 1400;  // canvas units
  tipText->text = content;
  // Wrapping is switched off to measure the full width of the text, whatever the last tip left. A
  // text 1800 wide then wraps at 1400, while one of 900 stays on one line.
  tipText->wrap = false;
  tipText->wrap = tipText->PreferredSize().x > kMaxLineWidth;
  textLayout->preferredWidth = tipText->wrap ? kMaxLineWidth : -1;
  tipElement->fitHeight = engine::Fit::Content;
}

void PopupTipPanel::MoveTo(const engine::Element& marker) {
  // The anchors are copied along with the position, since the marker's offset is meant relative to
  // them.
  tipElement->anchorMin = marker.anchorMin;
  tipElement->anchorMax = marker.anchorMax;
  tipElement->pivot = marker.anchorMin;  // more lines grow away from the edge
  tipElement->SetAnchoredPosition(marker.AnchoredPosition());
}

void PopupTipPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  const TipInfo info = parameters.GetData<TipInfo>(0);
  Show(info->Content);
  switch (info->Position) {
    case TipPosition::Top: MoveTo(*top); break;
    case TipPosition::Middle: MoveTo(*middle); break;
    case TipPosition::Bottom: MoveTo(*bottom); break;
  }

  using engine::CanvasGroup;
  constexpr float kFadeInDelay = 0.1f;  // s
  constexpr float kFade = TimeConst::PopupTipFadeDuration;
  // Otherwise the previous tip's remaining steps would fade out and close this one.
  GameWorld().Get<engine::Tweens>().Stop(tipSequence_);
  // Must be set before the delay, or a replaced tip's opacity would show the new text during it.
  root->alpha = 0;
  // The duration excludes the fades: the default of 2.5 s closes the tip after 2.6 s plus two
  // fades.
  tipSequence_ = Play(engine::Tween()
                          .Wait(kFadeInDelay)
                          .Then(engine::Change<&CanvasGroup::alpha>(*root, 1, kFade, engine::Ease::InSine))
                          .Wait(info->Duration)
                          .Then(engine::Change<&CanvasGroup::alpha>(*root, 0, kFade, engine::Ease::OutSine))
                          .Then([this] { Module.OnCloseClick(); }));
}

void PopupTipModule::OpenPanel(const MessageParams& parameters) {
  // OnPanelReadyToOpen dereferences the record without a check, so null has to stop here.
  if (!parameters.GetData<TipInfo>(0)) return LogUtils::Error(" TipInfo == null");
  PanelModule::OpenPanel(parameters);
}

}  // namespace framework
