/*
 * Submits one untextured black quad, flat in the object's own axes, whose soft procedural spot
 * darkens the ground.
 */
#include "engine/render/GroundShade.hpp"

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void GroundShade::Draw(DrawList& list) {
  const Object& object = GetObject();
  // At the default size the corners lie about 3 m out, well inside this 4.8 m radius.
  if (!list.IsVisible(object.Position(), length)) return;
  constexpr Vec2 kHalfExtent{0.62f, 0.56f};  // a little over half, for the soft edge
  constexpr float kHeight = 0.01f;           // m
  QuadVertex vertices[4];
  for (int i = 0; i < 4; ++i) {
    QuadVertex& vertex = vertices[i];
    // The bits of i give the corner order that QuadVertex requires: 1 is (1, -1), 2 is (-1, 1).
    vertex.uv = {i % 2 ? 1.0f : -1.0f, i / 2 ? 1.0f : -1.0f};
    vertex.position = list.BiasTowardsEye(
        object.ToWorld({vertex.uv.x * width * kHalfExtent.x, kHeight, vertex.uv.y * length * kHalfExtent.y}));
    vertex.color = {0, 0, 0, static_cast<uint8_t>(Clamp01(strength) * 255)};
    vertex.round = 0;
  }
  list.AddQuads(*this, vertices, nullptr, object.Position());
}

}  // namespace engine
