#pragma once
#include "framework/Singleton.hpp"

namespace framework {

/// Broadcasts application pause and resume, and saves the preferences on pause and on quit.
class SleepWakeupManager : public ComponentSingleton<SleepWakeupManager> {
 public:
  FIELDS(SleepWakeupManager)
  void Init() {}
  void Focus(bool focused) override;
  void Quit() override;
};

}  // namespace framework
