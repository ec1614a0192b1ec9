#pragma once
#include "engine/core/Clock.hpp"
#include "engine/core/MainQueue.hpp"
#include "engine/host/HostOptions.hpp"
#include "engine/host/Script.hpp"
#include "engine/input/DeviceInput.hpp"
#include "engine/net/Http.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Display.hpp"
#include "engine/storage/KeyValueStore.hpp"
#include "engine/ui/Screen.hpp"

namespace engine {

/// The running program: one world with all services of the engine, in a window or without.
///
///   ComponentTypes types;
///   Host::AddTypes(types);           // then those of the game
///   Host host(options, types);
///   host.GetWorld().EnterScene(...);
///   return host.Run();
///
/// Headless runs use a fixed time step and a manual clock: they run as fast as the machine allows, but in real time
/// while waiting for I/O.
class Host {
 public:
  static void AddTypes(ComponentTypes& types);
  Host(const HostOptions& options, const ComponentTypes& types);  ///< throws when there is nothing to draw on
  ~Host();
  Host(const Host&) = delete;

  World& GetWorld() { return *world_; }
  Script& GetScript() { return script_; }
  const HostOptions& Options() const { return options_; }

  int Run();                           ///< until the end; gives the program's exit code
  void Quit(int code = 0);             ///< after this frame
  void Fail(const std::string& text);  ///< the game can't go on: tells the player why, and ends with code 1
  /// Saves a screenshot once nothing has been loading for `quietFrames` frames.
  void Capture(const std::filesystem::path& file, int quietFrames = 2);

  /// Says true while an answer of a server or of another program is awaited; files and web servers are known already.
  std::vector<std::function<bool()>> awaited;

 private:
  void AddSteps();
  void LoadScript();
  void Frame();
  void End();  ///< as the options say: at once, or with a picture
  void ShowFailure();
  void FollowScreen();
  bool IsUnattended() const;  ///< it has no window, and something to do by itself
  bool IsAwaiting() const;
  float NextFrameLength();
  void FollowCapture();

  const HostOptions options_;
  const ComponentTypes& types_;
  std::unique_ptr<Display> display_;
  Screen screen_;
  Clock clock_;
  MainQueue queue_;
  Resources resources_;
  Templates templates_;
  KeyValueStore store_;
  Http http_;
  std::unique_ptr<World> world_;
  std::unique_ptr<DeviceInput> device_;
  Script script_;

  std::filesystem::path capture_;  ///< none: nothing is to be written
  int quietFrames_ = 0, captureIn_ = 0;
  std::chrono::steady_clock::time_point lastFrame_ = std::chrono::steady_clock::now();
  bool isEnding_ = false;
  std::optional<int> exitCode_;
  std::string failure_;
};

}  // namespace engine
