#pragma once
#include "framework/registry/Feature.hpp"

namespace gameplay {

/// The end of the launch: shows the login choice, and logs in by itself where a login is saved.
class GamePlayLaunchSystem : public framework::GameSystemBase, public framework::Singleton<GamePlayLaunchSystem> {
 public:
  void ShowSplash();
};

}  // namespace gameplay
