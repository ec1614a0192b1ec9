#pragma once
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/core/Fields.hpp"

namespace engine {

/// Base class of shared assets from the packaged folder: textures, meshes, sounds, templates.
class AssetBase {
 public:
  virtual ~AssetBase() = default;
  /// Frees what the asset can recreate when it is next used. Main thread only.
  virtual void Trim() {}
  std::string path;  ///< without extension; empty for assets created at run time
};

/// A shared pointer to an asset; null if the file was missing or invalid.
template <class T>
using Asset = std::shared_ptr<T>;

/// The asset cache: loads assets by path without extension ("Sounds/Click"). Thread-safe, so loaders must not touch
/// the GPU or a World; GPU resources are created on first use.
class Resources {
 public:
  explicit Resources(std::filesystem::path packagedFolder) : folder_(std::move(packagedFolder)) {}

  /// Creates an asset from a file's bytes, or reports why it can't.
  template <class T>
  using Reader = std::function<Asset<T>(const std::string& bytes, Report& report, Resources& resources)>;

  /// Registers the loader for an asset type and file extension: RegisterLoader<Picture>(".png", ReadPng).
  template <class T>
  void RegisterLoader(std::string extension, Reader<T> read) {
    formats_[typeid(T)].push_back(
        {std::move(extension),
         [read = std::move(read)](const std::string& bytes, Report& report, Resources& resources) {
           return std::shared_ptr<AssetBase>(read(bytes, report, resources));
         }});
  }

  /// Null if the file is missing or invalid; the failure is logged once and cached.
  template <class T>
  Asset<T> Load(std::string_view path) {
    return std::static_pointer_cast<T>(Load(typeid(T), path));
  }
  /// Loads on another thread. The future's destructor waits for it, as it does for std::async.
  template <class T>
  std::future<Asset<T>> LoadAsync(std::string path) {
    return std::async(std::launch::async, [this, path = std::move(path)] { return Load<T>(path); });
  }
  /// Loads on all cores, and returns when all are done. The results are in the order of the paths.
  template <class T>
  std::vector<Asset<T>> LoadAll(const std::vector<std::string>& paths) {
    std::vector<Asset<T>> assets;
    for (const auto& asset : LoadAll(typeid(T), paths)) assets.push_back(std::static_pointer_cast<T>(asset));
    return assets;
  }
  /// Whether the asset's file exists. Doesn't load it.
  template <class T>
  bool Has(std::string_view path) const {
    return !Find(typeid(T), path).first.empty();
  }

  /// Evicts assets that only the cache still references. Failed loads stay cached.
  void ReleaseUnused();
  void Trim();  ///< calls AssetBase::Trim of all cached assets

  const std::filesystem::path& Folder() const { return folder_; }
  /// The numbers of loads started and finished so far, for progress bars.
  std::pair<int, int> LoadCounts() const;
  /// All errors reported by loaders so far, each with file and line.
  std::vector<std::string> Errors() const;

 private:
  using AnyReader = std::function<std::shared_ptr<AssetBase>(const std::string&, Report&, Resources&)>;
  struct Format {
    std::string extension;
    AnyReader read;
  };
  struct Entry {
    std::shared_ptr<AssetBase> asset;
    bool loading = true;
  };
  using Key = std::pair<std::type_index, std::string>;

  std::shared_ptr<AssetBase> Load(std::type_index type, std::string_view path);
  std::vector<std::shared_ptr<AssetBase>> LoadAll(std::type_index type, const std::vector<std::string>& paths);
  std::shared_ptr<AssetBase> Read(std::type_index type, const std::string& path);
  std::pair<std::filesystem::path, const Format*> Find(std::type_index type, std::string_view path) const;

  const std::filesystem::path folder_;
  std::map<std::type_index, std::vector<Format>> formats_;
  mutable std::mutex mutex_;
  std::condition_variable loaded_;
  std::map<Key, Entry> entries_;
  int loadsStarted_ = 0;
  int loadsFinished_ = 0;
  std::vector<std::string> errors_;
};

/// An asset is serialized as its path.
template <class T>
requires std::is_base_of_v<AssetBase, T>
struct Codec<Asset<T>> {
  static constexpr const char* kName = "the path of an asset of the right type";
  static bool Read(const Value& from, Asset<T>& to, Loader& loader) {
    if (from.kind != Value::kText) return false;
    if (from.text.empty()) {
      to = nullptr;
      return true;
    }
    if (!loader.resources) return false;
    to = loader.resources->template Load<T>(from.text);
    return to != nullptr;
  }
  static void Write(const Asset<T>& from, Value& to) {
    to.kind = Value::kText;
    if (from) to.text = from->path;
  }
};

}  // namespace engine
