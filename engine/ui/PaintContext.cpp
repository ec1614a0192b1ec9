#include "engine/ui/PaintContext.hpp"

#include <algorithm>
#include <cmath>

namespace engine {

const AtlasPicture* PaintContext::Find(const Sprite& sprite, Vec2 size, float lineWidth) const {
  // A picture that is too large for the atlas is drawn by itself, a drawing is stretched.
  const float most = std::max(size.x, size.y) / Atlas::kLargest;
  if (most > 1 && sprite.GetPicture()) return nullptr;
  if (most > 1) size = size / most;
  const int width = static_cast<int>(std::lround(size.x)), height = static_cast<int>(std::lround(size.y));
  if (width <= 0 || height <= 0) return nullptr;
  Atlas& atlas = sprite.TakesColor() ? letters : sprites;
  const Atlas::Key key{sprite.Id(), static_cast<uint32_t>(width), static_cast<uint32_t>(height),
                       static_cast<uint32_t>(std::lround(lineWidth * 100))};
  if (const AtlasPicture* known = atlas.Find(key)) return known;
  return &atlas.Add(key, width, height, sprite.Render(width, height, lineWidth).data());
}

void PaintContext::Draw(const Asset<Sprite>& sprite, const PixelRect& at, const RoundBox& shape, const Brush& tint,
                        float lineWidth) const {
  const AtlasPicture* picture = Find(*sprite, {at.width, at.height}, lineWidth);
  if (picture && sprite->TakesColor())
    painter.Mask(at, *picture, tint.stops.empty() ? Color{} : tint.stops[0].color, false);
  else if (picture)
    painter.Sprite(at, *picture, shape, tint);
  else if (sprite->GetPicture())
    painter.Picture(at, sprite->GetPicture(), {0, 1, 1, -1}, shape, tint);
}

}  // namespace engine
