#pragma once
#include <array>
#include <limits>

#include "engine/physics/Body.hpp"

namespace engine {

/// Pulls towards a place or an angle.
struct JointDrive {
  FIELDS(JointDrive)
  FIELD(float, spring, 0);  ///< N/m, or N m for each radian
  FIELD(float, damper, 0);  ///< N s/m, or N m s
};

enum class JointMotion { Locked, Limited, Free };
constexpr auto NamesOf(JointMotion) {
  return std::to_array<const char*>({"Locked", "Limited", "Free"});
}

/// Of x, y and z.
template <class T>
using PerAxis = std::array<T, 3>;

/// Ties the body on its object to another body, or to the world. Each way of moving, along and about x, y and z of the
/// other body's frame as it was when the joint began, is locked, limited or free, and may have a drive. Springs are
/// true and stay stable however strong they are beside the masses.
class Joint : public Component {
 public:
  FIELDS(Joint)
  FIELD(Ref<Body>, connected);  ///< none: the world
  FIELD(Vec3, anchor);          ///< in this object's frame
  FIELD(PerAxis<JointMotion>, linear, {});
  FIELD(PerAxis<JointMotion>, angular, {});
  FIELD(float, linearLimit, 0);  ///< m, to both sides
  FIELD(Vec3, lowAngles);        ///< degrees, 0 and below
  FIELD(Vec3, highAngles);       ///< degrees, 0 and above
  FIELD(PerAxis<JointDrive>, linearDrives);
  FIELD(PerAxis<JointDrive>, angularDrives);
  FIELD(Vec3, targetPosition);                                       ///< m, where the drives pull to
  FIELD(float, breakForce, std::numeric_limits<float>::infinity());  ///< N; the component goes when it breaks
  FIELD(bool, collide, false);                                       ///< the two bodies still bump into each other

  const Vec3& Offset() const { return offset_; }  ///< m from the neutral place, along the axes above
  const Vec3& Angles() const { return angles_; }  ///< degrees
  /// Where the other body is held, in its object's frame; found from where both are unless it is set.
  void SetConnectedAnchor(const Vec3& anchor);

  void Enable() override;
  void Disable() override;

 private:
  friend class Physics;
  bool ownConnectedAnchor_ = false;
  Vec3 connectedAnchor_, offset_, angles_;
};

}  // namespace engine
