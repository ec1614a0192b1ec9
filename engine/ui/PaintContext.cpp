#include "engine/ui/PaintContext.hpp"

#include <cmath>

namespace engine {

const AtlasPicture* PaintContext::Find(const Sprite& sprite, int width, int height, float lineWidth) const {
  if (width > Atlas::kLargest || height > Atlas::kLargest || width <= 0 || height <= 0) return nullptr;
  Atlas& atlas = sprite.TakesColor() ? letters : sprites;
  const Atlas::Key key{sprite.Id(), static_cast<uint32_t>(width), static_cast<uint32_t>(height),
                       static_cast<uint32_t>(std::lround(lineWidth * 100))};
  if (const AtlasPicture* known = atlas.Find(key)) return known;
  return &atlas.Add(key, width, height, sprite.Render(width, height, lineWidth).data());
}

void PaintContext::Draw(const Asset<Sprite>& sprite, const PixelRect& at, const RoundBox& shape, const Brush& tint,
                        float lineWidth) const {
  const int width = static_cast<int>(std::lround(at.width)), height = static_cast<int>(std::lround(at.height));
  if (const AtlasPicture* picture = Find(*sprite, width, height, lineWidth)) {
    if (sprite->TakesColor())
      painter.Mask({at.x, at.y}, *picture, tint.stops.empty() ? Color{} : tint.stops[0].color, false);
    else
      painter.Sprite(at, *picture, shape, tint);
  } else if (sprite->GetPicture()) {
    painter.Picture(at, sprite->GetPicture(), {0, 1, 1, -1}, shape, tint);
  }
}

}  // namespace engine
