/*
 * Builds a quad around the object's origin, in its local xy plane, and queues it if the sphere
 * around its corners is visible.
 */
#include "engine/render/SceneSprite.hpp"

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void SceneSprite::Draw(DrawList& list) {
  if (!picture) return;
  const Object& object = GetObject();
  // At 100 pixels per unit, a picture 200 pixels wide gets a half width of 1 unit.
  const Vec2 halfSize =
      Vec2{static_cast<float>(picture->Width()), static_cast<float>(picture->Height())} / (2 * pixelsPerUnit);
  QuadVertex vertices[4];
  for (int i = 0; i < 4; ++i) {
    const float x = i % 2 ? 1.0f : -1.0f;
    const float y = i / 2 ? 1.0f : -1.0f;
    vertices[i] = {object.ToWorld({x * halfSize.x, y * halfSize.y, 0}), {(x + 1) / 2, (y + 1) / 2}, ToPixel(color), 0};
  }
  if (list.IsVisible(object.Position(), Distance(vertices[0].position, object.Position())))
    list.AddQuads(*this, vertices, picture.get(), object.Position());
}

}  // namespace engine
