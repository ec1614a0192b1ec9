#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/ai/QVAICore.hpp"
#include "vehicle_sim/ai/QVAI_ControllerInterface.hpp"
#include "vehicle_sim/controller/VehicleAI.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

class QVAICore_LayerManager;
class RaceGame;
class Racecraft;

/// The AI driver: waypoint following towards a look-ahead point, with ray sensors for obstacle avoidance. Every car in
/// a race has one. In the player's car it provides the driving assist, and takes over before the start, after the
/// finish and on autopilot.
///
/// Each physics step computes a target speed and direction, then steering and pedals; QVAI_ControllerInterface passes
/// them to the car. The implementation is split over the source files named below.
class QVAI_Main : public Component, public VehicleAI {
 public:
  FIELDS(QVAI_Main)
  FIELD(QVAICore, qvaiCore);

  Ref<QVAI_WaypointManager> qvaiWaypointManager;  ///< the driver is idle without it
  bool showArrows = false;                        ///< racing line arrows ahead of the car
  Ref<Object> trDriverInfoStrip;
  Ref<Object> tmDriverInfo;
  bool showDriverInfoStrip = false;

  bool HasTrack() const { return qvaiWaypointManager && !qvaiWaypointManager->activeManualPathWaypointSetup; }
  const QVAI_WaypointInstance& Path() const { return Path(qvaiCore.instanceIndex); }
  const QVAI_WaypointInstance& RaceTrack() const { return Path(0); }
  const QVAI_WaypointInstance& Path(int instance) const {
    return qvaiWaypointManager->qvaiWaypointInstances[static_cast<size_t>(instance)];
  }
  const QVAICore_VehicleSettings& Settings() const { return qvaiCore.qvaiVS; }
  DrivenCar* Car() const { return interface_ ? interface_->car : nullptr; }

  /// Ends the countdown. Race control calls it for all cars in the same step.
  void Release();

  // ---- progress along the path (Laps.cpp) ----
  int GetWaypointIndex() const;
  int CheckNavigatorIndex(int index) const;
  int CheckSpeedIndex(int index) const;
  void ChangeWaypointInstance(int newInstanceIndex);
  void ResetWaypoint();  ///< searches the nearest waypoint again

  // ---- resets (Resets.cpp) ----
  void ResetQVAI(bool applyPositionTargetSpeed) override;
  /// Where a reset looks for room when other cars are near the chosen waypoint.
  enum class RoomSearch { backwards, forwards };
  void ResetAt(int waypoint, RoomSearch search, bool applyPositionTargetSpeed);
  void ResetToSelectedWaypoint(int instanceIndex, bool applyPositionTargetSpeed);

  // ---- pit stops (PitStops.cpp) ----
  bool IsControlledOnlyByAI(bool checkInstance = false);
  Task FinalizePitstopEnumerator();

  void ResetHelpArrows();
  /// Raycasts against the obstacle layer; `length` is in m.
  bool HitsObstacle(const Vec3& from, const Vec3& direction, float length) const;

  // ---- VehicleAI ----
  /// Without a track the car is controlled by the player alone.
  bool EnableDefaultController() const override { return !HasTrack() || qvaiCore.enableDefaultController; }
  bool IsPlayer() const override { return qvaiCore.isPlayer; }
  bool IsHeldAtStart() const override { return HasTrack() && qvaiCore.semaphoreActive; }
  bool IsInPitStop() const override { return qvaiCore.waypointStatus == WaypointStatus::isInPitStop; }
  bool HasFinishedPitStop() const override { return qvaiCore.waypointStatus == WaypointStatus::pitStopFinished; }
  bool MaximumPilotThrottleAI() const override { return Settings().maximumPilotThrottleAI; }
  bool IsAutoThrottle() const override { return qvaiCore.isAutoThrottle; }

  void Wake() override;
  void Start() override;
  void Physics() override;
  void Frame() override;
  void Disable() override { SetFrozen(false); }

 private:
  friend class PitStopStateMachine;

  // ---- QVAI_Main.cpp ----
  void Init();
  std::shared_ptr<const QVAICore_LayerManager> LoadLayers() const;
  void LinkRayCastPivots();
  void Semaphore();
  Vec3 GetGroundDirection() const;
  void MoveRearRays();
  void VehicleStatus();
  void VehicleDirection();

  // ---- Laps.cpp ----
  int PathCount() const { return static_cast<int>(qvaiWaypointManager->qvaiWaypointInstances.size()); }
  void SetActiveWaypoints();
  const QVAICore_WPNavigatorValue& LinePoint(int index) const;  ///< on the current path and racing line
  void ResetWaypontIndex();
  void GetRealNextWaypoint();
  void IncrementWaypointPathSpeed();
  void MoveRaceIndex(int steps);
  void IncrementLap();
  void BeginSmoothSpeed();

  // ---- TargetSpeed.cpp ----
  void DotDirection();
  void TargetSpeedFactor();
  void CalculateTargetSpeed();
  void RandomzeSpeedBehavoir();

  // ---- Steering.cpp ----
  void TargetSpeedAndDirection();
  Vec3 NextWP();  ///< the look-ahead point on the path
  void SteerAt(const Vec3& position);
  float SetDestination();
  void SteeringDamperNavigator(float steer);
  void Inputs();
  float BrakeToSteering(float current, float towards, bool counts, float increaseSmooth, float decreaseSmooth) const;
  void RandomizeSteering();
  void CombinedInputs();

  // ---- Pedals.cpp ----
  void ThrottleBrakeInputs();
  void AI_TractionControl();
  void ZeroGrounded();

  // ---- Sensors.cpp ----
  void Raycasts();
  void HitVehicleParam();

  // ---- Resets.cpp ----
  bool FindRoom(int waypoint, RoomSearch search, bool avoidsTraffic);
  void SetFrozen(bool still);

  // ---- PitStops.cpp ----
  void NavigationInputSteer();
  void LookForPitstop();
  void CheckPitstopNeed();
  float DistanceFromPitstopEntrance(int instance) const;
  bool CheckDistanceFromCloserPitstopIndex(int instance);
  bool IsInsidePitstop() const;
  bool IsInsideRaceTrack() const;
  void ReturnToRaceTrack();
  void AddPitStopSignal();
  void ArriveInPitstop();
  void ServiceInPitstop();
  void MarkPathChange();
  Vec3 PitEntrance() const;
  int PitPreset() const;  ///< racing line preset on the pit path being entered
  QVAI_VehicleWaypointStatus* StatusOn(int instance) const;
  bool HasBusyNeighbour(int instance) const;
  void SetBusy(int instance, bool busy);

  // ---- HelpArrows.cpp ----
  void ShowArrows();
  void ShowWrongwayPanel();
  void ShowPistopWarningPanel(bool active);
  Task ShowMessageEnumerator(std::string message);

  double Now() const { return GetWorld().Time(); }
  Body* GetBody() const { return body_.Get(); }
  RaceGame* Game() const;

  Ref<Body> body_;
  QVAI_ControllerInterface* interface_ = nullptr;
  Racecraft* racecraft_ = nullptr;  ///< optional; without it only the sensors avoid other cars
  std::shared_ptr<const QVAICore_LayerManager> layers_;
  float grip_ = 10;                  ///< peak lateral acceleration, m/s²
  std::vector<float> cornerSpeeds_;  ///< km/h, for each waypoint of the current path
  std::vector<WheelModel> wheels_;
  bool activeAIControlBefore_ = true;
  int firstArrow_ = -1;         ///< waypoint of the nearest help arrow; -1 when none is shown
  float frozenTimeLeft_ = 0;    ///< s that the car stays frozen after a reset
  float speedAfterFreeze_ = 0;  ///< m/s
  bool rearRaysMoved_ = false;
  Vec3 rearRayPositions_[2];
  Ref<Object> rearRayParent_;
};

}  // namespace vehicle_sim
