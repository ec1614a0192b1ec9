#pragma once
#include <array>
#include <limits>

#include "engine/physics/Body.hpp"

namespace engine {

/// A spring and damper on one degree of freedom.
struct JointDrive {
  FIELDS(JointDrive)
  FIELD(float, spring, 0);  ///< N/m, or N m/rad
  FIELD(float, damper, 0);  ///< N s/m, or N m s
};

enum class JointMotion { Locked, Limited, Free };
constexpr auto NamesOf(JointMotion) {
  return std::to_array<const char*>({"Locked", "Limited", "Free"});
}

/// One value each for x, y and z.
template <class T>
using PerAxis = std::array<T, 3>;

/// A six-degrees-of-freedom joint between the Body on its object and another body or the world. Each linear and angular
/// axis is locked, limited or free, and may have a drive. The axes are those of the connected body when the joint was
/// created. Drives are solved implicitly, so stiff springs on light bodies stay stable.
class Joint : public Component {
 public:
  FIELDS(Joint)
  FIELD(Ref<Body>, connected);  ///< null: the world
  FIELD(Vec3, anchor);          ///< in local space
  FIELD(PerAxis<JointMotion>, linear, {});
  FIELD(PerAxis<JointMotion>, angular, {});
  FIELD(float, linearLimit, 0);  ///< m, in both directions
  FIELD(Vec3, lowAngles);        ///< degrees, 0 and below
  FIELD(Vec3, highAngles);       ///< degrees, 0 and above
  FIELD(PerAxis<JointDrive>, linearDrives);
  FIELD(PerAxis<JointDrive>, angularDrives);
  FIELD(Vec3, targetPosition);                                       ///< m, target of the linear drives
  FIELD(float, breakForce, std::numeric_limits<float>::infinity());  ///< N; a broken joint removes itself
  FIELD(bool, collide, false);                                       ///< whether the two bodies collide with each other

  const Vec3& Offset() const { return offset_; }  ///< m from the rest position, along the joint's axes
  const Vec3& Angles() const { return angles_; }  ///< degrees
  /// The anchor in the connected body's local space. By default it is derived from the bodies' initial poses.
  void SetConnectedAnchor(const Vec3& anchor);

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;
  bool hasCustomConnectedAnchor_ = false;
  Vec3 connectedAnchor_;
  Vec3 offset_;
  Vec3 angles_;
};

}  // namespace engine
