#pragma once
#include <functional>
#include <string>

#include "framework/Singleton.hpp"
#include "records/Enumerations.hpp"
#include "records/Tables.pb.h"

namespace framework {

/// Changes from one scene to another: closes all panels, announces the scene that goes ("SceneExit"), loads the new one
/// in the background and announces it ("SceneLoadFinish"). One change at a time, further ones wait.
class AppSceneManager : public ComponentSingleton<AppSceneManager> {
 public:
  FIELDS(AppSceneManager)
  using SceneID = records::SceneID;
  using Progress = std::function<void(float)>;

  /// `finish` runs once, when the scene stands; at once when it is the current one. `progress` sees values below 1.
  void EnterScene(SceneID scene, std::function<void()> finish = {}, Progress progress = {});

  const records::SceneConfig* CurrentSceneConfig() const { return current_; }  ///< also while it loads
  const records::SceneConfig* LastSceneConfig() const { return last_; }
  bool IsSceneLoading() const { return isSceneLoading_; }
  bool IsInRaceTrack() const;  ///< the current scene is a track

 private:
  engine::Task Change(SceneID scene, std::function<void()> finish, Progress progress);
  engine::Task Load(std::string path, std::function<void()> finish, Progress progress);
  /// Leaves the player where something can be done: in the world scene, after a warning.
  void Fail(const std::string& reason);

  const records::SceneConfig* current_ = nullptr;
  const records::SceneConfig* last_ = nullptr;
  bool isSceneLoading_ = false;
};

}  // namespace framework
