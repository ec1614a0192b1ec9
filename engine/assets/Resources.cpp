/*
 * Finds, loads and caches assets, keyed by type and path. The first thread to ask for a key
 * inserts an entry marked as loading and reads the file without holding the mutex; other threads
 * wait on loaded_ until the entry is filled. Loaders may call Load again for assets they depend
 * on, and loadStack lets a thread notice that it would be waiting for itself. Failures are cached
 * as null entries.
 */
#include "engine/assets/Resources.hpp"

#include <algorithm>
#include <atomic>
#include <thread>

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

namespace {

/// The assets that this thread is loading, outermost first, to detect circular dependencies.
thread_local std::vector<std::string> loadStack;

}  // namespace

// Formats are tried in the order of registration, so the first one whose file exists wins. Returns
// an empty path and null if none does.
std::pair<std::filesystem::path, const Resources::Format*> Resources::Find(std::type_index type,
                                                                           std::string_view path) const {
  const auto formats = formats_.find(type);
  ENGINE_ASSERT(formats != formats_.end());
  if (formats != formats_.end()) {
    std::error_code ignored;
    for (const Format& format : formats->second) {
      std::filesystem::path file = folder_ / path;
      // Appending keeps dots in the asset's name: "Tree.old" with ".png" gives "Tree.old.png",
      // where replace_extension would drop ".old".
      file += format.extension;
      if (std::filesystem::is_regular_file(file, ignored)) return {file, &format};
    }
  }
  return {};
}

std::shared_ptr<AssetBase> Resources::Load(std::type_index type, std::string_view path) {
  const Key key(type, path);
  {
    std::unique_lock lock(mutex_);
    while (true) {  // look up again after each wait: the entry may have been evicted
      // A new entry starts with loading set, which claims the key for this thread before the mutex
      // is released.
      const auto [entry, isNew] = entries_.try_emplace(key);
      if (isNew) break;
      if (!entry->second.loading) return entry->second.asset;
      // The entry is being loaded by this very thread, further up its call stack, so waiting would
      // never end.
      if (std::find(loadStack.begin(), loadStack.end(), key.second) != loadStack.end()) {
        LogError(key.second + ": circular dependency");
        return nullptr;
      }
      loaded_.wait(lock);
    }
    ++loadsStarted_;
  }
  // The mutex must be free here: Read locks it to store errors, and the loader may re-enter Load.
  loadStack.push_back(key.second);
  std::shared_ptr<AssetBase> asset = Read(type, key.second);
  loadStack.pop_back();
  if (asset) asset->path = key.second;
  {
    const std::lock_guard lock(mutex_);
    // A null asset is stored too, so later calls return it without touching the disk. The path was
    // set before this point because other threads can see the asset from here on.
    entries_[key] = {asset, false};
    ++loadsFinished_;
  }
  loaded_.notify_all();
  return asset;
}

std::vector<std::shared_ptr<AssetBase>> Resources::LoadAll(std::type_index type,
                                                           const std::vector<std::string>& paths) {
  std::ptrdiff_t uncached = 0;
  {
    const std::lock_guard lock(mutex_);
    uncached = std::ranges::count_if(paths, [&](const std::string& path) { return !entries_.contains({type, path}); });
  }
  std::vector<std::shared_ptr<AssetBase>> assets(paths.size());
  std::atomic<size_t> next = 0;
  const auto work = [&] {
    // The atomic counter hands each index to one thread, and each thread writes only its own
    // elements, so the vector needs no lock.
    for (size_t i = next++; i < paths.size(); i = next++) assets[i] = Load(type, paths[i]);
  };
  // The calling thread works too: 5 uncached paths on 4 cores start 3 helpers. If
  // hardware_concurrency returns 0, the caller loads everything alone.
  const auto threadCount = std::min<std::ptrdiff_t>(uncached, std::thread::hardware_concurrency());
  std::vector<std::jthread> helpers;
  for (std::ptrdiff_t i = 1; i < threadCount; ++i) helpers.emplace_back(work);
  work();
  // Destroying a jthread joins it, so the results are complete before they are returned.
  helpers.clear();
  return assets;
}

std::shared_ptr<AssetBase> Resources::Read(std::type_index type, const std::string& path) {
  const auto [file, format] = Find(type, path);
  const std::optional<std::string> bytes = format ? ReadFile(file) : std::nullopt;
  // This also covers a null format, which the code below dereferences. A missing file is only
  // logged and doesn't enter errors_.
  if (!bytes) {
    LogWarning("there is no resource '" + path + "'");
    return nullptr;
  }
  Report report{path + format->extension, {}};
  std::shared_ptr<AssetBase> asset;
  // An exception that escaped would skip the end of Load, leaving the entry marked as loading and
  // its waiters blocked.
  try {
    asset = format->read(*bytes, report, *this);
  } catch (const std::exception& error) {
    report.lines.push_back(report.file + ": " + error.what());
  }
  for (const std::string& line : report.lines) LogError(line);
  const std::lock_guard lock(mutex_);
  errors_.insert(errors_.end(), report.lines.begin(), report.lines.end());
  return asset;
}

void Resources::ReleaseUnused() {
  const std::lock_guard lock(mutex_);
  // Failed and unfinished loads hold a null pointer, whose use count is 0, so they are kept.
  const auto isUnused = [](const auto& entry) { return entry.second.asset.use_count() == 1; };
  while (std::erase_if(entries_, isUnused) > 0) continue;  // an evicted asset may have held others
}

void Resources::Trim() {
  const std::lock_guard lock(mutex_);
  for (const auto& [key, entry] : entries_)
    if (entry.asset) entry.asset->Trim();
}

std::pair<int, int> Resources::LoadCounts() const {
  const std::lock_guard lock(mutex_);
  return {loadsStarted_, loadsFinished_};
}

std::vector<std::string> Resources::Errors() const {
  const std::lock_guard lock(mutex_);
  return errors_;
}

}  // namespace engine
