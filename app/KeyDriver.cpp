#include "app/KeyDriver.hpp"

#include "engine/input/Input.hpp"
#include "framework/GameWorld.hpp"
#include "gameplay/race/RaceSceneModel.hpp"

namespace app {

using engine::Key;
using engine::Vec3;
using vehicle_sim::QVAI_WaypointInstance;
using vehicle_sim::QVC_Main;

namespace {

const Vec3& Place(const QVAI_WaypointInstance& road, size_t at) {
  return road.qvaiWaypointNavigator[at % road.qvaiWaypointNavigator.size()].valuesList[0].originalPostion;
}

}  // namespace

void KeyDriver::Press(Key key, bool down) {
  engine::Input& input = framework::GameWorld().Get<engine::Input>();
  if (input.IsHeld(key) != down) input.FeedKey(key, down ? 1 : 0);
}

void KeyDriver::LetGo() {
  for (const Key key : {Key::UpArrow, Key::DownArrow, Key::LeftArrow, Key::RightArrow}) Press(key, false);
}

/// 1 / m, of the circle through three points of the road.
float KeyDriver::Bend(const QVAI_WaypointInstance& road, size_t at) const {
  const Vec3 a = Place(road, at), b = Place(road, at + 3), c = Place(road, at + 6);
  const float area = Cross(b - a, c - a).Length();
  return 2 * area / std::max(Distance(a, b) * Distance(b, c) * Distance(a, c), 1.0f);
}

/// m/s at which everything ahead can still be taken.
float KeyDriver::SpeedNow(const QVAI_WaypointInstance& road) const {
  constexpr float kGrip = 8, kBrakes = 6;  // m/s²
  constexpr size_t kSight = 40;            // points
  float speed = 100;
  for (size_t i = 0; i < kSight; ++i) {
    const float there = kGrip / std::max(Bend(road, next_ + i), 1e-4f);  // squared
    speed = std::min(speed, std::sqrt(there + 2 * kBrakes * static_cast<float>(i) * QVAI_WaypointInstance::kSpacing));
  }
  return speed;
}

void KeyDriver::Look() {
  const gameplay::RaceSceneModel& race = gameplay::RaceSceneModel::Instance();
  const QVC_Main* car = race.PlayerQVCMain.Get();
  const auto* driver = car ? car->GetObject().Get<vehicle_sim::QVAI_Main>() : nullptr;
  if (!driver || !driver->qvaiWaypointManager || race.CurrentState != gameplay::RaceSceneState::Racing) return LetGo();
  const QVAI_WaypointInstance& road = driver->RaceTrack();
  const engine::Object& object = car->GetObject();

  // The nearest point; at first anywhere, then only ahead, where the road may pass over or beside itself.
  const size_t count = road.qvaiWaypointNavigator.size();
  const size_t first = next_, reach = next_ ? 20 : count;
  for (size_t i = 1; i < reach; ++i)
    if (Distance(Place(road, first + i), object.Position()) < Distance(Place(road, next_), object.Position()))
      next_ = first + i;

  constexpr float kLook = 8, kLookSeconds = 0.5f;  // m, and what a second's way adds to it
  const float speed = car->vehicleRigidbody->velocity.Length();
  const auto ahead = static_cast<size_t>((kLook + kLookSeconds * speed) / QVAI_WaypointInstance::kSpacing + 0.5f);
  const Vec3 aim = object.ToLocal(Place(road, next_ + std::max<size_t>(ahead, 1)));
  constexpr float kFullLock = 0.45f, kRest = 0.12f;  // radians; share of the lock that isn't worth a key
  const float wanted = std::clamp(std::atan2(aim.x, aim.z) / kFullLock, -1.0f, 1.0f);
  Press(Key::LeftArrow, wanted < car->steerInput - kRest && wanted < kRest);
  Press(Key::RightArrow, wanted > car->steerInput + kRest && wanted > -kRest);

  const float allowed = SpeedNow(road);
  Press(Key::UpArrow, speed < allowed - 0.5f);
  Press(Key::DownArrow, speed > allowed + 1.5f);
}

}  // namespace app
