#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace server {

/// Runs tessavin-server as a child process on a free port.
class ServerProcess {
 public:
  /// `maxFiles` limits its file descriptors; 0 leaves the system's limit. `log` is the file descriptor for its log; -1
  /// drops it.
  explicit ServerProcess(std::filesystem::path data, std::vector<std::string> settings = {}, int maxFiles = 0,
                         int log = -1);
  ~ServerProcess();  ///< stops it
  bool Stop();       ///< SIGTERM; returns false if it had to be killed after ten seconds
  void Kill();       ///< SIGKILL
  int Port() const { return port_; }
  int64_t Memory() const;  ///< resident set size in bytes

 private:
  int pid_ = 0;
  int port_ = 0;
};

}  // namespace server
