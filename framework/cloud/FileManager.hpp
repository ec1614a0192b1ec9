#pragma once
#include <optional>
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// Whole files of bytes in a folder that the caller names with its final separator.
class FileManager : public ManagerSingleton<FileManager> {
 public:
  /// None when there is no such file; throws when there is one that can't be read, so that nobody writes over it.
  std::optional<std::string> LoadByte(const std::string& saveFolder, const std::string& fileName);
  /// The old file stays whole until the new one is; an error reaches the caller.
  void SaveBytes(const std::string& saveFolder, const std::string& fileName, const std::string& bytes);
};

}  // namespace framework
