#include "engine/render/GroundShade.hpp"

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void GroundShade::Draw(DrawList& list) {
  const Object& at = GetObject();
  if (!list.IsVisible(at.Position(), length)) return;
  QuadVertex corners[4];
  for (int i = 0; i < 4; ++i) {
    QuadVertex& corner = corners[i];
    corner.uv = {i % 2 ? 1.0f : -1.0f, i / 2 ? 1.0f : -1.0f};
    corner.position =
        list.BiasTowardsEye(at.ToWorld({corner.uv.x * width * 0.62f, 0.01f, corner.uv.y * length * 0.56f}));
    corner.color = {0, 0, 0, static_cast<uint8_t>(Clamp01(strength) * 255)};
    corner.round = 0;
  }
  list.AddQuads(*this, corners, nullptr, at.Position());
}

}  // namespace engine
