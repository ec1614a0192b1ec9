#pragma once
#include "framework/Singleton.hpp"

namespace framework {

/// Sets the 3D scene's render resolution and the frame rate: from the player's settings on race tracks, at full quality
/// elsewhere. The UI always renders at native resolution.
class ScreenManager : public ManagerSingleton<ScreenManager> {
 public:
  void Init() override;
  void Dispose() override;
  void OnSceneLoadFinish();
  void RefreshScreenResolution();
  void RefreshFPS();
  void RefreshResolutionAndFPS();
  void LoadDefaultScreenInfo();  ///< takes the current display size as the full resolution
  void FollowWindow();           ///< each frame: handles a resized desktop window

  // The game doesn't use these yet.
  int SceneWidth() const { return sceneWidth_; }  ///< pixels; 0 before the first scene
  int SceneHeight() const { return sceneHeight_; }

 private:
  void RefreshResolutionForRaceScene();
  void RefreshResolutionForNormalScene();
  void SetSceneSize(float factor);
  void SetFPSForRaceScene();
  void SetFPSForNormalScene();

  int sceneWidth_ = 0;
  int sceneHeight_ = 0;
  int defaultScreenWidth_ = 0;
  int defaultScreenHeight_ = 0;
};

}  // namespace framework
