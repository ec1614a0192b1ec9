#include "framework/scenes/AppSceneManager.hpp"

#include "engine/core/ResourceUsage.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/ui/Ui.hpp"
#include "framework/Starters.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

namespace {

constexpr float kLoadDelay = 0.5f;       // s for the panels to close
constexpr float kReadyProgress = 0.89f;  // a load that waits for its activation reports up to 0.9

std::string NameOf(const records::SceneConfig* scene) {
  return std::string(records::NameOf(static_cast<records::SceneID>(scene ? scene->sceneid() : 0)));
}

}  // namespace

bool AppSceneManager::IsInRaceTrack() const {
  return current_ && current_->scenetype() == static_cast<int>(records::SceneType::RaceTrack);
}

bool AppSceneManager::IsInRace() const {
  return IsInRaceTrack() || (current_ && current_->scenetype() == static_cast<int>(records::SceneType::Settlement));
}

void AppSceneManager::EnterScene(SceneID scene, std::function<void()> finish, Progress progress) {
  LogUtils::Info("sceneID: ", records::NameOf(scene));
  Run(Change(scene, std::move(finish), std::move(progress)));
}

engine::Task AppSceneManager::Change(SceneID scene, std::function<void()> finish, Progress progress) {
  const int request = ++lastRequest_;
  while (isSceneLoading_ || request != lastServed_ + 1) {
    LogUtils::Info("Still Has Scene Loading, Loading SceneName: ", NameOf(current_));
    co_await engine::EndOfFrame();
  }
  lastServed_ = request;
  const auto& scenes = ConfigTables().Of<records::SceneConfig>();
  const records::SceneConfig* next = scenes.GetConfigByID(static_cast<int>(scene));
  if (next && next == current_) {
    LogUtils::Yellow("Already in Scene: ", NameOf(next), ", Execute Finish Callback");
    if (finish) finish();
    co_return;
  }
  // Validate first, so that a failing change closes and announces nothing.
  const std::string path = next ? next->scenepath() + NameOf(next) : "";
  if (!next || !GetWorld().Get<engine::Resources>().Has<engine::Template>(path)) {
    Fail(next ? "there is no scene '" + path + "'" : "no row for scene " + std::to_string(static_cast<int>(scene)));
    co_return;
  }

  PanelManager::Instance().CloseAllOpenedPanel();
  last_ = current_ ? current_ : scenes.GetConfigByID(static_cast<int>(SceneID::SplashScene));
  isSceneLoading_ = true;
  current_ = next;
  LogUtils::Yellow("SceneName: ", NameOf(next));
  GetWorld().Get<engine::Resources>().ReleaseUnused();
  Run(Load(path, std::move(finish), std::move(progress)));  // started first, so it survives a throwing listener
  Send(CoreMessageID::SceneExit, last_);
}

engine::Task AppSceneManager::Load(std::string path, std::function<void()> finish, Progress progress) {
  co_await engine::Seconds(kLoadDelay);
  GetWorld().Get<engine::Resources>().ReleaseUnused();  // the closed panels and destroyed objects are gone by now
  // Scenes in 3D need the memory of the menus' pictures, but the menus would only decode them again.
  if (current_->sceneid() != static_cast<int>(SceneID::GamePlayScene)) {
    GetWorld().Get<engine::Resources>().Trim();
    if (auto* ui = GetWorld().FindService<engine::Ui>()) ui->Trim();
    engine::ResourceUsage::ReturnFreeMemory();
  }
  const std::shared_ptr<engine::SceneLoad> load = GetWorld().LoadScene(path, true);
  while (load->hold) {
    if (progress) GetWorld().Guard(GetObject(), "progress", [&] { progress(load->Progress()); });
    if (load->Progress() >= kReadyProgress) load->hold = false;
    co_await engine::EndOfFrame();
  }
  while (!load->IsOver()) co_await engine::EndOfFrame();
  if (load->GetState() == engine::SceneLoad::State::Failed) {
    isSceneLoading_ = false;
    current_ = last_;
    Fail("scene '" + path + "' is broken");
    co_return;
  }
  co_await engine::EndOfFrame();
  if (last_ && last_->sceneid() != static_cast<int>(SceneID::SplashScene)) {  // which leaves nothing behind
    GetWorld().Get<engine::Resources>().ReleaseUnused();
    engine::ResourceUsage::ReturnFreeMemory();
  }
  isSceneLoading_ = false;
  LogUtils::Lime("SceneName: ", NameOf(current_));
  Send(CoreMessageID::SceneLoadFinish, current_);
  if (finish) finish();
}

void AppSceneManager::Fail(const std::string& reason) {
  engine::LogError(reason);
  Send(PanelMessageID::LoadingPanel_Close);
  PopupMessageManager::Instance().ShowWarning("Error", "This place can't be entered now.", [this] {
    // The world's game system also reopens its screens; loading the bare scene wouldn't.
    if (!Starters::Start("EnterGamePlayScene")) EnterScene(SceneID::GamePlayScene);
  });
}

}  // namespace framework
