#pragma once
#include "engine/physics/Body.hpp"
#include "engine/physics/Collider.hpp"

namespace engine {

class Physics;

/// Where the wheel stands on the ground.
struct WheelContact {
  Ref<Collider> collider;
  Vec3 point, normal;
  Vec3 forward, sideways;  ///< along the ground
  float force = 0;         ///< N, along the normal
};

/// A wheel that carries its share of the car on spring and damper, and nothing more: it doesn't grip. Its object marks
/// the place of the fully pressed wheel; up is where the spring pushes.
class BuiltinWheel : public Component {
 public:
  FIELDS(BuiltinWheel)
  FIELD(float, spring, 35000);         ///< N/m
  FIELD(float, damper, 4500);          ///< N s/m
  FIELD(float, targetPosition, 0.5f);  ///< share of the travel at which the car rests; 0: the wheel hangs down
  FIELD(float, travel, 0.3f);          ///< m
  FIELD(Vec3, centre);
  FIELD(float, radius, 0.35f);  ///< m
  FIELD(float, mass, 20);       ///< kg, for its spin only
  FIELD(float, dampingRate, 0.25f);
  FIELD(float, forcePointDistance, 0);     ///< m, how far above the wheel's lowest place the spring pushes the car
  float steerAngle = 0;                    ///< degrees
  float motorTorque = 0, brakeTorque = 0;  ///< N m, for its spin in the air

  /// The wheel is worked out in smaller steps, more of them below `speed` (m/s).
  void SetSubsteps(float speed, int below, int above);

  float SprungMass() const { return sprungMass_; }  ///< kg that rest on this wheel
  float Rpm() const { return rpm_; }
  bool IsGrounded() const { return grounded_; }
  const WheelContact& Contact() const { return contact_; }
  void GetWorldPose(Vec3& position, Quat& rotation) const;
  Body* GetBody() const { return body_.Get(); }

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;
  void Step(engine::Physics& physics, float step);
  static void ShareMass(const std::vector<BuiltinWheel*>& wheels);

  Ref<Body> body_;
  WheelContact contact_;
  bool grounded_ = false;
  float compression_ = 0;  ///< m from hanging down
  float sprungMass_ = 0, rpm_ = 0, spin_ = 0;
  float substepSpeed_ = 5;
  int substepsBelow_ = 4, substepsAbove_ = 2;
};

}  // namespace engine
