#include "engine/render/SceneSprite.hpp"

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void SceneSprite::Draw(DrawList& list) {
  if (!picture) return;
  const Object& at = GetObject();
  const Vec2 half =
      Vec2{static_cast<float>(picture->Width()), static_cast<float>(picture->Height())} / (2 * pixelsPerUnit);
  QuadVertex corners[4];
  for (int i = 0; i < 4; ++i) {
    const float x = i % 2 ? 1.0f : -1.0f, y = i / 2 ? 1.0f : -1.0f;
    corners[i] = {at.ToWorld({x * half.x, y * half.y, 0}), {(x + 1) / 2, (y + 1) / 2}, ToPixel(color), 0};
  }
  if (list.IsVisible(at.Position(), Distance(corners[0].position, at.Position())))
    list.AddQuads(*this, corners, picture.get(), at.Position());
}

}  // namespace engine
