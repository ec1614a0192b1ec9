#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace engine {

/// Small texts by name that outlive the program. Every change is on disk when the call returns.
class KeyValueStore {
 public:
  /// A damaged file is set aside with ".damaged" behind its name, and the store begins empty.
  explicit KeyValueStore(std::filesystem::path file);

  std::optional<std::string> Get(const std::string& key) const;
  bool Set(const std::string& key, std::string value);  ///< false when it couldn't be written
  bool Remove(const std::string& key);

 private:
  bool Save() const;

  std::filesystem::path file_;
  std::map<std::string, std::string> values_;
};

}  // namespace engine
