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

/// The AI driver. Every car in a race has one, the player's too: there it helps, and drives alone before the start,
/// after the finish and on autopilot.
///
/// In a physics step it looks where the path goes, how fast one can be there and what its sensors see, and decides on
/// steering and pedals. Then its QVAI_ControllerInterface hands them to the car.
class QVAI_Main : public Component, public VehicleAI {
 public:
  FIELDS(QVAI_Main)
  FIELD(QVAICore, qvaiCore);

  Ref<QVAI_WaypointManager> qvaiWaypointManager;  ///< without it the driver does nothing
  bool showArrows = false;                        ///< help arrows ahead of the car
  Ref<Object> trDriverInfoStrip, tmDriverInfo;
  bool showDriverInfoStrip = false;

  const QVAI_WaypointInstance& Path() const { return Path(qvaiCore.instanceIndex); }
  const QVAI_WaypointInstance& RaceTrack() const { return Path(0); }
  const QVAI_WaypointInstance& Path(int instance) const {
    return qvaiWaypointManager->qvaiWaypointInstances[static_cast<size_t>(instance)];
  }
  const QVAICore_VehicleSettings& Settings() const { return qvaiCore.qvaiVS; }
  DrivenCar* Car() const { return interface_ ? interface_->car : nullptr; }

  // ---- the race's ----
  /// The lights went out: all cars in the same step.
  void Release();

  // ---- place on the path (Laps.cpp) ----
  int GetWaypointIndex() const;
  int CheckNavigatorIndex(int index) const;
  int CheckSpeedIndex(int index) const;
  void ChangeWaypointInstance(int newInstanceIndex);
  void ResetWaypoint();  ///< finds the nearest point again

  // ---- resets (Resets.cpp) ----
  void ResetQVAI(bool applyPositionTargetSpeed) override;
  void ResetToSelectedWaypoint(int instanceIndex, bool applyPositionTargetSpeed);

  // ---- pit stops (PitStops.cpp) ----
  bool IsControlledOnlyByAI(bool checkInstance = false);
  Task FinalizePitstopEnumerator();

  void ResetHelpArrows();
  /// Whether a wall or the like stands within so many m of a place, in one direction.
  bool SeesObstacle(const Vec3& from, const Vec3& direction, float length) const;

  // ---- VehicleAI ----
  /// Off the track a car belongs to the player alone.
  bool EnableDefaultController() const override { return !qvaiWaypointManager || qvaiCore.enableDefaultController; }
  bool IsPlayer() const override { return qvaiCore.isPlayer; }
  bool IsHeldAtStart() const override { return qvaiWaypointManager && qvaiCore.semaphoreActive; }
  bool IsInPitStop() const override { return qvaiCore.waypointStatus == WaypointStatus::isInPitStop; }
  bool HasFinishedPitStop() const override { return qvaiCore.waypointStatus == WaypointStatus::pitStopFinished; }
  bool MaximumPilotThrottleAI() const override { return Settings().maximumPilotThrottleAI; }
  bool IsAutoThrottle() const override { return qvaiCore.isAutoThrottle; }

  void Wake() override;
  void Start() override;
  void Physics() override;
  void Frame() override;
  void Disable() override { HoldStill(false); }

 private:
  // ---- QVAI_Main.cpp ----
  void Init();
  std::shared_ptr<const QVAICore_LayerManager> KitLayers() const;
  void LinkRayCastPivots();
  void Semaphore();
  Vec3 GetGroundDirection() const;
  void MoveRearRays();
  void VehicleStatus();
  bool IsLost();
  void VehicleDirection();

  // ---- Laps.cpp ----
  int PathCount() const { return static_cast<int>(qvaiWaypointManager->qvaiWaypointInstances.size()); }
  void SetActiveWaypoints();
  const QVAICore_WPNavigatorValue& LinePoint(int index) const;  ///< of the line and path that it is on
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
  void DrawForm();

  // ---- Steering.cpp ----
  void TargetSpeedAndDirection();
  Vec3 NextWP();  ///< the point of its path that it looks at
  void SteerAt(const Vec3& place);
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
  void HoldStill(bool still);

  // ---- PitStops.cpp ----
  struct StatusRule;
  const StatusRule& Rule() const;  ///< of its waypointStatus
  void NavigationInputSteer();
  float StatusTargetSpeed();
  void LookForPitstop();
  void CheckPitstopNeed();
  float DistanceFromPitstopEntrance(int instance) const;
  bool CheckDistanceFromCloserPitstopIndex(int instance);
  bool IsInsidePitstop() const;
  bool IsInsideRaceTrack() const;
  void ReturnToRaceTrack();
  void AddPitStopSignal();
  void ArriveInPitstop();
  void StandInPitstop();
  void MarkPathChange();
  Vec3 PitEntrance() const;
  int PitPreset() const;  ///< of the pit path that it enters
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
  Racecraft* racecraft_ = nullptr;  ///< none: it has its sensors alone
  std::shared_ptr<const QVAICore_LayerManager> layers_;
  float grip_ = 10;                ///< m/s² that the tyres hold
  std::vector<float> bendSpeeds_;  ///< km/h that the tyres hold at each point of the active path
  std::vector<SeenWheel> wheels_;
  bool activeAIControlBefore_ = true;
  int firstArrow_ = -1;       ///< point of the nearest help arrow; -1: none shows
  float heldLeft_ = 0;        ///< s that it stays where it was put
  float speedAfterHold_ = 0;  ///< m/s
  bool rearRaysMoved_ = false;
  Vec3 rearRayPlaces_[2];
  Ref<Object> rearRayParent_;
};

}  // namespace vehicle_sim
