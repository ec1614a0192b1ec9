#pragma once
#include "engine/math/Quat.hpp"

namespace engine {

/// Four columns, as the graphics card takes them. Looks along z, like the scene: what is far has a greater depth.
struct Matrix {
  float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static Matrix From(const Pose& pose);
  static Matrix ToLocal(const Vec3& position, const Quat& rotation);  ///< as seen from there
  /// `height` is the vertical field of view in degrees, `aspect` the picture's width by its height.
  static Matrix Perspective(float height, float aspect, float near, float far);
  static Matrix Orthographic(float halfWidth, float halfHeight, float near, float far);

  Matrix operator*(const Matrix& right) const;
  Matrix Inverse() const;
  Vec3 Point(const Vec3& point) const;          ///< without dividing by depth
  Vec3 Direction(const Vec3& direction) const;  ///< without the last column
  float Depth(const Vec3& point) const;         ///< what a point is divided by
  Vec3 Project(const Vec3& point) const { return Point(point) / Depth(point); }
};

}  // namespace engine
