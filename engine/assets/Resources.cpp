#include "engine/assets/Resources.hpp"

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

namespace {

/// What this thread is reading now, to notice files that need each other.
thread_local std::vector<std::string> reading;

}  // namespace

std::pair<std::filesystem::path, const Resources::Kind*> Resources::Find(std::type_index type,
                                                                         std::string_view path) const {
  const auto kinds = kinds_.find(type);
  ENGINE_ASSERT(kinds != kinds_.end());
  if (kinds != kinds_.end()) {
    std::error_code ignored;
    for (const Kind& kind : kinds->second) {
      std::filesystem::path file = folder_ / path;
      file += kind.ending;
      if (std::filesystem::is_regular_file(file, ignored)) return {file, &kind};
    }
  }
  return {};
}

std::shared_ptr<AssetBase> Resources::Load(std::type_index type, std::string_view path) {
  const Key key(type, path);
  {
    std::unique_lock lock(mutex_);
    while (true) {  // looks anew after each wait: the entry may have been released meanwhile
      const auto [entry, isNew] = entries_.try_emplace(key);
      if (isNew) break;
      if (!entry->second.loading) return entry->second.asset;
      if (std::find(reading.begin(), reading.end(), key.second) != reading.end()) {
        LogError(key.second + ": needs itself");
        return nullptr;
      }
      loaded_.wait(lock);
    }
    ++begun_;
  }
  reading.push_back(key.second);
  std::shared_ptr<AssetBase> asset = Read(type, key.second);
  reading.pop_back();
  if (asset) asset->path = key.second;
  {
    const std::lock_guard lock(mutex_);
    entries_[key] = {asset, false};
    ++ended_;
  }
  loaded_.notify_all();
  return asset;
}

std::shared_ptr<AssetBase> Resources::Read(std::type_index type, const std::string& path) {
  const auto [file, kind] = Find(type, path);
  const std::optional<std::string> bytes = kind ? ReadFile(file) : std::nullopt;
  if (!bytes) {
    LogWarning("there is no resource '" + path + "'");
    return nullptr;
  }
  Report report{path + kind->ending, {}};
  std::shared_ptr<AssetBase> asset;
  try {
    asset = kind->read(*bytes, report, *this);
  } catch (const std::exception& error) {
    report.lines.push_back(report.file + ": " + error.what());
  }
  for (const std::string& line : report.lines) LogError(line);
  const std::lock_guard lock(mutex_);
  faults_.insert(faults_.end(), report.lines.begin(), report.lines.end());
  return asset;
}

void Resources::ReleaseUnused() {
  const std::lock_guard lock(mutex_);
  const auto isUnused = [](const auto& entry) { return entry.second.asset.use_count() == 1; };
  while (std::erase_if(entries_, isUnused) > 0) continue;  // what fell away may have held others
}

void Resources::ForgetMissing() {
  const std::lock_guard lock(mutex_);
  std::erase_if(entries_, [](const auto& entry) { return !entry.second.asset && !entry.second.loading; });
}

std::pair<int, int> Resources::LoadCounts() const {
  const std::lock_guard lock(mutex_);
  return {begun_, ended_};
}

std::vector<std::string> Resources::Errors() const {
  const std::lock_guard lock(mutex_);
  return faults_;
}

}  // namespace engine
