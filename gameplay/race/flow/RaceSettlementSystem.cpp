/*
 * Leads from a race to its results: covers the screen in black, switches the sound over and loads
 * the settlement scene, then opens the screens in front of it and lifts the black.
 */
#include "gameplay/race/flow/RaceSettlementSystem.hpp"

#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"

namespace gameplay {

void RaceSettlementSystem::EnterRaceSettlement(framework::Callback closeSceneCallback,
                                               framework::Callback loadFinishCallback) {
  LoadingManager::Instance().ShowLoading(LoadingType::AllBlackTransit);
  // RaceSceneSystem turned this listener off in favour of the race camera's own.
  framework::CameraManager::Instance().SetAudioListenerActive(true);
  framework::AudioManager::Instance().StopMusic(false);
  framework::AudioManager::Instance().PlayMusic(framework::AudioPathConst::Music_RaceEndCandidate, false);
  // Captures both callbacks by value, because loading may finish after this method has returned.
  const auto onLoaded = [this, closeSceneCallback, loadFinishCallback] {
    if (loadFinishCallback) loadFinishCallback();
    framework::Send(framework::PanelMessageID::BackgroundPanel_Open);  // seen behind the rewards
    framework::Send(framework::PanelMessageID::SettlementPanel_OpenWithCloseCallback, closeSceneCallback);
    // The list is empty, so OnSceneExit finds no component to notify.
    CreateComponents<>();
    LoadingManager::Instance().CloseLoading(0);
  };
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::RaceSettlementScene, onLoaded);
}

}  // namespace gameplay
