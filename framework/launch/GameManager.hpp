#pragma once
#include <functional>

#include "framework/CoroutineManager.hpp"

namespace framework {

/// The game's entry point and the only object of the first scene. Starts the managers in order, launches the game, then
/// ticks the main-thread queue, the game systems and the screens.
class GameManager : public ComponentSingleton<GameManager> {
 public:
  FIELDS(GameManager)

  void Wake() override;
  void Start() override;
  void Frame() override;
  void Physics() override;
  void AfterFrame() override;

  static inline std::function<void()> launchInstead;  ///< replaces the normal launch when set

  // The game doesn't use these yet.
  bool IsManagerInited() const { return isManagerInited_; }
  float DeltaTime() const { return deltaTime_; }                        ///< s, of the last frame
  float FixedDeltaTime() const { return fixedDeltaTime_; }              ///< s, of the last physics step
  float UpdatePerSecondTimer() const { return updatePerSecondTimer_; }  ///< s since the last such tick

 private:
  void InitAppConst();
  void InitDebugTools();
  void InitManagers();
  void LaunchGame();

  bool isManagerInited_ = false;
  float deltaTime_ = 0;
  float fixedDeltaTime_ = 0;
  float updatePerSecondTimer_ = 0;
};

}  // namespace framework
