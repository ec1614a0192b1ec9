// The target speed: the path's speed profile, scaled by skill and limited by grip and traffic.
#include "vehicle_sim/ai/PitStopStateMachine.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

void QVAI_Main::DotDirection() {
  const int here = qvaiCore.closerwaypointIndex;
  const Vec3 pathDirection = LinePoint(CheckNavigatorIndex(here + 1)).originalPostion - LinePoint(here).originalPostion;
  qvaiCore.dotDirection = Dot(GetObject().Forward(), pathDirection.Normalized());
}

void QVAI_Main::TargetSpeedFactor() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  GetRealNextWaypoint();
  constexpr float kBackwards = 5;  // m of reversing after which the nearest waypoint is searched again
  if (core.direction < 0 && Distance(GetObject().Position(), core.lastVehiclePosition) > kBackwards) {
    core.lastVehiclePosition = GetObject().Position();
    ResetWaypoint();
  }
  ShowWrongwayPanel();

  core.navigatorSpeedReductor = core.randomCautionVariation * settings.circuitSpeed *
                                (core.isPlayer ? settings.playerAILevel : settings.opponentAILevel);
  if (racecraft_) core.navigatorSpeedReductor = racecraft_->Pace(core.navigatorSpeedReductor);
  if (Car()) {
    constexpr float kWithoutGrip = 0.55f;  // fractions of the speed
    constexpr float kByGrip = 0.5f;
    const float grip = Clamp01(Car()->Wear().grip);
    core.navigatorSpeedReductor *= std::min(1.0f, kByGrip * std::sqrt(grip) + kWithoutGrip);
  }
  CheckPitstopNeed();

  const float lookAhead =
      Lerp(settings.firstIndexDistance / 4, settings.firstIndexDistance, Square(core.normalizedSpeed));
  core.firstWaypointSpeedIndex = CheckSpeedIndex(core.closerwaypointIndex + TruncateToInt(lookAhead) + 1);
  const auto ahead = static_cast<size_t>(core.firstWaypointSpeedIndex);
  const bool isAutomatic = core.used_speedPresetIndexPath == 0;
  core.currentForwardRoadWidth = ahead < Path().raceWidths.size() ? Path().raceWidths[ahead] : 0;
  if (settings.reduceSpeedWhenRoadNarrowActive && isAutomatic && ahead < Path().raceWidths.size())
    core.navigatorSpeedReductor *=
        std::min(Square(core.currentForwardRoadWidth / settings.reduceSpeedWhenRoad_is_NarrowWidth), 1.0f);

  core.heightStraightnessForSpeed = 1;
  const float slope = Path().qvaiWaypointSpeed[ahead].heightStraightnessForSpeed;
  const bool isActive = slope > 1 ? settings.useAccelerateBeforeClimb : settings.useDecelerateBeforeDescent;
  if (isAutomatic && isActive)
    core.heightStraightnessForSpeed =
        Lerp(1.0f, slope, slope > 1 ? settings.accelerateBeforeClimbAmount : settings.decelerateBeforeDescentAmount);
  CalculateTargetSpeed();
  if (showArrows && !core.raceEnded)
    ShowArrows();
  else if (firstArrow_ >= 0)
    ResetHelpArrows();

  const float target = PitStopStateMachine(*this).TargetSpeed(core.targetSpeed);
  constexpr double kSmoothTime = 5;  // s
  core.smoothTargetSpeed &= Now() < core.changeLimitSpeedTime + kSmoothTime;
  if (core.smoothTargetSpeed) {
    Damp(core.finalTargetSpeed, target, settings.changeTargetSpeedSmooth, core.fixed_time_dt);
    core.finalTargetSpeed = std::min(core.finalTargetSpeed, core.targetSpeed);  // the next corner doesn't wait
  } else {
    core.finalTargetSpeed = target;
  }
  if (racecraft_) core.finalTargetSpeed = std::min(core.finalTargetSpeed, racecraft_->SpeedLimit_kph());
}

void QVAI_Main::CalculateTargetSpeed() {
  QVAICore& core = qvaiCore;
  const auto ahead = static_cast<size_t>(core.firstWaypointSpeedIndex);
  const auto instance = static_cast<size_t>(core.instanceIndex);
  const std::vector<float>& values = Path().qvaiWaypointSpeed[ahead].curveStraightnessForSpeedList;
  const auto chosen = static_cast<size_t>(core.used_speedPresetIndexPath);
  const bool isAutomatic = chosen == 0 || values[chosen] == 0;  // a recorded preset has 0 where nothing was recorded
  const SpeedPreset& preset = (isAutomatic ? Settings().automaticSpeed : Settings().manualSpeed)[instance];
  float straightness = core.curveStraightnessForSpeed = values[isAutomatic ? 0 : chosen];
  if (preset.changeSpeedAtEdge)
    straightness = Clamp01(straightness * (straightness > preset.speedStraightThreshold ? preset.speedStraightMultiplier
                                                                                        : preset.speedCurveMultiplier));
  core.curveStraightnessForSpeedMod = straightness;
  if (isAutomatic) straightness *= core.heightStraightnessForSpeed;
  core.targetSpeed = preset.targetSpeedMultiplier * preset.maxTargetSpeed * Clamp01(straightness);
  // Straightness ignores the car's grip, so cap the speed by the cornering limit. Both points count: braking starts by
  // the one ahead, but the corner only ends at the car.
  for (const size_t point : {static_cast<size_t>(core.closerwaypointIndex), ahead})
    if (point < cornerSpeeds_.size()) core.targetSpeed = std::min(core.targetSpeed, cornerSpeeds_[point]);
  core.targetSpeed *= core.navigatorSpeedReductor;
  // Far from the line, the arc back to it is a corner too; taken too fast it only crosses the road.
  constexpr float kFreeLateralError = 0.2f;  // lateral error per m of look-ahead that needs no slowing
  const float distance = core.vehicleWpRelVector.Length();
  const float more = Cross(core.velocity.Normalized(), core.vehicleWpRelVector).Length() - kFreeLateralError * distance;
  if (more > 0)
    core.targetSpeed = std::min(core.targetSpeed, QVS_Utility::ms_to_kph * distance * std::sqrt(grip_ / (2 * more)));
}

/// Redraws the random pace and sensor factors from time to time.
void QVAI_Main::RandomzeSpeedBehavoir() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  if (!settings.randomizeSpeedBehaviorActive) {
    core.randomCautionVariation = core.raycastInputGasRandom = 1;
    return;
  }
  if (Now() < core.randomizeSpeedBehaviorNextTime) return;
  Random& random = GetWorld().raceRandom;
  // A third of the draws change nothing.
  const auto draw = [&](float amount) { return Clamp01(1 + random.Range(-amount / 2, amount / 4)); };
  core.randomizeSpeedBehaviorNextTime = Now() + random.Range(settings.randomizeSpeedBehaviorNextTimeAmountMin,
                                                             settings.randomizeSpeedBehaviorNextTimeAmountMax);
  core.randomCautionVariation = draw(settings.randomizeSpeedBehaviorThrottleNavigatorAmount);
  core.raycastInputGasRandom = draw(settings.randomizeSpeedBehaviorThrottleRaycastAmount);
}

}  // namespace vehicle_sim
