#pragma once
#include "engine/audio/AudioListener.hpp"
#include "engine/render/Camera.hpp"
#include "framework/Singleton.hpp"
#include "framework/constants/ScreenConst.hpp"

namespace framework {

/// Owns the base camera, which draws black behind every scene, and the listener that it carries. Scenes with a listener
/// of their own switch this one off.
class CameraManager : public ComponentSingleton<CameraManager> {
 public:
  FIELDS(CameraManager)
  void Init();
  void Adaptive();         ///< fits the projection to the screen's shape
  float Get3DFOV() const;  ///< degrees, from top to bottom
  void SetAudioListenerActive(bool isActive);
  void SetLowPassEffect() {}  ///< panels ask for it; the music stays clear
  void RemoveLowPassEffect() {}

  engine::Camera* MainCamera() const { return mainCamera_.Get(); }
  bool isOrthographic = true;
  float orthographicSize = ScreenConst::OrthographicSize_1280H;  ///< half the height of a 16:9 screen

 private:
  engine::Ref<engine::Camera> mainCamera_;
  engine::Ref<engine::AudioListener> audioListener_;
};

}  // namespace framework
