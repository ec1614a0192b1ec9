/*
 * Turns a bot's decisions into key events for the player's car. Update builds a bot when the car's
 * driver component changes and feeds its keys each frame; ReleaseKeys lifts them and forgets the
 * driver.
 */
#include "app/KeyDriver.hpp"

#include "engine/input/Input.hpp"
#include "framework/GameWorld.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace app {

using vehicle_sim::PlayerBot;

namespace {

void FeedKeys(const PlayerBot::Keys& keys) {
  using engine::Key;
  const std::pair<Key, bool> states[] = {{Key::UpArrow, keys.up},      {Key::DownArrow, keys.down},
                                         {Key::LeftArrow, keys.left},  {Key::RightArrow, keys.right},
                                         {Key::Space, keys.handbrake}, {Key::LeftControl, keys.boost}};
  engine::Input& input = framework::GameWorld().Get<engine::Input>();
  // Only changes are sent, so a key held for many frames is pressed once.
  for (const auto& [key, isHeld] : states)
    if (input.IsHeld(key) != isHeld) input.FeedKey(key, isHeld ? 1 : 0);
}

}  // namespace

bool KeyDriver::Update(std::string_view styleName) {
  const PlayerBot::Style* style = PlayerBot::FindStyle(styleName);
  if (!style) return false;
  const gameplay::RaceSceneModel& race = gameplay::RaceSceneModel::Instance();
  const vehicle_sim::QVC_Main* car = race.PlayerQVCMain.Get();
  auto* driver = car ? car->GetObject().Get<vehicle_sim::QVAI_Main>() : nullptr;
  // Waiting for the race isn't a failure: only an unknown style gives false.
  if (!driver || !driver->qvaiWaypointManager || race.CurrentState != gameplay::RaceSceneState::Racing) {
    ReleaseKeys();
    return true;
  }
  if (driver_.Get() != driver) {
    driver_ = driver;
    // The style is read only here, so another one takes effect after ReleaseKeys or with a new
    // car.
    bot_.emplace(*driver, *style, 1);
  }
  FeedKeys(bot_->Update());
  return true;
}

void KeyDriver::ReleaseKeys() {
  FeedKeys({});
  driver_ = {};
}

}  // namespace app
