#pragma once
#include "vehicle_sim/common/Presentation.hpp"
#include "vehicle_sim/controller/QVC_VehicleSettings.hpp"
#include "vehicle_sim/wheel/Q3DW_GenericWheelCollider.hpp"

namespace vehicle_sim {

class QVC_Main;

/// One wheel of a car: feeds axle settings and surface grip to the wheel collider on its object, poses the wheel model,
/// and drives skid marks, particles and tyre sounds.
class QVC_Wheel : public Component {
 public:
  FIELDS(QVC_Wheel)
  FIELD(Ref<Object>, wheelModel);
  FIELD(Ref<Object>, pivot);  ///< optional sibling that marks the steering axis

  QVC_Main* qvcMain = nullptr;
  int index = 0;  ///< among the car's wheels
  Q3DW_GenericWheelCollider wheelCollider;
  GenericWheelHit wheelHit;  ///< of the last step
  Vec3 originalPosition;     ///< of its mount on the car
  bool isFront = true;
  bool isRight = true;
  float width = 0;                       ///< m
  float radius = 0;                      ///< m
  float sizeFactor = 0;                  ///< m/s per rpm
  Ref<Object> caliperPivot;              ///< carries the brake caliper, which follows the hub but doesn't spin
  Vec3 wheelOriginalScale = Vec3::kOne;  ///< of the model, before the player's wheel size
  Vec3 wheelOriginalPosition;            ///< likewise

  const QVC_GroundMaterial* qvc_groundMaterial = nullptr;  ///< none in the air
  int groundMaterialIndex = -1;
  float motorTorqueTCSReductor = 1;
  float brakeTorqueABSReductor = 1;
  float steerBoostIntensity = 0;

  // ---- written by TyreModel.cpp ----
  float totalGripReduction = 1;
  float currentWheelFrictionAmplifier = 1;
  float currentBouncinessAmplifier = 1;
  float bottomWheelSlipAmountAverage = 0;
  float tyreHeatConsumptionParameter = 0;
  float tireIntegrityGripReductor = 1;
  float tireTemperatureGripReductor = 1;
  float tirePressure = 16;
  float tirePressureGripReductor = 1;
  float tireGripPressureTemperatureReductor = 1;
  float tireIntegrityPressureTemperatureGripReductor = 1;

  /// Called by the car before any other method.
  void Link(QVC_Main& main, int wheelIndex);
  void SetLRFR();  ///< sets isFront and isRight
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
  bool UsesRaycasts() const { return wheelCollider.qvsWheelCollider->UsesRaycasts(); }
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
  /// Skid mark and particle state of one contact sector.
  struct Effects {
    Ref<Object> trail;
    float diffForward = 0;   ///< m/s, smoothed slip above the particle threshold
    float diffSideways = 0;  ///< m/s, the same across the tyre
  };
  void ChangePhysicsMaterial();
  void CheckTireImpact();
  Vec3 InterpolatedContact(ContactKind kind) const;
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

  bool wasTilted_ = false;
  float templateDistance_ = 0;  ///< m; the template's suspension travel
  Vec3 stepPosition_;           ///< mount position in the last physics step
  Vec3 hitPosition_;            ///< mount position when wheelHit was computed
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
  float previousWheelHitForce_ = 0;
  float lastWheelBumpTime_ = 0;
  float audioForwardSlip_ = 0;
  float audioSidewaysSlip_ = 0;
};

}  // namespace vehicle_sim
