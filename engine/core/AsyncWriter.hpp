#pragma once
#include <memory>
#include <string>
#include <thread>

namespace engine {

/// Writes lines on a thread of its own, because a write waits for as long as nobody takes the output: after Ctrl+S,
/// while `screen` is scrolled back, or when a pipe isn't read.
class AsyncWriter {
 public:
  explicit AsyncWriter(int file);  ///< a file descriptor, which must stay open
  ~AsyncWriter();                  ///< flushes

  /// Thread-safe. Once megabytes wait, further lines are left out, and a note tells how many.
  void Write(std::string_view line);
  /// Waits until all is written, but no longer than a second.
  void Flush();

 private:
  struct Queue;
  const std::shared_ptr<Queue> queue_;
  std::jthread thread_;
};

}  // namespace engine
