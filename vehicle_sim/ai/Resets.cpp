// Resetting a stuck car onto its path.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/TrackRecovery.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

/// Whether a car reaches this waypoint of the race track so soon that it would hit whatever is put down there.
static bool IsSoonAt(int waypoint, const QVAICore& car, float lapLength) {
  constexpr float kSoon = 2;  // s
  const float distance = static_cast<float>(waypoint - car.waypointRaceIndex) * QVAI_WaypointInstance::kSpacing;
  return Repeat(distance, lapLength) < car.rigidSpeed_kph * QVS_Utility::kph_to_ms * kSoon;
}

void QVAI_Main::ResetQVAI(bool applyPositionTargetSpeed) {
  const auto* recovery = GetObject().Get<TrackRecovery>();
  const int waypoint =
      recovery && qvaiCore.instanceIndex == 0 ? recovery->RespawnWaypoint() : qvaiCore.closerwaypointIndex;
  ResetAt(waypoint, RoomSearch::backwards, applyPositionTargetSpeed);
}

/// Puts the car down at the first waypoint that no other car is near and, with `avoidsTraffic`, none will reach soon.
bool QVAI_Main::FindRoom(int waypoint, RoomSearch search, bool avoidsTraffic) {
  std::vector<const QVAI_Main*> others;
  for (const QVAI_Main* other : GetWorld().FindAll<QVAI_Main>())
    if (other != this) others.push_back(other);

  Random& random = GetWorld().raceRandom;
  constexpr int kTries = 50;
  constexpr float kRoom = 8;             // m to the nearest other car
  constexpr float kEdgeDistance = 1.5f;  // m from the car's centre to the road's edge
  const int step = search == RoomSearch::forwards ? 1 : -1;
  int index = CheckNavigatorIndex(waypoint);
  for (int i = 0; i < kTries; ++i, index = CheckNavigatorIndex(index + step)) {
    const QVAICore_WPNavigatorValue& point = LinePoint(index);
    const PathPoint at{point.originalPostion, point.originalRotation};
    constexpr float kSidewaysScatter = 2;  // m
    constexpr float kForwardScatter = 3;   // m
    // The racing line touches the road's edge, so the scatter could put the car into a barrier.
    const PathPoint& centre = Path().qvaiWaypointSpeed[static_cast<size_t>(index)].transform;
    const float lineOffset = Dot(at.position - centre.position, centre.Right());
    const float maxOffset = std::max(0.0f, Path().raceWidths[static_cast<size_t>(index)] / 2 - kEdgeDistance);
    const float sideways =
        std::clamp(lineOffset + random.Range(-kSidewaysScatter, kSidewaysScatter), -maxOffset, maxOffset) - lineOffset;
    const float forwards = random.Range(-kForwardScatter, kForwardScatter);
    const Vec3 position =
        at.position + at.Up() * (qvaiCore.resetShift + 1) + at.Right() * sideways + at.Forward() * forwards;
    const Vec3 ahead = LinePoint(CheckNavigatorIndex(index + 1)).originalPostion - at.position;
    GetObject().SetPositionAndRotation(position, Quat::Look(ahead, at.Up()));
    const bool isTaken = std::ranges::any_of(others, [&](const QVAI_Main* other) {
      return Distance(other->GetObject().Position(), position) < kRoom ||
             (avoidsTraffic && IsSoonAt(index, other->qvaiCore, LapLength(RaceTrack())));
    });
    if (!isTaken) return true;
  }
  return false;
}

void QVAI_Main::ResetAt(int waypoint, RoomSearch search, bool applyPositionTargetSpeed) {
  QVAICore& core = qvaiCore;
  if (!HasTrack() || !body_ || Path().qvaiWaypointNavigator.empty()) return;
  core.resetCrashTime = 0;
  // A player must not be run over right after a reset. In a dense field, though, every place may have a car coming.
  const bool isPlayerRacing = core.isPlayer && core.isRaceTrack && !IsControlledOnlyByAI();
  if (!isPlayerRacing || !FindRoom(waypoint, search, true)) FindRoom(waypoint, search, false);
  ResetWaypoint();
  core.resetShift += 0.5f;
  for (QVAICore_VehicleRay& ray : core.qvaiVS.vehicleRay) ray.ResetRay();
  core.currentSafetyDistanceBrakeToSteering = core.currentRaycastBrakeToSteering = 0;
  if (Car()) Car()->Reset();
  ++core.resets;
  speedAfterFreeze_ = 0;
  if (applyPositionTargetSpeed) {
    core.firstWaypointSpeedIndex = CheckSpeedIndex(GetWaypointIndex());
    CalculateTargetSpeed();
    constexpr float kRollingStart = 0.8f;  // fraction of the target speed
    speedAfterFreeze_ = core.targetSpeed * QVS_Utility::kph_to_ms * kRollingStart;
  }
  SetFrozen(true);
}

/// Makes the car kinematic for a moment after a reset, so that it drops squarely onto its wheels.
void QVAI_Main::SetFrozen(bool still) {
  if (!still && frozenTimeLeft_ == 0) return;
  constexpr float kFreezeTime = 0.25f;  // s
  frozenTimeLeft_ = still ? kFreezeTime : 0;
  for (Body* body : GetObject().FindAll<Body>(Search::Children, true)) body->kinematic = still;
  if (!still) QVS_Utility::ResetVehicleSpeed(GetObject(), GetObject().Forward() * speedAfterFreeze_);
}

void QVAI_Main::ResetToSelectedWaypoint(int instanceIndex, bool applyPositionTargetSpeed) {
  QVAICore& core = qvaiCore;
  if (!HasTrack() || static_cast<size_t>(instanceIndex) >= core.waypointResetNumber.size()) return;
  core.instanceIndex = instanceIndex;
  SetActiveWaypoints();
  if (Path().qvaiWaypointNavigator.empty()) return;
  const int point = core.closerwaypointIndex =
      CheckNavigatorIndex(core.waypointResetNumber[static_cast<size_t>(instanceIndex)]);
  core.destinationPosition = core.destinationPositionSmoothed = LinePoint(point).originalPostion;
  ResetAt(point, RoomSearch::backwards, applyPositionTargetSpeed);
}

}  // namespace vehicle_sim
