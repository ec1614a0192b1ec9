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

/// Curvature in 1/m of the circle through three points of the racing line.
float KeyDriver::Bend(const QVAI_WaypointInstance& road, size_t at) const {
  const Vec3 a = Place(road, at);
  const Vec3 b = Place(road, at + 3);
  const Vec3 c = Place(road, at + 6);
  const float area = Cross(b - a, c - a).Length();
  return 2 * area / std::max(Distance(a, b) * Distance(b, c) * Distance(a, c), 1.0f);
}

/// The highest speed (m/s) from which every corner ahead can still be taken.
float KeyDriver::SpeedNow(const QVAI_WaypointInstance& road) const {
  constexpr float kGrip = 8;     // m/s²
  constexpr float kBrakes = 6;   // m/s²
  constexpr size_t kSight = 40;  // waypoints
  float speed = 100;
  for (size_t i = 0; i < kSight; ++i) {
    const float there = kGrip / std::max(Bend(road, next_ + i), 1e-4f);  // squared
    speed = std::min(speed, std::sqrt(there + 2 * kBrakes * static_cast<float>(i) * QVAI_WaypointInstance::kSpacing));
  }
  return speed;
}

/// Pure pursuit steering as a fraction of full lock, with yaw rate feedback against understeer.
float KeyDriver::Steering(const QVAI_WaypointInstance& road, const QVC_Main& car, float speed) const {
  constexpr float kLook = 7;            // look-ahead in m, and in s of travel
  constexpr float kLookSeconds = 0.5f;  // look-ahead in m, and in s of travel
  constexpr float kLockPulls = 18;      // lateral m/s² at full lock
  constexpr float kTightest = 6;        // turning radius, m
  const float ahead = (kLook + kLookSeconds * speed) / QVAI_WaypointInstance::kSpacing;
  const size_t point = next_ + static_cast<size_t>(ahead);
  const Vec3 aim = car.GetObject().ToLocal(Lerp(Place(road, point), Place(road, point + 1), ahead - std::floor(ahead)));
  const float arc = 2 * aim.x / aim.SquaredLength();  // curvature in 1/m, like the next two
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

  // Nearest waypoint: a full search at first, then only ahead, since the road may pass near itself.
  const size_t count = road.qvaiWaypointNavigator.size();
  const size_t first = next_;
  const size_t reach = next_ ? 20 : count;
  for (size_t i = 1; i < reach; ++i)
    if (Distance(Place(road, first + i), object.Position()) < Distance(Place(road, next_), object.Position()))
      next_ = first + i;

  // A player can't change keys every frame.
  constexpr double kTap = 0.09;  // s
  const double now = framework::GameWorld().Time();
  if (now < lastTap_ + kTap) return;
  lastTap_ = now;

  const float speed = car->vehicleRigidbody->velocity.Length();
  const float wanted = Steering(road, *car, speed);
  constexpr float kTapTurns = 0.4f;  // fraction of the way to full lock, or back to centre, per tap
  const float coasting = car->steerInput * (1 - kTapTurns);
  Press(Key::LeftArrow, wanted < coasting - kTapTurns / 2);
  Press(Key::RightArrow, wanted > coasting + kTapTurns / 2);

  const float allowed = SpeedNow(road);
  Press(Key::UpArrow, speed < allowed - 0.5f);
  Press(Key::DownArrow, speed > allowed + 1.5f);
}

}  // namespace app
