#include "engine/ui/Text.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/Canvas.hpp"

namespace engine {

void Text::Loaded() {
  if (textSize.given) style.size = std::exchange(textSize, {}).units;
  if (spacing.given) style.spacing = std::exchange(spacing, {}).units;
  if (lineHeight.given) style.lineHeight = std::exchange(lineHeight, {}).units;
}

const TextBlock& Text::Lay(float width, float scale) {
  if (!wrap && shrink == 0) width = 0;  // then it plays no part
  for (const Laid& known : laid_)
    if (known.width == width && known.scale == scale && known.text == text && known.style == style) return known.block;
  const float limit = wrap ? width * scale : 0;
  TextBlock block = TextBlock::LayOut(text, style, scale, limit, marks);
  if (shrink > 0 && width > 0 && block.size.x > width * scale) {
    TextStyle smaller = style;  // widths grow with the size, so one step is enough
    smaller.size = std::max(shrink, style.size * width * scale / block.size.x);
    block = TextBlock::LayOut(text, smaller, scale, limit, marks);
  }
  std::swap(laid_[0], laid_[1]);
  laid_[0] = {text, style, width, scale, std::move(block)};
  return laid_[0].block;
}

Vec2 Text::Preferred(float width, float scale) {
  return text.empty() ? Vec2{} : Lay(width, scale).size / scale;
}

Vec2 Text::PreferredSize() {
  const Canvas* canvas = GetElement().FindCanvas();
  return Preferred(GetElement().Size().x - GetElement().pad.Across(), canvas ? canvas->Scale() : 1);
}

Color Text::ShownColor() const {
  if (color.a >= 0) return color;
  const Element& own = GetElement();
  if (own.ink.a >= 0) return own.ink;
  if (style.color.a >= 0) return style.color;
  for (const Element* above = own.Parent(); above; above = above->Parent())
    if (above->ink.a >= 0) return above->ink;
  return {};
}

Vec2 Text::CornerOf(const TextBlock& block, const PaintContext& context) const {
  const Margins& pad = GetElement().pad;
  const PixelRect& at = context.exact;
  const Vec2 room = Vec2{at.width, at.height} - pad.Sum() * context.scale;
  const auto number = static_cast<int>(align);
  const Vec2 share{static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
  return Vec2{at.x + pad.left * context.scale, at.y + pad.top * context.scale} + (room - block.size) * share;
}

void Text::Draw(const PaintContext& context) {
  if (text.empty()) return;
  const Element& element = GetElement();
  const TextBlock& block = Lay(context.exact.width / context.scale - element.pad.Across(), context.scale);
  const Vec2 corner = CornerOf(block, context);
  const float share = static_cast<float>(static_cast<int>(align) % 3) / 2;
  const Color own = color.a >= 0 ? color : element.ink.a < 0 && style.color.a >= 0 ? style.color : context.ink;
  for (const TextBlock::Line& line : block.lines) {
    const float left = corner.x + (block.size.x - line.width) * share;
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextBlock::Glyph& glyph = block.glyphs[i];
      if (glyph.isSpace) continue;
      // Baselines on whole pixels, small letters on quarters: evenly spaced, and few copies in the atlas.
      const float steps = glyph.size < 100 ? 4 : 1, x = std::floor((left + glyph.pen.x) * steps + 0.5f) / steps;
      const float whole = std::floor(x);
      const AtlasPicture& picture =
          glyph.font->Glyph(context.letters, glyph.index, glyph.size, static_cast<int>((x - whole) * 4));
      context.painter.Mask(Vec2{whole, std::round(corner.y + glyph.pen.y)} + picture.offset, picture,
                           glyph.color.a < 0 ? own : glyph.color.WithAlpha(glyph.color.a * own.a), true);
    }
  }
}

}  // namespace engine
