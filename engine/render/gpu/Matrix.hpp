#pragma once
#include "engine/math/Quat.hpp"

namespace engine {

/// A column-major 4x4 matrix. View space is left-handed like the world: the camera looks along +z.
struct Matrix {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static Matrix From(const Pose& pose);
  static Matrix View(const Vec3& position, const Quat& rotation);  ///< from world space to the space of this pose
  /// `fieldOfView` is vertical, in degrees; `aspect` is width / height.
  static Matrix Perspective(float fieldOfView, float aspect, float near, float far);
  static Matrix Orthographic(float halfWidth, float halfHeight, float near, float far);

  Matrix operator*(const Matrix& right) const;
  Matrix Inverse() const;
  Vec3 TransformPoint(const Vec3& point) const;          ///< without the perspective divide
  Vec3 TransformDirection(const Vec3& direction) const;  ///< without translation
  float ClipW(const Vec3& point) const;                  ///< the perspective divisor
  Vec3 Project(const Vec3& point) const { return TransformPoint(point) / ClipW(point); }
};

}  // namespace engine
