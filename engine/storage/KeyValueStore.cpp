#include "engine/storage/KeyValueStore.hpp"

#include <nlohmann/json.hpp>

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

KeyValueStore::KeyValueStore(std::filesystem::path file) : file_(std::move(file)) {
  const std::optional<std::string> text = ReadFile(file_);
  if (!text) return;
  try {
    values_ = nlohmann::json::parse(*text).get<std::map<std::string, std::string>>();
  } catch (const nlohmann::json::exception& error) {
    LogError("backing up corrupt file " + file_.string() + ": " + error.what());
    std::error_code ignored;
    const std::filesystem::path damaged = std::filesystem::canonical(file_, ignored);  // a link to it stays
    std::filesystem::path backup = damaged;
    backup += ".damaged";
    std::filesystem::rename(damaged, backup, ignored);
  }
}

std::optional<std::string> KeyValueStore::Get(const std::string& key) const {
  const auto found = values_.find(key);
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

bool KeyValueStore::Set(const std::string& key, std::string value) {
  values_[key] = std::move(value);
  return Save();
}

bool KeyValueStore::Remove(const std::string& key) {
  return values_.erase(key) == 0 || Save();
}

bool KeyValueStore::Clear() {
  values_.clear();
  return Save();
}

bool KeyValueStore::Save() const {
  return WriteFile(file_, nlohmann::json(values_).dump(1, ' ', false, nlohmann::json::error_handler_t::replace), true);
}

}  // namespace engine
