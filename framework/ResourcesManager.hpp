#pragma once
#include <functional>
#include <map>
#include <string>
#include <typeindex>

#include "engine/audio/SoundClip.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Material.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "framework/Singleton.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

/// Loads packaged assets by path ("Audios/ShowPanel") and caches them for the whole process, unlike the engine's cache,
/// which releases unused assets. A missing asset gives null and is logged once.
class ResourcesManager : public Singleton<ResourcesManager> {
 public:
  void Init() {}
  engine::Asset<engine::Template> Load(const std::string& path) {
    return LoadNow<engine::Template>(path, " Load() error: ");
  }
  engine::Asset<engine::Sprite> LoadSprite(const std::string& path) {
    return LoadNow<engine::Sprite>(path, " LoadSprite() error: ");
  }
  engine::Asset<engine::SoundClip> LoadAudioClip(const std::string& path) {
    return LoadNow<engine::SoundClip>(path, " LoadAudioClip() error: ");
  }

  // The game doesn't use these yet.

  /// For templates, sound clips, sprites, textures and materials. The callback is synchronous today, but callers must
  /// not rely on that. Asset bundles aren't implemented: such a request never completes.
  template <class T>
  void LoadAsset(const std::string& path, const std::function<void(engine::Asset<T>)>& callback,
                 bool fromBundle = false) {
    if (fromBundle && !cache_.contains({typeid(T), path})) return LogUtils::Plain("Error,BundleLoader没写完");
    callback(LoadCached<T>(path, [&] {
      LogUtils::Plain("[ResourcesLoader] load ", KindOf(static_cast<T*>(nullptr)), " Error : ", path);
    }));
  }
  void UnloadRes() { GameWorld().Get<engine::Resources>().ReleaseUnused(); }

 private:
  static const char* KindOf(engine::Template*) { return "Prefab"; }
  static const char* KindOf(engine::SoundClip*) { return "Clip"; }
  static const char* KindOf(engine::Sprite*) { return "Sprite"; }
  static const char* KindOf(engine::Picture*) { return "Texture"; }
  static const char* KindOf(engine::Material*) { return "Material"; }

  template <class T>
  engine::Asset<T> LoadNow(const std::string& path, const char* label) {
    return LoadCached<T>(path, [&] { LogUtils::Warning(label + path); });
  }
  template <class T, class F>
  engine::Asset<T> LoadCached(const std::string& path, const F& logMissing) {
    const auto [entry, isNew] = cache_.try_emplace({typeid(T), path});
    if (isNew) entry->second = GameWorld().Get<engine::Resources>().Load<T>(path);
    if (isNew && !entry->second) logMissing();
    return std::static_pointer_cast<T>(entry->second);
  }

  std::map<std::pair<std::type_index, std::string>, engine::Asset<engine::AssetBase>> cache_;
};

}  // namespace framework
