#include "engine/core/ThreadPool.hpp"

#include <algorithm>
#include <chrono>

namespace engine {

void ThreadPool::ForEach(size_t count, const std::function<void(size_t)>& job) {
  constexpr size_t kMaxThreads = 8;  // more cost more to wake than they gain
  static const size_t cores = std::clamp<size_t>(std::thread::hardware_concurrency(), 1, kMaxThreads);
  while (threads_.size() + 1 < std::min(cores, count))
    threads_.emplace_back([this](const std::stop_token& stop) { Work(stop); });
  {
    const std::lock_guard lock(mutex_);
    job_ = &job;
    count_ = count;
    unfinished_ = count;
    unclaimed_ = static_cast<ptrdiff_t>(count);
  }
  if (count > 1) wake_.notify_all();
  RunJobs();
  while (unfinished_ > 0) std::this_thread::yield();  // the last jobs end sooner than a sleeping thread would wake
}

void ThreadPool::Work(const std::stop_token& stop) {
  std::unique_lock lock(mutex_);
  while (wake_.wait(lock, stop, [this] { return unclaimed_ > 0; })) {
    lock.unlock();
    do {
      RunJobs();
    } while (WaitAwake());
    lock.lock();
  }
}

bool ThreadPool::WaitAwake() const {
  constexpr std::chrono::microseconds kLongestGap{500};  // between the parts of a frame that run in parallel
  const auto end = std::chrono::steady_clock::now() + kLongestGap;
  while (unclaimed_ <= 0) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::yield();
  }
  return true;
}

void ThreadPool::RunJobs() {
  for (ptrdiff_t left = unclaimed_--; left > 0; left = unclaimed_--) {
    (*job_)(count_ - static_cast<size_t>(left));
    --unfinished_;
  }
}

}  // namespace engine
