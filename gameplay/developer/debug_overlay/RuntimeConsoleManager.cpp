/*
 * Creates the console, memory meter and frame rate meter on one object and turns them on or off
 * from stored switches. A Switch method flips the component first and then stores the resulting
 * state, so that the next Init restores it. Init must run before the Switch methods, which
 * dereference the components.
 */
#include "gameplay/developer/debug_overlay/RuntimeConsoleManager.hpp"

#include "engine/storage/KeyValueStore.hpp"

namespace gameplay {

namespace {

// This switch is stored inverted, unlike the two others, so that the console is on unless "1" was
// written.
constexpr const char* kDisableRuntimeConsoleKey = "DisableRuntimeConsoleKey";
constexpr const char* kEnableRuntimeMemoryKey = "EnableRuntimeMemoryKey";
constexpr const char* kEnableRuntimeFPSKey = "EnableRuntimeFPSKey";

bool ReadSwitch(const char* key) {
  // Any value other than "1" counts as off.
  return framework::GameWorld().Get<engine::KeyValueStore>().Get(key) == "1";
}

void WriteSwitch(const char* key, bool isSet) {
  framework::GameWorld().Get<engine::KeyValueStore>().Set(key, isSet ? "1" : "0");
}

/// Returns the new state.
bool ToggleEnabled(engine::Component& overlay) {
  overlay.SetEnabled(!overlay.IsEnabled());
  return overlay.IsEnabled();
}

}  // namespace

void RuntimeConsoleManager::Init() {
  engine::Object& owner = framework::GameWorld().Create("DebugOverlays");
  // The references are set once, in Init, so their object has to outlast a change of scene.
  owner.survivesScenes = true;
  runtimeConsole_ = owner.Add<LogConsole>();
  runtimeConsole_->SetEnabled(!ReadSwitch(kDisableRuntimeConsoleKey));
  runtimeMemory_ = owner.Add<RuntimeHUDMemory>();
  runtimeMemory_->SetEnabled(ReadSwitch(kEnableRuntimeMemoryKey));
  runtimeFPS_ = owner.Add<RuntimeHUDFPS>();
  runtimeFPS_->SetEnabled(ReadSwitch(kEnableRuntimeFPSKey));
}

void RuntimeConsoleManager::SwitchRuntimeConsole() {
  // Toggling the console on returns true, which is negated and stored as "0" under the disabling
  // key.
  WriteSwitch(kDisableRuntimeConsoleKey, !ToggleEnabled(*runtimeConsole_));
}

void RuntimeConsoleManager::SwitchRuntimeMemory() {
  WriteSwitch(kEnableRuntimeMemoryKey, ToggleEnabled(*runtimeMemory_));
}

void RuntimeConsoleManager::SwitchRuntimeFPS() {
  WriteSwitch(kEnableRuntimeFPSKey, ToggleEnabled(*runtimeFPS_));
}

}  // namespace gameplay
