#include "gameplay/race/flow/RaceManager.hpp"

#include <cmath>

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/race/flow/RaceMessageID.hpp"
#include "gameplay/race/flow/RaceProxy.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/flow/RaceSettlementSystem.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace gameplay {

// ---- the start ----

void RaceManager::StartRace(framework::Callback onSuccess, framework::Callback onFailure) {
  if (isStarting_) return;
  const auto onRefused = [this, onFailure = std::move(onFailure)](const std::string& /*error*/) {
    isStarting_ = false;
    framework::PopupMessageManager::Instance().ShowWarning("ERROR", "Server is busy, please try again later.",
                                                           onFailure);
  };
  const auto onStarted = [this, onSuccess = std::move(onSuccess)](uint64_t sequenceID) {
    isStarting_ = false;
    CurrentSequenceID = sequenceID;
    if (onSuccess) onSuccess();
  };
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.CurrentRaceEventConfig || !race.CurrentDrivingVehicleConfig) return onRefused("no event or no car");
  isStarting_ = true;
  RaceProxy::Instance().StartRace(race.CurrentRaceEventConfig->id(), race.CurrentDrivingVehicleConfig->id(),
                                  race.IsQuickRace, onStarted, onRefused);
}

void RaceManager::EnterEventTrack() {
  const int levelMapID = RaceSceneModel::Instance().CurrentRaceEventConfig->levelmapid();
  const records::LevelMapConfig* track = framework::LevelMapConfigModel::Instance().GetConfigByID(levelMapID);
  // Without a row the race's set-up reports the fault and leads back.
  const auto scene = track ? static_cast<records::SceneID>(track->sceneid()) : records::SceneID::TestScene;
  RaceSceneSystem::Instance().EnterRaceScene(scene, false);
}

void RaceManager::StartAndEnterRace() {
  StartRace(EnterEventTrack, [] {
    framework::PopupMessageManager::Instance().ShowWarning("Oops",
                                                           "Something just went wrong, please try again later.");
  });
}

void RaceManager::ClearResults() {
  TempRaceResultInfoList.clear();
  TempRacePlayerNickName.clear();
  isListComplete_ = false;
}

// ---- the finish ----

/// After that much real time, unless the race has been left by then.
static void CallInSameRace(float seconds, framework::Callback step) {
  const auto stepInSameRace = [car = RaceSceneModel::Instance().PlayerVehicle, step = std::move(step)] {
    if (car) step();
  };
  framework::GameWorld().Get<engine::Tweens>().Call(seconds, stepInSameRace);
}

/// A race without a menu to return to ends in a choice.
static void OfferAnotherRace() {
  const auto onAnswer = [](bool again) {
    if (!again) return platform::PlatformBridgeManager::Instance().QuitApplication();
    LoadingManager::Instance().ShowLoading(LoadingType::RaceSceneLoading);
    // Another scene in between, because the present one wouldn't load anew.
    framework::AppSceneManager::Instance().EnterScene(records::SceneID::RaceSettlementScene,
                                                      RaceManager::EnterEventTrack);
  };
  framework::PopupMessageManager::Instance().ShowDialog("Race finished", "Do you want to drive this race again?",
                                                        onAnswer, "AGAIN", "QUIT");
}

void RaceManager::OneQVAIFinishRace(vehicle_sim::QVAI_Main& driver) {
  const RaceScenePlayer* car = driver.GetObject().Get<RaceScenePlayer>();
  if (!car || isListComplete_) return;
  records::RaceEventInfo result;
  result.set_raceresultrank(static_cast<int>(TempRaceResultInfoList.size()) + 1);
  result.set_raceresulttime(driver.qvaiCore.totalPassedLapTime);
  result.set_averagespeed(std::max(car->vehicleOdometerPart->AverageSpeedKPH, 0.0f));
  result.set_finishlinespeed(driver.qvaiCore.rigidSpeed_kph);
  TempRaceResultInfoList.push_back(result);
  TempRacePlayerNickName.push_back(car->NickName);
  if (car->IsPlayer) PlayerSelfFinishRace(result);
}

void RaceManager::PlayerSelfFinishRace(const records::RaceEventInfo& result) {
  CurrentFinishResult = result;

  if (const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()) {
    vehicle_sim::QVAI_SceneManager& control = *simulation->QVAISceneManager;
    if (!control.tvCameraActive) control.ToggleTVCamera();
    control.autoChangeTVCamera = true;
  }
  RaceSceneSystem::Instance().SelfFinishRace();

  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (race.IsOffline) {
    constexpr float kBannerTime = 5;  // s
    framework::Send(framework::PanelMessageID::FinishRacePanel_Open);
    return CallInSameRace(kBannerTime, OfferAnotherRace);
  }
  // The server takes the mileage only before the finish request, and counts a repeat of either once.
  framework::Send(RaceMessageID::DistanceDriven, static_cast<int64_t>(std::ceil(race.OdometerPart->OdometerKM)));
  RaceProxy::Instance().FinishRace(
      CurrentSequenceID, result, [this] { OnFinishRaceSuccess(); }, [this](const auto&) { OnFinishRaceFailed(); });
}

void RaceManager::OnFinishRaceSuccess() {
  if (RaceSceneModel::Instance().CurrentState != RaceSceneState::RaceEnd) return;
  framework::Send(framework::PanelMessageID::FinishRacePanel_Open);
  AfterBanner([this] {
    AppendUnfinishedCars();
    RaceSettlementSystem::Instance().EnterRaceSettlement([this] { ShowRaceRewardAndReturnToMainMenu(); });
  });
}

void RaceManager::OnFinishRaceFailed() {
  AfterBanner([] {
    framework::PopupMessageManager::Instance().ShowWarning("Oops", "Something just went wrong while sending result",
                                                           [] { RaceSceneSystem::Instance().ExitRaceScene(); });
  });
}

void RaceManager::AfterBanner(framework::Callback step) {
  constexpr float kBannerTime = 8;  // s
  CallInSameRace(kBannerTime, std::move(step));
}

void RaceManager::AppendUnfinishedCars() {
  isListComplete_ = true;
  const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  if (!simulation) return;
  simulation->QVAISceneManager->GetRanking();
  for (const int slot : simulation->QVAISceneManager->listVehiclePosition) {
    const RaceScenePlayer* car = simulation->Players.at(static_cast<size_t>(slot)).Get();
    if (car && !car->qvaiMain->qvaiCore.raceEnded) TempRacePlayerNickName.push_back(car->NickName);
  }
}

void RaceManager::ShowRaceRewardAndReturnToMainMenu() {
  CommonRewardManager::Instance().StartShowReward([] { RaceSceneSystem::Instance().ExitRaceScene(); });
}

}  // namespace gameplay
