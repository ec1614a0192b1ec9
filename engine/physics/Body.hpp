#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

class Physics;
struct Actor;

/// A rigid body. Its shape is the compound of the colliders on its object and on descendants that have no body of their
/// own. Any property may be changed at any time and takes effect in the next step.
class Body : public Component {
 public:
  FIELDS(Body)
  FIELD(float, mass, 1);             ///< kg
  FIELD(float, drag, 0);             ///< linear damping, 1/s
  FIELD(float, angularDrag, 0.05f);  ///< angular damping, 1/s
  FIELD(bool, gravity, true);
  FIELD(bool, kinematic, false);    ///< moved by code, not by forces; still pushes other bodies
  FIELD(bool, continuous, false);   ///< continuous collision detection against static and continuous bodies
  FIELD(bool, interpolate, false);  ///< rendered between its last two steps, for smooth motion at any frame rate

  Vec3 velocity;                 ///< m/s, of the centre of mass
  Vec3 angularVelocity;          ///< radians/s
  float maxAngularVelocity = 7;  ///< radians/s

  /// In local space. Computed from the colliders unless set explicitly.
  const Vec3& CentreOfMass() const;
  void SetCentreOfMass(const Vec3& centre);
  /// Diagonal of the inertia tensor in local space, kg m². Computed from colliders and mass unless set explicitly;
  /// (1, 1, 1) without colliders.
  Vec3 Inertia() const;

  const Vec3& WorldCentreOfMass() const {
    if (worldCentreVersion_ != GetObject().PoseVersion()) CacheWorldCentre();
    return worldCentre_;
  }
  Vec3 VelocityAt(const Vec3& worldPoint) const {
    return velocity + Cross(angularVelocity, worldPoint - WorldCentreOfMass());
  }

  void AddForceAt(const Vec3& force, const Vec3& worldPoint) {
    force_ += force;
    torque_ += Cross(worldPoint - WorldCentreOfMass(), force);
  }
  /// An impulse (N s) changes the velocities at once.
  void AddImpulseAt(const Vec3& impulse, const Vec3& worldPoint);

  void Enable() override;
  void Disable() override;

  // The game doesn't use these yet.
  void SetInertia(const Vec3& inertia) { customInertia_ = inertia; }  ///< zero restores the computed value
  /// Forces (N) act during the next step.
  void AddForce(const Vec3& force) { force_ += force; }
  void AddTorque(const Vec3& torque) { torque_ += torque; }

 private:
  friend class Physics;

  void CacheWorldCentre() const;

  Actor* actor_ = nullptr;  ///< null while disabled
  Vec3 centreOfMass_;
  Vec3 customInertia_;
  bool hasCustomCentre_ = false;
  Vec3 force_;
  Vec3 torque_;
  mutable Vec3 worldCentre_;
  mutable uint32_t worldCentreVersion_ = 0;
};

}  // namespace engine
