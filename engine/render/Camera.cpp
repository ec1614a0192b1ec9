#include "engine/render/Camera.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Renderer.hpp"

namespace engine {

Matrix Camera::ViewProjection(float aspect) const {
  const Matrix projection = orthographic ? Matrix::Orthographic(size * aspect, size, near, far)
                                         : Matrix::Perspective(fieldOfView, aspect, near, far);
  return projection * Matrix::View(GetObject().Position(), GetObject().Rotation());
}

Vec2 Camera::ViewportSize() const {
  if (picture) return {static_cast<float>(picture->Width()), static_cast<float>(picture->Height())};
  const Renderer* renderer = GetWorld().FindService<Renderer>();
  if (!renderer) return {1, 1};
  const Display& display = renderer->GetDisplay();
  return {static_cast<float>(display.Width()), static_cast<float>(display.Height())};
}

Vec3 Camera::ToScreen(const Vec3& point) const {
  const Vec2 viewport = ViewportSize();
  const Vec3 ndc = ViewProjection(viewport.x / viewport.y).Project(point);
  const float distance = Dot(point - GetObject().Position(), GetObject().Forward());
  return {(ndc.x + 1) / 2 * viewport.x, (ndc.y + 1) / 2 * viewport.y, distance};
}

Vec3 Camera::ToWorld(const Vec3& screenPoint) const {
  const Vec2 viewport = ViewportSize();
  const float x = screenPoint.x / viewport.x * 2 - 1;
  const float y = screenPoint.y / viewport.y * 2 - 1;
  const float aspect = viewport.x / viewport.y;
  const float halfHeight = orthographic ? size : std::tan(fieldOfView / 2 * kDegrees) * screenPoint.z;
  const Object& eye = GetObject();
  return eye.Position() + eye.Rotation() * Vec3{x * halfHeight * aspect, y * halfHeight, screenPoint.z};
}

}  // namespace engine
