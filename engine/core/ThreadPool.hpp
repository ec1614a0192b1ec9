#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

/// Fork-join parallelism for work within a frame. The threads start on first use and sleep between frames.
class ThreadPool {
 public:
  /// Calls `job` once for each index below `count`, on the pool's threads and the caller's, and returns when all calls
  /// have ended. Jobs must not throw. For one calling thread at a time.
  void ForEach(size_t count, const std::function<void(size_t index)>& job);

 private:
  void Work(const std::stop_token& stop);
  void RunJobs();
  /// Spins for a moment, since waking a thread takes longer than many a job. Returns whether there are new jobs.
  bool WaitAwake() const;

  std::mutex mutex_;
  std::condition_variable_any wake_;
  const std::function<void(size_t)>* job_ = nullptr;
  std::atomic<ptrdiff_t> unclaimed_ = 0;  ///< a thread claims a job by decrementing it
  std::atomic<size_t> unfinished_ = 0;
  size_t count_ = 0;
  std::vector<std::jthread> threads_;  ///< last, so that they are joined before the other members end
};

}  // namespace engine
