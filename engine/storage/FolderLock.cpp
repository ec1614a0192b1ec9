#include "engine/storage/FolderLock.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace engine {

FolderLock::FolderLock(const std::filesystem::path& folder, std::chrono::milliseconds patience) {
  constexpr std::chrono::milliseconds kPause(50);
  std::error_code ignored;
  std::filesystem::create_directories(folder, ignored);
  file_ = open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file_ < 0) return;
  const auto end = std::chrono::steady_clock::now() + patience;
  do {
    isTaken_ = flock(file_, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (isTaken_) std::this_thread::sleep_for(kPause);
  } while (isTaken_ && std::chrono::steady_clock::now() < end);
}

FolderLock::~FolderLock() {
  if (file_ >= 0) close(file_);
}

}  // namespace engine
