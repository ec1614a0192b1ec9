/*
 * Builds the base camera and its audio listener in code and fits the projection to the display.
 * Init must run before SetAudioListenerActive, which uses the listener unchecked, whereas Adaptive
 * does nothing without a camera.
 */
#include "framework/cameras/CameraManager.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/render/Display.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void CameraManager::Init() {
  engine::Object& object = GetObject().AddChild("UICamera");
  object.tag = "Untagged";  // never the scene's main camera
  object.SetLocalPosition(CameraConst::MainCameraPos);
  audioListener_ = object.Add<engine::AudioListener>();
  engine::Camera& camera = object.Add<engine::Camera>();
  camera.depth = CameraConst::MainDepth;
  camera.clear = engine::Camera::Clear::Color;
  // With no layers the camera draws no objects and only clears.
  camera.layers = 0;
  mainCamera_ = camera;
  Adaptive();
}

void CameraManager::Adaptive() {
  if (!mainCamera_) return;
  const engine::Display& display = GetWorld().Get<engine::Display>();
  // Above 1 on screens narrower than 16:9: 1600 x 1200 gives 1200 / (0.5625 * 1600) = 1.33, so the
  // orthographic size grows by a third.
  const float narrower =
      static_cast<float>(display.Height()) / (ScreenConst::StandardAspectRatio * static_cast<float>(display.Width()));
  mainCamera_->orthographic = isOrthographic;
  mainCamera_->size = orthographicSize * std::max(1.0f, narrower);  // the width of a 16:9 screen stays visible
  mainCamera_->fieldOfView = Get3DFOV();
}

float CameraManager::Get3DFOV() const {
  constexpr float kReferenceFieldOfView = 60;  // degrees, at 16:9
  const engine::Display& display = GetWorld().Get<engine::Display>();
  const float width = static_cast<float>(display.Width());
  const float height = static_cast<float>(display.Height());
  const bool narrow = height / width > ScreenConst::StandardAspectRatio;
  // For a 1920 x 1080 standard, a 1600 x 1200 display gives 1920 / 1600 * 1200 = 1440 units and
  // thus 80 degrees. Screens of 16:9 or wider keep 60.
  const float units = narrow ? static_cast<float>(engine::RoundToInt(ScreenConst::StandardWidth / width * height))
                             : ScreenConst::StandardHeight;
  return units / ScreenConst::StandardHeight * kReferenceFieldOfView;
}

void CameraManager::SetAudioListenerActive(bool isActive) {
  LogUtils::Info("设置AudioListener激活：", isActive);
  audioListener_->SetEnabled(isActive);
}

}  // namespace framework
