/*
 * Holds the current world and the list of clean-ups that singletons add to as they are created.
 */
#include "framework/Singleton.hpp"

#include <vector>

namespace framework {

namespace {

engine::World* gameWorld = nullptr;
std::mutex cleanUpsMutex;
std::vector<std::function<void()>> cleanUps;

}  // namespace

engine::World& GameWorld() {
  ENGINE_ASSERT(gameWorld);
  return *gameWorld;
}

void SetGameWorld(engine::World* world) {
  gameWorld = world;
}

void AtSingletonsEnd(std::function<void()> end) {
  const std::lock_guard lock(cleanUpsMutex);
  cleanUps.push_back(std::move(end));
}

void EndSingletons() {
  std::vector<std::function<void()>> all;
  {
    // The clean-ups run after the lock is released, so one may call AtSingletonsEnd without a
    // deadlock; its addition waits for the next EndSingletons.
    const std::lock_guard lock(cleanUpsMutex);
    all.swap(cleanUps);
  }
  while (!all.empty()) {
    all.back()();
    all.pop_back();
  }
}

}  // namespace framework
