#pragma once
#include <future>
#include <string>

#include "engine/assets/Resources.hpp"

namespace engine {

class Template;

/// A scene on its way: loaded in the background, then put in the place of the old one by its world.
class SceneLoad {
 public:
  SceneLoad(std::string path, Resources& resources);

  enum class State { Loading, Done, Failed };
  State GetState() const { return state_; }
  bool IsOver() const { return state_ != State::Loading; }
  bool IsReading() const;  ///< its files
  float Progress() const;  ///< 0 to 0.9 until the scene stands, then 1

  const std::string path;
  bool hold = false;  ///< while true, the loaded scene waits before it takes over

 private:
  friend class World;
  Resources& resources_;
  std::pair<int, int> countsBefore_;
  std::future<Asset<Template>> loading_;
  State state_ = State::Loading;
  mutable float told_ = 0;  ///< files turn up while others are read, and progress must not go back for that
};

}  // namespace engine
