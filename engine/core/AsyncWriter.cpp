#include "engine/core/AsyncWriter.hpp"

#include <poll.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <utility>

namespace engine {

/// Shared with the thread, which may hang in a write until the program ends.
struct AsyncWriter::Queue {
  std::mutex mutex;
  std::condition_variable_any changed;
  std::string waiting;
  int leftOut = 0;  ///< lines since the last one that waits
  bool isWriting = false;

  void Run(int file, const std::stop_token& stop);
};

/// Returns early if nobody can read the text any more.
static void WriteAll(int file, std::string_view text) {
  while (!text.empty()) {
    const ssize_t count = write(file, text.data(), text.size());
    if (count >= 0) {
      text.remove_prefix(count);
    } else if (errno == EAGAIN) {  // another program has made the terminal non-blocking
      pollfd event{file, POLLOUT, 0};
      poll(&event, 1, -1);
    } else {
      return;
    }
  }
}

/// Pauses after each write, because being woken for every single line would cost more than writing it.
void AsyncWriter::Queue::Run(int file, const std::stop_token& stop) {
  constexpr std::chrono::milliseconds kPause{1};
  std::unique_lock lock(mutex);
  while (changed.wait(lock, stop, [this] { return !waiting.empty(); })) {
    const std::string text = std::exchange(waiting, {});
    isWriting = true;
    lock.unlock();
    WriteAll(file, text);
    std::this_thread::sleep_for(kPause);
    lock.lock();
    isWriting = false;
    changed.notify_all();
  }
}

AsyncWriter::AsyncWriter(int file) : queue_(std::make_shared<Queue>()) {
  // The thread blocks all signals, so that other threads receive them, and a closed pipe is only an error.
  sigset_t all;
  sigset_t before;
  sigfillset(&all);
  pthread_sigmask(SIG_SETMASK, &all, &before);
  thread_ = std::jthread([file, queue = queue_](const std::stop_token& stop) { queue->Run(file, stop); });
  pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

AsyncWriter::~AsyncWriter() {
  Flush();
  thread_.request_stop();
  thread_.detach();
}

void AsyncWriter::Write(std::string_view line) {
  constexpr size_t kMaxWaiting = 4'000'000;
  const std::lock_guard lock(queue_->mutex);
  if (queue_->waiting.size() > kMaxWaiting) {
    ++queue_->leftOut;
    return;
  }
  if (const int gap = std::exchange(queue_->leftOut, 0))
    queue_->waiting += "(" + std::to_string(gap) + " lines were left out here)\n";
  queue_->waiting.append(line) += '\n';
  queue_->changed.notify_all();
}

void AsyncWriter::Flush() {
  std::unique_lock lock(queue_->mutex);
  queue_->changed.wait_for(lock, std::chrono::seconds(1),
                           [this] { return queue_->waiting.empty() && !queue_->isWriting; });
}

}  // namespace engine
