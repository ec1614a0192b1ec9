#pragma once
#include <future>
#include <string>

#include "engine/assets/Resources.hpp"

namespace engine {

class Template;

/// An asynchronous scene load: the files are read on a worker thread, then the World swaps the scene in.
class SceneLoad {
 public:
  SceneLoad(std::string path, Resources& resources);

  enum class State { Loading, Done, Failed };
  State GetState() const { return state_; }
  bool IsOver() const { return state_ != State::Loading; }
  bool IsReading() const;  ///< the worker thread is still busy
  float Progress() const;  ///< 0 to 0.9 while loading, 1 once the scene is active

  const std::string path;
  bool hold = false;  ///< while true, the loaded scene isn't activated

 private:
  friend class World;
  Resources& resources_;
  std::pair<int, int> countsBefore_;
  std::future<Asset<Template>> loading_;
  State state_ = State::Loading;
  mutable float lastProgress_ = 0;  ///< keeps progress monotonic as more dependencies are discovered
};

}  // namespace engine
