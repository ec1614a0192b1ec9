#pragma once
#include "vehicle_sim/common/Presentation.hpp"
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"
#include "vehicle_sim/wheel/Q3DW_GenericWheelCollider.hpp"

namespace vehicle_sim {

class QVC_Main;

/// One wheel of a car: hands its axle's settings to the wheel collider on the same object, tells it how the ground
/// grips, and shows the wheel with the dust, traces and noise that it makes.
class QVC_Wheel : public Component {
 public:
  FIELDS(QVC_Wheel)
  FIELD(Ref<Object>, wheelModel);
  FIELD(Ref<Object>, pivot);  ///< beside it in the tree: a steered wheel swings around this, not around itself

  QVC_Main* qvcMain = nullptr;
  int index = 0;  ///< among the car's wheels
  Q3DW_GenericWheelCollider wheelCollider;
  GenericWheelHit wheelHit;  ///< of the last step
  Vec3 originalPosition;     ///< of its mount on the car
  bool isFront = true, isRight = true;
  float width = 0, radius = 0;  ///< m
  float sizeFactor = 0;         ///< m/s for each rpm
  Ref<Object> caliperPivot;     ///< carries the brake caliper, which follows the hub but doesn't spin
  Vec3 wheelOriginalScale = Vec3::kOne, wheelOriginalPosition;  ///< of the model, before the player's wheel size

  const QVC_GroundMaterial* qvc_groundMaterial = nullptr;  ///< none in the air
  int groundMaterialIndex = -1;
  float motorTorqueTCSReductor = 1, brakeTorqueABSReductor = 1;
  float steerBoostIntensity = 0;

  // ---- the tyre model's (TyreModel.cpp) ----
  float totalGripReduction = 1, currentWheelFrictionAmplifier = 1, currentBouncinessAmplifier = 1;
  float bottomWheelSlipAmountAverage = 0, tyreHeatConsumptionParameter = 0;
  float tireIntegrityGripReductor = 1, tireTemperatureGripReductor = 1;
  float tirePressure = 16, tirePressureGripReductor = 1;
  float tireGripPressureTemperatureReductor = 1, tireIntegrityPressureTemperatureGripReductor = 1;

  /// By the car, before anything else.
  void Link(QVC_Main& main, int place);
  void SetLRFR();  ///< finds out on which corner it sits
  void UpdateSuspensionSettings();
  void UpdateWheelDistance();
  void UpdateForceAppPointDistance();
  AxleSettings Axle() const;
  /// Absolute slip of one side, m/s.
  float SlipForward(ContactKind kind) const { return std::abs(wheelHit.At(kind).forwardSlip); }
  float SlipSideways(ContactKind kind) const { return std::abs(wheelHit.At(kind).sidewaysSlip); }
  void EndSkidTrail(ContactKind kind, float trailDestroySpeed);
  void StopSounds();

  void Start() override;
  void Physics() override;
  void Frame() override;

 private:
  bool IsOnRays() const { return wheelCollider.qvsWheelCollider->IsOnRays(); }
  bool Steers() const;

  // ---- grip ----
  void UpdateDampingRate();
  void UpdateFrictions();
  void UpdateGroundMaterial();
  std::string_view GroundName(Collider& collider) const;
  void ApplyBouncinessForces();
  void PoseMount();
  Quat CalculateAxisShift() const;
  void UpdateWheelTransform();

  // ---- effects (WheelEffects.cpp) ----
  /// A trace and a cloud, of one side of the tyre.
  struct Effects {
    Ref<Object> trail;
    float diffForward = 0, diffSideways = 0;  ///< m/s of slip above what stirs up dust, smoothed
  };
  void ChangePhysicsMaterial();
  void CheckTireImpact();
  Vec3 ShownContact(ContactKind kind) const;
  void UpdateSkidTrail();
  void UpdateSkidTrail(ContactKind kind);
  void PlaceTrail(Object& trail, ContactKind kind) const;
  float TrailAlpha(ContactKind kind, float overSlip) const;
  void UpdateParticles();
  void RenderParticles(ContactKind kind, float slipForward);
  void UpdateWheelAudio();
  void UpdateWheelAudioSkid();
  void PlayAudioMove(float volume);
  void PlayAudioSkid(size_t voice, float difference, float volume);

  bool leans_ = false;
  float templateDistance_ = 0;  ///< m of travel that the car came with
  Vec3 stepPlace_, hitPlace_;   ///< where it was in the last physics step, and when it felt what wheelHit tells
  float visualRotation_ = 0;    ///< degrees
  PerKind<Effects> effects_;
  const QVC_GroundMaterial* shownMaterial_ = nullptr;
  Asset<Template> skidTrail_;  ///< of the shown ground
  Ref<Object> particlesObject_;
  VehicleParticles* particles_ = nullptr;
  std::unique_ptr<VehicleVoice> move_;
  std::array<std::unique_ptr<VehicleVoice>, 3> skid_;
  std::array<std::unique_ptr<VehicleVoice>, 20> impact_;
  size_t nextImpact_ = 0;
  float previousWheelHitForce_ = 0, lastWheelBumpTime_ = 0;
  float audioForwardSlip_ = 0, audioSidewaysSlip_ = 0;
};

}  // namespace vehicle_sim
