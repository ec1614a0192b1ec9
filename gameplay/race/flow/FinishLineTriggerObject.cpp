#include "gameplay/race/flow/FinishLineTriggerObject.hpp"

#include "framework/constants/PrefabPathConst.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

namespace {

int TotalLaps() {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  return race.PlayerQVAIMain ? race.PlayerQVAIMain->Settings().lapNumber : 1;
}

std::string LapText(int lap) {
  constexpr int kTotalSize = 30;
  const std::string text = "LAP " + std::to_string(lap);
  if (RaceSceneModel::Instance().IsFreeDrive) return text;
  return text + framework::RichTextUtils::GetSizedString("/" + std::to_string(TotalLaps()), kTotalSize);
}

}  // namespace

FinishLineTriggerObject::FinishLineTriggerObject() : EntityBase(framework::PrefabPathConst::FinishLineTriggerObject) {}

void FinishLineTriggerObject::RefreshLapDisplay() {
  const int lap = RaceSceneModel::Instance().CurrentLap();
  if (lap == 0) return SetDisplay(LapText(1));  // still on the grid
  if (lap >= TotalLaps()) return SetDisplay("FINISH");
  SetDisplay(lap + 1 == TotalLaps() ? "FINAL LAP" : LapText(lap));
}

void FinishLineTriggerObject::OnPlayerIncrementalLap() {
  constexpr float kTimeToPass = 3;  // s until the chase camera, too, is through the gantry
  DelayRefreshDisplay(kTimeToPass);
  const int lap = RaceSceneModel::Instance().CurrentLap();
  if (lap < 2 || lap > TotalLaps()) return;
  framework::Send(framework::PanelMessageID::NewLapHintPanel_Open, lap == TotalLaps() ? "FINAL LAP" : LapText(lap));
}

void FinishLineTriggerObject::EndCountdown() {
  constexpr float kDelay = 10;  // s
  DelayRefreshDisplay(kDelay);
}

void FinishLineTriggerObject::DelayRefreshDisplay(float seconds) {
  DelayCall(seconds, [this] { RefreshLapDisplay(); });
}

}  // namespace gameplay
