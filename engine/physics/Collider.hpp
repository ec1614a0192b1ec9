#pragma once
#include <string>

#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"
#include "engine/physics/ColliderShape.hpp"

namespace engine {

class Body;
struct ShapeInstance;

/// Base class of collision shapes. A collider belongs to the nearest Body on its object or an ancestor, and is static
/// if there is none. It may be moved, enabled and disabled at any time. It uses its object's layer.
class Collider : public Component {
 public:
  FIELDS(Collider)
  FIELD(bool, trigger, false);   ///< no collision response; only reports overlaps to ContactListeners
  FIELD(std::string, material);  ///< name of a PhysicsMaterial

  Body* GetBody() const;  ///< null if static

  /// The geometry in local space, with `scale` applied.
  virtual ColliderShape GetShape(const Vec3& scale) const = 0;
  void Changed();  ///< call after changing the fields of an enabled collider

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;
  ShapeInstance* instance_ = nullptr;  ///< null while disabled
};

/// A box aligned with the object's axes.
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

/// A cylinder with hemispherical caps.
class CapsuleCollider : public Collider {
 public:
  FIELDS_FROM(CapsuleCollider, Collider)
  FIELD(Vec3, centre);
  FIELD(float, radius, 0.5f);  ///< m
  FIELD(float, height, 2);     ///< m, including the caps
  FIELD(Vec3, axis, 0, 1, 0);
  ColliderShape GetShape(const Vec3& scale) const override;
};

}  // namespace engine
