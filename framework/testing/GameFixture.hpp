#pragma once
#include <gtest/gtest.h>

#include "engine/core/Clock.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/storage/KeyValueStore.hpp"
#include "engine/tween/Tweens.hpp"
#include "framework/Singleton.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

/// A minimal game for unit tests: a world with a manual clock, an empty data folder and a log of sent messages. All
/// singletons are destroyed after each test.
class GameFixture : public testing::Test {
 protected:
  /// Without `packaged`, assets come from an empty folder that the test may fill.
  explicit GameFixture(const std::filesystem::path& packaged = {})
      : resources(packaged.empty() ? folder / "packaged" : packaged), store(folder / "data/values") {
    clock.SetManual(engine::ToSeconds({2026, 3, 5, 10, 0, 0}) * 1000);
    TimeUtils::SetClock(&clock);
    AESUtils::SetEncryptKey(std::string(32, 'k'));
  }
  ~GameFixture() override {
    EndSingletons();
    world.reset();
    SetGameWorld(nullptr);
    TimeUtils::SetClock(nullptr);
    std::filesystem::remove_all(folder);
  }

  /// Call after registering the test's component types.
  void Begin() {
    templates.emplace(types, resources);
    world = std::make_unique<engine::World>(types);
    world->Provide(resources);
    world->Provide(store);
    world->Provide(clock);
    world->Provide(*templates);
    world->AddSystem<engine::Tweens>(*world);
    SetGameWorld(world.get());
    MessageCenter::Instance().onSend = [this](std::string_view id, bool /*isHandled*/) { sent.emplace_back(id); };
  }
  void Frames(float seconds, float step = 0.02f) {
    for (float left = seconds; left > 1e-4f; left -= step) {
      world->Frame(std::min(step, left));
      clock.Advance(static_cast<double>(std::min(step, left)));
    }
  }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin_game_" + std::to_string(getpid()));
  engine::ComponentTypes types;
  engine::Resources resources;
  std::optional<engine::Templates> templates;
  engine::KeyValueStore store;
  engine::Clock clock;
  std::unique_ptr<engine::World> world;
  std::vector<std::string> sent;  ///< ids of all bus messages, in order
};

}  // namespace framework
