#include "engine/render/Camera.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Renderer.hpp"

namespace engine {

Matrix Camera::ViewProjection(float aspect) const {
  const Matrix lens = orthographic ? Matrix::Orthographic(size * aspect, size, near, far)
                                   : Matrix::Perspective(fieldOfView, aspect, near, far);
  return lens * Matrix::ToLocal(GetObject().Position(), GetObject().Rotation());
}

Vec2 Camera::PictureSize() const {
  if (picture) return {static_cast<float>(picture->Width()), static_cast<float>(picture->Height())};
  const Renderer* renderer = GetWorld().FindService<Renderer>();
  if (!renderer) return {1, 1};
  const Display& display = renderer->GetDisplay();
  return {static_cast<float>(display.Width()), static_cast<float>(display.Height())};
}

Vec3 Camera::ToScreen(const Vec3& point) const {
  const Vec2 pixels = PictureSize();
  const Vec3 place = ViewProjection(pixels.x / pixels.y).Project(point);
  const float distance = Dot(point - GetObject().Position(), GetObject().Forward());
  return {(place.x + 1) / 2 * pixels.x, (place.y + 1) / 2 * pixels.y, distance};
}

Vec3 Camera::ToWorld(const Vec3& screenPoint) const {
  const Vec2 pixels = PictureSize();
  const float x = screenPoint.x / pixels.x * 2 - 1, y = screenPoint.y / pixels.y * 2 - 1, aspect = pixels.x / pixels.y;
  const float half = orthographic ? size : std::tan(fieldOfView / 2 * kDegrees) * screenPoint.z;
  const Object& eye = GetObject();
  return eye.Position() + eye.Rotation() * Vec3{x * half * aspect, y * half, screenPoint.z};
}

}  // namespace engine
