#pragma once
#include "engine/physics/BuiltinWheel.hpp"
#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/wheel/QVS_WheelFrictionCurve.hpp"
#include "vehicle_sim/wheel/WheelTuning.hpp"

namespace vehicle_sim {

enum class Q3DW_SuspensionType { BuiltinSuspension, QVSSuspensions };

constexpr float kWheelTorqueScale = 5;  ///< Q3DW_WheelCollider's torque units per N m

/// Vertical (y) and longitudinal (z) spring and damper; x is unused.
struct Q3DW_JointSpring {
  Vec3 spring;               ///< N/m
  Vec3 damper;               ///< N s/m
  float targetPosition = 0;  ///< 0 to 1 of the working travel, where the spring is relaxed
};

/// A raycast wheel: a fan of rays around the tyre finds the contacts, a spring and damper carry the sprung mass, and
/// slip curves give the tyre forces. Its object is the suspension mount. In builtin mode it only simulates spin and
/// friction.
///
/// The total travel is twice `targetSuspensionDistance`: droop equals bump.
class Q3DW_WheelCollider : public Component {
 public:
  FIELDS(Q3DW_WheelCollider)
  FIELD(Ref<BuiltinWheel>, builtinWheelCollider);  ///< for the builtin suspension only

  WheelTuning tuning;
  Q3DW_SuspensionType m_suspensionType = Q3DW_SuspensionType::QVSSuspensions;
  Q3DW_JointSpring suspensionSpring;
  QVS_WheelFrictionCurve forwardFriction;
  QVS_WheelFrictionCurve sidewaysFriction;
  float targetSuspensionDistance = 0;  ///< m of travel from rest
  Vec3 center;                         ///< m; hub offset from the mount
  float wheelDampingRate = 0;          ///< softens the spring during rebound
  float forceAppPointDistance = 0;     ///< m above the contact, where forces push the car
  float wheelFriction = 0;             ///< rolling resistance
  float steeringAngle = 0;             ///< degrees
  float motorTorque = 0;               ///< N m × kWheelTorqueScale
  float brakeTorque = 0;               ///< N m × kWheelTorqueScale

  void SetWidth(float metres) { width_ = std::max(metres, 0.0f); }
  void SetCentreRadius(float metres) { centerRadius_ = std::max(metres, 1e-6f); }
  void SetBorderRadius(float metres) { borderRadius_ = std::max(metres, 1e-6f); }
  void SetMass(float kg) { mass_ = std::clamp(kg, 1.0f, 1000.0f); }
  void SetAngularInertia(float inertia) { angularInertia_ = std::clamp(inertia, 0.01f, 10.0f); }
  void SetSprungMass(float kg) { sprungMass_ = std::max(kg, 0.001f); }
  float Width() const { return width_; }
  float CentreRadius() const { return centerRadius_; }
  float Mass() const { return mass_; }
  float SprungMass() const;
  float Radius(float lateralOffset) const;  ///< m, at an offset from the tread's centre
  float Circumference() const { return kPi * (centerRadius_ + borderRadius_); }  ///< m, the mean over the tread

  float Rpm() const { return angularVelocity_ / kDegreesPerRpmSecond; }
  /// The torque (scaled) that removes this fraction of the spin in one step.
  float TorqueToSlow(float fraction) const { return std::abs(angularVelocity_) * fraction * wheelConstant_; }
  bool IsGrounded() const;  ///< on any side
  bool IsGrounded(ContactKind kind) const { return isGrounded_[kind]; }
  float Compression(ContactKind kind) const { return compression_[kind]; }  ///< smoothed load; 1 at rest
  const Vec3& WheelVelocity() const { return wheelVelocity_; }              ///< m/s, of the mount
  Body* GetBody() const { return body_.Get(); }
  bool UsesRaycasts() const { return m_suspensionType == Q3DW_SuspensionType::QVSSuspensions; }
  int RaySize() const { return UsesRaycasts() ? tuning.longitudinalResolution * tuning.LateralResolution : 1; }

  bool GetGroundHit(GenericWheelHit& hit) const;  ///< whether the bottom touches
  Vec3 HubPosition() const { return GetObject().ToWorld(pivot_); }
  void GetWorldPose(Vec3& position, Quat& rotation) const;  ///< of the visible wheel, without its spin
  void ResetWheel();                                        ///< after a teleport
  void ScaleSpin(float factor) { angularVelocity_ *= factor; }
  void RebuildRays() { updateRay_ = true; }  ///< before the next step
  /// Rebuild the convex colliders that keep the wheel out of walls and kerbs.
  void UpdateRimCollider();
  void UpdateTopTireCollider();
  void SwitchTopTireCollider();  ///< enabled unless upward rays replace it

  void Wake() override;
  void Start() override;
  void Physics() override;

 private:
  /// World-space basis of the mount, including the steering angle.
  struct Mount {
    Vec3 position;
    Vec3 right;
    Vec3 up;
    Vec3 forward;
    Vec3 ToWorld(const Vec3& v) const { return right * v.x + up * v.y + forward * v.z; }
    Vec3 ToLocal(const Vec3& v) const { return {Dot(v, right), Dot(v, up), Dot(v, forward)}; }
  };

  // ---- rays (WheelRays.cpp) ----
  void UpdateQVSParamSize();
  bool IsInSector(ContactKind kind, float alpha) const;
  void UpdateSuspensionQVS();
  void UpdateSuspensionNext(float behind);
  void ClassifyHit(Q3DW_ColliderParameters& ray, const RayHit& hit, const Vec3& fromHub);
  void SetContact(Q3DW_ColliderParameters& ray, ContactKind kind, const RayHit& hit, float penetration);
  void UpdateSuspensionBuiltin();
  void UpdateReportedHit();

  // ---- suspension (WheelSuspension.cpp) ----
  void RestorePosition();
  void QVSSuspensionForces();
  void ApplyVerticalSuspension(Q3DW_ColliderParameters& ray);
  void ApplyLongitudinalSuspension(Q3DW_ColliderParameters& ray);
  void ApplySpringForce(Q3DW_ColliderParameters& ray, ContactKind kind, float force);
  float StoppingForce(const Q3DW_ColliderParameters::Contact& contact) const;
  float EndStopForce(const Q3DW_ColliderParameters::Contact& contact, float spring, float depth, float radius) const;

  // ---- tyre (WheelTyre.cpp) ----
  void Slips();
  void EvaluateSlip(Q3DW_ColliderParameters& ray, ContactKind kind, float sidewaysLimit, float spinLimit);
  void UpdateWheel();
  void SlipForces();
  void ApplyWheelWeightForce();
  void ApplyForce(const Vec3& force, const Q3DW_ColliderParameters::Contact& contact, bool appliesReaction = true);

  // ---- colliders (WheelColliders.cpp) ----
  std::vector<Vec3> GenerateRimMesh() const;
  std::vector<Vec3> GenerateTopTireMesh() const;
  void UpdateOthersCollidersPosition();
  void ReplaceHull(Ref<MeshCollider>& shell, const char* name, std::vector<Vec3> points);

  Ref<Body> body_;
  std::vector<Q3DW_ColliderParameters> rays_;
  std::vector<engine::Ray> casts_;
  std::vector<RayHit> hits_;
  std::vector<uint16_t> active_;  ///< the rays that are cast
  bool updateRay_ = true;

  float width_ = 0;
  float centerRadius_ = 1e-6f;
  float borderRadius_ = 1e-6f;
  float mass_ = 1;
  float angularInertia_ = 0.01f;
  float sprungMass_ = 0.001f;

  Mount mount_{{}, Vec3::kRight, Vec3::kUp, Vec3::kForward};
  float step_ = 0.02f;  ///< s
  float dt_ = 1;        ///< StepFactor of step_
  Vec3 wheelVelocity_;
  Vec3 appPointDistance_;
  Vec3 pivot_;         ///< visual hub position in mount space
  Vec3 displacement_;  ///< world-space offset from the mount to the next rays' origin
  float suspensionDistance_ = 0;
  float finalSuspensionDistance_ = 0;
  int numGrounded_ = 0;
  float verticalShift_ = 0;  ///< m, the mean over the contacts
  float forwardShift_ = 0;   ///< m, likewise
  PerKind<bool> isGrounded_{};
  GenericWheelHit hit_;  ///< cached from the last step
  PerKind<Vec3> force_{};
  PerKind<float> compression_{};
  PerKind<float> stiffnessMult_{};
  float angularVelocity_ = 0;  ///< degrees/s
  float wheelConstant_ = 0;
  Ref<MeshCollider> rim_;
  Ref<MeshCollider> topTire_;
};

}  // namespace vehicle_sim
