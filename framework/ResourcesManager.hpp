#pragma once
#include <functional>
#include <set>
#include <string>

#include "engine/audio/SoundClip.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/ui/Sprite.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// Loads packaged assets by path ("Audios/ShowPanel") and holds them for the whole process, unlike the engine's own
/// cache, which lets go of what nobody uses.
class ResourcesManager : public Singleton<ResourcesManager> {
 public:
  void Init() {}
  engine::Asset<engine::Template> Load(const std::string& path) { return Keep<engine::Template>(path); }
  engine::Asset<engine::Sprite> LoadSprite(const std::string& path) { return Keep<engine::Sprite>(path); }
  engine::Asset<engine::SoundClip> LoadAudioClip(const std::string& path) { return Keep<engine::SoundClip>(path); }

  /// Calls back inside the call today; callers must also bear a later answer.
  template <class T>
  void LoadAsset(const std::string& path, const std::function<void(engine::Asset<T>)>& callback) {
    callback(Keep<T>(path));
  }
  void UnloadRes() { GameWorld().Get<engine::Resources>().ReleaseUnused(); }

 private:
  template <class T>
  engine::Asset<T> Keep(const std::string& path) {
    engine::Asset<T> asset = GameWorld().Get<engine::Resources>().Load<T>(path);
    if (asset) kept_.insert(asset);
    return asset;
  }
  std::set<engine::Asset<engine::AssetBase>> kept_;
};

}  // namespace framework
