#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"

#include "engine/ui/Ui.hpp"
#include "framework/CoroutineManager.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"
#include "gameplay/base/settings/SettingModel.hpp"

namespace gameplay {

namespace {

const std::string kWorldMusic(framework::AudioPathConst::Music_Season2OST);

void RepeatWorldMusic() {
  framework::AudioManager::Instance().PlayMusicAndExecuteFinishCallback(kWorldMusic, RepeatWorldMusic);
}

/// The menus' picture is decoded before they open, or their first frames would wait for it. Decoding it earlier, while
/// the last scene still exists, would need too much memory.
engine::Task AfterPreloading(framework::Callback openScreens) {
  constexpr float kLongestWait = 0.3f;  // s
  engine::World& world = framework::GameWorld();
  engine::Ui& ui = world.Get<engine::Ui>();
  ui.Preload("Sprites/Splash/MenuBackground");
  const double latest = world.RealTime() + kLongestWait;
  while (ui.IsPreloading() && world.RealTime() < latest) co_await engine::EndOfFrame();
  const bool isLeaving = framework::AppSceneManager::Instance().IsSceneLoading();
  if (!isLeaving) openScreens();
}

}  // namespace

void GamePlaySceneSystem::EnterGamePlayScene(bool needOpenMainMenu, framework::Callback loadSceneFinishCallback) {
  framework::PanelManager::Instance().CloseAllOpenedPanel();
  LoadingManager::Instance().ShowLoading(LoadingType::LogoLoading);
  const auto openScreens = [this, needOpenMainMenu, callback = std::move(loadSceneFinishCallback)] {
    if (needOpenMainMenu) framework::Send(framework::PanelMessageID::MainMenuPanel_Open);
    if (callback) callback();
    OnSceneLoadFinish();
  };
  framework::AppSceneManager::Instance().EnterScene(records::SceneID::GamePlayScene, [openScreens] {
    framework::CoroutineManager::Instance().StartRoutine(AfterPreloading(openScreens));
  });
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
