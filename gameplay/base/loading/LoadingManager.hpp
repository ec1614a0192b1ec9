#pragma once
#include "engine/tween/Tweens.hpp"
#include "framework/Singleton.hpp"

namespace gameplay {

enum class LoadingType { FilmLoading = 0, LogoLoading, AllBlackTransit, GarageSceneLoading, RaceSceneLoading };

/// Opens and closes the screen that covers a scene change. The panel reads its look from here.
class LoadingManager : public framework::ManagerSingleton<LoadingManager> {
 public:
  void ShowLoading(LoadingType type);
  void CloseLoading(float delayTime);  ///< s of real time
  void CloseLoadingPanel();

  LoadingType CurrentLoadingType = LoadingType::FilmLoading;
  float LoadingProgress = 0;  ///< 0 to 1

  // The game doesn't use this yet.
  void SetLoadingProgress(float progress);

 private:
  engine::Playing pendingClose_;
};

}  // namespace gameplay
