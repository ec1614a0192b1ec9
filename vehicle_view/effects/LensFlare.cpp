#include "vehicle_view/effects/LensFlare.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"
#include "engine/render/Renderer.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: this part stands right on the engine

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
  shown_ = Lerp(shown_, brightness, GetWorld().Delta() * fadeSpeed);
}

void LensFlare::Draw(DrawList& list) {
  if (shown_ < 0.004f || list.IsShadowPass()) return;
  const Vec3& place = GetObject().Position();
  // Far lamps melt into points; their glow stays large enough to be seen.
  const float half = size / 2 * (1 + Distance(place, list.Eye()) / 40);
  if (!list.IsVisible(place, half)) return;
  QuadVertex corners[8];
  for (int i = 0; i < 8; ++i) {  // a wide faint halo, and its bright middle
    QuadVertex& corner = corners[i];
    corner.uv = {i % 2 ? 1.0f : -1.0f, i % 4 / 2 ? 1.0f : -1.0f};
    const float reach = i < 4 ? half : half * 0.4f;
    corner.position =
        list.BiasTowardsEye(place + list.Right() * (corner.uv.x * reach) + list.Up() * (corner.uv.y * reach), 0.25f);
    corner.color = ToPixel(color.WithAlpha(Clamp01(shown_ * (i < 4 ? 0.6f : 1))));
    corner.lit = 0;
    corner.additive = 255;
  }
  list.AddQuads(*this, corners, nullptr, place);
}

}  // namespace vehicle_view
