#include "engine/core/MainQueue.hpp"

#include "engine/core/Log.hpp"

namespace engine {

void MainQueue::Post(std::function<void()> work) {
  const std::lock_guard lock(mutex_);
  waiting_.push_back(std::move(work));
}

void MainQueue::Run() {
  std::vector<std::function<void()>> batch;
  {
    const std::lock_guard lock(mutex_);
    batch.swap(waiting_);
  }
  for (const auto& work : batch) {
    try {
      work();
    } catch (const std::exception& error) {
      LogError(std::string("work for the main thread failed: ") + error.what());
    }
  }
}

}  // namespace engine
