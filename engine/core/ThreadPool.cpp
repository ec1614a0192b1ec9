#include "engine/core/ThreadPool.hpp"

#include <algorithm>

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
    RunJobs();
    lock.lock();
  }
}

void ThreadPool::RunJobs() {
  for (ptrdiff_t left = unclaimed_--; left > 0; left = unclaimed_--) {
    (*job_)(count_ - static_cast<size_t>(left));
    --unfinished_;
  }
}

}  // namespace engine
