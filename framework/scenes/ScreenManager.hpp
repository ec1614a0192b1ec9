#pragma once
#include "framework/Singleton.hpp"

namespace framework {

/// Sets how finely and how often the 3D scene is drawn: on race tracks as the player's settings say, elsewhere fully.
/// The interface keeps the screen's own resolution.
class ScreenManager : public ManagerSingleton<ScreenManager> {
 public:
  void Init() override;
  void Dispose() override;
  void OnSceneLoadFinish();
  void RefreshScreenResolution();
  void RefreshFPS();
  void RefreshResolutionAndFPS();
  void LoadDefaultScreenInfo();  ///< the screen as it is now counts as the full resolution
  void FollowWindow();           ///< each frame: on a desktop the player may give the screen another size

  int SceneWidth() const { return sceneWidth_; }  ///< pixels; 0 before the first scene
  int SceneHeight() const { return sceneHeight_; }

 private:
  void RefreshResolutionForRaceScene();
  void RefreshResolutionForNormalScene();
  void SetSceneSize(float factor);
  void SetFPSForRaceScene();
  void SetFPSForNormalScene();

  int sceneWidth_ = 0, sceneHeight_ = 0;
  int defaultScreenWidth_ = 0, defaultScreenHeight_ = 0;
};

}  // namespace framework
