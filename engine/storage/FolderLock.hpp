#pragma once
#include <chrono>
#include <filesystem>

namespace engine {

/// Keeps other processes from using a folder at the same time, by an advisory lock on the file "lock" in it. The system
/// releases it when the process ends, however it ends.
class FolderLock {
 public:
  /// Waits that long for another process, which may be about to quit.
  FolderLock(const std::filesystem::path& folder, std::chrono::milliseconds patience);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;

  /// Another process has the folder. False also where locks don't work, such as on a read-only disk.
  bool IsTaken() const { return isTaken_; }

 private:
  int file_ = -1;
  bool isTaken_ = false;
};

}  // namespace engine
