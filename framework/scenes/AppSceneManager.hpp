#pragma once
#include <functional>
#include <string>

#include "framework/Singleton.hpp"
#include "records/Enumerations.hpp"
#include "records/Tables.pb.h"

namespace framework {

/// Switches scenes: closes all panels, sends "SceneExit", loads the new scene asynchronously and sends
/// "SceneLoadFinish". Further requests wait for the running one, and are served in their order.
class AppSceneManager : public ComponentSingleton<AppSceneManager> {
 public:
  FIELDS(AppSceneManager)
  using SceneID = records::SceneID;
  using Progress = std::function<void(float)>;

  /// `finish` runs once, when the scene is active; immediately if it already is. `progress` gets values below 1.
  void EnterScene(SceneID scene, std::function<void()> finish = {}, Progress progress = {});

  const records::SceneConfig* CurrentSceneConfig() const { return current_; }  ///< also while it loads
  bool IsSceneLoading() const { return isSceneLoading_; }
  bool IsInRaceTrack() const;  ///< the current scene is a track
  bool IsInRace() const;       ///< it is a track, or the result of a race

  // The game doesn't use this yet.
  const records::SceneConfig* LastSceneConfig() const { return last_; }

 private:
  engine::Task Change(SceneID scene, std::function<void()> finish, Progress progress);
  engine::Task Load(std::string path, std::function<void()> finish, Progress progress);
  /// Shows a warning, then falls back to the world scene so that the player isn't stuck.
  void Fail(const std::string& reason);

  const records::SceneConfig* current_ = nullptr;
  const records::SceneConfig* last_ = nullptr;
  bool isSceneLoading_ = false;
  int lastRequest_ = 0;
  int lastServed_ = 0;
};

}  // namespace framework
