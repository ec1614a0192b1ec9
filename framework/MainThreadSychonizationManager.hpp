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
  void Init() override { mainThread_ = std::this_thread::get_id(); }
  void Post(std::function<void()> callback) {
    if (!callback) return;
    if (std::this_thread::get_id() == mainThread_) return callback();
    queue_.Post(std::move(callback));
  }
  void Update() { queue_.Run(); }  ///< what is posted meanwhile waits for the next frame

 private:
  std::thread::id mainThread_;
  engine::MainQueue queue_;
};

}  // namespace framework
