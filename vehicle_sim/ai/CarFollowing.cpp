// Following a car in the same lane, at a speed that leaves room to brake (Gipps's car-following model).
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

float Racecraft::DesiredSpeed() const {
  return driver_->qvaiCore.targetSpeed * QVS_Utility::kph_to_ms;
}

float Racecraft::SpeedOnReaching(const TrackState& other) const {
  const float planned = racingLineSpeeds_[other.waypoint] * driver_->qvaiCore.navigatorSpeedReductor;
  return std::min(state_.speed, planned * QVS_Utility::kph_to_ms);
}

float Racecraft::LowestExpectedSpeed(const TrackState& other) const {
  constexpr size_t kBrakingZone = 30;  // waypoints
  constexpr float kBrakingTime = 1;    // s for which it is taken to go on slowing down
  float cornerSpeed = kUnlimited;
  for (size_t i = 0; i < kBrakingZone; ++i)
    cornerSpeed = std::min(cornerSpeed, centreLineSpeeds_[(other.waypoint + i) % centreLineSpeeds_.size()]);
  const float extrapolated = other.speed + std::min(other.acceleration, 0.0f) * kBrakingTime;
  return std::min({other.speed, std::max(0.0f, extrapolated), cornerSpeed * QVS_Utility::kph_to_ms});
}

/// Car following: limits the speed to stay behind a car in the way, unless a lane change clears it in time.
void Racecraft::Follow(const Encounter& encounter) {
  constexpr float kMargin = 0.3f;  // m
  constexpr float kSwerve = 2;     // lateral speed, m/s
  constexpr float kCrawl = 3;      // m/s, for steering round a stopped car
  const TrackState& other = *encounter.other;
  const float now = state_.lateralOffset - other.lateralOffset;
  const float soon = state_.PredictedOffset() - other.PredictedOffset();
  const float apart = now * soon < 0 ? 0 : std::min(std::abs(now), std::abs(soon));
  const float overlap = encounter.contactOffset + kMargin - apart;
  // Side by side is no following, but of two cars that are hooked together the rear one has to let go.
  const bool isAlongside = encounter.gap < -1 && std::abs(now) > encounter.contactOffset - kMargin / 2;
  if ((overlap <= 0 && !encounter.rival->isBlocking) || isAlongside) return;

  // Behind a stopped car, keep enough room to steer out, and reverse when it is gone.
  constexpr float kSteerOut = 5;       // m
  constexpr float kNoseToTail = 0.8f;  // m
  const bool isStopped = other.speed < kCrawl;
  if (std::abs(other.speed) < 0.5f && encounter.gap < kNoseToTail && apart < encounter.contactOffset) {
    speedLimit_ = HasRoomBehind() ? -kCrawl : 0;  // braking on at a standstill engages reverse
    encounter.rival->needsVerge = true;           // the gap on the road was too tight to steer into
    return;
  }
  const float room = encounter.gap - followDistance - (isStopped ? kSteerOut : 0) - followTime * state_.speed;
  float speedMargin = SpeedMargin(other, room, isStopped);
  if (const float side = encounter.rival->side; side != 0) {
    const float lateralTravel = encounter.contactOffset + kMargin - side * now;
    const float laneChangeTime = kReactionTime + std::max(lateralTravel, 0.0f) / kSwerve;
    const float brakingLoss = other.speed - LowestExpectedSpeed(other);
    speedMargin = std::max(speedMargin, (encounter.gap - followDistance) / laneChangeTime - brakingLoss);
    if (isStopped) speedMargin = std::max(speedMargin, kCrawl);
  }
  speedLimit_ = std::min(speedLimit_, std::max(0.0f, other.speed + speedMargin));
}

/// Steers past a car that it is about to run into: behind one that brakes as hard as it can, braking alone won't do.
void Racecraft::AvoidRunningInto(const Encounter& encounter) {
  constexpr float kTimeLeft = 1;      // s before the impact
  constexpr float kRacingSpeed = 10;  // m/s; slower cars are passed as obstructions
  const TrackState& other = *encounter.other;
  const float closing = state_.speed - other.speed;
  if (closing <= 0 || other.speed < kRacingSpeed) return;
  const float timeLeft = encounter.gap / closing;
  if (timeLeft < 0 || timeLeft > kTimeLeft) return;
  const float spareBraking = std::max(0.0f, driver_->Car()->Braking() + other.acceleration);
  if (Square(closing) < 2 * spareBraking * encounter.gap) return;
  const float apart =
      state_.lateralOffset - other.lateralOffset + (state_.lateralSpeed - other.lateralSpeed) * timeLeft;
  if (std::abs(apart) < encounter.contactOffset + sideClearance) KeepTo(std::copysign(1.0f, apart), encounter);
}

/// Gipps's safe speed, except that the car ahead is expected to brake for the next corner and not to a standstill.
/// Otherwise every follower would brake early, and the field would spread out at each corner.
float Racecraft::SpeedMargin(const TrackState& other, float room, bool isStopped) const {
  constexpr float kBrakingFraction = 0.8f;  // of the car's braking
  constexpr float kBrakingLag = 0.2f;       // s by which it brakes later than the car ahead
  constexpr float kCatchUp = 3;             // m/s per m of room
  constexpr float kGentleCatchUp = 1;       // the same behind a stopped car, and for dropping back
  constexpr float kGentleBraking = 5;       // m/s²
  const float lowestSpeed = LowestExpectedSpeed(other);
  if (!isStopped) room -= kBrakingLag * (other.speed - lowestSpeed);
  if (room <= 0) return room * kGentleCatchUp;
  const float deceleration = isStopped ? kGentleBraking : driver_->Car()->Braking() * kBrakingFraction;
  const float safeSpeed = lowestSpeed + std::sqrt(Square(other.speed - lowestSpeed) + 2 * deceleration * room);
  return std::min(room * (isStopped ? kGentleCatchUp : kCatchUp), safeSpeed - other.speed);
}

}  // namespace vehicle_sim
