#pragma once
#include "engine/audio/AudioListener.hpp"
#include "engine/render/Camera.hpp"
#include "framework/Singleton.hpp"
#include "framework/constants/ScreenConst.hpp"

namespace framework {

/// Owns the base camera, which clears the screen to black behind every scene, and its audio listener. Scenes with their
/// own listener disable this one.
class CameraManager : public ComponentSingleton<CameraManager> {
 public:
  FIELDS(CameraManager)
  void Init();
  void Adaptive();         ///< fits the projection to the aspect ratio
  float Get3DFOV() const;  ///< vertical field of view, in degrees
  void SetAudioListenerActive(bool isActive);
  void SetLowPassEffect() {}  ///< panels request it, but no filter is applied
  void RemoveLowPassEffect() {}

  engine::Camera* MainCamera() const { return mainCamera_.Get(); }
  bool isOrthographic = true;
  float orthographicSize = ScreenConst::OrthographicSize_1280H;  ///< half the height of a 16:9 screen

 private:
  engine::Ref<engine::Camera> mainCamera_;
  engine::Ref<engine::AudioListener> audioListener_;
};

}  // namespace framework
