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

/// The share of the lock for an arc to a place ahead; more of it while the car is felt to turn too little.
float KeyDriver::Steering(const QVAI_WaypointInstance& road, const QVC_Main& car, float speed) const {
  constexpr float kLook = 7, kLookSeconds = 0.5f;  // m, and what a second's way adds to it
  constexpr float kLockPulls = 18, kTightest = 6;  // m/s² sideways at full lock; m of radius
  const float ahead = (kLook + kLookSeconds * speed) / QVAI_WaypointInstance::kSpacing;
  const size_t point = next_ + static_cast<size_t>(ahead);
  const Vec3 aim = car.GetObject().ToLocal(Lerp(Place(road, point), Place(road, point + 1), ahead - std::floor(ahead)));
  const float arc = 2 * aim.x / aim.SquaredLength();  // 1 / m, as the next two
  const float felt = car.vehicleRigidbody->angularVelocity.y / std::max(speed, 5.0f);
  const float lock = std::min(kLockPulls / std::max(speed * speed, 1.0f), 1 / kTightest);
  return (arc + (arc - felt) / 4) / lock;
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

  // Fingers don't go up and down in every frame.
  constexpr double kTap = 0.09;  // s
  const double now = framework::GameWorld().Time();
  if (now < lastTap_ + kTap) return;
  lastTap_ = now;

  const float speed = car->vehicleRigidbody->velocity.Length();
  const float wanted = Steering(road, *car, speed);
  constexpr float kTapTurns = 0.4f;  // of the way to the lock, or back to the middle
  const float coasting = car->steerInput * (1 - kTapTurns);
  Press(Key::LeftArrow, wanted < coasting - kTapTurns / 2);
  Press(Key::RightArrow, wanted > coasting + kTapTurns / 2);

  const float allowed = SpeedNow(road);
  Press(Key::UpArrow, speed < allowed - 0.5f);
  Press(Key::DownArrow, speed > allowed + 1.5f);
}

}  // namespace app
