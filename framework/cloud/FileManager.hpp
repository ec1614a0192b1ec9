#pragma once
#include <optional>
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// Reads and writes whole binary files. The folder argument includes its trailing separator.
class FileManager : public ManagerSingleton<FileManager> {
 public:
  /// Empty if the file doesn't exist. Throws if it exists but can't be read, so that the caller doesn't overwrite it.
  std::optional<std::string> LoadByte(const std::string& saveFolder, const std::string& fileName);
  /// Replaces the file atomically; throws on failure.
  void SaveBytes(const std::string& saveFolder, const std::string& fileName, const std::string& bytes);
};

}  // namespace framework
