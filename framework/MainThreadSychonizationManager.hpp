#pragma once
#include <functional>
#include <thread>

#include "engine/core/MainQueue.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// Dispatches callbacks from worker threads to the main thread, at the start of the next frame. A callback posted from
/// the main thread runs immediately.
class MainThreadSychonizationManager : public ManagerSingleton<MainThreadSychonizationManager> {
 public:
  void Init() override { mainThread_ = std::this_thread::get_id(); }
  void Post(std::function<void()> callback) {
    if (!callback) return;
    if (std::this_thread::get_id() == mainThread_) return callback();
    queue_.Post(std::move(callback));
  }
  void Update() { queue_.Run(); }  ///< callbacks posted meanwhile wait for the next frame

 private:
  std::thread::id mainThread_;
  engine::MainQueue queue_;
};

}  // namespace framework
