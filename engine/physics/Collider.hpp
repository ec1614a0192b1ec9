#pragma once
#include <string>

#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"
#include "engine/physics/ColliderShape.hpp"

namespace engine {

class Body;
struct Part;

/// Gives its object a shape that others bump into. It belongs to the nearest body on or above its object; without one
/// it stands. It may be moved and switched at any time. Its layer is that of its object.
class Collider : public Component {
 public:
  FIELDS(Collider)
  FIELD(bool, trigger, false);   ///< nothing bumps into it; it only tells what is inside it (ContactListener)
  FIELD(std::string, material);  ///< a name from the physics rules

  Body* GetBody() const;  ///< none when it stands

  /// In the object's frame, with the object's scale in it.
  virtual ColliderShape GetShape(const Vec3& scale) const = 0;
  void Changed();  ///< call it after a change of its fields while it is on

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;
  Part* part_ = nullptr;  ///< while it is on
};

/// A box along the object's axes.
class BoxCollider : public Collider {
 public:
  FIELDS_FROM(BoxCollider, Collider)
  FIELD(Vec3, centre);
  FIELD(Vec3, size, 1, 1, 1);  ///< m
  ColliderShape GetShape(const Vec3& scale) const override;
};

class SphereCollider : public Collider {
 public:
  FIELDS_FROM(SphereCollider, Collider)
  FIELD(Vec3, centre);
  FIELD(float, radius, 0.5f);  ///< m
  ColliderShape GetShape(const Vec3& scale) const override;
};

/// A rod with round ends.
class CapsuleCollider : public Collider {
 public:
  FIELDS_FROM(CapsuleCollider, Collider)
  FIELD(Vec3, centre);
  FIELD(float, radius, 0.5f);  ///< m
  FIELD(float, height, 2);     ///< m, with both ends
  FIELD(Vec3, axis, 0, 1, 0);
  ColliderShape GetShape(const Vec3& scale) const override;
};

}  // namespace engine
