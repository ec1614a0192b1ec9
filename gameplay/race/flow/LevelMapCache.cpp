#include "gameplay/race/flow/LevelMapCache.hpp"

#include "framework/constants/PrefabPathConst.hpp"

namespace gameplay {

void LevelMapCache::Prefetch(const records::LevelMapConfig& track) {
  if (prefab_.valid() && track.prefabname() == prefabName_) return;
  engine::Resources& resources = framework::GameWorld().Get<engine::Resources>();
  prefab_ = {};
  resources.ReleaseUnused();
  prefabName_ = track.prefabname();
  prefab_ = resources.LoadAsync<engine::Template>(framework::PrefabPathConst::OfLevelMap(prefabName_));
}

engine::Template* LevelMapCache::Get(const records::LevelMapConfig& track) {
  Prefetch(track);
  return prefab_.get().get();
}

}  // namespace gameplay
