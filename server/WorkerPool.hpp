#pragma once
#include <asio.hpp>
#include <atomic>
#include <optional>
#include <stdexcept>
#include <string>
#include <unordered_map>

#include "server/Settings.hpp"

namespace server {

/// A job wasn't run. The dispatcher turns this into a rejection that asks the player to try again.
struct ServerBusy : std::runtime_error {
  ServerBusy() : std::runtime_error("The server is busy. Please try again.") {}
};

/// Runs blocking jobs on a thread pool, first come first served, and resumes the caller on the I/O thread. The queue
/// has room for every connection, so that all players can log in after a restart, but each client address gets only a
/// quota. Call it from the I/O thread only.
class WorkerPool {
 public:
  /// The threads start with the first job.
  WorkerPool(unsigned threadCount, const Settings& settings) : threadCount_(threadCount), settings_(settings) {}

  /// Throws ServerBusy if the queue has no room for a job from this address.
  void RequireRoom(const std::string& address) const;

  /// Throws ServerBusy if there is no room, or if the pool is cancelled before the job starts.
  template <class Job>
  asio::awaitable<std::invoke_result_t<Job>> Run(std::string address, Job job) {
    const Reservation reservation(*this, std::move(address));
    if (!threads_) threads_.emplace(threadCount_);
    auto result = co_await asio::co_spawn(*threads_, Execute(std::move(job)), asio::use_awaitable);
    co_return result;
  }

  /// Skips all jobs that haven't started, so that a shutdown doesn't wait for a long queue.
  void Cancel() { isCancelled_ = true; }

 private:
  /// Counts one job against the limits during its lifetime.
  class Reservation {
   public:
    Reservation(WorkerPool& pool, std::string address);
    ~Reservation();
    Reservation(const Reservation&) = delete;

   private:
    WorkerPool& pool_;
    const std::string address_;
  };

  template <class Job>
  asio::awaitable<std::invoke_result_t<Job>> Execute(Job job) {
    if (isCancelled_) throw ServerBusy();
    co_return job();
  }

  const unsigned threadCount_;
  const Settings& settings_;
  int jobs_ = 0;  ///< queued or running
  std::unordered_map<std::string, int> jobsByAddress_;
  std::atomic<bool> isCancelled_ = false;
  std::optional<asio::thread_pool> threads_;
};

}  // namespace server
