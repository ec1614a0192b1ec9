#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

class Physics;
struct Thing;

/// Lets its object move by the laws of physics. The colliders on the object and below it, down to the next body, are
/// its shape. Everything here may be changed at any time; the next step takes it up.
class Body : public Component {
 public:
  FIELDS(Body)
  FIELD(float, mass, 1);             ///< kg
  FIELD(float, drag, 0);             ///< share of the speed that is lost each second
  FIELD(float, angularDrag, 0.05f);  ///< the same for its turning
  FIELD(bool, gravity, true);
  FIELD(bool, kinematic, false);   ///< goes where the program puts it, and pushes others
  FIELD(bool, continuous, false);  ///< never passes through walls or other such bodies, however fast it is
  FIELD(bool, interpolate,
        false);  ///< is shown between its last two steps, so that it moves smoothly at any frame rate

  Vec3 velocity;                 ///< m/s, of the centre of mass
  Vec3 angularVelocity;          ///< radians/s
  float maxAngularVelocity = 7;  ///< radians/s

  /// In the object's frame. Follows from the colliders until it is set.
  const Vec3& CentreOfMass() const;
  void SetCentreOfMass(const Vec3& centre);
  /// kg m², about the object's axes. Follows from colliders and mass until it is set; 1 each without colliders.
  Vec3 Inertia() const;
  void SetInertia(const Vec3& inertia) { ownInertia_ = inertia; }  ///< zero: it follows them again

  Vec3 WorldCentreOfMass() const;
  Vec3 VelocityAt(const Vec3& worldPoint) const {
    return velocity + Cross(angularVelocity, worldPoint - WorldCentreOfMass());
  }

  /// Forces (N) act during the next step.
  void AddForce(const Vec3& force) { force_ += force; }
  void AddForceAt(const Vec3& force, const Vec3& worldPoint) {
    force_ += force;
    torque_ += Cross(worldPoint - WorldCentreOfMass(), force);
  }
  void AddTorque(const Vec3& torque) { torque_ += torque; }
  /// An impulse (N s) changes the velocities at once.
  void AddImpulseAt(const Vec3& impulse, const Vec3& worldPoint);

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;

  Thing* thing_ = nullptr;  ///< while it is on
  Vec3 centreOfMass_, ownInertia_;
  bool ownCentre_ = false;
  Vec3 force_, torque_;
  mutable Vec3 worldCentre_;
  mutable uint32_t worldCentreVersion_ = 0;
};

}  // namespace engine
