#pragma once
#include <functional>
#include <mutex>
#include <vector>

namespace engine {

/// A thread-safe queue of callbacks for the main thread (network responses, loaded files). Drained once per frame.
class MainQueue {
 public:
  void Post(std::function<void()> callback);
  /// Runs the queued callbacks in order; those posted meanwhile wait for the next call. An exception is logged and
  /// doesn't affect the other callbacks.
  void Run();

 private:
  std::mutex mutex_;
  std::vector<std::function<void()>> pending_;
};

}  // namespace engine
