/*
 * Shows the start countdown, one status of the lights at a time. For each status the module plays
 * a sound, opens the panel and hands the status on; the panel then pops in the matching text and
 * copies it to the display at the finish line. At End the panel closes itself through the module
 * after a short wait.
 */
#include "gameplay/race/ready/RaceReady.hpp"

#include "framework/constants/AudioPathConst.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "vehicle_sim/common/RaceGame.hpp"

namespace gameplay {

using engine::Change;
using vehicle_sim::SemaphoreStatus;

RaceReadyPanel::RaceReadyPanel(RaceReadyModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::TipLayer}), module_(module) {}

void RaceReadyPanel::Awake() {
  raceStartButton->GetObject().SetActive(false);
}

void RaceReadyPanel::RefreshPanel(const framework::MessageParams& parameters) {
  // The status is the index itself, so the order of SemaphoreStatus and of this list must change
  // together.
  static constexpr const char* kTexts[] = {"", "5", "4", "3", "2", "1", "START!"};  // by status
  const auto status = parameters.GetData<SemaphoreStatus>(0);
  numberText->text = kTexts[static_cast<size_t>(status)];
  // Each number starts transparent and at 1.5 times its size, then fades in within 0.1 s while it
  // shrinks to normal within 0.2 s.
  numberText->color = {1, 1, 1, 0};
  Play(Change<&engine::Text::color>(*numberText, engine::Color{1, 1, 1, 1}, 0.1f));
  engine::Object& number = numberText->GetObject();
  number.SetLocalScale(engine::Vec3::kOne * 1.5f);
  engine::Tween pop = engine::Scale(number, engine::Vec3::kOne, 0.2f);
  if (status == SemaphoreStatus::End) {
    constexpr float kReadingTime = 1;    // s
    constexpr float kUnderGantry = 260;  // the lap info takes the lamps' place
    countdown->SetAnchoredPosition({0, countdown->AnchoredPosition().y - kUnderGantry});
    pop.Wait(kReadingTime).Then([this] { module_.OnCloseClick(); });
  }
  Play(pop);

  const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  if (!simulation || !simulation->FinishLine) return;
  simulation->FinishLine->SetDisplay(numberText->text);
  if (status == SemaphoreStatus::End) simulation->FinishLine->EndCountdown();
}

void RaceReadyModule::RefreshPanel(const framework::MessageParams& parameters) {
  using framework::AudioPathConst;
  framework::AudioManager& audio = framework::AudioManager::Instance();
  const bool isStart = parameters.GetData<SemaphoreStatus>(0) == SemaphoreStatus::End;
  audio.PlaySound(isStart ? AudioPathConst::Race_StartGo : AudioPathConst::Race_StartLight);
  // Opening comes first, so that the refresh has a panel to pass the status to.
  OpenPanel({});
  PanelModule::RefreshPanel(parameters);
}

}  // namespace gameplay
