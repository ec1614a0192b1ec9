#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace engine {

/// A persistent string-to-string map in a JSON file. Every change is on disk when the call returns.
class KeyValueStore {
 public:
  /// A corrupt file is renamed with the suffix ".damaged", and the store starts empty.
  explicit KeyValueStore(std::filesystem::path file);

  std::optional<std::string> Get(const std::string& key) const;
  bool Set(const std::string& key, std::string value);  ///< false if saving failed
  bool Remove(const std::string& key);
  bool Clear();

 private:
  bool Save() const;

  std::filesystem::path file_;
  std::map<std::string, std::string> values_;
};

}  // namespace engine
