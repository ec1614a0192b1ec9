#pragma once
#include "engine/core/Clock.hpp"
#include "engine/core/MainQueue.hpp"
#include "engine/host/HostOptions.hpp"
#include "engine/host/Script.hpp"
#include "engine/input/DeviceInput.hpp"
#include "engine/net/Http.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Display.hpp"
#include "engine/render/ShaderPrecompiler.hpp"
#include "engine/storage/KeyValueStore.hpp"
#include "engine/ui/elements/Screen.hpp"

namespace engine {

/// The main loop: one world with all engine services, in a window or headless.
///
///   ComponentTypes types;
///   Host::AddTypes(types);           // then those of the game
///   Host host(options, types);
///   host.GetWorld().EnterScene(...);
///   return host.Run();
///
/// Headless runs use a fixed time step and a manual clock. With a script they run as fast as the machine allows, but in
/// real time while waiting for I/O.
class Host {
 public:
  static void AddTypes(ComponentTypes& types);
  Host(const HostOptions& options, const ComponentTypes& types);  ///< throws when there is no display
  ~Host();
  Host(const Host&) = delete;

  World& GetWorld() { return *world_; }
  Script& GetScript() { return script_; }
  const HostOptions& Options() const { return options_; }

  int Run();  ///< runs the main loop; returns the exit code
  /// For tests: runs frames until these script steps are done. Returns the error, if any.
  [[nodiscard]] std::string RunSteps(const std::string& steps);
  void Quit(int code = 0);             ///< after this frame
  void Fail(const std::string& text);  ///< a fatal error: shows it to the player, and exits with code 1
  /// Saves a screenshot once nothing has been loading for `quietFrames` frames.
  void Capture(const std::filesystem::path& file, int quietFrames = 2);

  /// Predicates that are true while a server's answer is pending. File and HTTP requests are covered already.
  std::vector<std::function<bool()>> awaited;

 private:
  void AddSteps();
  void LoadScript();
  void Frame();
  void Finish();  ///< quits, after the screenshot if the options ask for one
  void ShowFailure();
  void ToggleFullScreen();  ///< and keeps the choice for the next start
  void UpdateScreen();
  void UpdateCapture();
  bool IsUnattended() const;  ///< headless, with a script to run or a screenshot to take
  bool IsWaitingForIo() const;
  float NextDeltaTime();

  const HostOptions options_;
  const ComponentTypes& types_;
  Resources resources_;
  KeyValueStore store_;
  std::unique_ptr<Display> display_;
  Screen screen_;
  Clock clock_;
  MainQueue queue_;
  Templates templates_;
  Http http_;
  std::unique_ptr<World> world_;
  std::unique_ptr<DeviceInput> device_;
  std::optional<ShaderPrecompiler> precompiler_;
  Script script_;

  std::filesystem::path capture_;  ///< the pending screenshot, if any
  int quietFrames_ = 0;
  int framesUntilCapture_ = 0;
  std::chrono::steady_clock::time_point lastFrame_ = std::chrono::steady_clock::now();
  bool isRunningSteps_ = false;
  bool isFinishing_ = false;
  std::optional<int> exitCode_;
  std::string failure_;
};

}  // namespace engine
