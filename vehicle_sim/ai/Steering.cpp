// Steering: follows a look-ahead point on the racing line, plus the sensors' avoidance steering.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"

namespace vehicle_sim {

namespace {

/// Interpolates a setting between its free-road and traffic values.
float ByTraffic(const QVAICore& core, float free, float withVehicles, float more = 0) {
  // With the option off, the traffic value applies even on a free road. A positive "more" shifts
  // the blend towards that value.
  if (!core.qvaiVS.changeBehaviorWhenRoadIsFree) return withVehicles;
  return Lerp(free, withVehicles, core.hitVehicleParam + more);
}

/// Exponential smoothing whose factor depends on the speed.
void DampBySpeed(float& value, float towards, const QVAICore& core, float slow, float fast, float slowDamp,
                 float fastDamp) {
  // With slow at 50 and fast at 150 km/h, a car at 100 km/h gets the mean of the two damping
  // values.
  const float damp = Lerp(slowDamp, fastDamp, InverseLerp(slow, fast, core.rigidSpeed_kph));
  // Exponential smoothing only approaches its target, so the last small difference is closed in
  // one go.
  if (std::abs(value - towards) > kInputSnap)
    Damp(value, towards, damp, core.fixed_time_dt);
  else
    value = towards;
}

}  // namespace

// ---- path following ----

/// The look-ahead distance grows with the speed and with the straightness of the road.
void QVAI_Main::TargetSpeedAndDirection() {
  // Sets the look-ahead for NextWP() first, then updates the waypoint progress, the heading and
  // the target speed. The look-ahead therefore still uses the dotDirection of an earlier call.
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  if (Path().qvaiWaypointSpeed.empty() || Path().qvaiWaypointNavigator.empty()) return;
  // The steering ramp runs once, even if the car later drives back over the grid.
  const int passed = std::abs(core.totalWPPassed);
  // With goStraightForWp at 20, five passed waypoints give a startingParam of 0.25. Once it is 1,
  // the first comparison keeps it there, and avoiding another car ends the ramp early. The test
  // against goStraightForWp also keeps the divisor above 0.
  const bool isStarting = core.isRaceTrack && core.startingParam < 1 && passed < settings.goStraightForWp &&
                          !(racecraft_ && racecraft_->IsAvoiding());
  core.startingParam = isStarting ? static_cast<float>(passed) / static_cast<float>(settings.goStraightForWp) : 1;
  if (core.semaphoreActive)
    core.lapTime = 0;
  else if (!core.raceEnded)
    core.lapTime = static_cast<float>(Now() - core.startLapTime);
  GetRealNextWaypoint();

  constexpr float kFullLookAheadSpeed = 75;  // km/h; below it, straights add less look-ahead
  constexpr float kDotAmpUnit = 10;          // m
  const QVAICore_WPNavigatorValue& here = LinePoint(core.closerwaypointIndex);
  const float speedWeight = isStarting ? 1 : Clamp01(core.rigidSpeed_kph / kFullLookAheadSpeed);
  // The fourth power makes this share collapse when the car points away from the path: at 60
  // degrees the cosine of 0.5 leaves only 0.0625 of it.
  const float forStraight = settings.passRadiusWaypointDotAmp * speedWeight * here.curveStraightnessForNavigator *
                            kDotAmpUnit * std::min(Square(Square(core.dotDirection)), 1.0f);
  // The product is squared, so a setting of 0.03 adds 36 m at 200 km/h but only 9 m at 100 km/h.
  const float forSpeed = Square(core.rigidSpeed_kph * ByTraffic(core, settings.passRadiusWaypointSpeedExtraFreeRoad,
                                                                settings.passRadiusWaypointSpeedExtraWithVehicles));
  // The minimum is applied last, so it wins if the two limits contradict each other.
  core.passRadiusDistanceTotalExtra =
      std::max(std::min(settings.passRadiusWaypointStartDistance + forStraight + forSpeed,
                        static_cast<float>(settings.passRadiusWaypointMaximum)),
               static_cast<float>(settings.passRadiusWaypointMinimum));
  core.passRadiusWaypointTotalExtra =
      TruncateToInt(core.passRadiusDistanceTotalExtra / QVAI_WaypointInstance::kSpacing);

  IncrementWaypointPathSpeed();
  DotDirection();
  TargetSpeedFactor();
}

// Racecraft can change both the look-ahead distance and the point aimed at; without it the car
// aims at the racing line itself. The index goes through CheckNavigatorIndex() because the
// look-ahead may reach past the end of the path.
Vec3 QVAI_Main::NextWP() {
  const int lookAhead = qvaiCore.passRadiusWaypointTotalExtra;
  const int index =
      CheckNavigatorIndex(GetWaypointIndex() + (racecraft_ ? racecraft_->LookAhead(lookAhead) : lookAhead));
  const Vec3& onLine = LinePoint(index).originalPostion;
  return racecraft_ ? racecraft_->Aim(index, onLine) : onLine;
}

// The raw destination is stored first because SetDestination() smooths towards it. The resulting
// steering ends up in navigatorSteeringInput, which Inputs() blends with the sensors.
void QVAI_Main::SteerAt(const Vec3& position) {
  qvaiCore.destinationPosition = position;
  SteeringDamperNavigator(SetDestination());
}

/// Returns the sine of the angle to the smoothed destination, positive to the right.
float QVAI_Main::SetDestination() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  float smooth = ByTraffic(core, settings.wpPositionSmoothFreeRoad, settings.wpPositionSmoothWithVehicles);
  if (core.instanceIndexChanged && settings.changeWpPositionSmoothWhenInstanceChanges) {
    // After a change of path, the smoothing moves from its special value to the free-road one,
    // replacing the traffic blend meanwhile. The square makes it start gently: halfway through the
    // duration, only a quarter of the change is done.
    const auto passed = static_cast<float>(Now() - core.instanceIndexChangedTime);
    core.instanceIndexChanged = passed < settings.changeInstanceDuration;
    smooth = Lerp(settings.wpPositionSmoothWhenInstanceChange, settings.wpPositionSmoothFreeRoad,
                  Square(passed / settings.changeInstanceDuration));
  }
  // Smooth before taking the relative vector, since Inputs() and CalculateTargetSpeed() also use
  // that vector and should see the same point that is steered at.
  Damp(core.destinationPositionSmoothed, core.destinationPosition, smooth, core.fixed_time_dt);
  const Object& car = GetObject();
  core.vehicleWpRelVector = core.destinationPositionSmoothed - car.Position();
  const Vec3 towards = core.vehicleWpRelVector.Normalized();
  // A point 30 degrees to the right gives 0.5. Past 90 degrees the sine shrinks again, so 150
  // degrees would also give 0.5; that is why points behind the car are handled separately.
  float lateralOffset = Dot(Cross(car.Forward(), towards), car.Up());
  if (Dot(car.Forward(), towards) < 0) lateralOffset = std::copysign(1.0f, lateralOffset);  // behind the car: full lock
  // In reverse, the same wheel angle turns the car the other way, so the sign flips.
  return core.currentGear < 0 ? -lateralOffset : lateralOffset;
}

void QVAI_Main::SteeringDamperNavigator(float steer) {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  if (settings.navigatorInputSteeringDampDepFromSpeed)
    DampBySpeed(core.navigatorSteeringInput, steer, core, settings.minNavigatorSteeringAtSpeed,
                settings.maxNavigatorSteeringAtSpeed, settings.minNavigatorSteeringDamp,
                settings.maxNavigatorSteeringDamp);
  else
    core.navigatorSteeringInput = steer;
  // Fades path steering in after the start: a startingParam of 0 keeps the wheels straight. The
  // scaled value is stored, so the next damping step continues from it.
  core.navigatorSteeringInput *= core.startingParam;
}

// ---- obstacle avoidance ----

void QVAI_Main::Inputs() {
  // Reduces all ray readings to one avoidance steering value and one brake value, then mixes the
  // avoidance with the path steering into aiSteeringInput. Raycasts() must have reset
  // rayCastReductor to 1 beforehand, because it is only multiplied here.
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  float left = 0;
  float right = 0;
  float safetyLeft = 0;
  float safetyRight = 0;
  float brake = 0;
  float safetyBrake = 0;
  for (const QVAICore_VehicleRay& ray : settings.vehicleRay) {
    // On the verge, the off-road rays would otherwise steer and brake against a move that
    // racecraft allows.
    if (ray.rayIndex == RayIndex::OffRoad && racecraft_ && racecraft_->IsOnVerge()) continue;
    const auto& [onLeft, onRight] = ray.sides;
    // The strongest ray of each side counts, not the sum. Left totals are never negative and right
    // ones never positive, so something on the left steers right: 0.6 and 0.3 on the left with
    // -0.2 on the right give 0.4.
    left = std::max(left, onLeft.rayInputSteering);
    right = std::min(right, onRight.rayInputSteering);
    safetyLeft = std::max(safetyLeft, onLeft.safetyDistanceSteeringInputSmoothed);
    safetyRight = std::min(safetyRight, onRight.safetyDistanceSteeringInputSmoothed);
    brake = std::max({brake, onLeft.rayInputBrake, onRight.rayInputBrake});
    safetyBrake =
        std::max({safetyBrake, onLeft.safetyDistanceBrakeInputSmoothed, onRight.safetyDistanceBrakeInputSmoothed});
  }
  core.totalRaycastSteeringInputL = left;
  core.totalRaycastSteeringInputR = right;
  core.totalSafetyDistanceSteeringInputSmoothedL = safetyLeft;
  core.totalSafetyDistanceSteeringInputSmoothedR = safetyRight;
  float avoidance = left + right + safetyLeft + safetyRight;

  // A brake of 0.3 and a safetyBrake of 0.2 leave half of the reductor.
  core.rayCastReductor *= 1 - Clamp01(brake + safetyBrake);
  if (settings.steeringToBrakeActive && !core.semaphoreActive && core.hitsWithVehicle && avoidance != 0 &&
      left > right) {
    // With left at 6, right at -4 and no safety steering, avoidance is 2 and 8 of the 10 units
    // cancel out, so squeezed is 0.8. A steeringToBrakeAmount of 0.5 then keeps 0.6 of the
    // reductor. An obstacle on one side only cancels nothing and adds no braking.
    constexpr float kFullSqueeze = 10;  // steering input that the two sides cancel out
    // Obstacles on both sides can't be steered around, so brake.
    const float squeezed = Clamp01((left - right - std::abs(avoidance)) / kFullSqueeze);
    const float kept = 1 - squeezed * Clamp01(settings.steeringToBrakeAmount);
    constexpr float kAlmostAll = 0.999f;
    if (kept <= kAlmostAll) core.rayCastReductor *= kept;
  }
  // Extra steering goes the way avoidance already points, mirrored in reverse. A balance of
  // exactly 0 counts as right.
  const float side = (avoidance >= 0 ? 1.0f : -1.0f) * (core.currentGear < 0 ? -1.0f : 1.0f);
  core.currentRaycastBrakeToSteering =
      settings.brakeToSteeringVariationActive
          ? BrakeToSteering(core.currentRaycastBrakeToSteering,
                            side * Square(brake) * Clamp01(settings.raycastBrakeToSteeringAmount),
                            brake > settings.raycastBrakeToSteeringThreshold,
                            settings.raycastBrakeToSteeringIncreaseSmooth,
                            settings.raycastBrakeToSteeringDecreaseSmooth)
          : 0;
  // This threshold is compared with the squared and scaled value, the one above with the plain
  // brake. A safetyBrake of 0.5 therefore counts as at most 0.25 here.
  const float safetySteering = Square(safetyBrake) * Clamp01(settings.safetyDistanceBrakeToSteering);
  core.currentSafetyDistanceBrakeToSteering =
      settings.safetyDistanceBrakeToSteeringActive
          ? BrakeToSteering(core.currentSafetyDistanceBrakeToSteering, side * safetySteering,
                            safetySteering > settings.safetyDistanceBrakeToSteeringThreshold,
                            settings.safetyDistanceBrakeToSteeringIncreaseSmooth,
                            settings.safetyDistanceBrakeToSteeringDecreaseSmooth)
          : 0;

  // Weakens avoidance when the destination is far away. With an amount of 1 and a point 50 m
  // beyond the minimum radius, an avoidance of 1 becomes 0.525, halfway to its twentieth. The
  // brake-to-steering values above were derived from the full avoidance.
  if (settings.rayReductionByDistanceActive) {
    constexpr float kWeakening = 20;
    constexpr float kFar = 100;  // m at which it has its full effect, for a wpDistanceDependenceAmount of 1
    const float beyond = core.vehicleWpRelVector.Length() - static_cast<float>(settings.passRadiusWaypointMinimum);
    avoidance = Lerp(avoidance, avoidance / kWeakening, beyond * settings.wpDistanceDependenceAmount / kFar);
  }
  core.raycastSteeringInput = avoidance;
  // At the end of the path only its steering is dropped; the sensors can still steer the car.
  if (core.wpEnded) core.navigatorSteeringInput = 0;
  RandomizeSteering();
  // During the start ramp, the last argument pushes the blend towards the traffic amount, while
  // racecraft's share fades in with startingParam.
  const float pathSteering = ByTraffic(core, settings.navigatorInputSteerAmountFreeRoad,
                                       settings.navigatorInputSteerAmountWithVehicles, 1 - core.startingParam) *
                                 core.navigatorSteeringInput +
                             (racecraft_ ? racecraft_->Steering() / 2 * core.startingParam : 0);
  const float steer = pathSteering * core.rndNavigatorInputSteer +
                      (avoidance + core.currentRaycastBrakeToSteering + core.currentSafetyDistanceBrakeToSteering) *
                          core.rndRaycastInputSteer;
  if (settings.globalInputSteeringDampDepFromSpeed)
    DampBySpeed(core.aiSteeringInput, steer, core, settings.minGlobalSteeringAtSpeed, settings.maxGlobalSteeringAtSpeed,
                settings.minGlobalSteeringDamp, settings.maxGlobalSteeringDamp);
  else
    core.aiSteeringInput = steer;
}

/// Turns sensor braking into avoidance steering, with a fast attack and a slow decay.
float QVAI_Main::BrakeToSteering(float current, float towards, bool isActive, float increaseSmooth,
                                 float decreaseSmooth) const {
  // While active, the value only follows targets of greater magnitude: at 0.4, a target of 0.2
  // leaves it at 0.4, so a flickering reading doesn't make the steering twitch. Once inactive, it
  // decays and drops to 0 at 0.01.
  if (isActive) {
    if (std::abs(towards) > std::abs(current)) Damp(current, towards, increaseSmooth, qvaiCore.fixed_time_dt);
    return current;
  }
  constexpr float kFaded = 0.01f;
  if (std::abs(current) <= kFaded) return 0;
  Damp(current, 0.0f, decreaseSmooth, qvaiCore.fixed_time_dt);
  return current;
}

/// Varies the steering gains randomly while other cars are ahead.
void QVAI_Main::RandomizeSteering() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  constexpr float kMinSpeed = 20;  // km/h
  if (!settings.randomizeSteerBehaviorActive) {
    core.rndNavigatorInputSteer = core.rndRaycastInputSteer = 1;
  } else if (core.rigidSpeed_kph <= kMinSpeed || !core.hitsWithVehicle) {
    // Returning gradually avoids a jump in the steering when the traffic clears.
    Ease(core.rndNavigatorInputSteer, 1.0f, core.fixed_time_dt);
    Ease(core.rndRaycastInputSteer, 1.0f, core.fixed_time_dt);
  } else if (Now() > core.randomizationStartTime + settings.randomizeSteerBehaviorTimeWait) {
    const float amount = settings.randomizeSteerBehaviorAmount;
    constexpr float kLessDivisor = 20;  // an amount of 1 gives factors from 0.95 to 1.1
    constexpr float kMoreDivisor = 10;
    // Each factor gets its own draw, so the balance between path and sensor steering varies too.
    // Both then hold until the waiting time has passed again.
    for (float* factor : {&core.rndNavigatorInputSteer, &core.rndRaycastInputSteer})
      *factor = GetWorld().raceRandom.Range(1 - amount / kLessDivisor, 1 + amount / kMoreDivisor);
    core.randomizationStartTime = Now();
  }
}

// ---- final outputs ----

void QVAI_Main::CombinedInputs() {
  // Turns the AI inputs into the final controls, so it has to run after Inputs(). While the
  // semaphore is active outside the pit stop, steeringInput keeps its last value and only the
  // pedals and handbrake are passed on.
  QVAICore& core = qvaiCore;
  const float step = core.fixed_time_dt;
  constexpr float kSlowRate = 0.15f;  // per step
  constexpr float kQuickRate = 0.2f;
  if (IsInPitStop()) {
    Ease(core.steeringInput, 0.0f, kSlowRate * step);
  } else if (!core.semaphoreActive) {
    if (core.applyRandomSteer) {
      // The random angle builds up while backing out and fades faster afterwards; the snap below
      // ends the fade at exactly 0.
      Ease(core.randomReverseSteer, core.goToBackwards ? core.newRandomReverseSteer : 0,
           (core.goToBackwards ? kSlowRate : kQuickRate) * step);
      if (!core.goToBackwards && std::abs(core.randomReverseSteer) < kInputSnap) core.randomReverseSteer = 0;
    } else {
      core.randomReverseSteer = 0;
    }
    // Doubling means that an AI input of 0.5 already gives full lock.
    core.steeringInput = std::clamp(2 * (core.aiSteeringInput + core.randomReverseSteer), -1.0f, 1.0f);
    if (core.returnToForward) {
      // The car has to brake off its reverse motion before it drives forwards, so this overrides
      // the throttle and brake chosen earlier.
      core.aiThrottleInput = 0;
      core.aiBrakeInput = 1;
    } else if (core.numWheelGrounded > 0) {
      core.aiThrottleInput = Clamp01(2 * core.aiThrottleInput);
    }
    // In neutral, braking on would make the automatic gearbox engage the next gear at once.
    constexpr double kPause = 0.5;  // s
    // The time is refreshed in first and reverse gear, so the pause counts from leaving either.
    // This must follow the full braking above, which it cancels in neutral.
    if (std::abs(core.currentGear) == 1) core.lastTimeGearZero = Now();
    if (core.currentGear == 0 && Now() < core.lastTimeGearZero + kPause) core.aiBrakeInput = 0;
  }
  core.throttleInput = Clamp01(core.aiThrottleInput);
  core.brakeInput = Clamp01(core.aiBrakeInput);
  core.handbrakeInput = Clamp01(core.aiHandbrakeInput);
}

}  // namespace vehicle_sim
