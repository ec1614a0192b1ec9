/*
 * Hands callbacks from the threads that post them to the one that calls Run.
 */
#include "engine/core/MainQueue.hpp"

#include "engine/core/Log.hpp"

namespace engine {

void MainQueue::Post(std::function<void()> callback) {
  const std::lock_guard lock(mutex_);
  pending_.push_back(std::move(callback));
}

void MainQueue::Run() {
  std::vector<std::function<void()>> batch;
  {
    const std::lock_guard lock(mutex_);
    // Taking the whole queue at once frees the lock before the callbacks run, so they may call
    // Post themselves.
    batch.swap(pending_);
  }
  for (const auto& callback : batch) {
    try {
      callback();
    } catch (const std::exception& error) {
      LogError(std::string("a main-thread callback failed: ") + error.what());
    }
  }
}

}  // namespace engine
