#include "framework/popups/PopupTip.hpp"

#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

using TipInfo = std::shared_ptr<const PopupTipInfo>;

PopupTipPanel::PopupTipPanel(PopupTipModule& module)
    : PanelBase(module, {.panelLayer = PanelLayer::TipLayer,
                         .animationType = PanelAnimationType::FadeOut,
                         .needShowPanelSound = false}) {}

void PopupTipPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  const TipInfo info = parameters.GetData<TipInfo>(0);
  tipText->text = info->Content;
  const Bound<engine::Element>* const places[] = {&top, &middle, &bottom};
  const engine::Element& marker = **places[static_cast<int>(info->Position)];
  place->anchorMin = marker.anchorMin;
  place->anchorMax = marker.anchorMax;
  place->pivot = marker.pivot;
  place->SetAnchoredPosition(marker.AnchoredPosition());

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
  if (!parameters.GetData<TipInfo>(0)) return LogUtils::Error("TipInfo == null");
  PanelModule::OpenPanel(parameters);
}

}  // namespace framework
