#include "vehicle_sim/ai/TrackRecovery.hpp"

#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"

namespace vehicle_sim {

namespace {

constexpr float kBlockageRange = 30;  // m

}  // namespace

void TrackRecovery::Start() {
  driver_ = GetObject().Get<QVAI_Main>();
  if (!driver_ || !driver_->HasTrack() || driver_->RaceTrack().qvaiWaypointSpeed.empty()) {
    driver_ = nullptr;
    return;
  }
  racecraft_ = GetObject().Get<Racecraft>();
  lastWorldPosition_ = GetObject().Position();
  position_ = lastDriven_ = furthest_ = Locate(driver_->RaceTrack(), lastWorldPosition_);
}

void TrackRecovery::Physics() {
  if (!driver_) return;
  UpdatePosition();
  const QVAICore& core = driver_->qvaiCore;
  const bool isOut = core.isRaceTrack && IsOutOfBounds();
  // A car in the air, or on top of another, may be on its way over a barrier.
  const bool isDriving = !isOut && !(driver_->Car() && driver_->Car()->State().IsOffItsWheels());
  const bool isThrownBack = DistanceAhead(driver_->RaceTrack(), lastDriven_, position_) < 0;
  if (isDriving || isThrownBack) lastDriven_ = position_;
  timeOutOfBounds_ = isOut ? timeOutOfBounds_ + GetWorld().Delta() : 0;
  if (!core.qvaiVS.autoResetVehicle || !core.qvaiVS.activeAIControl) return;
  if (timeOutOfBounds_ > outOfBoundsTime)
    driver_->ResetQVAI(false);
  else if (HasStalled())
    ResetStalledCar();
}

void TrackRecovery::UpdatePosition() {
  constexpr float kTeleportDistance = 10;  // m in one step
  const Vec3& worldPosition = GetObject().Position();
  const bool hasJumped = Distance(std::exchange(lastWorldPosition_, worldPosition), worldPosition) > kTeleportDistance;
  const bool wasReset = std::exchange(seenResets_, driver_->qvaiCore.resets) != driver_->qvaiCore.resets;
  if (!hasJumped && !wasReset) {
    position_ = Locate(driver_->RaceTrack(), worldPosition, position_.waypoint);
    return;
  }
  position_ = furthest_ = Locate(driver_->RaceTrack(), worldPosition);
  timeOutOfBounds_ = timeWithoutProgress_ = 0;
}

bool TrackRecovery::IsOutOfBounds() const {
  constexpr float kMinUprightness = 0.3f;  // cosine of the tilt
  constexpr float kRayHeight = 0.5f;       // m above the road
  const QVAI_WaypointInstance& track = driver_->RaceTrack();
  const PathPoint& centre = track.qvaiWaypointSpeed[position_.waypoint].transform;
  if (position_.height < -maxDepth || Dot(GetObject().Up(), centre.Up()) < kMinUprightness) return true;
  if (std::abs(position_.lateralOffset) < track.raceWidths[position_.waypoint] / 2) return false;
  // The car is outside when a barrier stands between it and the centre line.
  const Vec3 toCar = GetObject().Position() - centre.Up() * position_.height - centre.position;
  return driver_->HitsObstacle(centre.position + centre.Up() * kRayHeight, toCar.Normalized(), toCar.Length());
}

int TrackRecovery::RespawnWaypoint() const {
  // One waypoint back from the last one passed, because a reset scatters the car by a few metres.
  return static_cast<int>(std::floor(lastDriven_.distance / QVAI_WaypointInstance::kSpacing)) - 1;
}

/// Never true for a player, who may stop or turn round on purpose.
bool TrackRecovery::HasStalled() {
  const QVAICore& core = driver_->qvaiCore;
  const bool isInQueue = racecraft_ && racecraft_->IsInQueue();
  const bool isExpectedToMove =
      !core.semaphoreActive && !isInQueue && core.isRaceTrack && driver_->IsControlledOnlyByAI();
  if (isExpectedToMove && DistanceAhead(driver_->RaceTrack(), furthest_, position_) < QVAI_WaypointInstance::kSpacing) {
    timeWithoutProgress_ += GetWorld().Delta();
    return timeWithoutProgress_ > noProgressTime;
  }
  furthest_ = position_;
  timeWithoutProgress_ = 0;
  return false;
}

/// A second stall at the same spot means that the road is blocked, so the car respawns beyond the blockage.
void TrackRecovery::ResetStalledCar() {
  constexpr int kClearance = 3;  // waypoints
  const bool isRepeat =
      lastStall_ && std::abs(DistanceAhead(driver_->RaceTrack(), *lastStall_, position_)) < kBlockageRange;
  lastStall_ = position_;
  const std::optional<TrackPosition> blockage = isRepeat ? FindBlockage() : std::nullopt;
  if (blockage)
    driver_->ResetAt(static_cast<int>(blockage->waypoint) + kClearance, QVAI_Main::RoomSearch::forwards, false);
  else
    driver_->ResetQVAI(false);
}

std::optional<TrackPosition> TrackRecovery::FindBlockage() const {
  constexpr float kStoppedSpeed = 15;  // km/h
  std::optional<TrackPosition> blockage;
  float furthest = 0;
  for (const TrackRecovery* other : GetWorld().FindAll<TrackRecovery>()) {
    if (!other->driver_ || other->driver_->qvaiCore.rigidSpeed_kph > kStoppedSpeed) continue;
    const float ahead = DistanceAhead(driver_->RaceTrack(), position_, other->position_);
    if (ahead <= furthest || ahead > kBlockageRange) continue;
    furthest = ahead;
    blockage = other->position_;
  }
  return blockage;
}

}  // namespace vehicle_sim
