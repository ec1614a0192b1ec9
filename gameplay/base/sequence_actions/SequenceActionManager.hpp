#pragma once
#include <functional>
#include <map>

#include "framework/Singleton.hpp"

namespace gameplay {

enum class SequenceGroupType { LaunchEnterHallPopupPanel = 0, RaceFinishBackToHallPopupPanel };

/// Runs a group's actions one after another, lowest priority first and equal ones in the order of registration. Each
/// action lets the next one run by calling the continuation that Register returned.
class SequenceActionManager : public framework::ManagerSingleton<SequenceActionManager> {
 public:
  using Action = std::function<void()>;

  std::function<void(SequenceGroupType)> Register(SequenceGroupType group, int priority, Action action) {
    registered_[group].emplace(priority, std::move(action));
    return WhileAlive([this](SequenceGroupType finished) { ExecuteNextSequenceAction(finished); });
  }
  void ExecuteNextSequenceAction(SequenceGroupType group) {
    Queue& queue = remaining_[group];
    if (queue.empty()) return;
    if (const Action action = queue.extract(queue.begin()).mapped()) action();
  }

  // The game doesn't use this yet.

  /// Replaces what is left of an earlier run.
  void StartSequenceAction(SequenceGroupType group) {
    remaining_[group] = registered_[group];
    ExecuteNextSequenceAction(group);
  }

 private:
  using Queue = std::multimap<int, Action>;
  std::map<SequenceGroupType, Queue> registered_;
  std::map<SequenceGroupType, Queue> remaining_;
};

}  // namespace gameplay
