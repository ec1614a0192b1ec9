#pragma once
#include <future>
#include <string>

#include "engine/objects/Templates.hpp"
#include "framework/Singleton.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Keeps the track of the current race in memory, for a retry. ResourcesManager would keep all tracks for ever.
class LevelMapCache : public framework::Singleton<LevelMapCache> {
 public:
  /// Starts to read the track on another thread, while the loading screen fades in.
  void Prefetch(const records::LevelMapConfig& track);
  /// Blocks until the track has been read. Null if it is missing or broken.
  engine::Template* Get(const records::LevelMapConfig& track);
  void Clear() { prefab_ = {}; }

 private:
  std::string prefabName_;
  std::shared_future<engine::Asset<engine::Template>> prefab_;
};

}  // namespace gameplay
