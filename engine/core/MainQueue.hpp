#pragma once
#include <functional>
#include <mutex>
#include <vector>

namespace engine {

/// Work for the main thread, from any thread: answers of the network, loaded files. Emptied once a frame.
class MainQueue {
 public:
  void Post(std::function<void()> work);
  /// Runs what is there in order; what that adds waits for the next call. An error ends one piece of work only.
  void Run();

 private:
  std::mutex mutex_;
  std::vector<std::function<void()>> waiting_;
};

}  // namespace engine
