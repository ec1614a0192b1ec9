#pragma once
#include "framework/Singleton.hpp"
#include "gameplay/developer/debug_overlay/LogConsole.hpp"
#include "gameplay/developer/debug_overlay/PerformanceMeters.hpp"

namespace gameplay {

/// Switches the log console and the meters of debug mode, and keeps the switches between runs. By default only the
/// console is on.
class RuntimeConsoleManager : public framework::ManagerSingleton<RuntimeConsoleManager> {
 public:
  void Init() override;
  void SwitchRuntimeConsole();
  void SwitchRuntimeMemory();
  void SwitchRuntimeFPS();

 private:
  engine::Ref<LogConsole> runtimeConsole_;
  engine::Ref<RuntimeHUDMemory> runtimeMemory_;
  engine::Ref<RuntimeHUDFPS> runtimeFPS_;
};

}  // namespace gameplay
