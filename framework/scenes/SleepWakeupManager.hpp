#pragma once
#include "framework/Singleton.hpp"

namespace framework {

/// Tells the game when it comes to the front or goes to the back, and saves this device's record before it is gone.
class SleepWakeupManager : public ComponentSingleton<SleepWakeupManager> {
 public:
  FIELDS(SleepWakeupManager)
  void Init() {}
  void Focus(bool focused) override;
  void Quit() override;
};

}  // namespace framework
