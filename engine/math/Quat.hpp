#pragma once
#include "engine/math/Vec.hpp"

namespace engine {

/// A unit quaternion. A positive rotation about y turns forward to the right. `a * b` applies b first, then a.
struct Quat {
  float x = 0;
  float y = 0;
  float z = 0;
  float w = 1;

  /// Euler angles in degrees, applied in the order z, x, y.
  static Quat Euler(const Vec3& degrees);
  static Quat Euler(float x, float y, float z) { return Euler(Vec3{x, y, z}); }
  static Quat AxisAngle(const Vec3& axis, float degrees);
  /// Look rotation: points the z axis along `forward` and the y axis as close to `up` as possible. The identity if
  /// `forward` is zero.
  static Quat Look(const Vec3& forward, const Vec3& up = Vec3::kUp);
  static Quat FromTo(const Vec3& from, const Vec3& to);  ///< shortest arc

  Vec3 EulerAngles() const;  ///< each 0 to 360
  Quat Inverse() const { return {-x, -y, -z, w}; }
  Quat Normalized() const {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length < 1e-12f ? Quat{} : Quat{x / length, y / length, z / length, w / length};
  }
  constexpr Quat operator*(const Quat& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y + y * o.w + z * o.x - x * o.z,
            w * o.z + z * o.w + x * o.y - y * o.x, w * o.w - x * o.x - y * o.y - z * o.z};
  }
  constexpr Vec3 operator*(const Vec3& v) const {
    const Vec3 u{x, y, z};
    const Vec3 t = Cross(u, v) * 2;
    return v + t * w + Cross(u, t);
  }
  /// Approximate; q and -q are the same rotation.
  bool operator==(const Quat& o) const { return std::abs(x * o.x + y * o.y + z * o.z + w * o.w) > 1 - 1e-6f; }
};

float Angle(const Quat& a, const Quat& b);                   ///< 0 to 180 degrees
Quat Nlerp(const Quat& from, const Quat& to, float weight);  ///< normalised lerp, shortest arc
Quat Slerp(const Quat& from, const Quat& to, float weight);  ///< constant angular speed

/// A transform: position, rotation and scale. Scales compose per axis, so there is never any shear.
struct Pose {
  Vec3 position;
  Quat rotation;
  Vec3 scale = Vec3::kOne;

  constexpr Vec3 ToWorld(const Vec3& point) const { return position + rotation * (scale * point); }
  Vec3 ToLocal(const Vec3& point) const { return rotation.Inverse() * (point - position) / scale; }
  constexpr Pose operator*(const Pose& child) const {
    return {ToWorld(child.position), rotation * child.rotation, scale * child.scale};
  }
};

}  // namespace engine
