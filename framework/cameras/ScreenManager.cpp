/*
 * Sets the scene's render size and the frame rate again after every scene load. Reduced values
 * apply only on the race track; other scenes get the full size and 60 frames per second. Init must
 * store the display size before the first refresh.
 */
#include "framework/cameras/ScreenManager.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/render/Renderer.hpp"
#include "framework/Settings.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void ScreenManager::Init() {
  LoadDefaultScreenInfo();
  Listen<&ScreenManager::OnSceneLoadFinish>(CoreMessageID::SceneLoadFinish, this);
}

// Must name the same method and message as Init to undo its registration.
void ScreenManager::Dispose() {
  Unlisten<&ScreenManager::OnSceneLoadFinish>(CoreMessageID::SceneLoadFinish, this);
}

void ScreenManager::OnSceneLoadFinish() {
  LogUtils::Info("场景加载结束，刷新分辨率及FPS");
  RefreshResolutionAndFPS();
}

void ScreenManager::RefreshResolutionAndFPS() {
  RefreshScreenResolution();
  RefreshFPS();
}

// Later refreshes scale this stored size rather than the last result, so reductions don't add up.
void ScreenManager::LoadDefaultScreenInfo() {
  const engine::Display& display = GameWorld().Get<engine::Display>();
  defaultScreenWidth_ = display.Width();
  defaultScreenHeight_ = display.Height();
}

void ScreenManager::RefreshScreenResolution() {
  constexpr float kFactors[] = {1, 0.5f, 0.25f};  // of ScreenResolution
  const bool race = AppSceneManager::Instance().IsInRaceTrack();
  // The setting's numeric value is the index, so it must lie between 0 and 2 and keep the order of
  // kFactors. A factor of 0.5 turns 1920 x 1080 into 960 x 540.
  const float factor = race ? kFactors[static_cast<int>(CurrentSettings().Resolution())] : 1;
  const int width = engine::RoundToInt(factor * static_cast<float>(defaultScreenWidth_));
  const int height = engine::RoundToInt(factor * static_cast<float>(defaultScreenHeight_));
  LogUtils::Blue("刷新屏幕分辨率, 比例, ", factor, "，screenWidth: ", width, ", screenHeight: ", height);
  GameWorld().Get<engine::Renderer>().SetSceneSize(width, height);
}

void ScreenManager::RefreshFPS() {
  const bool race = AppSceneManager::Instance().IsInRaceTrack();
  const int rate = race && CurrentSettings().FPS() == FPSType::FPS30 ? 30 : 60;
  GameWorld().Get<engine::Display>().frameRate = rate;
  LogUtils::Blue(race ? "赛车场景刷新帧率：" : "普通场景刷新帧率：", rate);
}

}  // namespace framework
