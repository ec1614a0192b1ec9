#include "vehicle_view/effects/LensFlare.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"
#include "engine/render/Renderer.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

const Object* LensFlare::Eye(const World& world) {
  const auto* renderer = world.FindService<Renderer>();
  const Camera* camera = renderer ? renderer->MainCamera() : nullptr;
  return camera ? &camera->GetObject() : nullptr;
}

float LensFlare::Angle(const Vec3& a, const Vec3& b) {
  const float size = a.Length() * b.Length();
  return size < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / size, -1.0f, 1.0f)) / kDegrees;
}

void LensFlare::AfterFrame() {
  fadedBrightness_ = Lerp(fadedBrightness_, brightness, GetWorld().Delta() * fadeSpeed);
}

void LensFlare::Draw(DrawList& list) {
  if (fadedBrightness_ < 0.004f || list.IsShadowPass()) return;
  const Vec3& position = GetObject().Position();
  // Grows with distance, so that far lamps stay visible.
  const float half = size / 2 * (1 + Distance(position, list.Eye()) / 40);
  if (!list.IsVisible(position, half)) return;
  QuadVertex vertices[8];
  for (int i = 0; i < 8; ++i) {  // two quads: a wide faint halo and a bright core
    QuadVertex& vertex = vertices[i];
    vertex.uv = {i % 2 ? 1.0f : -1.0f, i % 4 / 2 ? 1.0f : -1.0f};
    const float radius = i < 4 ? half : half * 0.4f;
    vertex.position = list.BiasTowardsEye(
        position + list.Right() * (vertex.uv.x * radius) + list.Up() * (vertex.uv.y * radius), 0.25f);
    vertex.color = ToPixel(color.WithAlpha(Clamp01(fadedBrightness_ * (i < 4 ? 0.6f : 1))));
    vertex.lit = 0;
    vertex.additive = 255;
  }
  list.AddQuads(*this, vertices, nullptr, position);
}

}  // namespace vehicle_view
