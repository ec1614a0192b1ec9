#pragma once
#include <span>

#include "engine/physics/Ray.hpp"

namespace engine {

struct ContactPoint {
  Vec3 point;
  Vec3 normal;           ///< points from the other collider towards `own`
  float separation = 0;  ///< m; negative when penetrating
  float impulse = 0;     ///< N s, in the last step
  Collider* own = nullptr;
  Collider* other = nullptr;
};

/// A collision between two actors, from the point of view of one of them.
struct Contact {
  std::span<const ContactPoint> points;  ///< empty in ContactEnd
  Collider* other = nullptr;             ///< of the first point; null if destroyed
  Vec3 relativeVelocity;                 ///< m/s, of the other's centre of mass, before the collision response
};

/// Interface for components that want collision and trigger callbacks. Contacts are sent to the components on the
/// body's object, or on a static collider's object. Trigger events go to the objects of both colliders and both bodies.
/// A body enters and leaves a trigger as a whole: `other` is any one of its colliders, and may be another one each
/// time.
class ContactListener {
 public:
  virtual ~ContactListener() = default;
  virtual void ContactBegin(const Contact& /*contact*/) {}
  virtual void ContactStay(const Contact& /*contact*/) {}
  virtual void ContactEnd(const Contact& /*contact*/) {}

  virtual void TriggerEnter(Collider& /*own*/, Collider& /*other*/) {}
  virtual void TriggerStay(Collider& /*own*/, Collider& /*other*/) {}
  virtual void TriggerLeave(Collider& /*own*/, Collider* /*other*/) {}  ///< null if destroyed
};

}  // namespace engine
