#pragma once
#include "vehicle_sim/ai/QVAICore_VehicleSettings.hpp"

/// What an AI driver knows and does, by topic. QVAICore has all of it. Game times are seconds of the world's clock.
namespace vehicle_sim {

/// Where a car is on its way in and out of the pit lane.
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

/// The car as it was felt in the last physics step.
struct FeltState {
  Vec3 position, velocity;  ///< m, m/s
  float rigidSpeed_kph = 0;
  float normalizedSpeed = 0;  ///< of its top speed
  float steeringAngle = 0;    ///< degrees
  int currentGear = 0;        ///< below 0: reverse
  int numWheelGrounded = 0;
  int direction = 1;  ///< -1 in reverse gear
  float spawnQuote = 0;
  float fixed_time_dt = 1;  ///< StepFactor of the physics step
};

/// Which point of which path comes next.
struct PathState {
  int instanceIndex = 0;  ///< 0: the race track; others lead through the pit lane
  bool isRaceTrack = false;
  int waypointRaceIndex = 0;     ///< next point of the race track, from the pit lane too
  int waypointPitstopIndex = 0;  ///< next point of the pit path
  int closerwaypointIndex = 0;   ///< just behind the car
  int used_speedPresetIndexPath = 0, used_navigatorPresetIndexPath = 0;
  std::vector<int> waypointResetNumber;  ///< for each path, where to go back to when asked
  bool wpEnded = false;                  ///< an open path is at its end
  float dotDirection = 0;                ///< 1: along the path, -1: against it
  float currentForwardRoadWidth = 0;     ///< m
  bool instanceIndexChanged = false;
  double instanceIndexChangedTime = 0;
};

struct LapState {
  int totalWPPassed = 0;       ///< points of the race track, less those driven backwards
  int old_totalWP_Passed = 0;  ///< at the last counted crossing of the line
  int lineCrossings = 0;       ///< forwards less backwards, after the finish too
  int lap = -1;                ///< complete ones; -1 until the line is first crossed
  double startLapTime = 0;
  float lapTime = 0, lastLapTime = 0;  ///< s
  float lapBestTime = 9999;
  float totalPassedLapTime = 0;  ///< s from the start to the last crossing
  bool raceEnded = false;        ///< the last lap is complete
  double timeFinished = 0;
  bool raceFInished = false, retired = false;  ///< for displays
};

struct SpeedTarget {
  float targetSpeed = 0;       ///< km/h, of the path
  float finalTargetSpeed = 0;  ///< km/h, with all limits
  int firstWaypointSpeedIndex = 0;
  float curveStraightnessForSpeed = 0, curveStraightnessForSpeedMod = 0, heightStraightnessForSpeed = 1;
  float navigatorSpeedReductor = 1;
  float talent = 0, form = 0;  ///< shares by which this opponent is faster in general, and in this lap
  float randomCautionVariation = 1, raycastInputGasRandom = 1;
  double randomizeSpeedBehaviorNextTime = 0;
  bool smoothTargetSpeed = false;  ///< for 5 s after a change of path or the finish
  double changeLimitSpeedTime = 0;
};

struct SteeringState {
  float passRadiusDistanceTotalExtra = 0;  ///< m that it looks ahead
  int passRadiusWaypointTotalExtra = 0;    ///< the same in points
  Vec3 destinationPosition, destinationPositionSmoothed, vehicleWpRelVector;
  float startingParam = 0;  ///< 0 to 1 over the first points
  float navigatorSteeringInput = 0, raycastSteeringInput = 0;
  float currentRaycastBrakeToSteering = 0, currentSafetyDistanceBrakeToSteering = 0;
  double randomizationStartTime = 0;
  float rndNavigatorInputSteer = 1, rndRaycastInputSteer = 1;
};

struct PedalState {
  float navigatorParameter = 0;  ///< km/h that are missing, smoothed
  float rayCastParameter = 0;    ///< what the sensors allow: 1 full throttle, -1 full brake
  float rayCastReductor = 1;
  float navigatorThrottleInput = 0, navigatorBrakeInput = 0, raycastThrottleInput = 0, raycastBrakeInput = 0;
  float slipThrottleReductor = 1, wheelMotorTorqueTCSReductor = 1;
};

struct SensorState {
  bool hitsWithVehicle = false;  ///< it sees another car in front
  bool hitVehicle = false;       ///< one is near
  float hitVehicleDistance = 0;  ///< m
  float hitVehicleParam = 0;     ///< 0: alone, 1: in traffic; smoothed
  float raycastInputSteerObstacleAmount = 0, raycastInputSteerVehicleAmount = 0;
  float totalRaycastSteeringInputL = 0, totalRaycastSteeringInputR = 0;
  float totalSafetyDistanceSteeringInputSmoothedL = 0, totalSafetyDistanceSteeringInputSmoothedR = 0;
};

/// How it waits for the lights.
struct StartState {
  bool semaphoreActive = true;
  double startTimer = 0;
  float semaphoreDiffTime = 0;  ///< s since the start; below 0 before it
  float maxGas_AtTime = 0;      ///< s after which it holds full throttle for the launch
  double gasTime = 0;
  float rndTime = 0;
  float startThrottleInput = 0, startBrakeInput = 0;
};

/// How it gets out backwards, and when it gives up.
struct TroubleState {
  bool returnToForward = false, goToBackwards = false, applyRandomSteer = false;
  float newRandomReverseSteer = 0, randomReverseSteer = 0, randomReverseAmount = 0;
  double lastForwardDirectionTime = 0, lastTimeGearZero = 0;
  float resetCrashTime = 0;  ///< s that it has been stuck
  float resetShift = 0;      ///< m above the path at the next reset
  int resets = 0;
  int furthestWPPassed = 0;  ///< as far as it has got
  double lastProgressTime = 0;
  Vec3 lastVehiclePosition;
  double wrongWayStartTime = -1;  ///< -1: it drives the right way
};

struct PitState {
  WaypointStatus waypointStatus = WaypointStatus::raceTrack;
  int enterPitstopInstanceIndex = 0, reservedPitstopInstanceIndex = 0;
  double pitstopEndTime = 0, pitstopStartTime = 0, pitstopEnterTime = 0, pitstopLastSkippedTime = 0;
  Vec3 vectorPitstopPos1, vectorPitstopPos2;  ///< 8 m before its box, and in it
  Vec3 outsideGarageDestination;
  Ref<Object> goPitstopSignal;
  bool fuelOK = false, tireSelectionActive = false, tireSelected = false;
};

/// The driver's hands and feet. Steering -1 (left) to 1, pedals 0 to 1.
struct InputState {
  float aiSteeringInput = 0, aiThrottleInput = 0, aiBrakeInput = 0, aiHandbrakeInput = 0;  ///< while it decides
  float steeringInput = 0, throttleInput = 0, brakeInput = 0, handbrakeInput = 0;          ///< what came of it
  bool isAutoThrottle = false;
  /// How firmly the player holds each control, 0 to 1.
  float paramSteeringHelperLevel = 0, paramThrottleHelperLevel = 0, paramBrakeHelperLevel = 0,
        paramHandbrakeHelperLevel = 0;
};

/// How strong a car is in one role; 1 as its settings say.
struct RoleLevels {
  float enginePower = 1, steeringHelper = 1, grip = 1;
};

/// All that the rest of a race may want to know about one car and its driver.
struct QVAICore : FeltState,
                  PathState,
                  LapState,
                  SpeedTarget,
                  SteeringState,
                  PedalState,
                  SensorState,
                  StartState,
                  TroubleState,
                  PitState,
                  InputState {
  FIELDS(QVAICore)
  FIELD(QVAICore_VehicleSettings, qvaiVS);
  FIELD(Ref<Object>, rayCastPivot);            ///< parent of the sensors' places; turned along the ground
  FIELD(bool, isPlayer, false);                ///< the car is the player's
  FIELD(bool, enableDefaultController, true);  ///< the car reads the player's controls by itself
  int thisVehicleIndex = 0;                    ///< its grid slot
  Vec3 vectorStartPos;
  RoleLevels opponent{.enginePower = 0.97f}, player;
  RandomBehavior opponentBehavior, playerBehavior;

  // ---- on the player's screen ----
  Ref<Object> wrongWayPanel, pitstopWarningPanel, warningMessagePanel, warningMessageText;
};

}  // namespace vehicle_sim
