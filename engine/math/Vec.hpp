/*
 * Supplies the vector types and products that the rotations, poses and boxes build on, with
 * arithmetic as members and products and distances as free functions. The compound operators
 * assign the result of the plain ones, so each formula stands once per type. Comparing and
 * normalising allow for rounding: vectors that nearly coincide are equal, and very short ones
 * normalise to zero instead of dividing by almost nothing.
 */
#pragma once
#include <cmath>

/// Axes: x right, y up, z forward (left-handed). Metres, degrees, single precision.
namespace engine {

/// Vectors compare equal when their squared distance is below this.
constexpr float kSameVector = 1e-10f;
/// A vector shorter than this normalises to zero.
constexpr float kShortestVector = 1e-5f;

struct Vec2 {
  float x = 0;
  float y = 0;

  constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
  constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
  constexpr Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
  constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
  constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
  constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
  constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
  constexpr Vec2& operator*=(float f) { return *this = *this * f; }
  // A squared distance of 1e-10 is a distance of 1e-5. Such equality is not transitive, so it
  // doesn't suit hashing or sorting.
  constexpr bool operator==(Vec2 o) const { return (*this - o).SquaredLength() < kSameVector; }

  constexpr float SquaredLength() const { return x * x + y * y; }
  float Length() const { return std::sqrt(SquaredLength()); }
  Vec2 Normalized() const {
    const float length = Length();
    return length > kShortestVector ? *this / length : Vec2{};
  }
};
constexpr Vec2 operator*(float f, Vec2 v) {
  return v * f;
}
constexpr float Dot(Vec2 a, Vec2 b) {
  return a.x * b.x + a.y * b.y;
}
inline float Distance(Vec2 a, Vec2 b) {
  return (a - b).Length();
}

struct Vec3 {
  float x = 0;
  float y = 0;
  float z = 0;

  constexpr Vec3 operator+(const Vec3& o) const { return {x + o.x, y + o.y, z + o.z}; }
  constexpr Vec3 operator-(const Vec3& o) const { return {x - o.x, y - o.y, z - o.z}; }
  constexpr Vec3 operator-() const { return {-x, -y, -z}; }
  // Works per axis, as a scale does; Dot and Cross are the vector products.
  constexpr Vec3 operator*(const Vec3& o) const { return {x * o.x, y * o.y, z * o.z}; }
  constexpr Vec3 operator/(const Vec3& o) const { return {x / o.x, y / o.y, z / o.z}; }
  constexpr Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
  constexpr Vec3 operator/(float f) const { return {x / f, y / f, z / f}; }
  constexpr Vec3& operator+=(const Vec3& o) { return *this = *this + o; }
  constexpr Vec3& operator-=(const Vec3& o) { return *this = *this - o; }
  constexpr Vec3& operator*=(float f) { return *this = *this * f; }
  constexpr Vec3& operator/=(float f) { return *this = *this / f; }
  constexpr bool operator==(const Vec3& o) const { return (*this - o).SquaredLength() < kSameVector; }

  constexpr float SquaredLength() const { return x * x + y * y + z * z; }
  float Length() const { return std::sqrt(SquaredLength()); }
  // Gives a unit vector or exactly zero, so a caller can test for failure by comparing the squared
  // length with 0, as Quat::Look does.
  Vec3 Normalized() const {
    const float length = Length();
    return length > kShortestVector ? *this / length : Vec3{};
  }

  // Only declared here because Vec3 is incomplete inside its own body; the constexpr definitions
  // follow the struct.
  static const Vec3 kRight;
  static const Vec3 kUp;
  static const Vec3 kForward;
  static const Vec3 kOne;
};
inline constexpr Vec3 Vec3::kRight{1, 0, 0};
inline constexpr Vec3 Vec3::kUp{0, 1, 0};
inline constexpr Vec3 Vec3::kForward{0, 0, 1};
inline constexpr Vec3 Vec3::kOne{1, 1, 1};

constexpr Vec3 operator*(float f, const Vec3& v) {
  return v * f;
}
constexpr float Dot(const Vec3& a, const Vec3& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
// Cross(kUp, kForward) is kRight and Cross(kForward, kRight) is kUp. Swapping the arguments flips
// the sign.
constexpr Vec3 Cross(const Vec3& a, const Vec3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float Distance(const Vec3& a, const Vec3& b) {
  return (a - b).Length();
}
// Removes the part of v along `normal`, which needs no unit length because its squared length is
// divided out. For v (3, 4, 0) and normal (0, 2, 0), the factor 8 / 4 = 2 removes (0, 4, 0) and
// leaves (3, 0, 0). A normal near zero leaves v unchanged.
constexpr Vec3 ProjectOnPlane(const Vec3& v, const Vec3& normal) {
  const float squaredLength = normal.SquaredLength();
  return squaredLength < kSameVector ? v : v - normal * (Dot(v, normal) / squaredLength);
}
float Angle(const Vec3& a, const Vec3& b);                          ///< 0 to 180 degrees; 0 for a zero vector
float SignedAngle(const Vec3& a, const Vec3& b, const Vec3& axis);  ///< signed by the rotation about `axis`

}  // namespace engine
