#pragma once
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

/// The one way to a wheel for everybody else, whichever suspension carries it: on rays the raycast wheel does all; else
/// the engine's wheel carries, and the raycast wheel spins and grips where that one stands.
class Q3DW_GenericWheelCollider {
 public:
  Q3DW_WheelCollider* qvsWheelCollider = nullptr;
  BuiltinWheel* builtinWheelCollider = nullptr;
  GenericWheelHit wheelhit;  ///< as the driving aids last saw it

  // ---- what drives the wheel ----
  float steerAngle() const { return qvsWheelCollider->steeringAngle; }  ///< degrees
  void SetSteerAngle(float degrees);
  float motorTorque() const { return qvsWheelCollider->motorTorque / 5; }  ///< N m
  void SetMotorTorque(float torque);
  float brakeTorque() const { return qvsWheelCollider->brakeTorque / 5; }
  void SetBrakeTorque(float torque);

  // ---- what it is like ----
  float wheelDampingRate() const;
  void SetWheelDampingRate(float rate);
  float mass() const;
  void SetMass(float kg);
  float sprungMass() const { return qvsWheelCollider->SprungMass(); }
  void SetSprungMass(float kg);
  const Q3DW_JointSpring& suspensionSpring() const { return qvsWheelCollider->suspensionSpring; }
  void SetSuspensionSpring(const Q3DW_JointSpring& spring);
  float suspensionDistance() const;  ///< m
  void SetSuspensionDistance(float metres);
  float radius() const { return qvsWheelCollider->CentreRadius(); }
  void SetRadius(float metres);
  const Vec3& center() const;
  void SetCenter(const Vec3& center);
  void SetForceAppPointDistance(float metres) { qvsWheelCollider->forceAppPointDistance = metres; }
  float Radius(float aside) const;
  Object& transform() const;
  Body* GetBody() const;

  // ---- what it does ----
  float rpm() const { return qvsWheelCollider->Rpm(); }
  float TorqueToSlow(float share) const { return qvsWheelCollider->TorqueToSlow(share) / 5; }  ///< N m, within a step
  bool isGrounded() const { return qvsWheelCollider->IsGrounded(); }
  bool isGrounded(ContactKind kind) const;  ///< top, front and rear: on rays only
  float compression(ContactKind kind = kBottom) const { return qvsWheelCollider->Compression(kind); }
  bool GetGroundHit(GenericWheelHit& hit) const { return qvsWheelCollider->GetGroundHit(hit); }
  void GetWorldPose(Vec3& position, Quat& rotation) const;
  void ConfigureVehicleSubsteps(float speedThreshold, int stepsBelow, int stepsAbove);  ///< of the builtin wheel
  void ResetWheel();

  /// One value of the tuning. Without rays, switches and numbers that only rays have read as off and 0.
  template <class T>
  T Get(T WheelTuning::*value) const;
  /// Writes one value within its limits, and brings about what follows from it.
  template <class T>
  void Set(T WheelTuning::*value, const T& to);

 private:
  bool IsOnRays() const { return qvsWheelCollider->IsOnRays(); }
};

}  // namespace vehicle_sim
