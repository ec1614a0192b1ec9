#pragma once
#include <functional>
#include <map>
#include <string>
#include <typeindex>

#include "engine/audio/SoundClip.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Material.hpp"
#include "engine/ui/Sprite.hpp"
#include "framework/Singleton.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

/// Loads packaged assets by path ("Audios/ShowPanel") and holds them for the whole process, unlike the engine's own
/// cache, which lets go of what nobody uses. What is missing reads as none and is told once.
class ResourcesManager : public Singleton<ResourcesManager> {
 public:
  void Init() {}
  engine::Asset<engine::Template> Load(const std::string& path) {
    return AtOnce<engine::Template>(path, " Load() error: ");
  }
  engine::Asset<engine::Sprite> LoadSprite(const std::string& path) {
    return AtOnce<engine::Sprite>(path, " LoadSprite() error: ");
  }
  engine::Asset<engine::SoundClip> LoadAudioClip(const std::string& path) {
    return AtOnce<engine::SoundClip>(path, " LoadAudioClip() error: ");
  }

  /// For templates, sound clips, sprites, pictures and materials. Calls back inside the call today; callers must also
  /// bear a later answer. There are no bundles yet: what is asked of one never comes.
  template <class T>
  void LoadAsset(const std::string& path, const std::function<void(engine::Asset<T>)>& callback,
                 bool fromBundle = false) {
    if (fromBundle && !kept_.contains({typeid(T), path})) return LogUtils::Plain("Error,BundleLoader没写完");
    callback(Keep<T>(path, [&] {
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
  engine::Asset<T> AtOnce(const std::string& path, const char* label) {
    return Keep<T>(path, [&] { LogUtils::Warning(label + path); });
  }
  template <class T, class F>
  engine::Asset<T> Keep(const std::string& path, const F& tellMissing) {
    const auto [entry, isNew] = kept_.try_emplace({typeid(T), path});
    if (isNew) entry->second = GameWorld().Get<engine::Resources>().Load<T>(path);
    if (isNew && !entry->second) tellMissing();
    return std::static_pointer_cast<T>(entry->second);
  }

  std::map<std::pair<std::type_index, std::string>, engine::Asset<engine::AssetBase>> kept_;
};

}  // namespace framework
