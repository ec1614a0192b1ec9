#pragma once
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

/// Facade over both suspension types. In raycast mode Q3DW_WheelCollider does everything; in builtin mode the engine's
/// BuiltinWheel is the suspension, and Q3DW_WheelCollider only simulates spin and tyre friction.
class Q3DW_GenericWheelCollider {
 public:
  Q3DW_WheelCollider* qvsWheelCollider = nullptr;
  BuiltinWheel* builtinWheelCollider = nullptr;
  GenericWheelHit wheelhit;  ///< as the driving aids last saw it

  // ---- inputs ----
  float steerAngle() const { return qvsWheelCollider->steeringAngle; }  ///< degrees
  void SetSteerAngle(float degrees);
  float motorTorque() const { return qvsWheelCollider->motorTorque / kWheelTorqueScale; }  ///< N m
  void SetMotorTorque(float torque);
  float brakeTorque() const { return qvsWheelCollider->brakeTorque / kWheelTorqueScale; }
  void SetBrakeTorque(float torque);

  // ---- properties ----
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
  float Radius(float lateralOffset) const;
  Object& transform() const;
  Body* GetBody() const;

  // ---- state ----
  float rpm() const { return qvsWheelCollider->Rpm(); }
  float TorqueToSlow(float fraction) const {
    return qvsWheelCollider->TorqueToSlow(fraction) / kWheelTorqueScale;
  }  ///< N m, within a step
  bool isGrounded() const { return qvsWheelCollider->IsGrounded(); }
  bool isGrounded(ContactKind kind) const;  ///< sectors other than the bottom need raycast mode
  float compression(ContactKind kind = kBottom) const { return qvsWheelCollider->Compression(kind); }
  bool GetGroundHit(GenericWheelHit& hit) const { return qvsWheelCollider->GetGroundHit(hit); }
  Vec3 HubPosition() const;  ///< the position of GetWorldPose
  void GetWorldPose(Vec3& position, Quat& rotation) const;
  void ResetWheel();

  /// Reads a tuning field. In builtin mode, raycast-only fields read as false or 0.
  template <class T>
  T Get(T WheelTuning::*value) const;
  /// Writes a tuning field, clamped to its limits, and rebuilds what depends on it.
  template <class T>
  void Set(T WheelTuning::*value, const T& to);

  // The game doesn't use this yet.
  void ConfigureVehicleSubsteps(float speedThreshold, int stepsBelow, int stepsAbove);  ///< of the builtin wheel

 private:
  bool UsesRaycasts() const { return qvsWheelCollider->UsesRaycasts(); }
};

}  // namespace vehicle_sim
