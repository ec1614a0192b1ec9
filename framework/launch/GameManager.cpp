/*
 * Boots the game from the first scene and then drives its regular work. Start prepares the
 * display, the debug tools and the managers in a fixed order and then launches the game; Frame,
 * Physics and AfterFrame pass their ticks on, to the game systems first and the UI modules second.
 * All three check isManagerInited_, which turns true only after the last manager has started, so a
 * failed start leaves nothing ticking.
 */
#include "framework/launch/GameManager.hpp"

#include "engine/render/Display.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/FatalError.hpp"
#include "framework/MainThreadSychonizationManager.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/Starters.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/constants/AnalyticsEventConst.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/Managers.hpp"
#include "framework/scenes/ScreenManager.hpp"
#include "framework/scenes/SleepWakeupManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/sound/AudioManager.hpp"

namespace framework {

// The object has to outlive its scene, because the ticks of all later scenes come from here.
void GameManager::Wake() {
  GetObject().survivesScenes = true;
  ComponentSingleton::Wake();
}

void GameManager::Start() {
  try {
    InitAppConst();
    InitDebugTools();
    InitManagers();
    LaunchGame();
  } catch (const std::exception& error) {
    // When LaunchGame is what threw, InitManagers has already set this to true. Clearing it stops
    // the ticks behind the error message.
    isManagerInited_ = false;
    ShowFatalError(std::string("The game can't start: ") + error.what());
  }
}

void GameManager::InitAppConst() {
  // A huge timeout stands for "never". A world without a display service skips the step.
  constexpr float kNever = 1e9f;
  if (engine::Display* display = GetWorld().FindService<engine::Display>()) display->SetSleepTimeout(kNever);
}

void GameManager::InitDebugTools() {
  if (!AppReleaseMode::isDebugMode) return;
  Starters::Start("RuntimeConsoleManager");
  Starters::Start("GameMasterManager");
}

// Wraps the member function Init in a plain function, whose address fits Step::start.
template <class Manager>
static void Init() {
  Manager::Instance().Init();
}

void GameManager::InitManagers() {
  // The order matters: each may use what started before it.
  struct Step {
    const char* name;
    void (*start)();  ///< null: provided through Starters
  };
  const Step steps[] = {
      {"MainThreadSychonizationManager", Init<MainThreadSychonizationManager>},
      {"AndroidBridgeManager", nullptr},
      {"CoroutineManager", [] { CoroutineManager::Instance(); }},
      {"CameraManager", Init<CameraManager>},
      {"PanelManager", Init<PanelManager>},
      {"UICanvasManager", Init<UICanvasManager>},
      {"GameCanvasManager", Init<GameCanvasManager>},
      {"ResourcesManager", Init<ResourcesManager>},
      {"SleepWakeupManager", Init<SleepWakeupManager>},
      {"PreferencesManager", Init<PreferencesManager>},
      {"CloudSaveManager", [] { CloudSaveManager::Instance(); }},
      {"ModelManager", Init<ModelManager>},
      {"ProxyManager", Init<ProxyManager>},
      {"ScreenManager", Init<ScreenManager>},
      {"FirebaseManager", nullptr},
      {"AnalyticsManager", nullptr},
      {"UmengManager", nullptr},
      {"AudioManager", Init<AudioManager>},
      {"UIModuleManager", Init<UIModuleManager>},
      {"GameSystemManager", Init<GameSystemManager>},
      {"PhysicsDeviceInputManager", nullptr},
      {"FacebookLoginManager", nullptr},
      {"GameLaunchManager", Init<GameLaunchManager>},
  };
  // A null start goes to the overload that looks the name up, so a manager nobody provided is
  // noted as missing and the loop goes on. An exception from a start function ends the loop and
  // reaches Start.
  for (const Step& step : steps)
    if (step.start)
      Starters::Start(step.name, step.start);
    else
      Starters::Start(step.name);
  isManagerInited_ = true;
}

void GameManager::LaunchGame() {
  // The replacement also skips the analytics call below.
  if (launchInstead) return launchInstead();
  Starters::Start(AnalyticsEventConst::OpenAPP);  // the analytics service counts starts
  GameLaunchManager::Instance().LaunchGame();
}

void GameManager::Frame() {
  // Stored before the check, so DeltaTime() is current even while the managers aren't running.
  deltaTime_ = GetWorld().Delta();
  if (!isManagerInited_) return;
  MainThreadSychonizationManager::Instance().Update();
  ScreenManager::Instance().FollowWindow();
  GameSystemManager::Instance().Update(deltaTime_);
  UIModuleManager::Instance().Update(deltaTime_);
  updatePerSecondTimer_ += deltaTime_;
  // Fires at most once a frame. With frames of 0.4 s the timer reads 0.4, 0.8, 1.2: it fires at
  // 1.2 and restarts from 0, not from 0.2, so the ticks are at least a second apart and drift.
  if (updatePerSecondTimer_ < 1) return;
  GameSystemManager::Instance().UpdatePerSecond();
  UIModuleManager::Instance().UpdatePerSecond();
  updatePerSecondTimer_ = 0;  // the remainder is dropped
}

void GameManager::Physics() {
  fixedDeltaTime_ = GetWorld().Delta();
  if (!isManagerInited_) return;
  GameSystemManager::Instance().FixedUpdate(fixedDeltaTime_);
  UIModuleManager::Instance().FixedUpdate(fixedDeltaTime_);
}

// Runs the late updates, again with the systems before the modules, so that a module sees what the
// systems did in the same pass.
void GameManager::AfterFrame() {
  deltaTime_ = GetWorld().Delta();
  if (!isManagerInited_) return;
  GameSystemManager::Instance().LateUpdate(deltaTime_);
  UIModuleManager::Instance().LateUpdate(deltaTime_);
}

}  // namespace framework
