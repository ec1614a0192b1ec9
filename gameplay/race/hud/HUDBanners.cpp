/*
 * Runs two small race banners: a lap hint that closes itself, and the button that brings back a
 * hidden HUD.
 */
#include "gameplay/race/hud/HUDBanners.hpp"

#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

void NewLapHintModule::OpenPanel(const framework::MessageParams& parameters) {
  // A hint that arrives while another is showing is dropped, not queued.
  if (!parameters.GetData<std::string>(0).empty() && !HasPanel()) PanelModule::OpenPanel(parameters);
}

void NewLapHintPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  constexpr float kShowTime = 2;  // s
  lapHintText->text = parameters.GetData<std::string>(0);
  DelayCall(kShowTime, [this] { Module.OnCloseClick(); });
}

void HUDHidingPanel::Awake() {
  constexpr float kFadeDelay = 3.5f;  // s
  constexpr float kFadeTime = 1;
  OnClick(reOpenRacingUIButton, [this] {
    Module.ClosePanel({});
    // If the race was paused or ended meanwhile, the HUD stays closed.
    if (RaceSceneModel::Instance().CurrentState == RaceSceneState::Racing)
      RaceSceneSystem::Instance().OpenAllRacingRelatedPanel();
  });
  // Only the alpha changes: after 4.5 s the panel is invisible but still open.
  Play(engine::Change<&engine::CanvasGroup::alpha>(*rootCanvasGroup, 0, kFadeTime).Delay(kFadeDelay).InGameTime());
}

}  // namespace gameplay
