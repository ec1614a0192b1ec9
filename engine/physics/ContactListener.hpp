#pragma once
#include <span>

#include "engine/physics/Ray.hpp"

namespace engine {

struct ContactPoint {
  Vec3 point, normal;    ///< the normal points from the other towards this side
  float separation = 0;  ///< m; below 0 when they are inside each other
  float impulse = 0;     ///< N s, in the last step
  Collider* own = nullptr;
  Collider* other = nullptr;
};

/// Two things that touch, as one of them sees it.
struct Contact {
  std::span<const ContactPoint> points;  ///< none at the end of a contact
  Collider* other = nullptr;             ///< of the first point; none when it has gone
  Vec3 relativeVelocity;                 ///< m/s, of the other's centre of mass, before they pushed each other
};

/// Implemented by components that want to know what touches their object. Contacts go to the components beside the
/// body, or beside a collider that stands; of a trigger and what is in it, those beside either collider and
/// beside either body are told.
class ContactListener {
 public:
  virtual ~ContactListener() = default;
  virtual void ContactBegin(const Contact& /*contact*/) {}
  virtual void ContactStay(const Contact& /*contact*/) {}
  virtual void ContactEnd(const Contact& /*contact*/) {}

  virtual void TriggerEnter(Collider& /*own*/, Collider& /*other*/) {}
  virtual void TriggerStay(Collider& /*own*/, Collider& /*other*/) {}
  virtual void TriggerLeave(Collider& /*own*/, Collider* /*other*/) {}  ///< none when it has gone
};

}  // namespace engine
