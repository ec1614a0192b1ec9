#pragma once
#include <functional>
#include <thread>

#include "engine/core/MainQueue.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// The way for other threads to the main one: what they post runs there at the start of the next frame. Posted from the
/// main thread itself it runs at once.
class MainThreadSychonizationManager : public ManagerSingleton<MainThreadSychonizationManager> {
 public:
  void Init() override {
    mainThread_ = std::this_thread::get_id();
    queue_ = &GameWorld().Get<engine::MainQueue>();
  }
  void Post(std::function<void()> callback) {
    if (std::this_thread::get_id() != mainThread_)
      queue_->Post(std::move(callback));
    else if (callback)
      callback();
  }

 private:
  std::thread::id mainThread_;
  engine::MainQueue* queue_ = nullptr;
};

}  // namespace framework
