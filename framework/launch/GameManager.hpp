#pragma once
#include <functional>

#include "framework/CoroutineManager.hpp"

namespace framework {

/// The one object of the first scene. Starts every manager in its order, launches the game, and then leads the main
/// loop: work from other threads, the game systems, the screens, and once a second both again.
class GameManager : public ComponentSingleton<GameManager> {
 public:
  FIELDS(GameManager)

  void Wake() override;
  void Start() override;
  void Frame() override;
  void Physics() override;
  void AfterFrame() override;

  bool IsManagerInited() const { return isManagerInited_; }
  float DeltaTime() const { return deltaTime_; }                        ///< s, of the last frame
  float FixedDeltaTime() const { return fixedDeltaTime_; }              ///< s, of the last physics step
  float UpdatePerSecondTimer() const { return updatePerSecondTimer_; }  ///< s towards the next such step

  static inline std::function<void()> launchInstead;  ///< follows the managers' start; none: the launch for players

 private:
  void InitAppConst();
  void InitDebugTools();
  void InitManagers();
  void LaunchGame();

  bool isManagerInited_ = false;
  float deltaTime_ = 0, fixedDeltaTime_ = 0;
  float updatePerSecondTimer_ = 0;
};

}  // namespace framework
