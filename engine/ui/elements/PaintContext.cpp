#include "engine/ui/elements/PaintContext.hpp"

#include <algorithm>
#include <cmath>

namespace engine {

const AtlasRegion* PaintContext::Find(const Sprite& sprite, Vec2 size, float lineWidth) const {
  // If it is too large for the atlas, a bitmap uses its own texture and a vector drawing is upscaled. Once it has that
  // texture it keeps to it, since its pixels have been freed.
  const float oversize = std::max(size.x, size.y) / Atlas::kMaxRegionSize;
  if (sprite.GetPicture() && (oversize > 1 || sprite.GetPicture()->HasTexture())) return nullptr;
  if (oversize > 1) size = size / oversize;
  const int width = static_cast<int>(std::lround(size.x));
  const int height = static_cast<int>(std::lround(size.y));
  if (width <= 0 || height <= 0) return nullptr;
  Atlas& atlas = sprite.IsMonochrome() ? glyphs : sprites;
  const Atlas::Key key{sprite.Id(),
                       {static_cast<uint32_t>(width), static_cast<uint32_t>(height),
                        static_cast<uint32_t>(std::lround(lineWidth * 100))}};
  if (const AtlasRegion* cached = atlas.Find(key)) return cached;
  return &atlas.Add(key, width, height, sprite.Render(width, height, lineWidth).data());
}

void PaintContext::Draw(const Asset<Sprite>& sprite, const PixelRect& destination, const RoundBox& shape,
                        const Brush& tint, float lineWidth) const {
  if (destination.width <= 0 || destination.height <= 0) return;  // before the first layout; it would upload a texture
  const Asset<Picture>& picture = sprite->GetPicture();
  const AtlasRegion* region = Find(*sprite, {destination.width, destination.height}, lineWidth);
  if (region && sprite->IsMonochrome())
    painter.Mask(destination, *region, tint.stops.empty() ? Color{} : tint.stops[0].color, false);
  else if (region)
    painter.Sprite(destination, *region, shape, tint);
  if (region || !picture) return;
  picture->FitTexture(static_cast<int>(std::ceil(destination.width)), static_cast<int>(std::ceil(destination.height)));
  painter.Picture(destination, picture, {0, 1, 1, -1}, shape, tint);
}

}  // namespace engine
