#pragma once
#include "engine/physics/BuiltinWheel.hpp"
#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/wheel/QVS_WheelFrictionCurve.hpp"
#include "vehicle_sim/wheel/WheelTuning.hpp"

namespace vehicle_sim {

enum class Q3DW_SuspensionType { BuiltinSuspension, QVSSuspensions };

/// Springs upwards (y) and lengthways (z); x isn't used.
struct Q3DW_JointSpring {
  Vec3 spring;               ///< N/m
  Vec3 damper;               ///< N s/m
  float targetPosition = 0;  ///< 0 to 1 of the working travel, where the spring is relaxed
};

/// A wheel that feels the ground with rays around its tyre, carries its share of the car on springs, spins, and grips.
/// Its object marks the mount. Or it leaves the carrying to the engine's wheel, and only spins and grips.
///
/// The working travel is twice the one that is set: the wheel hangs as far below its place at rest as it can rise.
class Q3DW_WheelCollider : public Component {
 public:
  FIELDS(Q3DW_WheelCollider)
  FIELD(Ref<BuiltinWheel>, builtinWheelCollider);  ///< for the builtin suspension only

  WheelTuning tuning;
  Q3DW_SuspensionType m_suspensionType = Q3DW_SuspensionType::QVSSuspensions;
  Q3DW_JointSpring suspensionSpring;
  QVS_WheelFrictionCurve forwardFriction, sidewaysFriction;
  float targetSuspensionDistance = 0;      ///< m of travel from rest
  Vec3 center;                             ///< m; the hub seen from the mount
  float wheelDampingRate = 0;              ///< weakens the spring while the wheel leaves the ground
  float forceAppPointDistance = 0;         ///< m above the contact, where forces push the car
  float wheelFriction = 0;                 ///< slows the rolling wheel
  float steeringAngle = 0;                 ///< degrees
  float motorTorque = 0, brakeTorque = 0;  ///< N m × 5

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
  float Radius(float aside) const;                                               ///< m of the tyre beside its middle
  float Circumference() const { return kPi * (centerRadius_ + borderRadius_); }  ///< m, the mean over the tread

  float Rpm() const { return angularVelocity_ / 6; }
  /// N m × 5 that take this share off its spin within one step.
  float TorqueToSlow(float share) const { return std::abs(angularVelocity_) * share * wheelConstant_; }
  bool IsGrounded() const;  ///< on any side
  bool IsGrounded(ContactKind kind) const { return isGrounded_[kind]; }
  float Compression(ContactKind kind) const { return compression_[kind]; }  ///< smoothed load; 1 at rest
  const Vec3& WheelVelocity() const { return wheelVelocity_; }              ///< m/s, of the mount
  Body* GetBody() const { return body_.Get(); }
  bool IsOnRays() const { return m_suspensionType == Q3DW_SuspensionType::QVSSuspensions; }
  int RaySize() const { return IsOnRays() ? tuning.longitudinalResolution * tuning.LateralResolution : 1; }

  bool GetGroundHit(GenericWheelHit& hit) const;            ///< whether the bottom touches
  void GetWorldPose(Vec3& position, Quat& rotation) const;  ///< of the visible wheel, without its spin
  void ResetWheel();                                        ///< after the car was put somewhere else
  void RebuildRays() { updateRay_ = true; }                 ///< before the next step
  /// Solid shells against walls and kerbs, as the tuning asks for them.
  void UpdateRimCollider();
  void UpdateTopTireCollider();
  void SwitchTopTireCollider();  ///< on, unless rays look upwards and do its work

  void Wake() override;
  void Start() override;
  void Physics() override;

 private:
  /// The mount with the steering in it, in the world.
  struct Mount {
    Vec3 position, right, up, forward;
    Vec3 ToWorld(const Vec3& v) const { return right * v.x + up * v.y + forward * v.z; }
    Vec3 ToLocal(const Vec3& v) const { return {Dot(v, right), Dot(v, up), Dot(v, forward)}; }
  };

  // ---- rays (WheelRays.cpp) ----
  void UpdateQVSParamSize();
  bool IsInSector(ContactKind kind, float alpha) const;
  void UpdateSuspensionQVS();
  void UpdateSuspensionNext(float behind);
  void TakeHit(Q3DW_ColliderParameters& ray, const RayHit& hit, const Vec3& fromHub);
  void SetContact(Q3DW_ColliderParameters& ray, ContactKind kind, const RayHit& hit, float penetration);
  void UpdateSuspensionBuiltin();
  void ChooseHit();

  // ---- suspension (WheelSuspension.cpp) ----
  void RestorePosition();
  void QVSSuspensionForces();
  void PushVertically(Q3DW_ColliderParameters& ray);
  void PushForward(Q3DW_ColliderParameters& ray);
  void PushAt(Q3DW_ColliderParameters& ray, ContactKind kind, float force);
  float StoppingForce(const Q3DW_ColliderParameters::Contact& contact) const;
  float EndStopForce(const Q3DW_ColliderParameters::Contact& contact, float spring, float depth) const;

  // ---- tyre (WheelTyre.cpp) ----
  void Slips();
  void EvaluateSlip(Q3DW_ColliderParameters& ray, ContactKind kind, float sidewaysLimit, float spinLimit);
  void UpdateWheel();
  void SlipForces();
  void ApplyWheelWeightForce();
  void ApplyForce(const Vec3& force, const Q3DW_ColliderParameters::Contact& contact, bool pushesBack = true);

  // ---- shells (WheelShells.cpp) ----
  std::vector<Vec3> GenerateRimMesh() const;
  std::vector<Vec3> GenerateTopTireMesh() const;
  void UpdateOthersCollidersPosition();
  void MakeShell(Ref<MeshCollider>& shell, const char* name, std::vector<Vec3> points);

  Ref<Body> body_;
  std::vector<Q3DW_ColliderParameters> rays_;
  std::vector<engine::Ray> casts_;
  std::vector<RayHit> hits_;
  std::vector<uint16_t> active_;  ///< the rays that are cast
  bool updateRay_ = true;

  float width_ = 0, centerRadius_ = 1e-6f, borderRadius_ = 1e-6f, mass_ = 1, angularInertia_ = 0.01f,
        sprungMass_ = 0.001f;

  Mount mount_{{}, Vec3::kRight, Vec3::kUp, Vec3::kForward};
  float step_ = 0.02f, dt_ = 1;  ///< s; the same as a StepFactor
  Vec3 wheelVelocity_, appPointDistance_;
  Vec3 pivot_;         ///< the visible hub, seen from the mount
  Vec3 displacement_;  ///< the hub from which the next rays start, seen from the mount, in the world's axes
  float suspensionDistance_ = 0, finalSuspensionDistance_ = 0;
  int numGrounded_ = 0;
  float verticalShift_ = 0, forwardShift_ = 0;  ///< m, means over the contacts
  PerKind<bool> isGrounded_{};
  GenericWheelHit hit_;  ///< of the last step; several ask for it
  PerKind<Vec3> force_{};
  PerKind<float> compression_{}, stiffnessMult_{};
  float angularVelocity_ = 0;  ///< degrees/s
  float wheelConstant_ = 0;
  Ref<MeshCollider> rim_, topTire_;
};

}  // namespace vehicle_sim
