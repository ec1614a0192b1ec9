#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

/// The runtime state of an AI driver, split by topic; QVAICore combines all of it. Timestamps are world time in
/// seconds.
namespace vehicle_sim {

/// States of the pit stop state machine.
enum class WaypointStatus {
  raceTrack,
  reduceSpeedBeforePitstop,
  goToFirstPitstopWaypoint,
  goToPointBeforePitstop,
  goToPitstop,
  isInPitStop,
  startInsideGarage,
  pitStopFinished,
  pitStopExit
};
constexpr auto NamesOf(WaypointStatus) {
  return std::to_array<const char*>({"raceTrack", "reduceSpeedBeforePitstop", "goToFirstPitstopWaypoint",
                                     "goToPointBeforePitstop", "goToPitstop", "isInPitStop", "startInsideGarage",
                                     "pitStopFinished", "pitStopExit"});
}

/// The car's state, sampled in the last physics step.
struct SampledState {
  Vec3 position;  ///< m
  Vec3 velocity;  ///< m/s
  float rigidSpeed_kph = 0;
  float normalizedSpeed = 0;  ///< fraction of the top speed
  float steeringAngle = 0;    ///< degrees
  int currentGear = 0;        ///< negative in reverse
  int numWheelGrounded = 0;
  int direction = 1;  ///< -1 in reverse gear
  float spawnQuote = 0;
  float fixed_time_dt = 1;  ///< StepFactor of the physics step
};

/// Progress along the waypoint paths.
struct PathState {
  int instanceIndex = 0;  ///< current path; 0 is the race track, all others are pit lanes
  bool isRaceTrack = false;
  int waypointRaceIndex = 0;     ///< next waypoint of the race track; also tracked in the pit lane
  int waypointPitstopIndex = 0;  ///< next waypoint of the pit path
  int closerwaypointIndex = 0;   ///< the waypoint just behind the car
  int used_speedPresetIndexPath = 0;
  int used_navigatorPresetIndexPath = 0;
  std::vector<int> waypointResetNumber;  ///< per path: the waypoint that ResetToSelectedWaypoint uses
  bool wpEnded = false;                  ///< the end of an open path has been reached
  float dotDirection = 0;                ///< cosine of the heading error: 1 along the path, -1 against it
  float currentForwardRoadWidth = 0;     ///< m
  bool instanceIndexChanged = false;
  double instanceIndexChangedTime = 0;
};

struct LapState {
  int totalWPPassed = 0;       ///< waypoints passed, minus those passed backwards
  int old_totalWP_Passed = 0;  ///< totalWPPassed at the last counted line crossing
  int lineCrossings = 0;       ///< forward minus backward crossings; keeps counting after the finish
  int lap = -1;                ///< completed laps; -1 until the start line is first crossed
  double startLapTime = 0;
  float lapTime = 0;      ///< s
  float lastLapTime = 0;  ///< s
  static constexpr float kNoLapTime = 9999;
  float lapBestTime = kNoLapTime;
  float totalPassedLapTime = 0;  ///< s from the start to the latest line crossing
  bool raceEnded = false;        ///< the last lap is complete
  double timeFinished = 0;
  bool retired = false;  ///< for the HUD
};

struct SpeedTarget {
  float targetSpeed = 0;       ///< km/h, from the path alone
  float finalTargetSpeed = 0;  ///< km/h, with all limits applied
  int firstWaypointSpeedIndex = 0;
  float curveStraightnessForSpeed = 0;
  float curveStraightnessForSpeedMod = 0;
  float heightStraightnessForSpeed = 1;
  float navigatorSpeedReductor = 1;
  float randomCautionVariation = 1;
  float raycastInputGasRandom = 1;
  double randomizeSpeedBehaviorNextTime = 0;
  bool smoothTargetSpeed = false;  ///< set for 5 s after a path change or the finish
  double changeLimitSpeedTime = 0;
};

struct SteeringState {
  float passRadiusDistanceTotalExtra = 0;  ///< look-ahead distance, m
  int passRadiusWaypointTotalExtra = 0;    ///< look-ahead distance in waypoints
  Vec3 destinationPosition;
  Vec3 destinationPositionSmoothed;
  Vec3 vehicleWpRelVector;
  float startingParam = 0;  ///< ramps the steering in from 0 to 1 over the first waypoints
  float navigatorSteeringInput = 0;
  float raycastSteeringInput = 0;
  float currentRaycastBrakeToSteering = 0;
  float currentSafetyDistanceBrakeToSteering = 0;
  double randomizationStartTime = 0;
  float rndNavigatorInputSteer = 1;
  float rndRaycastInputSteer = 1;
};

struct PedalState {
  float navigatorParameter = 0;  ///< smoothed speed error (target minus actual), km/h
  float rayCastParameter = 0;    ///< throttle that the sensors allow: 1 full throttle, -1 full brake
  float rayCastReductor = 1;
  float navigatorThrottleInput = 0;
  float navigatorBrakeInput = 0;
  float raycastThrottleInput = 0;
  float raycastBrakeInput = 0;
  float slipThrottleReductor = 1;
  float wheelieThrottleReductor = 0;
  float wheelMotorTorqueTCSReductor = 1;
};

struct SensorState {
  bool hitsWithVehicle = false;  ///< a front sensor hits another car
  bool hitVehicle = false;       ///< another car is within minVehicleDistance
  float hitVehicleDistance = 0;  ///< m
  float hitVehicleParam = 0;     ///< smoothed hitVehicle: 0 on a free road, 1 in traffic
  float raycastInputSteerObstacleAmount = 0;
  float raycastInputSteerVehicleAmount = 0;
  float totalRaycastSteeringInputL = 0;
  float totalRaycastSteeringInputR = 0;
  float totalSafetyDistanceSteeringInputSmoothedL = 0;
  float totalSafetyDistanceSteeringInputSmoothedR = 0;
};

/// Revving the engine while the start lights count down.
struct StartState {
  bool semaphoreActive = true;
  double startTimer = 0;
  float semaphoreDiffTime = 0;  ///< s since the start; negative before it
  float maxGas_AtTime = 0;      ///< s after which the throttle stays fully open for the launch
  double gasTime = 0;
  float rndTime = 0;
  float startThrottleInput = 0;
  float startBrakeInput = 0;
};

/// Reversing out of trouble, and the timers that trigger a reset.
struct RecoveryState {
  bool returnToForward = false;
  bool goToBackwards = false;
  bool applyRandomSteer = false;
  float newRandomReverseSteer = 0;
  float randomReverseSteer = 0;
  float randomReverseAmount = 0;
  double lastForwardDirectionTime = 0;
  double lastTimeGearZero = 0;
  float resetCrashTime = 0;  ///< s that the car has been stuck
  float resetShift = 0;      ///< height above the path at the next reset, m
  int resets = 0;
  Vec3 lastVehiclePosition;
  double wrongWayStartTime = -1;  ///< -1 while driving the right way
};

struct PitState {
  WaypointStatus waypointStatus = WaypointStatus::raceTrack;
  int enterPitstopInstanceIndex = 0;
  int reservedPitstopInstanceIndex = 0;
  double pitstopEndTime = 0;
  double pitstopStartTime = 0;
  double pitstopEnterTime = 0;
  double pitstopLastSkippedTime = 0;
  Vec3 vectorPitstopPos1;  ///< approach point, 8 m before the pit box
  Vec3 vectorPitstopPos2;  ///< the pit box
  Vec3 outsideGarageDestination;
  Ref<Object> goPitstopSignal;
  bool fuelOK = false;
  bool tireSelectionActive = false;
  bool tireSelected = false;
};

/// Control outputs. Steering is -1 (left) to 1, pedals are 0 to 1.
struct InputState {
  // Working values.
  float aiSteeringInput = 0;
  float aiThrottleInput = 0;
  float aiBrakeInput = 0;
  float aiHandbrakeInput = 0;
  // Final, clamped values.
  float steeringInput = 0;
  float throttleInput = 0;
  float brakeInput = 0;
  float handbrakeInput = 0;
  bool isAutoThrottle = false;
  // Smoothed 0 to 1: whether the player is using each control. The driving assist fades in with it.
  float paramSteeringHelperLevel = 0;
  float paramThrottleHelperLevel = 0;
  float paramBrakeHelperLevel = 0;
  float paramHandbrakeHelperLevel = 0;
};

/// Multipliers on a car's settings in one role (player or opponent).
struct RoleLevels {
  float enginePower = 1;
  float steeringHelper = 1;
  float grip = 1;
};

/// The settings and the whole runtime state of one AI driver.
struct QVAICore : SampledState,
                  PathState,
                  LapState,
                  SpeedTarget,
                  SteeringState,
                  PedalState,
                  SensorState,
                  StartState,
                  RecoveryState,
                  PitState,
                  InputState {
  FIELDS(QVAICore)
  FIELD(QVAICore_VehicleSettings, qvaiVS);
  FIELD(Ref<Object>, rayCastPivot);            ///< parent of the sensor origins; kept parallel to the ground
  FIELD(bool, isPlayer, false);                ///< this is the player's car
  FIELD(bool, enableDefaultController, true);  ///< the car reads input itself, bypassing the AI driver
  int thisVehicleIndex = 0;                    ///< grid slot
  Vec3 vectorStartPos;
  RoleLevels opponent{.enginePower = 0.97f};
  RoleLevels player;
  RandomBehavior opponentBehavior;
  RandomBehavior playerBehavior;

  // ---- HUD panels ----
  Ref<Object> wrongWayPanel;
  Ref<Object> pitstopWarningPanel;
  Ref<Object> warningMessagePanel;
  Ref<Object> warningMessageText;
};

}  // namespace vehicle_sim
