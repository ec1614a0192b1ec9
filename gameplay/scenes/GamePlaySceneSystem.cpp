/*
 * Switches the game to the gameplay scene behind a loading screen. EnterGamePlayScene closes the
 * open panels, shows the loading screen and starts the load. Once the scene is there, the main
 * menu is opened if asked for, the caller's callback runs, and OnSceneLoadFinish creates the
 * components, takes the loading screen down and starts the music.
 */
#include "gameplay/scenes/GamePlaySceneSystem.hpp"

#include "engine/ui/Ui.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/loading/LoadingManager.hpp"
#include "gameplay/settings/SettingModel.hpp"

namespace gameplay {

namespace {

const std::string kWorldMusic(framework::AudioPathConst::Music_Season2OST);

// Passes itself on as the finish callback, so the end of the track starts it again.
void RepeatWorldMusic() {
  framework::AudioManager::Instance().PlayMusicAndExecuteFinishCallback(kWorldMusic, RepeatWorldMusic);
}

}  // namespace

void GamePlaySceneSystem::EnterGamePlayScene(bool needOpenMainMenu, framework::Callback loadSceneFinishCallback) {
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  LoadingManager::Instance().ShowLoading(LoadingType::LogoLoading);
  framework::GameWorld().Get<engine::Ui>().Preload("Sprites/Splash/MenuBackground");
  const auto onLoaded = [this, needOpenMainMenu, callback = std::move(loadSceneFinishCallback)] {
    if (needOpenMainMenu) framework::Send(framework::PanelMessageID::MainMenuPanel_Open);
    // The caller's callback may be empty. It runs before the components are created.
    if (callback) callback();
    OnSceneLoadFinish();
  };
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::GamePlayScene, onLoaded);
}

void GamePlaySceneSystem::OnSceneLoadFinish() {
  CreateComponents<>();
  LoadingManager::Instance().CloseLoading(0);
  framework::CameraManager::Instance().SetAudioListenerActive(true);
  SettingModel::Instance().OnVolumeChange();
  // Has no effect while it is already playing, as after a visit to the garage.
  framework::AudioManager::Instance().PlayMusic(kWorldMusic, false, RepeatWorldMusic);
}

}  // namespace gameplay
