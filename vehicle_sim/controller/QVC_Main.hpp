#pragma once
#include "engine/physics/Joint.hpp"
#include "vehicle_sim/common/VehicleDevices.hpp"
#include "vehicle_sim/controller/KitAssets.hpp"
#include "vehicle_sim/controller/QVC_CanvasSceneManager.hpp"
#include "vehicle_sim/controller/QVC_Wheel.hpp"
#include "vehicle_sim/controller/VehicleAI.hpp"
#include "vehicle_sim/controller/VehicleLights.hpp"
#include "vehicle_sim/controller/VehicleState.hpp"

namespace vehicle_sim {

struct RaceValues;

Vec3 AxisOf(SteeringWheelAxis axis);
std::string GearName(int gear);  ///< "R", "N", "1", ...

/// A visual drivetrain part that rotates with the driven wheels.
struct QVC_Crankshaft {
  FIELDS(QVC_Crankshaft)
  FIELD(Ref<Object>, model);
  FIELD(SteeringWheelAxis, axysRotation, SteeringWheelAxis::Axis_X);
  Quat originalRotation;
  float visualRotation = 0;  ///< degrees
};

/// A trailer's hitch joint and support stand.
struct QVC_TrailerHandler {
  FIELDS(QVC_TrailerHandler)
  FIELD(Ref<Object>, trailerStand);
  Ref<Joint> configurableJoint;
};

/// The objects of the cabin's instruments; all are optional.
struct Dashboard {
  FIELDS(Dashboard)
  FIELD(Ref<Object>, trDisplay);
  FIELD(Ref<Object>, trInternalDigitalDisplay);
  FIELD(Ref<Object>, trInternalNeedleDisplay);
  FIELD(Ref<Object>, trRPM_Needle);
  FIELD(Ref<Object>, trSpeed_Needle);
  FIELD(Ref<Object>, trFuel_Needle);
  FIELD(Ref<Object>, trHeat_Needle);
  FIELD(Ref<Object>, trGasMeter);
  FIELD(Ref<Object>, trBrakeMeter);
  FIELD(Ref<Object>, trLedContainer);
  FIELD(std::string, materialLowLedON);
  FIELD(std::string, materialLowLedOFF);
  FIELD(std::string, materialHighLedON);
  FIELD(std::string, materialHighLedOFF);
  FIELD(std::vector<Ref<Object>>, txtCurrent_Speed);  ///< objects with a VehicleText
  FIELD(std::vector<Ref<Object>>, txtCurrent_RPM);
  FIELD(std::vector<Ref<Object>>, txtCurrent_Gear);
  float speedNeedleRotation = 0;
  float indicatorGasInput = 0;
  float indicatorBrakeInput = 0;
};

/// The vehicle controller: engine, gearbox, brakes, driving aids and steering, with inputs from a player or an AI.
///
/// Update order in a physics step: AI driver, its controller interface, this, QVC_Wheel, Q3DW_WheelCollider. Settings
/// may change at any time; the Update... and Set... methods recompute what depends on them.
class QVC_Main : public Component,
                 public EngineState,
                 public GearState,
                 public SpeedState,
                 public ControlState,
                 public AidState,
                 public BodyState,
                 public FuelState {
 public:
  FIELDS(QVC_Main)
  FIELD(QVC_VehicleSettings, qvcVS);
  FIELD(std::vector<Ref<QVC_Wheel>>, qvc_wheels);
  FIELD(std::vector<Ref<Object>>, wheelMeshes);     ///< one for each wheel
  FIELD(std::vector<Ref<Object>>, calipersMeshes);  ///< optional, one for each wheel
  FIELD(Ref<Object>, trChassis);
  FIELD(Ref<Object>, trChassisPivot);
  FIELD(Ref<Object>, trVehicleCOM);  ///< marks the centre of mass
  FIELD(Ref<Object>, trChassisCOM);
  FIELD(Ref<Object>, trSteeringWheel);
  FIELD(Ref<Object>, trSteeringWheelGhost);  ///< neutral pose of a handlebar
  FIELD(Ref<Object>, goAudioContainer);
  FIELD(Ref<Object>, leftMirror);
  FIELD(Ref<Object>, rightMirror);
  FIELD(Ref<Object>, centerMirror);
  FIELD(Dashboard, dashboard);
  FIELD(VehicleLights, lights);
  FIELD(std::vector<QVC_Crankshaft>, crankshaft);
  FIELD(bool, enableDefaultController, true);  ///< reads input devices directly
  FIELD(bool, isPlayer, true);
  FIELD(bool, nosActive);

  // ---- trailer and driver ----
  FIELD(Asset<Template>, connectedTrailer);
  FIELD(Ref<Object>, trailerAttachmentPoint);  ///< on a trailer
  FIELD(Ref<Object>, tractorAttachmentPoint);  ///< on the towing car
  FIELD(QVC_TrailerHandler, trailer);          ///< on a trailer
  FIELD(Ref<Object>, qvc_driver);
  FIELD(Ref<Object>, qvc_DriverJoint);                  ///< the avatar, a child of qvc_driver
  FIELD(Ref<Object>, trQVC_DriverJoint);                ///< carries the joint to the car
  FIELD(Vec3, driverConfigurableJointConnectedAnchor);  ///< that joint's anchor in car space
  Ref<QVC_Main> trailer_qvc_VehicleController;
  bool jointAttached = false;

  // ---- collaborators ----
  Body* vehicleRigidbody = nullptr;
  Body* chassisRigidbody = nullptr;
  std::shared_ptr<const KitAssets> kit;
  Ref<QVC_CanvasSceneManager> qvcCanvasSceneManager;
  QVC_Weather qvcTireWeatherElement;  ///< set at the start; mild weather by default
  VehicleAI* qvaiMain = nullptr;
  void SetAI(VehicleAI* driver) { qvaiMain = driver; }
  Ref<Object> activeQVSCamera;  ///< for distance culling
  float camDistance = 0;        ///< m
  bool vehicleOutOfRange = true;
  bool isInteriorVehicleSound = false;
  bool mirrorCameraStatus = true;
  bool mirrorVehicleStatus = true;
  bool displayCameraStatus = true;
  bool displayVehicleStatus = true;
  float shakeCameraBounciness = 0;
  float shakeAvatarBounciness = 0;
  float fixed_time_dt = 1;  ///< StepFactor of the physics step
  float time_dt = 1;        ///< StepFactor of the frame

  // ---- the physics step (Powertrain.cpp) ----
  void Engine();
  float FixedDampValue(float damper) const { return (1 - damper) * fixed_time_dt; }

  // ---- gears (Gearbox.cpp) ----
  void GearShiftUp();
  void GearShiftDn();
  bool CheckGearUp() const;
  bool CheckGearDn() const;

  // ---- aids (DrivingAids.cpp) ----
  void AdjustMotorTorque(float forwardSlip, float& reductor, float tcsDamper, float tcsAmount) const;
  void AdjustBrakeTorque(float forwardSlip, float& reductor) const;
  void ResetDSPReductor();
  void ResetABSReductor();
  float GetSteerAngle() const;  ///< degrees, of the first steered wheel

  // ---- tyres (TyreModel.cpp) ----
  static float CalculateGripFromTemperature(const QVC_TireType& tireType, float temperature);
  static float CalculateGripFromPressure(const QVC_TireType& tireType, float pressure);
  static float CalculateGripFromProduct(const QVC_TireType& tireType, float temperature, float pressure);
  static float GetTirePressure(float chamberVolume, float tireAirMol, float tireTemperature);  ///< bar
  void SelectTires(int tireType);
  void SelectTire(int tireType, size_t wheel);
  void UpdateTires();
  void ResetAllTireParameters(size_t wheel);
  void ResetPressureToTarget(size_t wheel);

  // ---- set-up (RaceValues.cpp, SetUp.cpp, WheelSync.cpp) ----
  /// Applies the performance table and the player's upgrades. Call it after each spawn.
  void ApplyRaceValues(const RaceValues& values);
  bool CheckCustomVehicleColliders();  ///< whether the car has a solid collider
  void UpdateGearLimits();
  void ResetMotorTorqueFunction();  ///< rebuilds both torque curves before the next step
  void SetMotorTorque();            ///< applies qvcVS.motorTorque
  void UpdateNeutralThresholds();
  void UpdateWheelScale();  ///< after a change of the wheels' size
  void CalculateSprungMass();
  void CheckSprungMass();
  void UpdateCOMPositions();
  void NumWheels();
  void MaxSpeed_ms();
  void ConvertSpeed();
  void UpdateVehicleDriveType();
  void ChangeVehicleSpeedType();
  void SetQVSColliderParameters();  ///< pushes all settings to the wheels
  void UpdateSuspensionSettings();

  // ---- chassis and resets (Chassis.cpp) ----
  void SetChassisInertiaType();
  void SetJointParameters();
  void CameraStabilizer(Body& body) { Run(CameraStabilizerEnumerator(body)); }
  void ResetQVC();
  float SetSpownQuote() const;  ///< m from the ground to the origin
  void ResetVehicleFromUser();
  void LinkToMainSceneCamera(bool firstActivation);

  // ---- each frame (EachFrame.cpp, Dashboards.cpp) ----
  void ApplySteeringInputToVehicle(float steer);
  void ApplyThrottleAndBrakeInputToVehicle(float throttle, float brake, float handbrake);
  void SteeringDamper(float& value, float newValue) const;
  void ToggleAutomaticGear() { qvcVS.automaticGear = !qvcVS.automaticGear; }
  void ToggleEngine();
  void StartEngine();
  void StopEngine();
  void ReapirVehicle();  ///< advances the repair of dents by one frame
  void ApplyMirrorCameraLayers();
  void SetMirrorCameraStatus(bool on);
  void SetMirrorVehicleStatus(bool on);
  void SetDisplayStatus(bool on);
  void SetDisplayVehicleStatus(bool on);
  void UpdateMirrorStatus();
  void UpdateDisplayStatus();

  // ---- the player's controls (Controls.cpp) ----
  void CaptureUserInputs(float& steer, float& throttle, float& brake, float& handbrake);
  void CaptureUserSteerInput(float& steer);
  void CaptureUserThrottleAndBrakeInputs(float& throttle, float& brake, float& handbrake);

  // ---- lights (Lights.cpp) ----
  void ButtonLightsPressed();
  void LeftIndicatorPressed();
  void RightIndicatorPressed();
  void HazardIndicatorPressed();

  // ---- trailer and driver (Trailer.cpp, Driver.cpp) ----
  void InstantiateTrailer();  ///< does nothing when it exists already
  void SetTrailerPosition();
  void AttachTrailer();
  void DetachTrailer();
  void PutsOutStand();
  void ResetTrailer();
  void DetachDriver();
  void AttachDriver();
  bool IsDriverAttached() const { return driverAttached_; }

  // ---- sounds (Sounds.cpp) ----
  /// Starts, restarts or distance-culls the voice in `slot`. Returns true when a new voice was created.
  bool AddAudioSource(std::unique_ptr<VehicleVoice>& slot, const std::string& clip, const std::string& group, bool loop,
                      Object& container, int priority = 128, const VehicleVoice* inStepWith = nullptr);
  void StopAllSounds();
  std::unique_ptr<VehicleVoice> audioSource_exhaust;  ///< the backfire sound, shared by all exhausts

  void Wake() override;
  void Start() override;
  void Physics() override;
  void Frame() override;
  void AfterFrame() override;
  void Disable() override;

  // The game doesn't use these yet.
  void HGearChange(int newGear, bool isDown);  ///< instant, for an H-pattern shifter
  void ResetAllTiresParameters();
  void ResetPressuresToTarget();
  void ResetTemperatureTIresToTarget();
  void ResetTIresIntegrity();
  void UpdateSpringAndDistance();
  void StabilizeCamera();  ///< the same for the car's own bodies
  void ToggleHShifter() { qvcVS.logi_useHShifter = !qvcVS.logi_useHShifter; }

 private:
  /// Calls a function with each wheel and its settings.
  template <class F>
  void ForEachWheel(const F& call) {
    for (size_t i = 0; i < qvc_wheels.size() && i < qvcVS.qvcWheelSettings.size(); ++i)
      if (QVC_Wheel* wheel = qvc_wheels[i].Get()) call(*wheel, qvcVS.qvcWheelSettings[i]);
  }

  // ---- Powertrain.cpp ----
  void DirectionFromRigid();
  void RigidSpeed();
  void DirectionFromWheels();
  void VehicleSpeed();
  void Revs();
  void ChassisGravitySimulation();
  void MotorTorque();
  void SetZeroMotorTorque();
  void BrakeTorque();
  void VehicleFrictionForce();
  void EngineFrictionTorque();
  void AerodynamicForces();

  // ---- Gearbox.cpp ----
  void GearBox();
  void ShiftForwardGears(float shiftScale);
  void ChangeGear(int newGear, bool isDown);
  void AdvanceTimers();
  void GearLimitModifier();
  void ClutchRelease();
  void GearFactor();
  void RevsAtNeutral(float input);
  void AddRPMOscillationAtLimits();
  void OverRevs();
  void EngineInertiaTorque();
  void CheckMinimumRPM();
  void PlaySoundAudioGear(bool isDown);

  // ---- Boost.cpp ----
  void Turbo();
  void NOS();
  void PlayTurboSound(float level);
  void PlayNOSSound(float level);

  // ---- DrivingAids.cpp ----
  void SteeringBooster();
  void TractionControl();
  void ABS();
  void Steering();
  void MaximumSteeringAngle();
  void SteeringAngle();
  void CounterSteering();
  void SteeringHelper();

  // ---- TyreModel.cpp ----
  void Tires();
  void UpdateTire(QVC_Wheel& wheel, QVC_WheelSettings& state, bool isRolling);

  // ---- SetUp.cpp ----
  void FindParts();
  void MeasureAtStart();
  void PrepareEffects();
  void CentreModels();
  void InitContactParticles();
  void GetTireWeatherElement();
  void GetTerrainsProps();
  void LinkWheels();
  void ResetState();
  void UpdateTorqueCurves();

  // ---- WheelSync.cpp ----
  void LimitRayCounts();
  void CopySharedSettings(Q3DW_GenericWheelCollider& collider) const;
  void UpdateQVSSettings();
  void SetArraySize();
  void UpdateWheelHulls();

  // ---- Chassis.cpp ----
  void MoveCollidersFromChassisToVehicle();
  void InitCameraJoint(Object& camera, float mass);
  Task CameraStabilizerEnumerator(Ref<Body> body);
  void ReleaseBodies();

  // ---- EachFrame.cpp, Sounds.cpp ----
  void Controller();
  void CalculateInternalBounciness();
  void UpdateSteering();
  void UpdateBones();
  void UpdateCrankshaft();
  void UpdateSounds();

  // ---- FuelAndHeat.cpp ----
  void CalculateFuelConsumption();
  void UpdateFuelConsumption();
  void UpdateEngineTemperature();

  // ---- Controls.cpp ----
  bool TakesNosInput() const { return qvcVS.useNOS && (enableDefaultController || qvaiMain); }
  bool IsNosAllowed() const { return throttleInput > 0.05f && !nosExhausted; }
  void KbNos(bool isHeld);
  void ScreenNos(const QVC_UIController& button);
  void CaptureExtraButtons();
  void KeyboardExtraButtons(const KeyboardKeys& keys);
  void PadExtraButtons(const PadNames& pad);

  // ---- Dashboards.cpp ----
  void UpdateCulling();
  void UpdateNeedles();
  void UpdateLeds();
  void SetDisplayElements();

  // ---- Lights.cpp ----
  void InitLights();
  void UpdateLights();
  void UpdateTurnLights();
  void UpdateTrailerLights();
  void CopyLightsToTrailer(std::initializer_list<Light_Types> kinds);
  void FlashHighBeam(bool on);
  void PressIndicator(bool& button);

  // ---- Trailer.cpp, Driver.cpp ----
  Task PutsOutStandEnumerator();
  Joint* DriverJoint() const;
  bool BelongsToDriver(const Object& object) const;
  void AddDriverJoint();
  void LookAtDriver(Object* target);
  void SetDriverColliders(bool on);
  void UpdateDriverColliderStatus();

  bool IsPlayerCar() const { return !qvaiMain || qvaiMain->IsPlayer(); }
  bool AIShifts() const { return qvaiMain && (qvaiMain->MaximumPilotThrottleAI() || qvaiMain->IsAutoThrottle()); }
  bool SkipsEngine() const { return qvcVS.isTrailer || !engineRunning; }
  float Now() const { return static_cast<float>(GetWorld().Time()); }

  bool torqueStale_ = true;
  float templateShiftingDelay_ = -1;  ///< s
  int pendingGear_ = 0;
  bool nosHeldWhileEmpty_ = false;          ///< boost is asked for though the tank is empty
  float gearChangeLeft_ = 0;                ///< s
  float timeInGear_ = 0;                    ///< s since the last change was complete
  float timeTooSlow_ = 0;                   ///< s of coasting with the engine below idle
  float engineStartLeft_ = 0;               ///< s
  float kinematicLeft_ = 0;                 ///< s
  std::vector<Ref<Body>> kinematicBodies_;  ///< kinematic during a reset
  bool driverAttached_ = true;
  bool driverCollidersActive_ = true;
  Vec3 driverJointPosition_;
  Quat driverJointRotation_;
  Quat steeringWheelStartRot_;
  float currentWheelShake_ = 0;
  Ref<Joint> chassisJoint_;
  std::unique_ptr<VehicleVoice> gearSound_;
  std::unique_ptr<VehicleVoice> turboSound_;
  std::unique_ptr<VehicleVoice> nosSound_;
  std::unique_ptr<VehicleVoice> indicatorSound_;
  std::unique_ptr<VehicleVoice> startSound_;
  std::vector<VehicleBone*> bones_;
};

}  // namespace vehicle_sim
