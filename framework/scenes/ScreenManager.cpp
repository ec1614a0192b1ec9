#include "framework/scenes/ScreenManager.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/render/Renderer.hpp"
#include "framework/Settings.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/ScreenUtils.hpp"

namespace framework {

static float RenderScaleOf(ScreenResolution resolution) {
  switch (resolution) {
    case ScreenResolution::Low: return 0.25f;
    case ScreenResolution::Medium: return 0.5f;
    default: return 1;
  }
}

void ScreenManager::Init() {
  LoadDefaultScreenInfo();
  Listen<&ScreenManager::OnSceneLoadFinish>(CoreMessageID::SceneLoadFinish, this);
}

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

void ScreenManager::LoadDefaultScreenInfo() {
  const engine::Display& display = GameWorld().Get<engine::Display>();
  defaultScreenWidth_ = display.Width();
  defaultScreenHeight_ = display.Height();
}

void ScreenManager::FollowWindow() {
  const engine::Display& display = GameWorld().Get<engine::Display>();
  if (display.Width() == defaultScreenWidth_ && display.Height() == defaultScreenHeight_) return;
  LoadDefaultScreenInfo();
  RefreshScreenResolution();
  CameraManager::Instance().Adaptive();
  ScreenUtils::AdptiveCanvas(*UICanvasManager::Instance().Canvas()->gameObject);
}

void ScreenManager::RefreshScreenResolution() {
  if (AppSceneManager::Instance().IsInRaceTrack())
    RefreshResolutionForRaceScene();
  else
    RefreshResolutionForNormalScene();
}

void ScreenManager::RefreshResolutionForRaceScene() {
  const float factor = RenderScaleOf(CurrentSettings().Resolution());
  SetSceneSize(factor);
  const engine::Display& display = GameWorld().Get<engine::Display>();
  LogUtils::Blue("刷新屏幕分辨率, 比例, ", factor, "，screenWidth: ", sceneWidth_, ", screenHeight: ", sceneHeight_,
                 ", 设备分辨率：", display.Width(), "x", display.Height());
}

void ScreenManager::RefreshResolutionForNormalScene() {
  SetSceneSize(1);
  const engine::Display& display = GameWorld().Get<engine::Display>();
  LogUtils::Blue("刷新屏幕分辨率, screenWidth: ", sceneWidth_, ", screenHeight: ", sceneHeight_, ", 设备分辨率：",
                 display.Width(), "x", display.Height());
}

void ScreenManager::SetSceneSize(float factor) {
  sceneWidth_ = engine::RoundToInt(factor * static_cast<float>(defaultScreenWidth_));
  sceneHeight_ = engine::RoundToInt(factor * static_cast<float>(defaultScreenHeight_));
  GameWorld().Get<engine::Renderer>().SetSceneSize(sceneWidth_, sceneHeight_);
}

void ScreenManager::RefreshFPS() {
  if (AppSceneManager::Instance().IsInRaceTrack())
    SetFPSForRaceScene();
  else
    SetFPSForNormalScene();
}

void ScreenManager::SetFPSForRaceScene() {
  int& rate = GameWorld().Get<engine::Display>().frameRate;
  rate = CurrentSettings().FPS() == FPSType::FPS30 ? 30 : 60;
  LogUtils::Blue("赛车场景刷新帧率：", rate);
}

void ScreenManager::SetFPSForNormalScene() {
  int& rate = GameWorld().Get<engine::Display>().frameRate;
  rate = 60;
  LogUtils::Blue("普通场景刷新帧率：", rate);
}

}  // namespace framework
