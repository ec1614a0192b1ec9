/*
 * Builds and combines the matrices that take points from object space through view space to clip
 * space. Element m[column * 4 + row] holds each value and points are column vectors, so in a
 * product the right matrix acts first, as in projection * view * model.
 */
#include "engine/render/gpu/Matrix.hpp"

#include <cstring>
#include <glm/gtc/matrix_inverse.hpp>
#include <glm/gtc/type_ptr.hpp>

#include "engine/math/Numbers.hpp"

namespace engine {

Matrix Matrix::From(const Pose& pose) {
  const Vec3 x = pose.rotation * Vec3::kRight * pose.scale.x;
  const Vec3 y = pose.rotation * Vec3::kUp * pose.scale.y;
  const Vec3 z = pose.rotation * Vec3::kForward * pose.scale.z;
  const Vec3& p = pose.position;
  // The first three columns are the scaled axes, and the last is the position.
  return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, p.x, p.y, p.z, 1}};
}

Matrix Matrix::View(const Vec3& position, const Quat& rotation) {
  const Quat inverse = rotation.Inverse();
  // The translation is rotated as well, so that the pose's own position maps to the origin.
  return From({inverse * -position, inverse, Vec3::kOne});
}

Matrix Matrix::Perspective(float fieldOfView, float aspect, float near, float far) {
  // The 1 in the third column copies view z into w. With near 1 and far 3, z = 1 gives (2 - 3) / 1
  // = -1 and z = 3 gives (6 - 3) / 3 = 1.
  const float y = 1 / std::tan(fieldOfView * kDegrees / 2);
  return {
      {y / aspect, 0, 0, 0, 0, y, 0, 0, 0, 0, (far + near) / (far - near), 1, 0, 0, -2 * far * near / (far - near), 0}};
}

// Here w stays 1, so depth is linear: with near 1 and far 3, z = 2 gives 1 * 2 - 2 = 0.
Matrix Matrix::Orthographic(float halfWidth, float halfHeight, float near, float far) {
  return {{1 / halfWidth, 0, 0, 0, 0, 1 / halfHeight, 0, 0, 0, 0, 2 / (far - near), 0, 0, 0,
           -(far + near) / (far - near), 1}};
}

Matrix Matrix::operator*(const Matrix& right) const {
  Matrix product;
  for (int column = 0; column < 4; ++column)
    for (int row = 0; row < 4; ++row) {
      float sum = 0;
      for (int i = 0; i < 4; ++i) sum += m[i * 4 + row] * right.m[column * 4 + i];
      product.m[column * 4 + row] = sum;
    }
  return product;
}

Matrix Matrix::Inverse() const {
  const glm::mat4 inverse = glm::inverse(glm::make_mat4(m));
  Matrix result;
  std::memcpy(result.m, glm::value_ptr(inverse), sizeof m);
  return result;
}

Vec3 Matrix::TransformPoint(const Vec3& p) const {
  return TransformDirection(p) + Vec3{m[12], m[13], m[14]};
}

Vec3 Matrix::TransformDirection(const Vec3& d) const {
  return {m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
          m[2] * d.x + m[6] * d.y + m[10] * d.z};
}

float Matrix::ClipW(const Vec3& p) const {
  return m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
}

}  // namespace engine
