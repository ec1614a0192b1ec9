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
  constexpr float kLongestLine = 1400;  // units
  tipText->text = content;
  tipText->wrap = false;
  tipText->wrap = tipText->PreferredSize().x > kLongestLine;
  textRoom->preferredWidth = tipText->wrap ? kLongestLine : -1;
  place->fitHeight = engine::Fit::Content;
}

void PopupTipPanel::MoveTo(const engine::Element& marker) {
  place->anchorMin = marker.anchorMin;
  place->anchorMax = marker.anchorMax;
  place->pivot = marker.anchorMin;  // more lines grow away from the edge
  place->SetAnchoredPosition(marker.AnchoredPosition());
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
  constexpr float kFade = TimeConst::PopupTipFadeDuration;
  GameWorld().Get<engine::Tweens>().Stop(tipSequence_);
  root->alpha = 0;
  tipSequence_ = Play(engine::Tween()
                          .Wait(0.1f)
                          .Then(engine::Change<&CanvasGroup::alpha>(*root, 1, kFade, engine::Ease::InSine))
                          .Wait(info->Duration)
                          .Then(engine::Change<&CanvasGroup::alpha>(*root, 0, kFade, engine::Ease::OutSine))
                          .Then([this] { Module.OnCloseClick(); }));
}

void PopupTipModule::OpenPanel(const MessageParams& parameters) {
  if (!parameters.GetData<TipInfo>(0)) return LogUtils::Error(" TipInfo == null");
  PanelModule::OpenPanel(parameters);
}

}  // namespace framework
