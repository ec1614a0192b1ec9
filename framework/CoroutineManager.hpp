#pragma once
#include "framework/Singleton.hpp"

namespace framework {

/// Runs coroutines that outlive a scene.
class CoroutineManager : public ComponentSingleton<CoroutineManager> {
 public:
  FIELDS(CoroutineManager)
  engine::Running StartRoutine(engine::Task task) { return Run(std::move(task)); }
  void StopRoutine(const engine::Running& task) { Stop(task); }

  // The game doesn't use this yet.
  void StopAllRoutine() { StopTasks(); }
};

}  // namespace framework
