#pragma once
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/core/Fields.hpp"

namespace engine {

/// Something loaded from the packaged folder and shared by all who use it: a picture, a mesh, a sound, a template.
class AssetBase {
 public:
  virtual ~AssetBase() = default;
  std::string path;  ///< without extension; empty for one made or copied by the program
};

/// How components hold assets. Copies share the asset; it reads as none when the file was missing or broken.
template <class T>
using Asset = std::shared_ptr<T>;

/// Loads assets by their path without extension and keeps them: "Sounds/Click". Any thread may load, so what a kind's
/// reader makes must not touch the graphics card or a world; such parts are made at the first use.
class Resources {
 public:
  explicit Resources(std::filesystem::path packagedFolder) : folder_(std::move(packagedFolder)) {}

  /// Makes an asset of one file's bytes, or tells the report why it can't.
  template <class T>
  using Reader = std::function<Asset<T>(const std::string& bytes, Report& report, Resources& resources)>;

  /// Tells how files of one ending become assets of type T: RegisterLoader<Picture>(".png", ReadPng).
  template <class T>
  void RegisterLoader(std::string ending, Reader<T> read) {
    kinds_[typeid(T)].push_back(
        {std::move(ending), [read = std::move(read)](const std::string& bytes, Report& report, Resources& resources) {
           return std::shared_ptr<AssetBase>(read(bytes, report, resources));
         }});
  }

  /// None when there is no such file or it is broken; that is logged once and remembered.
  template <class T>
  Asset<T> Load(std::string_view path) {
    return std::static_pointer_cast<T>(Load(typeid(T), path));
  }
  /// Whether a file stands behind the path, without loading it.
  template <class T>
  bool Has(std::string_view path) const {
    return !Find(typeid(T), path).first.empty();
  }

  /// Forgets what nobody else holds. What is missing stays remembered.
  void ReleaseUnused();
  void ForgetMissing();  ///< for tools that repair files while they run

  const std::filesystem::path& Folder() const { return folder_; }
  /// How many loads have begun and ended since the start; a scene that loads shows its progress by them.
  std::pair<int, int> LoadCounts() const;
  /// What was wrong in broken files so far, one line each with file and place.
  std::vector<std::string> Errors() const;

 private:
  using AnyReader = std::function<std::shared_ptr<AssetBase>(const std::string&, Report&, Resources&)>;
  struct Kind {
    std::string ending;
    AnyReader read;
  };
  struct Entry {
    std::shared_ptr<AssetBase> asset;
    bool loading = true;
  };
  using Key = std::pair<std::type_index, std::string>;

  std::shared_ptr<AssetBase> Load(std::type_index type, std::string_view path);
  std::shared_ptr<AssetBase> Read(std::type_index type, const std::string& path);
  std::pair<std::filesystem::path, const Kind*> Find(std::type_index type, std::string_view path) const;

  const std::filesystem::path folder_;
  std::map<std::type_index, std::vector<Kind>> kinds_;
  mutable std::mutex mutex_;
  std::condition_variable loaded_;
  std::map<Key, Entry> entries_;
  int begun_ = 0, ended_ = 0;
  std::vector<std::string> faults_;
};

/// In a file an asset is its path.
template <class T>
requires std::is_base_of_v<AssetBase, T>
struct Codec<Asset<T>> {
  static constexpr const char* kName = "the path of a file that fits here";
  static bool Read(const Value& from, Asset<T>& to, Loader& loader) {
    if (from.kind != Value::kText) return false;
    if (from.text.empty()) return to = nullptr, true;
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
