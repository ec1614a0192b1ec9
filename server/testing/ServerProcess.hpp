#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace server {

/// tessavin-server as a program of its own, beside the running one, on a free port.
class ServerProcess {
 public:
  explicit ServerProcess(std::filesystem::path data, std::vector<std::string> settings = {});
  ~ServerProcess();  ///< ends it politely
  void Kill();       ///< without a chance to save anything
  int Port() const { return port_; }
  int64_t Memory() const;  ///< bytes

 private:
  int program_ = 0;
  int port_ = 0;
};

}  // namespace server
