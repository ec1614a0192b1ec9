#pragma once
#include "engine/physics/Body.hpp"
#include "engine/physics/Collider.hpp"

namespace engine {

class Physics;

/// A wheel's ground contact.
struct WheelContact {
  Ref<Collider> collider;
  Vec3 point;
  Vec3 normal;
  Vec3 forward;     ///< along the ground, in the wheel's rolling direction
  Vec3 sideways;    ///< along the ground, to the right
  float force = 0;  ///< N, along the normal
};

/// A raycast suspension: a spring and damper that carry the wheel's sprung mass, without tyre friction. Its object
/// marks the wheel centre at full compression, and the spring pushes along the object's up axis.
class BuiltinWheel : public Component {
 public:
  FIELDS(BuiltinWheel)
  FIELD(float, spring, 35000);         ///< N/m
  FIELD(float, damper, 4500);          ///< N s/m
  FIELD(float, targetPosition, 0.5f);  ///< compression at rest as a fraction of the travel; 0 is fully extended
  FIELD(float, travel, 0.3f);          ///< m
  FIELD(Vec3, centre);
  FIELD(float, radius, 0.35f);  ///< m
  FIELD(float, mass, 20);       ///< kg, only for the wheel's moment of inertia
  FIELD(float, dampingRate, 0.25f);
  FIELD(float, forcePointDistance, 0);  ///< m, height of the force application point above the contact at rest
  float steerAngle = 0;                 ///< degrees
  float motorTorque = 0;                ///< N m, only affects an airborne wheel
  float brakeTorque = 0;                ///< N m, likewise

  float SprungMass() const { return sprungMass_; }  ///< kg
  float Rpm() const { return rpm_; }
  bool IsGrounded() const { return grounded_; }
  const WheelContact& Contact() const { return contact_; }
  void GetWorldPose(Vec3& position, Quat& rotation) const;
  Body* GetBody() const { return body_.Get(); }

  void Enable() override;
  void Disable() override;

  // The game doesn't use this yet.

  /// Sets the number of suspension substeps below and above `speed` (m/s).
  void SetSubsteps(float speed, int below, int above);

 private:
  friend class Physics;
  void Step(engine::Physics& physics, float step);
  static void DistributeSprungMass(const std::vector<BuiltinWheel*>& wheels);

  Ref<Body> body_;
  WheelContact contact_;
  bool grounded_ = false;
  float compression_ = 0;  ///< m from full extension
  float sprungMass_ = 0;
  float rpm_ = 0;
  float spin_ = 0;
  float substepSpeed_ = 5;
  int substepsBelow_ = 4;
  int substepsAbove_ = 2;
};

}  // namespace engine
